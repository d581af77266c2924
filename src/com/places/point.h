#pragma once

#include <span>

#include "com/object.h"
#include "com/places/object_list.h"
#include "framework/util/geo_extent.h"

namespace com {

class Point final : public ComObject<ktclass::Point, S_FALSE, IKTRouterPoint> {
public:
    explicit Point(SGeoPoint place = {}) : place_(place) {}

    HRESULT get_X(double* value) override { return Give(place_.x, value); }
    HRESULT put_X(double value) override { return Take(value, place_.x); }
    HRESULT get_Y(double* value) override { return Give(place_.y, value); }
    HRESULT put_Y(double value) override { return Take(value, place_.y); }

private:
    SGeoPoint place_;
};

/// A coordinate that the point does not answer is 0. Throws for a null point.
SGeoPoint ReadPoint(IKTRouterPoint* point);

using PointsCollection = ObjectList<ktclass::PointsCollection, IKTPointsCollection, IKTRouterPoint>;

ComPtr<IKTPointsCollection> ListPoints(std::span<const SGeoPoint> places);

}  // namespace com
