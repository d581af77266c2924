#include "com/places/flag_creator.h"

#include "com/places/stop.h"

namespace com {

CRtFlagCreatorContextI FlagCreator::MakeContext(IKTRouterPoint& point, CRouterI& router) const {
    CRtFlagCreatorContextI context{.point = ReadPoint(&point), .searchMiles = searchMiles_};
    const std::vector<CRouterRestrictionI>& restrictions = router.GetSettings().restrictions;
    if (!restrictions.empty())
        context.restrictions.emplace(MakeFlagRestrictions(router.GetNetwork().GetLevel(0), restrictions));
    return context;
}

HRESULT FlagCreator::CreateFlag(IKTRouterPoint* point, IKTFlag** flag) {
    if (!point || !flag) return E_POINTER;
    *flag = nullptr;
    return router_->Use(
        *this,
        [&](CRouterI& router) {
            const std::optional<CRtFlag> found =
                CRtFlagCreatorI(router.GetStreets()).CreateFlag(MakeContext(*point, router));
            if (!found) return E_FAIL;
            *flag = Make<Flag>(*found).Detach();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT FlagCreator::CreateFlagWithBearingAndSpeed(IKTRouterPoint* point, double bearing, double tolerance,
                                                   double milesPerHour, double milliseconds, double* found,
                                                   IKTFlag** flag) {
    if (!point || !found || !flag) return E_POINTER;
    *flag = nullptr;
    const bool isValid = bearing >= 0 && bearing <= 360 && tolerance >= 0 && tolerance <= 180 &&
                         milesPerHour >= 0 && milliseconds >= 0;
    if (!isValid) return E_INVALIDARG;
    return router_->Use(
        *this,
        [&](CRouterI& router) {
            CRtFlagCreatorContextI context = MakeContext(*point, router);
            context.bearing = SBearing{bearing, tolerance};
            context.milesAhead = milliseconds / 1000 / 3600 * milesPerHour;
            const std::optional<CRtFlag> place = CRtFlagCreatorI(router.GetStreets()).CreateFlag(context);
            if (!place) return E_FAIL;
            *flag = Make<Flag>(*place).Detach();
            // When the tolerance allows any direction there is a flag, but no bearing.
            if (!place->heading) return E_FAIL;
            *found = *place->heading;
            return S_OK;
        },
        E_OUTOFMEMORY);
}

}  // namespace com
