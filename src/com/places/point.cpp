#include "com/places/point.h"

#include "framework/object/error.h"

namespace com {

SGeoPoint ReadPoint(IKTRouterPoint* point) {
    Require(point, kXJUnspecified, {}, u"There is no point");
    SGeoPoint place;
    point->get_X(&place.x);
    point->get_Y(&place.y);
    return place;
}

ComPtr<IKTPointsCollection> ListPoints(std::span<const SGeoPoint> places) {
    std::vector<ComPtr<IKTRouterPoint>> points;
    points.reserve(places.size());
    for (const SGeoPoint& place : places)
        points.push_back(Make<Point>(place));
    return Make<PointsCollection>(std::move(points));
}

}  // namespace com
