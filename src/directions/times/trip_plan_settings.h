#pragma once

#include <vector>

#include "framework/text/date_time.h"

/// What the times of a trip differ by at most when only rounding makes them differ, in days.
inline constexpr double kMoment = 0.1 * kDaysPerSecond;

/// Hours of the day, as fractions of a day; whole days do not count. A window whose end is not after its
/// start runs past midnight, one whose ends are equal lasts a whole day.
struct STimeWindow {
    double from = 0.0;
    double to = 0.0;
};

/// When a driver works. Spans are in days.
struct STripPlanSettings {
    double finishAllowance = 0.0;  ///< a trip that would end this soon after a break is finished without it
    std::vector<STimeWindow> windows{};  ///< none: at any time
    bool hasBreaks = true;
    double breakLength = 1.0 / 96;
    double drivingSpan = 1.0 / 6;  ///< from one break to the next
};
