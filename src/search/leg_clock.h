#pragma once

#include <functional>

/// Clock times on a leg, after seconds of driving from its start and before its end. They are universal, in
/// days of the calendar of CMyDateTime.
struct SLegClock {
    std::function<double(float seconds)> fromStart;
    std::function<double(float seconds)> fromEnd;  ///< may be empty for searches
};

/// Makes the clock of a leg that takes about so many seconds to drive.
using MakeLegClock = std::function<SLegClock(float seconds)>;
