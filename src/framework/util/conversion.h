#pragma once

#include <span>

#include "framework/object/counted.h"
#include "framework/util/geo_extent.h"

/// Turns the coordinates of one system into those of another and back, in place. Each operation answers false
/// when there is no proper result; the coordinates are good for nothing then.
class CPrjConversionI {
public:
    virtual CMyUnknownI* GetUnknown() = 0;

    virtual bool ConvertExtent(SGeoExtent& extent) const = 0;
    virtual bool ConvertPoints(std::span<SGeoPoint> points) const = 0;
    /// Refuses points that are not on the earth or, where the result is in degrees, not in one region of it.
    virtual bool ConvertPointsChecked(std::span<SGeoPoint> points) const = 0;
    virtual bool InverseExtent(SGeoExtent& extent) const = 0;
    virtual bool InversePoints(std::span<SGeoPoint> points) const = 0;
    virtual bool InversePointsChecked(std::span<SGeoPoint> points) const = 0;

    bool ConvertPoint(SGeoPoint& point) const { return ConvertPoints({&point, 1}); }
    bool InversePoint(SGeoPoint& point) const { return InversePoints({&point, 1}); }

protected:
    ~CPrjConversionI() = default;
};
