/*
 * Checks the COM side of the library: that objects answer for their classes, that incomplete
 * datasets are refused, and that bad arguments give the agreed results. The tests build on the
 * ComRoute fixture, from which they take the library, the dataset folder and a router. Get and
 * GetFirst turn getters with an out parameter into return values, so objects can be reached
 * through one another, from router to stops, flags and routes. Beyond single results, the tests
 * check that references are given back and that refused calls leave the router usable.
 */
#include <filesystem>

#include "com/com_route.h"

namespace {

/// The object that a method hands out.
template <class Class, class Found>
ComPtr<Found> Get(const ComPtr<Class>& object, HRESULT (Class::*getter)(Found**)) {
    // A failing getter is reported but does not stop the test; the result is then whatever the
    // getter left, normally null.
    ComPtr<Found> found;
    EXPECT_EQ((object.Get()->*getter)(found.Put()), S_OK);
    return found;
}
// Like Get, for getters that take an index. The collection must hold at least one object, as it
// asks for number 0.
template <class Class, class Found>
ComPtr<Found> GetFirst(const ComPtr<Class>& object, HRESULT (Class::*getter)(int32_t, Found**)) {
    ComPtr<Found> found;
    EXPECT_EQ((object.Get()->*getter)(0, found.Put()), S_OK);
    return found;
}

/// Whether an object is of a class, by all that hosts may ask it.
template <class Record>
void ExpectClass(const ComPtr<typename Record::Interface>& object, HRESULT answerForOthers) {
    using Interface = typename Record::Interface;
    // All classes fail on the same lines, so the trace says which one it was.
    SCOPED_TRACE(typeid(Record).name());
    // Leaves only this function, so the test goes on with the next class.
    ASSERT_TRUE(object);
    GUID clsid{};
    EXPECT_EQ(object.template Query<IClassID>()->get_CLSID(&clsid), S_OK);
    EXPECT_EQ(clsid, Record::clsid);

    const ComPtr<ISupportErrorInfo> errors = object.template Query<ISupportErrorInfo>();
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(Interface::iid), S_OK);
    // IUnknown stands for interfaces other than the class's own. Classes differ in how they say
    // no, S_FALSE or E_FAIL, so the caller passes the answer.
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(IUnknown::iid), answerForOthers);

    // COM compares objects by their IUnknown: it must be the same pointer whichever interface is
    // asked for it.
    EXPECT_EQ(errors.Query<IUnknown>().Get(), object.template Query<IUnknown>().Get());
    EXPECT_EQ(errors.Query<Interface>().Get(), object.Get());
    // Must hold both ways: a class whose interface does not derive from IDispatch may not offer
    // it. The extra parentheses keep the macro from splitting its argument at the comma.
    EXPECT_EQ(static_cast<bool>(errors.Query<IDispatch>()), (std::is_base_of_v<IDispatch, Interface>));
    // Starts out non-null, so the check below shows that a refused query clears the pointer.
    void* none = object.Get();
    EXPECT_EQ(object->QueryInterface(IClassFactory::iid, &none), E_NOINTERFACE);
    EXPECT_EQ(none, nullptr);
}

TEST_F(ComRoute, HandsOutObjectsOfItsClasses) {
    {
        // The inner block lets go of the pointers gathered here before the library is asked
        // whether it is unused.
        Open("city.rni");
        // Two stops are enough for a route, and the objects below are reached from the first.
        const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
        const ComPtr<IKTStop> stop = GetFirst(stops, &IKTStopsCollection::get_Item);
        const ComPtr<IKTFlag> flag = Get(stop, &IKTStop::get_Flag);
        ExpectClass<ktclass::StopsCollection>(stops, S_FALSE);
        ExpectClass<ktclass::Stop>(stop, S_FALSE);
        ExpectClass<ktclass::Flag>(flag, S_FALSE);
        ExpectClass<ktclass::Point>(Get(flag, &IKTFlag::get_Point), S_FALSE);

        // Directions, their items and the shapes of these exist only after a route has been
        // solved.
        const ComPtr<IKTDirections> directions = Solve(stops);
        const ComPtr<IKTDirItem> item = GetFirst(directions, &IKTDirections::get_Item);
        ExpectClass<ktclass::DrivingDirections>(directions, S_FALSE);
        ExpectClass<ktclass::DirItem>(item, S_FALSE);
        ExpectClass<ktclass::PointsCollection>(Get(item, &IKTDirItem::get_Shape), S_FALSE);
        ExpectClass<ktclass::Envelope>(Get(item, &IKTDirItem::get_Envelope), S_FALSE);

        const auto attributes = Get(router_, &IKTRouter::get_NetAttributes);
        const auto speeds = Get(router_, &IKTRouter::get_SpeedGroups);
        ExpectClass<ktclass::NetAttributesCollection>(attributes, E_FAIL);
        // Needs a dataset with at least one attribute, and the speed groups below likewise need
        // one group.
        ExpectClass<ktclass::NetAttribute>(GetFirst(attributes, &IKTNetAttributesCollection::get_Item),
                                           E_FAIL);
        ExpectClass<ktclass::SpeedGroups>(speeds, S_FALSE);
        ExpectClass<ktclass::SpeedGroup>(GetFirst(speeds, &IKTSpeedGroups::get_Item), S_FALSE);
        ExpectClass<ktclass::NetBarriersCollection>(Get(router_, &IKTRouter::get_NetBarriers), E_FAIL);
        ExpectClass<ktclass::RoadPreferences>(Get(router_, &IKTRouter::get_RoadPreferences), E_FAIL);
        ExpectClass<ktclass::TripPlanSettings>(Get(router_, &IKTRouter::get_TripPlanSettings), S_FALSE);
        ExpectClass<ktclass::NetAttributesAccess>(Get(router_, &IKTRouter::get_NetAttributesAccess), S_FALSE);
        ExpectClass<ktclass::FlagCreator>(Get(router_, &IKTRouter::get_FlagCreator), S_FALSE);
        ExpectClass<ktclass::Router>(router_, E_FAIL);

        const ComPtr<IKTDTInput> question = library_.Create<ktclass::KTDTInput>();
        question->put_Origin(flag.Get());
        // The number of limits has to be set before the limit itself.
        question->put_LimitCount(1);
        question->put_Limit(0, 60);
        ComPtr<IKTDTOutput> areas;
        // The router is asked for another of its interfaces; a drive time area is the way to the
        // output, polygon and dump classes checked next.
        EXPECT_EQ(router_.Query<IKTDTRouter>()->SolveDriveTime(question.Get(), nullptr, areas.Put()), S_OK);
        ExpectClass<ktclass::KTDTInput>(question, E_FAIL);
        ExpectClass<ktclass::KTDTOutput>(areas, E_FAIL);
        ExpectClass<ktclass::KTPolygon>(GetFirst(areas, &IKTDTOutput::get_Polygon), E_FAIL);
        ExpectClass<ktclass::KTDTDump>(GetFirst(areas, &IKTDTOutput::get_Dump), E_FAIL);

        // These are made directly from the library instead of being reached through the router,
        // and each is released at the end of its statement.
        ExpectClass<ktclass::RouterFactory>(library_.Create<ktclass::RouterFactory>(), E_FAIL);
        ExpectClass<ktclass::NetBarrier>(library_.Create<ktclass::NetBarrier>(), E_FAIL);
        ExpectClass<ktclass::Restriction>(library_.Create<ktclass::Restriction>(), S_FALSE);
    }
    // The fixture's router is the last reference, so it goes before the check. An object that some
    // getter referenced once too often would keep the library in use and fail here.
    router_ = nullptr;
    EXPECT_TRUE(library_.IsUnused());
}

TEST_F(ComRoute, RefusesBrokenDatasets) {
    // The test opens routers of its own and lets go of each before it moves a file.
    router_ = nullptr;
    const ComPtr<IKTRouterFactory> factory = library_.Create<ktclass::RouterFactory>();
    const auto open = [&](const char* network) {
        ComPtr<IKTRouter> router;
        const HRESULT result = factory->CreateRouter(folder_.Path(network).c_str(), router.Put());
        // Result and pointer must agree in both directions: a router with S_OK, and none with any
        // failure.
        EXPECT_EQ(static_cast<bool>(router), result == S_OK);
        return result;
    };
    // One file is missing at a time, so each is shown to be required by itself, through both
    // descriptions of the network.
    for (const char* missing : {"streets.tgx", "streets.prj", "net0.tpc", "net0.wt2", "city.xml"}) {
        const std::filesystem::path file = folder_.Native() / missing;
        std::filesystem::rename(file, folder_.Native() / "away");
        EXPECT_EQ(open("city.rs"), E_FAIL) << missing;
        EXPECT_EQ(open("city.rni"), E_FAIL) << missing;
        std::filesystem::rename(folder_.Native() / "away", file);
        // Opening again with the file back in place shows that its absence was the cause and that
        // the failed attempts left nothing behind that gets in the way.
        EXPECT_EQ(open("city.rs"), S_OK) << missing;
    }
    EXPECT_EQ(open("city.txt"), E_FAIL);

    ComPtr<IKTRouter> router;
    // The out pointer counts first: with both arguments null the answer is E_POINTER, and only
    // with a place for the router does the missing name give E_INVALIDARG.
    EXPECT_EQ(factory->CreateRouter(nullptr, nullptr), E_POINTER);
    EXPECT_EQ(factory->CreateRouter(nullptr, router.Put()), E_INVALIDARG);
    const std::u16string network = folder_.Path("city.rs");
    EXPECT_EQ(factory->CreateRouterWithConfiguration(network.c_str(), nullptr, router.Put()), E_INVALIDARG);
    EXPECT_EQ(factory->CreateRouterWithConfiguration(network.c_str(), u"", router.Put()), E_FAIL);
}

TEST_F(ComRoute, RefusesBadArguments) {
    // Real stops, flag and point, so that in the cases below the argument under test is the one
    // that is wrong.
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    const ComPtr<IKTStop> stop = GetFirst(stops, &IKTStopsCollection::get_Item);
    const ComPtr<IKTFlag> flag = Get(stop, &IKTStop::get_Flag);
    const ComPtr<IKTRouterPoint> point = Get(flag, &IKTFlag::get_Point);
    const ComPtr<IKTFlagCreator> flags = Get(router_, &IKTRouter::get_FlagCreator);
    const ComPtr<IKTNetAttributesAccess> access = Get(router_, &IKTRouter::get_NetAttributesAccess);
    const ComPtr<IKTNetAttributesCollection> attributes = Get(router_, &IKTRouter::get_NetAttributes);
    const ComPtr<IKTNetBarriersCollection> barriers = Get(router_, &IKTRouter::get_NetBarriers);
    const ComPtr<IKTRoadPreferences> preferences = Get(router_, &IKTRouter::get_RoadPreferences);
    const ComPtr<IKTSpeedGroups> speeds = Get(router_, &IKTRouter::get_SpeedGroups);
    const ComPtr<IKTTripPlanSettings> trip = Get(router_, &IKTRouter::get_TripPlanSettings);
    const ComPtr<IKTRouterSetup> setup = router_.Query<IKTRouterSetup>();
    const ComPtr<IKTRoutingMetaData> metaData = router_.Query<IKTRoutingMetaData>();
    const ComPtr<IKTDTRouter> areas = router_.Query<IKTDTRouter>();
    // Left without limits, which the case "Limit 0 of none" relies on.
    const ComPtr<IKTDTInput> question = library_.Create<ktclass::KTDTInput>();
    // Left without an attribute; AddRestriction has to refuse it for that.
    const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
    // Places for results, so that a case which tests another argument does not fail for a null out
    // pointer. Several cases share one.
    ComPtr<IKTDirections> directions;
    ComPtr<IKTStopsCollection> ordered;
    ComPtr<IKTDTOutput> output;
    ComPtr<IKTFlag> found;
    ComPtr<IKTRestriction> shown;
    VARIANT value{};
    // With a valid address here, the case "backwards" must be refused for its values,
    // E_INVALIDARG, and not for a null pointer as in the case before it.
    double bearing = 0;
    // The calls run while the array is filled, from top to bottom, and the loop afterwards only
    // compares. State carries over between rows: both refused LimitCounts must leave the question
    // without limits for the put_Limit that follows.
    const struct {
        // Shown when the case fails, since all cases are compared on one line.
        const char* call;
        HRESULT result;
        HRESULT expected;
    } cases[] = {
        {"Solve without stops", router_->Solve(nullptr, nullptr, directions.Put()), E_POINTER},
        {"Solve for null", router_->Solve(stops.Get(), nullptr, nullptr), E_POINTER},
        {"OptimizeStops without stops", router_->OptimizeStops(nullptr, ordered.Put()), E_POINTER},
        {"OptimizeStops for null", router_->OptimizeStops(stops.Get(), nullptr), E_POINTER},
        {"NetBarriers", router_->get_NetBarriers(nullptr), E_POINTER},
        {"NetAttributes", router_->get_NetAttributes(nullptr), E_POINTER},
        {"RoadPreferences", router_->get_RoadPreferences(nullptr), E_POINTER},
        {"SpeedGroups", router_->get_SpeedGroups(nullptr), E_POINTER},
        {"TripPlanSettings", router_->get_TripPlanSettings(nullptr), E_POINTER},
        {"NetAttributesAccess", router_->get_NetAttributesAccess(nullptr), E_POINTER},
        {"FlagCreator", router_->get_FlagCreator(nullptr), E_POINTER},
        {"SpatialReference", router_->get_SpatialReference(nullptr), E_POINTER},
        {"Impedance", router_->get_Impedance(nullptr), E_POINTER},
        {"no Impedance", router_->put_Impedance(nullptr), E_FAIL},
        {"unknown Impedance", router_->put_Impedance(u"Beauty"), E_FAIL},
        {"Vendor", metaData->get_Vendor(nullptr), E_POINTER},

        {"AddRestriction", setup->AddRestriction(nullptr), E_POINTER},
        {"AddRestriction without an attribute", setup->AddRestriction(restriction.Get()), E_POINTER},
        {"UTurnPolicy", setup->get_UTurnPolicy(nullptr), E_POINTER},
        {"DirectionsLengthUnits", setup->get_DirectionsLengthUnits(nullptr), E_POINTER},
        {"RestrictionCount", setup->get_RestrictionCount(nullptr), E_POINTER},
        {"Restriction for null", setup->get_Restriction(0, nullptr), E_POINTER},
        {"Restriction -1", setup->get_Restriction(-1, shown.Put()), E_INVALIDARG},
        {"RemoveRestriction -1", setup->RemoveRestriction(-1), E_INVALIDARG},

        {"SolveDriveTime without a question", areas->SolveDriveTime(nullptr, nullptr, output.Put()),
         E_POINTER},
        {"SolveDriveTime for null", areas->SolveDriveTime(question.Get(), nullptr, nullptr), E_POINTER},
        {"Origin", question->get_Origin(nullptr), E_POINTER},
        {"LimitCount", question->get_LimitCount(nullptr), E_POINTER},
        {"LimitCount -1", question->put_LimitCount(-1), E_OUTOFMEMORY},
        {"a wild LimitCount", question->put_LimitCount(INT32_MAX), E_OUTOFMEMORY},
        {"Limit for null", question->get_Limit(0, nullptr), E_POINTER},
        {"Limit 0 of none", question->put_Limit(0, 1), E_FAIL},

        {"CreateFlag without a point", flags->CreateFlag(nullptr, found.Put()), E_POINTER},
        {"CreateFlag for null", flags->CreateFlag(point.Get(), nullptr), E_POINTER},
        {"CreateFlagWithBearing without a bearing",
         flags->CreateFlagWithBearing(point.Get(), 0, 90, nullptr, found.Put()), E_POINTER},
        {"CreateFlagWithBearingAndSpeed backwards",
         flags->CreateFlagWithBearingAndSpeed(point.Get(), 0, 90, -1, 1000, &bearing, found.Put()),
         E_INVALIDARG},
        {"SearchDistance", flags->get_SearchDistance(nullptr), E_POINTER},

        {"a stop that is null", stops->Add(nullptr), E_POINTER},
        {"stop for null", stops->get_Item(0, nullptr), E_POINTER},
        {"Name", stop->get_Name(nullptr), E_POINTER},
        {"Flag", stop->get_Flag(nullptr), E_POINTER},
        {"Point", flag->get_Point(nullptr), E_POINTER},
        {"X", point->get_X(nullptr), E_POINTER},

        {"a barrier that is null", barriers->Add(nullptr), E_POINTER},
        {"AttributeValue without a name", access->AttributeValue(nullptr, 0, &value), E_POINTER},
        {"AttributeValue for null", access->AttributeValue(u"Length", 0, nullptr), E_POINTER},
        {"AttributeValue of no street", access->AttributeValue(u"Length", -1, &value), E_FAIL},
        {"attribute for null", attributes->get_Item(0, nullptr), E_POINTER},
        {"Preference for null", preferences->get_Preference(1, nullptr), E_POINTER},
        {"Preference 2", preferences->put_Preference(2, 50), E_FAIL},
        {"speed group for null", speeds->get_Item(0, nullptr), E_POINTER},
        {"StartTime", trip->get_StartTime(nullptr), E_POINTER},
        {"Value", restriction->get_Value(nullptr), E_POINTER},
    };
    for (const auto& [call, result, expected] : cases)
        EXPECT_EQ(result, expected) << call;
    // None of the refused calls may have changed the router or the stops so that a route is no
    // longer found.
    EXPECT_TRUE(Solve(stops));
}

}  // namespace
