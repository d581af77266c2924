/*
 * Lets the host call back into the library while one of its own calls is still running, either
 * from a progress sink or from a host object that the library reads or releases. Two promises are
 * checked. Calls that would disturb a running search are refused with E_FAIL and change nothing,
 * and a host may drop its references in the middle of a call, even the last one, without harm to
 * that call. The fixture fetches its interfaces up front, since the callbacks work on them while
 * the search runs.
 */
#include <algorithm>

#include "com/com_route.h"

namespace {

/// Calls every method with which a host could disturb a search, from within that search.
class CallsDuringASearch : public ComRoute {
protected:
    // The point lies in the town and the question is complete, so nothing in CallAll can fail
    // merely because its arguments are bad.
    CallsDuringASearch() {
        Open("city.rni");  // which has speed groups
        router_->get_FlagCreator(flags_.Put());
        router_->get_NetBarriers(barriers_.Put());
        router_->get_NetAttributesAccess(access_.Put());
        router_->get_RoadPreferences(preferences_.Put());
        ComPtr<IKTSpeedGroups> speeds;
        router_->get_SpeedGroups(speeds.Put());
        speeds->get_Item(0, speed_.Put());
        ComPtr<IKTNetAttributesCollection> attributes;
        router_->get_NetAttributes(attributes.Put());
        ComPtr<IKTNetAttribute> attribute;
        attributes->get_Item(0, attribute.Put());
        restriction_->put_Attribute(attribute.Get());
        point_->put_X(10);
        point_->put_Y(50);
        barrier_->put_Point(point_.Get());
        question_->put_Origin(PutFlag(1.5, 0).Get());
        question_->put_LimitCount(1);
        question_->put_Limit(0, 1000);
        setup_ = router_.Query<IKTRouterSetup>();
        areaRouter_ = router_.Query<IKTDTRouter>();
    }

    // Without a sink it gives an undisturbed area; with one, the callback runs inside this very
    // call.
    ComPtr<IKTDTOutput> FindArea(IKTProgressSink* sink = nullptr) {
        ComPtr<IKTDTOutput> area;
        EXPECT_EQ(areaRouter_->SolveDriveTime(question_.Get(), sink, area.Put()), S_OK);
        return area;
    }

    // Needs stops_ and area_ to be set beforehand, since it solves with the one and reads streets
    // from the other.
    void CallAll() {
        ComPtr<IKTDirections> route;
        ComPtr<IKTStopsCollection> ordered;
        ComPtr<IKTDTOutput> area;
        ComPtr<IKTFlag> flag;
        double bearing = 0;
        VARIANT value{};
        // The calls are all made in the order of the list while the array is filled; the results
        // are compared afterwards, so each failure names its method.
        const std::pair<const char*, HRESULT> refused[] = {
            {"Solve", router_->Solve(stops_.Get(), nullptr, route.Put())},
            {"OptimizeStops", router_->OptimizeStops(stops_.Get(), ordered.Put())},
            {"SolveDriveTime", areaRouter_->SolveDriveTime(question_.Get(), nullptr, area.Put())},
            {"Impedance", router_->put_Impedance(u"Length")},
            {"AddRestriction", setup_->AddRestriction(restriction_.Get())},
            {"ClearRestrictions", setup_->ClearRestrictions()},
            {"RemoveRestriction", setup_->RemoveRestriction(0)},
            {"DirectionsLengthUnits", setup_->put_DirectionsLengthUnits(ktYards)},
            {"Preference", preferences_->put_Preference(1, 90)},
            {"Speed", speed_->put_Speed(2)},
            {"Add", barriers_->Add(barrier_.Get())},
            {"Remove", barriers_->Remove(0)},
            {"Clear", barriers_->Clear()},
            {"CreateFlag", flags_->CreateFlag(point_.Get(), flag.Put())},
            {"CreateFlagWithBearing",
             flags_->CreateFlagWithBearing(point_.Get(), 90, 90, &bearing, flag.Put())},
            {"AttributeValue", access_->AttributeValue(u"Length", 0, &value)},
        };
        for (const auto& [method, result] : refused)
            EXPECT_EQ(result, E_FAIL) << method;

        // What only shows or keeps something works as ever.
        ComPtr<IKTRestriction> shown;
        // The entry at index 0 is still there, so the refused ClearRestrictions and
        // RemoveRestriction really left the list alone.
        EXPECT_EQ(setup_->get_Restriction(0, shown.Put()), S_OK);
        float speed = 0;
        EXPECT_EQ(speed_->get_Speed(&speed), S_OK);
        EXPECT_EQ(setup_->put_UTurnPolicy(ktUTurnsNever), S_OK);
        // Puts back ktUTurnsAlways, so that later searches do not run with the policy set just
        // before.
        EXPECT_EQ(setup_->put_UTurnPolicy(ktUTurnsAlways), S_OK);
        ComPtr<IKTDTDump> streets;
        EXPECT_EQ(area_->get_Dump(0, streets.Put()), S_OK);
        ComPtr<IKTPointsCollection> street;
        EXPECT_EQ(streets->get_Item(0, street.Put()), S_OK);

        // Another router works beside it.
        ComPtr<IKTRouter> other;
        // The refusal concerns the router that is searching, not the library: a second router
        // solves the same stops in the meantime.
        EXPECT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path("city.rs").c_str(),
                                                                          other.Put()),
                  S_OK);
        EXPECT_EQ(other->Solve(stops_.Get(), nullptr, route.Put()), S_OK);
        EXPECT_TRUE(route);
    }
    // Drops each pointer that ties the fixture to the router and its search. A further run finds
    // them null already.
    void ReleaseAll() {
        router_ = nullptr;
        setup_ = nullptr;
        areaRouter_ = nullptr;
        flags_ = nullptr;
        barriers_ = nullptr;
        access_ = nullptr;
        preferences_ = nullptr;
        speed_ = nullptr;
        area_ = nullptr;
        stops_ = nullptr;
        question_ = nullptr;
    }

    ComPtr<IKTRouterSetup> setup_;
    ComPtr<IKTDTRouter> areaRouter_;
    ComPtr<IKTFlagCreator> flags_;
    ComPtr<IKTNetBarriersCollection> barriers_;
    ComPtr<IKTNetAttributesAccess> access_;
    ComPtr<IKTRoadPreferences> preferences_;
    ComPtr<IKTSpeedGroup> speed_;
    // These three are const because ReleaseAll leaves them alone; the pointers that it resets
    // cannot be.
    const ComPtr<IKTRouterPoint> point_ = library_.Create<ktclass::Point>();
    const ComPtr<IKTNetBarrier> barrier_ = library_.Create<ktclass::NetBarrier>();
    const ComPtr<IKTRestriction> restriction_ = library_.Create<ktclass::Restriction>();
    ComPtr<IKTDTInput> question_ = library_.Create<ktclass::KTDTInput>();
    ComPtr<IKTStopsCollection> stops_;
    ComPtr<IKTDTOutput> area_;
};

// Gives 0 for a missing route, so a check for more than 0 also proves that there is one.
double GetLength(const ComPtr<IKTDirections>& route) {
    double length = 0;
    if (route) route->get_TotalLength(&length);
    return length;
}

TEST_F(CallsDuringASearch, DoNotDisturbIt) {
    stops_ = MakeStops({{1.5, 0}, {0.5, 2}});
    area_ = FindArea();
    // The length from an undisturbed search, which the disturbed one and the one after it must
    // match exactly.
    const double length = GetLength(Solve(stops_));
    EXPECT_GT(length, 0);
    Sink sink(kNever, [&] { CallAll(); });
    EXPECT_EQ(GetLength(Solve(stops_, &sink)), length);
    EXPECT_TRUE(FindArea(&sink));
    // Shows that the refused changes of impedance, speed and preference did not take effect late,
    // after the search.
    EXPECT_EQ(GetLength(Solve(stops_)), length);
    // The same call was refused during the search; the lock has to end with it.
    EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
}

TEST_F(CallsDuringASearch, MayReleaseEverything) {
    stops_ = MakeStops({{1.5, 0}, {0.5, 2}});
    area_ = FindArea();
    Sink sink(kNever, [&] { ReleaseAll(); });
    // The arguments of a call are the caller's to keep.
    const ComPtr<IKTStopsCollection> stops = stops_;
    // The route must be complete and readable although the router was released while computing it.
    EXPECT_GT(GetLength(Solve(stops, &sink)), 0);
    // Also proves that the sink was called; otherwise router_ would still be set.
    EXPECT_FALSE(router_);
}

TEST_F(CallsDuringASearch, MayReleaseEverythingWhileAnAreaIsSought) {
    Sink sink(kNever, [&] { ReleaseAll(); });
    // Keeps the question alive as a caller would, since the sink resets question_.
    const ComPtr<IKTDTInput> question = question_;
    EXPECT_TRUE(FindArea(&sink));
    EXPECT_FALSE(areaRouter_);
}

/// A corner of the town that does something when it is read, and when it is released.
class RestlessPoint final : public HostObject<IKTRouterPoint> {
public:
    explicit RestlessPoint(std::function<void()> act) : act_(std::move(act)) {}

    // The points live on the stack of a test, so nothing is counted or deleted. The action may run
    // several times and therefore has to bear repetition, as setting pointers to null does.
    uint32_t Release() override {
        act_();
        return 1;
    }
    HRESULT get_X(double* value) override {
        // Acts before it gives its value, so the library has to go on with the rest of the read
        // after the action.
        act_();
        *value = 10;
        return S_OK;
    }
    HRESULT get_Y(double* value) override {
        *value = 50;
        return S_OK;
    }
    // The library is only meant to read the point.
    HRESULT put_X(double) override { return E_NOTIMPL; }
    HRESULT put_Y(double) override { return E_NOTIMPL; }

private:
    std::function<void()> act_;
};

TEST_F(ComRoute, MayBeReleasedByObjectsThatItReads) {
    ComPtr<IKTFlagCreator> flags;
    router_->get_FlagCreator(flags.Put());
    // Drops the router and the very flag creator whose CreateFlag is reading the point, so the
    // creator has to stay alive until it returns.
    RestlessPoint flagged([&] { router_ = nullptr, flags = nullptr; });
    ComPtr<IKTFlag> flag;
    EXPECT_EQ(flags->CreateFlag(&flagged, flag.Put()), S_OK);
    EXPECT_TRUE(flag);

    // The action has reset router_, so each round needs a new router.
    Open("city.rs");
    ComPtr<IKTNetBarriersCollection> barriers;
    router_->get_NetBarriers(barriers.Put());
    RestlessPoint barred([&] { router_ = nullptr, barriers = nullptr; });
    const ComPtr<IKTNetBarrier> barrier = library_.Create<ktclass::NetBarrier>();
    barrier->put_Point(&barred);
    EXPECT_EQ(barriers->Add(barrier.Get()), S_OK);

    Open("city.rs");
    ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    RestlessPoint visited([&] { router_ = nullptr, stops = nullptr; });
    {
        // The stop goes with this scope, but flag belongs to the test and is reset by hand, so
        // that no reference held here keeps them alive for the list.
        ComPtr<IKTStop> stop;
        stops->get_Item(0, stop.Put());
        stop->get_Flag(flag.Put());
        flag->put_Point(&visited);
        flag = nullptr;
    }
    ComPtr<IKTStopsCollection> ordered;
    // The action even drops the list passed as argument, so the call must hold on to it while it
    // reads the stops.
    EXPECT_EQ(router_->OptimizeStops(stops.Get(), ordered.Put()), S_OK);
    EXPECT_TRUE(ordered);
}

TEST_F(ComRoute, ListsMayBeReleasedByObjectsThatTheyRelease) {
    // Runs the test for both ways to empty a list. The plus turns each lambda into a plain
    // function pointer, which gives the two one common type.
    for (HRESULT (*const empty)(IKTStopsCollection&) :
         {+[](IKTStopsCollection& stops) { return stops.Remove(0); },
          +[](IKTStopsCollection& stops) { return stops.Clear(); }}) {
        ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
        // Acts when the list lets go of its stop, the stop of its flag and the flag of this point.
        // The list then loses its last reference in the middle of its own method.
        RestlessPoint point([&] { stops = nullptr; });
        {
            ComPtr<IKTStop> stop;
            stops->get_Item(0, stop.Put());
            ComPtr<IKTFlag> flag;
            stop->get_Flag(flag.Put());
            flag->put_Point(&point);
        }
        EXPECT_EQ(empty(*stops), S_OK);
        // Proves that the chain of releases reached the point.
        EXPECT_FALSE(stops);
    }
}

}  // namespace
