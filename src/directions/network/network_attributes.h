#pragma once

#include <vector>

#include "directions/network/attribute.h"
#include "directions/network/dir_setup.h"
#include "directions/network/element_numbers.h"
#include "directions/settings/settings.h"
#include "projections/distance.h"

/// What the attributes of a network are read from. All of it must outlive them.
struct SAttributeSources {
    const CDirSetupI& setup;
    const CNetworkAttributeColl& stored;                      ///< what the network has by itself
    const std::vector<CMyUnkPtr<CCommonDatabaseI>>& streets;  ///< the tables of its levels
    const CNetworkIDConvertor& elements;
    // Both in miles, as those of CDirectionsNetworkI.
    const CPrjDistance& distance;
    const CPrjDistance& lineMeasure;
    FindUpperStreet findUpper{};
};

/// Makes the attributes that a style asks for, as far as there are data for them, and those that need not be
/// asked for. kXJNotSupported for a field that a table does not have.
CNetworkAttributeColl CreateNetworkAttributes(const CDirConfigNetworkI& settings,
                                              const SAttributeSources& sources);
