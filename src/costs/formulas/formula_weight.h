#pragma once

#include <optional>
#include <string_view>

#include "costs/weights/weights.h"

/// A weight of edges, still without a name, that a formula such as "Length / Speed * 60" computes from
/// others. It has no value where one of those has none, but a missing limit counts as 0. It depends on the
/// time when one of them does. None when the text is no formula or names something else than weights of
/// edges.
std::optional<CNetWeightInfoI> CompileFormulaWeight(std::u16string_view text,
                                                    const CNetWeightsCollectionI& weights);
