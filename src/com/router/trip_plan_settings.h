#pragma once

#include <atomic>
#include <optional>

#include "com/object.h"
#include "directions/times/trip_plan_settings.h"

namespace com {

class TripPlanSettings final : public ComObject<ktclass::TripPlanSettings, S_FALSE, IKTTripPlanSettings> {
public:
    /// Trips start today at 9:00.
    TripPlanSettings();

    HRESULT get_Enabled(VARIANT_BOOL* value) override { return Give(isEnabled_, value); }
    HRESULT put_Enabled(VARIANT_BOOL value) override { return Take(value, isEnabled_); }
    HRESULT get_StartTime(DATE* value) override { return Give(start_, value); }
    HRESULT put_StartTime(DATE value) override { return Take(value, start_); }
    HRESULT get_DayStartTime(DATE* value) override { return Give(dayStart_, value); }
    HRESULT put_DayStartTime(DATE value) override;
    HRESULT get_DayEndTime(DATE* value) override { return Give(dayEnd_, value); }
    HRESULT put_DayEndTime(DATE value) override;
    HRESULT get_MinRemainingTime(int16_t* value) override { return Give(finishAllowance_, value); }
    HRESULT put_MinRemainingTime(int16_t value) override { return Take(value, finishAllowance_); }
    HRESULT get_UseRests(VARIANT_BOOL* value) override { return Give(hasRests_, value); }
    HRESULT put_UseRests(VARIANT_BOOL value) override { return Take(value, hasRests_); }
    HRESULT get_FirstRestSpan(int16_t* value) override { return Give(restLength_, value); }
    HRESULT put_FirstRestSpan(int16_t value) override { return Take(value, restLength_); }
    HRESULT get_SecondRestSpan(int16_t* value) override { return Give(drivingSpan_, value); }
    HRESULT put_SecondRestSpan(int16_t value) override { return Take(value, drivingSpan_); }

    /// Hands the settings to a router. What is off is reset, but the spans keep their values.
    void ApplyTo(STripPlanSettings& plan) const;
    /// When the trip begins. None when trips have no times, and for a date outside of the calendar.
    std::optional<double> GetStart() const;

private:
    // Hosts may see and set them while another thread searches.
    std::atomic<VARIANT_BOOL> isEnabled_ = VARIANT_FALSE;
    std::atomic<DATE> start_;
    std::atomic<DATE> dayStart_ = 9.0 / 24;
    std::atomic<DATE> dayEnd_ = 17.0 / 24;
    // In minutes.
    std::atomic<int16_t> finishAllowance_ = 0;
    std::atomic<int16_t> restLength_ = 15;
    std::atomic<int16_t> drivingSpan_ = 4;
    std::atomic<VARIANT_BOOL> hasRests_ = VARIANT_FALSE;
};

}  // namespace com
