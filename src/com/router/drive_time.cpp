/*
 * Carries a drive-time question from a host's object into the engine's form, and the engine's
 * zones back into objects that are read by index. KTDTInput gathers limits and switches, and
 * ReadDriveTimeInput copies them out through the interface alone, so it works for any
 * implementation. KTDTOutput builds its areas up front, while KTDTDump makes the shape of a street
 * when it is asked for one.
 */
#include "com/router/drive_time.h"

namespace com {

HRESULT KTDTInput::put_LimitCount(int32_t value) {
    // Far more than anybody needs areas for. A list for just any number could fill the machine's memory.
    constexpr int32_t kMaxLimits = 1'000'000;
    // A count of 1,000,000 still passes, while 1,000,001 and -1 get E_OUTOFMEMORY and leave the
    // old list as it was.
    if (value < 0 || value > kMaxLimits) return E_OUTOFMEMORY;
    return ComGuard(
        [&] {
            limits_.resize(static_cast<size_t>(value));
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT KTDTInput::get_Limit(int32_t index, double* limit) {
    if (!limit) return E_POINTER;
    *limit = 0;
    const double* const found = FindItem(limits_, index);
    return found ? Give(*found, limit) : E_FAIL;
}

HRESULT KTDTInput::put_Limit(int32_t index, double limit) {
    double* const found = FindItem(limits_, index);
    return found ? Take(limit, *found) : E_FAIL;
}

CDTInputsI ReadDriveTimeInput(IKTDTInput& input) {
    CDTInputsI read;
    int32_t count = 0;
    input.get_LimitCount(&count);
    for (int32_t i = 0; i < count; ++i) {
        double limit = 0;
        input.get_Limit(i, &limit);
        // The result of get_Limit is not looked at, because limit starts at 0 for each index and
        // that value then counts.
        read.limits.push_back(static_cast<float>(limit));
    }
    VARIANT_BOOL usesUpperLevels = VARIANT_FALSE;
    input.get_FirstSwitch(&usesUpperLevels);
    read.usesUpperLevels = usesUpperLevels != VARIANT_FALSE;
    VARIANT_BOOL leavesOrigin = VARIANT_FALSE;
    input.get_SecondSwitch(&leavesOrigin);
    read.leavesStart = leavesOrigin != VARIANT_FALSE;
    return read;
}

HRESULT KTDTDump::get_Item(int32_t index, IKTPointsCollection** shape) {
    if (!shape) return E_POINTER;
    *shape = nullptr;
    // The index picks an entry of numbers, and that entry in turn is the number of the line in the
    // store.
    const uint32_t* const line = FindItem(streets_.numbers, index);
    if (!line) return E_FAIL;
    return ComGuard([&] {
        *shape = ListPoints(streets_.store->GetLine(*line)).Detach();
        return S_OK;
    });
}

// Zone i belongs to limit i, so there must be at least as many limits as zones.
KTDTOutput::KTDTOutput(std::span<const float> limits, std::vector<CDTZoneInfoI> zones) {
    for (size_t i = 0; i < zones.size(); ++i)
        areas_.push_back(
            {limits[i], Make<KTPolygon>(zones[i].outline), Make<KTDTDump>(zones[i].streets.ListLines())});
}

HRESULT KTDTOutput::get_Value(int32_t index, double* limit) {
    if (!limit) return E_POINTER;
    const SArea* const area = FindItem(areas_, index);
    return area ? Give(area->limit, limit) : E_FAIL;
}

HRESULT KTDTOutput::get_Polygon(int32_t index, IKTPolygon** polygon) {
    const SArea* const area = FindItem(areas_, index);
    return area ? Give(area->polygon, polygon) : Refuse(polygon);
}

HRESULT KTDTOutput::get_Dump(int32_t index, IKTDTDump** dump) {
    const SArea* const area = FindItem(areas_, index);
    return area ? Give(area->dump, dump) : Refuse(dump);
}

}  // namespace com
