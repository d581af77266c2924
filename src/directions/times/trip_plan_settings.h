#pragma once

#include <vector>

#include "framework/text/date_time.h"

/// Times of a trip that differ by no more than this, in days, are the same but for rounding.
inline constexpr double kMoment = 0.1 * kDaysPerSecond;

/// Hours of the day, as fractions of a day. Whole days are ignored. A window whose end is not after its start
/// runs past midnight, one whose ends are equal lasts a whole day.
struct STimeWindow {
    double from = 0.0;
    double to = 0.0;
};

/// When a driver works. Spans are in days.
struct STripPlanSettings {
    /// Whether the trip may have nights or rests.
    bool HavePauses() const { return !windows.empty() || hasBreaks; }

    double finishAllowance = 0.0;  ///< a trip that would end this soon after a break is finished without it
    std::vector<STimeWindow> windows{};  ///< none: at any time
    bool hasBreaks = true;
    double breakLength = 1.0 / 96;
    double drivingSpan = 1.0 / 6;  ///< from one break to the next
};
