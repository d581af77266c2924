#pragma once

#include <optional>
#include <string>
#include <vector>

#include "directions/network/dir_setup.h"
#include "network/source/data_source.h"
#include "routing/costs/preferences.h"
#include "routing/costs/road_groups.h"
#include "search/search_settings.h"
#include "tables/descriptors/metadata.h"

/// All that a router needs of a dataset besides its network, whatever the form of its descriptor.
struct SRoutingDataset {
    std::optional<CRoutingMetaData> metaData;  ///< none of an ini dataset
    CNetworkRoadGroupCalcI roadGroups;
    std::vector<SSolverLevelParams> searchParams;  ///< by level
    CWeightCorrFactI preferences;                  ///< empty when the dataset has none
    CDirSetupLocaleIm directionsSetup;
    std::u16string spatialReference;  ///< the projection text of the dataset; empty without one
};

/// Reads what the descriptor of a network says besides. Throws when the dataset cannot be used. The network
/// must outlive the answer, and gets a weight where preferences need one.
SRoutingDataset ReadRoutingDataset(CStreetsNetDataSourceI& network, const std::u16string& descriptor);
