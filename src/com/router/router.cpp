/*
 * Answers a host's calls by passing them to the engine's router behind SharedRouter. Calls that
 * change that router or search the network run inside Use, which keeps other threads out and
 * refuses work during a search. Plain getters look at View instead, under the settings lock where
 * they show settings. Solve and SolveDriveTime follow one path: check the pointers, read the
 * host's objects into plain values, mark the search as begun, run the engine and wrap its result.
 */
#include "com/router/router.h"

#include "com/places/stop.h"
#include "com/router/drive_time.h"
#include "com/router/router_context.h"
#include "com/settings/restriction.h"
#include "framework/object/error_place.h"

namespace com {

namespace {

// Returns a copy, so that the lock is free again before the caller builds objects from it. A
// pointer into the list would dangle as soon as another thread removes an entry.
std::optional<CRouterRestrictionI> FindRestriction(SharedRouter& router, int32_t index) {
    const auto lock = router.LockSettings();
    const CRouterRestrictionI* const found = FindItem(router.View().GetSettings().restrictions, index);
    return found ? std::optional(*found) : std::nullopt;
}

}  // namespace

HRESULT Router::get_NetBarriers(IKTNetBarriersCollection** barriers) {
    return GiveKept(barriers_, barriers, [&] { return Make<NetBarriersCollection>(router_); });
}

HRESULT Router::get_NetAttributes(IKTNetAttributesCollection** attributes) {
    return GiveKept(attributes_, attributes, [&] { return ListAttributes(router_->View().GetCosts()); });
}

HRESULT Router::get_RoadPreferences(IKTRoadPreferences** preferences) {
    return GiveKept(roadPreferences_, preferences, [&] { return Make<RoadPreferences>(router_); });
}

HRESULT Router::get_SpeedGroups(IKTSpeedGroups** groups) {
    return GiveKept(speedGroups_, groups, [&] { return ListSpeedGroups(router_); });
}

HRESULT Router::get_NetAttributesAccess(IKTNetAttributesAccess** access) {
    return GiveKept(attributesAccess_, access, [&] { return Make<NetAttributesAccess>(router_); });
}

// The host gets the very object that Solve reads, so what it sets there holds for the next route.
HRESULT Router::get_TripPlanSettings(IKTTripPlanSettings** settings) {
    return Give(ComPtr<IKTTripPlanSettings>(tripPlanSettings_), settings);
}

HRESULT Router::get_Impedance(BSTR* name) {
    const auto lock = router_->LockSettings();
    return GiveText(router_->View().GetSettings().impedance, name);
}

HRESULT Router::put_Impedance(const char16_t* name) {
    return router_->Use(*this, [&](CRouterI& router) {
        const std::u16string_view impedance = GetText(name);
        // Held to the end of the body, so that get_Impedance on another thread sees the old name
        // or the new one, but never a half-written text.
        const auto lock = router_->LockSettings();
        Require(router.ChangeCosts().SetImpedance(impedance), kXJUnspecified, impedance,
                u"The network has no such cost");
        return S_OK;
    });
}

HRESULT Router::get_FlagCreator(IKTFlagCreator** creator) {
    return GiveKept(flagCreator_, creator, [&] { return Make<FlagCreator>(router_); });
}

HRESULT Router::AddRestriction(IKTRestriction* restriction) {
    if (!restriction) return E_POINTER;
    return router_->Use(*this, [&](CRouterI& router) {
        CRouterRestrictionI read;
        // The host's own code may run in here, so this comes before the lock. Any result but S_OK,
        // even S_FALSE, ends the call with nothing added.
        const HRESULT result = ReadRestriction(*restriction, read);
        if (result != S_OK) return result;
        // Copied for the message, as the same statement that may need it moves read away.
        const std::u16string weight = read.weight;
        const auto lock = router_->LockSettings();
        Require(router.ChangeCosts().AddRestriction(std::move(read)), kXJUnspecified, weight,
                u"The network has no such restriction, or it needs a value");
        return S_OK;
    });
}

HRESULT Router::ClearRestrictions() {
    return router_->Use(*this, [&](CRouterI& router) {
        const auto lock = router_->LockSettings();
        router.ChangeSettings().restrictions.clear();
        return S_OK;
    });
}

// Answers during a search too, as it takes the settings lock but does not go through Use.
HRESULT Router::get_RestrictionCount(int32_t* count) {
    const auto lock = router_->LockSettings();
    return Give(static_cast<int32_t>(router_->View().GetSettings().restrictions.size()), count);
}

HRESULT Router::get_Restriction(int32_t index, IKTRestriction** restriction) {
    if (!restriction) return E_POINTER;
    *restriction = nullptr;
    return ComGuard(
        [&] {
            const std::optional<CRouterRestrictionI> found = FindRestriction(*router_, index);
            if (!found) return E_INVALIDARG;
            // Asked for through the getter, so that the restriction draws on the collection that
            // this router keeps for the host. Success is judged by the pointer, not by the result.
            ComPtr<IKTNetAttributesCollection> attributes;
            get_NetAttributes(attributes.Put());
            if (!attributes) return E_OUTOFMEMORY;
            *restriction = ShowRestriction(*found, *attributes).Detach();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT Router::RemoveRestriction(int32_t index) {
    return router_->Use(*this, [&](CRouterI& router) {
        const auto lock = router_->LockSettings();
        std::vector<CRouterRestrictionI>& restrictions = router.ChangeSettings().restrictions;
        // FindItem turns down a negative index or one past the end, which erase must not get.
        // Later entries move down by one: once 0 is gone, the old 1 is the new 0, so whoever
        // removes several should begin with the highest.
        if (!FindItem(restrictions, index)) return E_INVALIDARG;
        restrictions.erase(restrictions.begin() + index);
        return S_OK;
    });
}

// Passes the host's U-turn policy and length unit to the engine. It changes the router, so it has
// to run inside Use. A policy out of range is skipped, and the engine keeps the one it had.
void Router::ApplyModes(CRouterI& router) {
    // Read once, since another thread may put a new value between the check and the cast. The
    // engine counts policies from one less than hosts do.
    const int32_t uTurns = uTurnPolicy_;
    if (uTurns >= ktUTurnsNever && uTurns <= ktUTurnsAtDeadEnds)
        router.ChangeSettings().uTurns = static_cast<UTurns>(uTurns - 1);
    // The subtraction below is unsigned, so no number from a host can overflow it: 0 wraps round
    // to 4294967295.
    CDirGeneratorI& directions = router.GetDirectionsGenerator();
    // Hosts count the units from 1, and only styles choose nautical miles.
    const auto unit = static_cast<DistanceUnit>(lengthUnit_ - 1U);
    // When the dataset does not know the unit, hosts see which one is in use instead.
    if (unit == DistanceUnit::nauticalMile || !directions.SetLengthUnits(unit))
        lengthUnit_ = static_cast<int32_t>(directions.GetLengthUnits()) + 1;
}

// The member pointer picks the text, so all the metadata getters share one check: a dataset
// without metadata gives E_FAIL. No lock is taken, as metadata is no setting and does not change.
HRESULT Router::GiveMetaData(std::u16string CRoutingMetaData::*field, BSTR* text) const {
    if (!text) return E_POINTER;
    const std::optional<CRoutingMetaData>& metaData = router_->View().GetMetaData();
    return metaData ? GiveText((*metaData).*field, text) : E_FAIL;
}

// Whatever goes wrong in these three, hosts get S_OK and null.

HRESULT Router::OptimizeStops(IKTStopsCollection* stops, IKTStopsCollection** ordered) {
    if (!ordered) return E_POINTER;
    *ordered = nullptr;
    if (!stops) return E_POINTER;
    // The last argument, S_OK, is what a failure in the body turns into. Use itself still gives
    // E_FAIL during a search or while another thread has the router, and ordered is null then.
    return router_->Use(
        *this,
        [&](CRouterI& router) {
            const std::vector<CRtStop> places = ReadStops(*stops);
            // OrderStops yields positions in places: for 0, 2, 1 the host gets new stops made from
            // the first, third and second, not its own objects. The list is complete before
            // ordered is set, so a failure halfway leaves null.
            std::vector<ComPtr<IKTStop>> result;
            for (const uint32_t index : router.OrderStops(places))
                result.push_back(Make<Stop>(places[index]));
            *ordered = Make<StopsCollection>(std::move(result)).Detach();
            return S_OK;
        },
        S_OK);
}

HRESULT Router::Solve(IKTStopsCollection* stops, IKTProgressSink* sink, IKTDirections** directions) {
    if (!directions) return E_POINTER;
    *directions = nullptr;
    if (!stops) return E_POINTER;
    return router_->Use(
        *this,
        [&](CRouterI& router) {
            std::vector<CRtStop> places = ReadStops(*stops);
            // Has to come before front() below, which needs at least one stop.
            Require(places.size() >= 2, kXJUnspecified, {}, u"A route needs two stops or more");
            // The search works with this copy, so trip plan settings that a host changes meanwhile
            // count from the next solve on.
            tripPlanSettings_->ApplyTo(router.GetTripPlanSettings());
            // Replaces whatever time the first stop brought along, with none when trip plans are
            // off or the start is no date.
            places.front().time = tripPlanSettings_->GetStart();
            ApplyModes(router);
            // Until the body ends, and so while the directions are built too, calls that reach Use
            // from the host's sink get E_FAIL. The variable is needed: without it the mark would
            // be gone at once.
            const auto search = router_->BeginSearch();
            CRouterUICntx context(sink);
            const std::optional<CResultRouteI> route = router.Solve(places, &context);
            // A search without a route is no failure: the host gets S_OK and null.
            if (!route) return S_OK;
            *directions = Make<DrivingDirections>(router.BuildDirections(places, *route, &context)).Detach();
            return S_OK;
        },
        S_OK);
}

HRESULT Router::SolveDriveTime(IKTDTInput* input, IKTProgressSink* sink, IKTDTOutput** output) {
    if (!output) return E_POINTER;
    *output = nullptr;
    if (!input) return E_POINTER;
    return router_->Use(
        *this,
        [&](CRouterI& router) {
            ComPtr<IKTFlag> origin;
            input->get_Origin(origin.Put());
            // Input and origin may be objects of the host's own, so they are read in full before
            // the search begins.
            const CDTInputsI question = ReadDriveTimeInput(*input);
            const CRtFlag place = AtPlace(u"Origin", [&] { return ReadFlag(origin.Get()); });
            const auto search = router_->BeginSearch();
            CRouterUICntx context(sink);
            std::optional<std::vector<CDTZoneInfoI>> zones = router.SolveDriveTime(place, question, &context);
            // Has to stand before zones is dereferenced. The limits go along to the output, which
            // pairs them with the zones by position.
            Require(zones.has_value(), kXJUnspecified, {},
                    u"The limits do not rise from above 0, or no street can be reached");
            *output = Make<KTDTOutput>(question.limits, *std::move(zones)).Detach();
            return S_OK;
        },
        S_OK);
}

}  // namespace com
