/*
 * Adds and removes barriers on the router's network for a host. Each change runs inside the
 * router's Use, and the host's number is the key by which a barrier is removed later.
 */
#include "com/settings/barriers.h"

#include "com/places/point.h"
#include "framework/object/error.h"
#include "routing/places/flag_creator.h"

namespace com {

HRESULT NetBarriersCollection::Add(IKTNetBarrier* barrier) {
    if (!barrier) return E_POINTER;
    return router_->Use(*this, [&](CRouterI& router) {
        int32_t id = 0;
        barrier->get_ID(&id);
        ComPtr<IKTRouterPoint> point;
        barrier->get_Point(point.Put());
        const std::optional<CRtFlag> flag =
            CRtFlagCreatorI(router.GetStreets()).CreateFlag({.point = ReadPoint(point.Get())});
        // Without a street for the point nothing is added.
        if (!flag) return E_FAIL;
        // Add and Remove convert the number alike, so a negative one still matches: -1 is
        // 4294967295 in both.
        router.GetNetwork().GetBarriers().AddBarrier(flag->record, flag->percent, static_cast<uint32_t>(id));
        return S_OK;
    });
}

HRESULT NetBarriersCollection::Remove(int32_t id) {
    return router_->Use(*this, [&](CRouterI& router) {
        router.GetNetwork().GetBarriers().RemoveBarrier(static_cast<uint32_t>(id));
        return S_OK;
    });
}

HRESULT NetBarriersCollection::Clear() {
    return router_->Use(*this, [&](CRouterI& router) {
        router.GetNetwork().GetBarriers().RemoveAllBarriers();
        return S_OK;
    });
}

}  // namespace com
