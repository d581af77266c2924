#pragma once

#include <optional>
#include <string>
#include <vector>

#include "search/level/weight_evaluator.h"

/// Whether searches may go on in the next higher level.
///
/// They do so only when that level knows all that is in force below, or they would drive there as if nothing
/// were closed. And they stay where the roads above cost more by the mile than the others, as when a host
/// dislikes them.
class CWayUp {
public:
    /// `weights` are those of the search's own level, which must outlive this.
    CWayUp(CNetworkLevelI& level, const SSearchSettings& settings, const CWeightEvaluator& weights);

    bool IsOpen() const { return isOpen_; }
    /// The same for searches that ask what holds at some time. The first answer may take longer than a short
    /// search, see CTimesAbove.
    bool IsOpenByClock();

private:
    CNetworkLevelI& level_;
    bool isOpen_ = false;
    std::optional<bool> isOpenByClock_ = false;   ///< none until somebody asks
    std::vector<std::u16string> timedWeights_{};  ///< that may have other values at certain times
};
