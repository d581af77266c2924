#pragma once

#include <optional>
#include <string>

#include "tables/descriptors/descriptor_reader.h"

/// What a dataset says of itself.
struct CRoutingMetaData {
    std::u16string vendor;
    std::u16string productName;
    std::u16string productVersion;
    std::u16string geography;
    std::u16string description;
    std::u16string time;
};

/// Reads the part "meta:MetaData" of a dataset's descriptor. None when there is none or it is malformed.
std::optional<CRoutingMetaData> LoadMetaData(const CDescriptorReader& reader);
