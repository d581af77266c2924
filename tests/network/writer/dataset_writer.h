#pragma once

#include <filesystem>
#include <vector>

#include "network/writer/numbering.h"

namespace writer {

/// Writes a whole dataset into a folder, the most detailed level first. "city.rs" and "city.rni" describe it.
/// Every street has the weights Length and Time and the fields SHAPE and NAME; by the ini file also the
/// fields Length2, its length, and RoadGroup, its class, with the speeds of kGroupSpeeds.
/// Descriptors and a style that are in the folder are replaced, unless `keepsSettings`.
void WriteDataset(const std::filesystem::path& folder, const std::vector<NumberedNetwork>& levels,
                  bool keepsSettings = false);

/// In miles a minute, by road class.
inline constexpr float kGroupSpeeds[] = {1.0F, 0.5F, 0.75F, 0.5F, 0.25F};

}  // namespace writer
