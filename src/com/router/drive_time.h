/*
 * Holds the question and the answer of a drive-time search as objects for hosts. A new KTDTInput
 * has no origin, no limits and both switches on. ReadDriveTimeInput turns it into the engine's
 * form but leaves out the origin, which the caller has to read on its own. The answer is a
 * KTDTOutput, which keeps for each area its limit, its outline as a KTPolygon and its streets as a
 * KTDTDump.
 */
#pragma once

#include <vector>

#include "com/places/point.h"
#include "search/drive_time/drive_time_solver.h"

namespace com {

// The number of limits comes before the limits: after put_LimitCount(3) the indexes 0 to 2 can be
// set, while put_Limit on a new object gives E_FAIL.
class KTDTInput final : public ComObject<ktclass::KTDTInput, E_FAIL, IKTDTInput> {
public:
    HRESULT get_Origin(IKTFlag** value) override { return Give(origin_, value); }
    HRESULT put_Origin(IKTFlag* value) override { return Take(value, origin_); }
    HRESULT get_LimitCount(int32_t* value) override {
        return Give(static_cast<int32_t>(limits_.size()), value);
    }
    /// New limits are 0.
    HRESULT put_LimitCount(int32_t value) override;
    HRESULT get_Limit(int32_t index, double* limit) override;
    HRESULT put_Limit(int32_t index, double limit) override;
    HRESULT get_FirstSwitch(VARIANT_BOOL* value) override { return Give(usesUpperLevels_, value); }
    HRESULT put_FirstSwitch(VARIANT_BOOL value) override { return Take(value, usesUpperLevels_); }
    HRESULT get_SecondSwitch(VARIANT_BOOL* value) override { return Give(leavesOrigin_, value); }
    HRESULT put_SecondSwitch(VARIANT_BOOL value) override { return Take(value, leavesOrigin_); }

private:
    ComPtr<IKTFlag> origin_{};
    std::vector<double> limits_{};
    VARIANT_BOOL usesUpperLevels_ = VARIANT_TRUE;
    VARIANT_BOOL leavesOrigin_ = VARIANT_TRUE;
};

/// The question as the engine knows it, without the place. Hosts may pass objects of their own: values that
/// these do not answer are 0.
CDTInputsI ReadDriveTimeInput(IKTDTInput& input);

class KTPolygon final : public FixedList<ktclass::KTPolygon, E_FAIL, IKTPolygon, IKTPointsCollection> {
public:
    /// One part, the outline.
    explicit KTPolygon(std::span<const SGeoPoint> outline) : FixedList({ListPoints(outline)}) {}
};

/// The streets of an area.
class KTDTDump final : public ComObject<ktclass::KTDTDump, E_FAIL, IKTDTDump> {
public:
    explicit KTDTDump(SDTLines streets) : streets_(std::move(streets)) {}

    HRESULT get_Count(int32_t* count) override {
        return Give(static_cast<int32_t>(streets_.numbers.size()), count);
    }
    HRESULT get_Item(int32_t index, IKTPointsCollection** shape) override;

private:
    // The line numbers mean something only together with the store that they are looked up in, so
    // both are kept as one.
    SDTLines streets_;
};

class KTDTOutput final : public ComObject<ktclass::KTDTOutput, E_FAIL, IKTDTOutput> {
public:
    /// An area for each limit.
    KTDTOutput(std::span<const float> limits, std::vector<CDTZoneInfoI> zones);

    HRESULT get_Count(int32_t* count) override { return Give(static_cast<int32_t>(areas_.size()), count); }
    HRESULT get_Value(int32_t index, double* limit) override;
    HRESULT get_Polygon(int32_t index, IKTPolygon** polygon) override;
    HRESULT get_Dump(int32_t index, IKTDTDump** dump) override;

private:
    // The limit is the float that the engine searched with, widened again: a host that put 0.1
    // reads about 0.100000001 here. Polygon and dump are made in the constructor, so asking twice
    // does not build them twice.
    struct SArea {
        double limit;
        ComPtr<IKTPolygon> polygon;
        ComPtr<IKTDTDump> dump;
    };

    std::vector<SArea> areas_{};
};

}  // namespace com
