/*
 * Keeps a host's wishes for the times of a trip and passes them on when Router::Solve runs.
 * ApplyTo fills the engine's plan with working hours and rests, and GetStart gives the moment of
 * departure. Both yield nothing while the settings are off.
 */
#include "com/router/trip_plan_settings.h"

#include "directions/times/trip_plan.h"
#include "framework/text/date_time.h"
#include "framework/util/error_report.h"

namespace com {

namespace {

/// Rounds to the nearest second. Midnight for a number that is no time.
DATE GetTimeOfDay(DATE time) {
    // Day 0 of a DATE is 30 December 1899, so setting that date leaves just the time: 45000.375
    // becomes 0.375, which is 9:00.
    const std::optional<SDateTimeFields> fields = CMyDateTime::ToBrokenDown(time);
    DATE timeOfDay = 0;
    if (fields)
        CMyDateTime::SetDateTime(1899, 12, 30, fields->hour, fields->minute, fields->second, timeOfDay);
    return timeOfDay;
}

double MinutesToDays(int16_t minutes) {
    return minutes / kMinutesPerDay;
}

}  // namespace

// Worked out once, so a router kept overnight still starts trips on the day it was made, until the
// host puts another start.
TripPlanSettings::TripPlanSettings() : start_(GetUsualStart()) {}

HRESULT TripPlanSettings::put_DayStartTime(DATE value) {
    // The host reads back the bare time of day, without the date it may have put.
    dayStart_ = GetTimeOfDay(value);
    return S_OK;
}

HRESULT TripPlanSettings::put_DayEndTime(DATE value) {
    dayEnd_ = GetTimeOfDay(value);
    return S_OK;
}

void TripPlanSettings::ApplyTo(STripPlanSettings& plan) const {
    // The plan still holds the values of the last solve. Without this, a second solve would have
    // two windows.
    plan.windows.clear();
    plan.finishAllowance = 0;
    plan.hasBreaks = false;
    if (isEnabled_ == VARIANT_FALSE) return;
    plan.windows.push_back({dayStart_, dayEnd_});
    plan.finishAllowance = MinutesToDays(finishAllowance_);
    if (hasRests_ == VARIANT_FALSE) return;
    plan.hasBreaks = true;
    plan.breakLength = MinutesToDays(restLength_);
    plan.drivingSpan = MinutesToDays(drivingSpan_);
}

std::optional<double> TripPlanSettings::GetStart() const {
    if (isEnabled_ == VARIANT_FALSE) return std::nullopt;
    const double start = CMyDateTime(start_).GetDaysPassed();
    // The seconds themselves are not used; this only tests whether the date can be expressed. If
    // not, the report is made and the solve goes on without times.
    if (CMyDateTime::ToSeconds(start)) return start;
    ReportError(u"StartTime",
                u"This is no date, so the trip has no times. Dates count days since 30 December 1899");
    return std::nullopt;
}

}  // namespace com
