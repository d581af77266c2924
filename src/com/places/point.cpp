#include "com/places/point.h"

#include "framework/object/error.h"

namespace com {

SGeoPoint ReadPoint(IKTRouterPoint* point) {
    ThrowIfNullArg(point);
    SGeoPoint place;
    point->get_X(&place.x);
    point->get_Y(&place.y);
    return place;
}

}  // namespace com
