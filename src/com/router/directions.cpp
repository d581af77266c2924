#include "com/router/directions.h"

#include <cmath>

namespace com {

namespace {

double ConvertMiles(double miles, int32_t unit) {
    constexpr double kMetresPerMile = 1609.33;
    switch (unit) {
        case ktKilometers: return miles * kMetresPerMile / 1000;
        case ktMeters: return miles * kMetresPerMile;
        case ktFeet: return miles * 5280;
        case ktYards: return miles * 1760;
        default: return miles;
    }
}

/// A span as a time of day, or from a day on as a date.
DATE ToDate(double seconds) {
    constexpr double kSecondsPerDay = 86400;
    constexpr double kFirstOfJanuary2000 = 36526;
    // Sums of times fall just short of whole seconds.
    constexpr double kRounding = 0.0005;
    const double days = std::trunc(seconds + kRounding) / kSecondsPerDay;
    return days < 1 ? days : kFirstOfJanuary2000 + days;
}

}  // namespace

HRESULT DrivingDirections::get_TotalLength(double* length) {
    return Give(ConvertMiles(totals_.miles, lengthUnit_), length);
}

HRESULT DrivingDirections::get_TotalTime(DATE* time) {
    return Give(ToDate(totals_.tripSeconds), time);
}

HRESULT DrivingDirections::get_DriveTime(DATE* time) {
    return Give(ToDate(totals_.driveSeconds), time);
}

}  // namespace com
