/*
 * Weighs two waves at intervals: once either has gone on well past its first exits, each check
 * adds an estimate of the final search size, and the mean decides along with both waves.
 */
#include "search/waves/exit_criteria.h"

bool CExitCriteria::HasSeenEnough(const CSimpleWave& wave, std::optional<float>& radiusAtExit) const {
    constexpr uint32_t kLargeArea = 1000;
    constexpr uint32_t kSmallArea = 50;
    if (wave.exitCount == 0) return false;
    // Stays as first noted until Reset, so later growth is measured against it.
    if (!radiusAtExit) radiusAtExit = wave.radius;
    const bool hasGoneOn =
        wave.edgeCount > kLargeArea || (wave.edgeCount >= kSmallArea && wave.radius >= 2 * *radiusAtExit);
    return hasGoneOn && wave.exitCount >= params_.exitsMin && wave.edgeCount >= params_.areaMin;
}

bool CExitCriteria::Check(const CSimpleWave& forward, const CSimpleWave& backward,
                          const std::function<double()>& getMilesCovered) {
    // Both are asked before the test, since each call may also note a radius.
    const bool forwardHas = HasSeenEnough(forward, radiiAtExit_[0]);
    const bool backwardHas = HasSeenEnough(backward, radiiAtExit_[1]);
    if (!forwardHas && !backwardHas) return false;
    const double covered = getMilesCovered();
    const double share = covered > 0 ? std::min(covered / milesBetweenStops_, 1.0) : 1.0;
    const double shareOfArea = growth_ == Growth::even ? share : share * share;
    // With 300 edges at half the way, even growth gives 600 and squared growth 1200.
    estimateSum_ += (forward.edgeCount + backward.edgeCount) / shareOfArea;
    ++estimates_;
    return estimateSum_ / estimates_ > params_.areaMax && forwardHas && backwardHas;
}

void CExitCriteria::Reset(uint32_t exitsMin) {
    params_.exitsMin = exitsMin;
    radiiAtExit_ = {};
    estimateSum_ = 0;
    estimates_ = 0;
}
