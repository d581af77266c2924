#include "com/places/stop.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/util/truncate.h"
#include "routing/router/no_way.h"

namespace com {

namespace {

// Hosts count the sides of a street from 1.

int32_t ToHost(StreetSide side) {
    return static_cast<int32_t>(side) + 1;
}

StreetSide FromHost(int32_t side) {
    return side == ktSideLeft    ? StreetSide::left
           : side == ktSideRight ? StreetSide::right
                                 : StreetSide::unknown;
}

CRtStop ReadStop(IKTStop& stop) {
    int32_t id = 0;
    stop.get_ID(&id);
    Bstr name;
    stop.get_Name(name.Put());
    int16_t minutesThere = 0;
    stop.get_StayTime(&minutesThere);
    double milesStraightAhead = 0;
    stop.get_StopValue(&milesStraightAhead);
    VARIANT_BOOL keepsSide = VARIANT_FALSE;
    stop.get_UseFlagSide(&keepsSide);
    ComPtr<IKTFlag> flag;
    stop.get_Flag(flag.Put());
    return {.flag = ReadFlag(flag.Get()),
            .id = static_cast<uint32_t>(id),
            .name = std::u16string(name.View()),
            .secondsThere = std::max<int16_t>(minutesThere, 0) * 60.0,
            .keepsSide = keepsSide == VARIANT_TRUE,
            .milesStraightAhead = milesStraightAhead};
}

}  // namespace

CRtFlag ReadFlag(IKTFlag* flag) {
    Require(flag, kXJUnspecified, {}, u"There is no flag");
    int32_t record = 0;
    flag->get_EdgeID(&record);
    float percent = 0;
    flag->get_Position(&percent);
    int32_t side = 0;
    flag->get_Side(&side);
    ComPtr<IKTRouterPoint> point;
    flag->get_Point(point.Put());
    return {.record = static_cast<uint32_t>(record),
            .percent = percent,
            .point = ReadPoint(point.Get()),
            .side = FromHost(side)};
}

std::vector<CRtStop> ReadStops(IKTStopsCollection& stops) {
    const ComPtr<IKTStopsCollection> kept(&stops);  // a stop may release the list while it is read
    int32_t count = 0;
    stops.get_Count(&count);
    std::vector<CRtStop> read;
    for (int32_t i = 0; i < count; ++i) {
        ComPtr<IKTStop> stop;
        stops.get_Item(i, stop.Put());
        AtPlace(NumberStop(static_cast<size_t>(i)), [&] {
            Require(bool{stop}, kXJUnspecified, {}, u"There is no such stop");
            read.push_back(ReadStop(*stop));
        });
    }
    return read;
}

Flag::Flag(const CRtFlag& flag)
    : record_(static_cast<int32_t>(flag.record)),
      percent_(flag.percent),
      side_(ToHost(flag.side)),
      point_(Make<Point>(flag.point)) {}

Stop::Stop(const CRtStop& stop)
    : id_(static_cast<int32_t>(stop.id)),
      minutesThere_(TruncateTo<int16_t>(stop.secondsThere / 60)),
      milesStraightAhead_(stop.milesStraightAhead),
      keepsSide_(stop.keepsSide) {
    if (!stop.name.empty()) name_ = stop.name;
    if (stop.flag) flag_ = Make<Flag>(*stop.flag);
}

HRESULT Stop::get_Name(BSTR* name) {
    if (!name) return E_POINTER;
    *name = nullptr;
    return name_ ? GiveText(*name_, name) : S_OK;
}

HRESULT Stop::put_Name(const char16_t* name) {
    return ComGuard(
        [&] {
            name_ = name ? std::optional<std::u16string>(name) : std::nullopt;
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT Stop::put_StopValue(double value) {
    if (!std::isfinite(value) || value < 0) return E_INVALIDARG;
    milesStraightAhead_ = value;
    return S_OK;
}

}  // namespace com
