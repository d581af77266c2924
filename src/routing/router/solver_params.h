#pragma once

#include <string>
#include <vector>

#include "search/search_settings.h"
#include "tables/dataset.h"

/// When searches leave the levels of a dataset for the next higher ones, as its descriptor says it: by the
/// numbers AreaMin, AreaMax and ExitsMin of each level.
std::vector<SSolverLevelParams> ReadSolverParams(const SNetworkDataset& dataset,
                                                 const std::u16string& descriptor);
