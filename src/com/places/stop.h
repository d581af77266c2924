#pragma once

#include <string>

#include "com/places/object_list.h"
#include "com/places/point.h"
#include "routing/places/stop.h"

namespace com {

class Flag final : public ComObject<ktclass::Flag, S_FALSE, IKTFlag> {
public:
    explicit Flag(const CRtFlag& flag);

    HRESULT get_EdgeID(int32_t* value) override { return Give(record_, value); }
    HRESULT put_EdgeID(int32_t value) override { return Take(value, record_); }
    HRESULT get_Position(float* value) override { return Give(percent_, value); }
    HRESULT put_Position(float value) override { return Take(value, percent_); }
    HRESULT get_Side(int32_t* value) override { return Give(side_, value); }
    HRESULT put_Side(int32_t value) override { return Take(value, side_); }
    HRESULT get_Point(IKTRouterPoint** value) override { return Give(point_, value); }
    HRESULT put_Point(IKTRouterPoint* value) override { return Take(value, point_); }

private:
    int32_t record_;
    float percent_;
    int32_t side_;
    ComPtr<IKTRouterPoint> point_;
};

class Stop final : public ComObject<ktclass::Stop, S_FALSE, IKTStop> {
public:
    Stop() = default;
    explicit Stop(const CRtStop& stop);

    HRESULT get_ID(int32_t* value) override { return Give(id_, value); }
    HRESULT put_ID(int32_t value) override { return Take(value, id_); }
    /// Null without a name.
    HRESULT get_Name(BSTR* name) override;
    HRESULT put_Name(const char16_t* name) override;
    HRESULT get_Flag(IKTFlag** value) override { return Give(flag_, value); }
    HRESULT put_Flag(IKTFlag* value) override { return Take(value, flag_); }
    HRESULT get_StayTime(int16_t* value) override { return Give(minutesThere_, value); }
    HRESULT put_StayTime(int16_t value) override { return Take(value, minutesThere_); }
    HRESULT get_StopValue(double* value) override { return Give(milesStraightAhead_, value); }
    HRESULT put_StopValue(double value) override;
    HRESULT get_UseFlagSide(VARIANT_BOOL* value) override {
        return Give(keepsSide_ ? VARIANT_TRUE : VARIANT_FALSE, value);
    }
    HRESULT put_UseFlagSide(VARIANT_BOOL value) override {
        keepsSide_ = value == VARIANT_TRUE;
        return S_OK;
    }

private:
    int32_t id_ = 0;
    std::optional<std::u16string> name_{};
    ComPtr<IKTFlag> flag_{};
    int16_t minutesThere_ = 0;
    double milesStraightAhead_ = 0;
    bool keepsSide_ = false;
};

using StopsCollection = ObjectList<ktclass::StopsCollection, IKTStopsCollection, IKTStop>;

/// The stops as the engine knows them. Hosts may pass objects of their own: values that these do not answer
/// are 0. Throws for a missing stop, and for one without a flag or a point.
std::vector<CRtStop> ReadStops(IKTStopsCollection& stops);
/// Throws for no flag, and for one without a point.
CRtFlag ReadFlag(IKTFlag* flag);

}  // namespace com
