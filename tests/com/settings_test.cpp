/*
 * Opens a small street network through the COM interfaces of the router, changes settings, and
 * checks them by what later calls return: a length, a travel time, a flag or an error code. The
 * fixture writes the dataset into a temporary folder and opens it before a test starts. Tests that
 * need other data rewrite files in that folder and call Open again, which replaces the shared
 * router; interfaces fetched earlier still belong to the old one. Two tests at the end need no
 * router and check how variants turn into numbers and how classes get their registered names.
 */
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "com/com_route.h"
#include "com/places/stop.h"
#include "com/registration.h"
#include "com/router/router_factory.h"
#include "com/settings/attributes.h"
#include "com/settings/barriers.h"
#include "com/settings/restriction.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"
#include "network/writer/weights_writer.h"
#include "support/temporary_folder.h"

namespace com {
namespace {

/// The network of nine junctions behind a router as hosts set it up.
class RouterSettings : public testing::Test {
protected:
    // The ASSERT macros return from the function they stand in, which a constructor does not
    // allow, so the checks live in Open. gtest skips the body of a test whose constructor fails
    // fatally; when a test calls Open itself, a failure ends only Open and the test runs on.
    RouterSettings() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        Open("city.rs");
    }

    // Replaces both pointers together, because Solve sets the units through setup_ and searches
    // through router_, so the two have to speak for the same router.
    void Open(std::string_view file) {
        ASSERT_EQ(Make<RouterFactory>()->CreateRouter(folder_.Path(file).c_str(), router_.Put()), S_OK);
        setup_ = router_.Query<IKTRouterSetup2>();
        ASSERT_TRUE(setup_);
    }
    /// Metres from a street to another one, each from its middle; 0 when there is no way.
    double Solve(uint32_t from, uint32_t to) {
        // A search that finds no way must still return S_OK, and the length then stays 0. The call
        // leaves the router set to kilometres, so a test that wants to see the initial units has
        // to read them before its first Solve.
        const ComPtr<StopsCollection> stops = Make<StopsCollection>();
        for (const uint32_t street : {from, to})
            stops->Add(Make<Stop>(CRtStop{.flag = CRtFlag{.record = street, .percent = 50}}).Get());
        setup_->put_DirectionsLengthUnits(ktKilometers);
        ComPtr<IKTDirections> route;
        EXPECT_EQ(router_->Solve(stops.Get(), nullptr, route.Put()), S_OK);
        double kilometers = 0;
        if (route) route->get_TotalLength(&kilometers);
        return kilometers * 1000;
    }

    // Declared first, so it is destroyed last: both interfaces are released before the folder
    // object goes.
    const TemporaryFolder folder_;
    ComPtr<IKTRouter> router_;
    ComPtr<IKTRouterSetup2> setup_;
};

TEST_F(RouterSettings, ChangeRoutes) {
    ASSERT_EQ(router_->put_Impedance(u"Length"), S_OK);
    // OneWay is an attribute of this network but cannot serve as impedance. The refusal has to
    // leave Length in force, which the next search relies on.
    EXPECT_EQ(router_->put_Impedance(u"OneWay"), E_FAIL);
    EXPECT_NEAR(Solve(1, 10), 2142.968, 0.1);

    // Without one-way streets; then with them again.
    const ComPtr<Restriction> oneWay = Make<Restriction>();
    // A null restriction and one that has no attribute yet get the same error.
    EXPECT_EQ(setup_->AddRestriction(nullptr), E_POINTER);
    EXPECT_EQ(setup_->AddRestriction(oneWay.Get()), E_POINTER);
    oneWay->put_Attribute(FindAttribute(*router_, u"OneWay").Get());
    // The router starts with the one-way restriction in force, so clearing the list shortens the
    // way from 2142.968 m to 714.4 m. Adding the restriction again has to bring back exactly the
    // first length.
    EXPECT_EQ(setup_->ClearRestrictions(), S_OK);
    EXPECT_NEAR(Solve(1, 10), 714.4, 0.1);
    EXPECT_EQ(setup_->AddRestriction(oneWay.Get()), S_OK);
    EXPECT_NEAR(Solve(1, 10), 2142.968, 0.1);
    // A type that is not known is refused when the restriction is added, and the list keeps its
    // single entry: index 0 can be read below and index 1 cannot.
    oneWay->put_Type(3);
    EXPECT_EQ(setup_->AddRestriction(oneWay.Get()), E_FAIL);

    ComPtr<IKTRestriction> shown;
    EXPECT_EQ(setup_->get_Restriction(0, shown.Put()), S_OK);
    ComPtr<IKTNetAttribute> attribute;
    shown->get_Attribute(attribute.Put());
    // Compares pointers, not names: the router hands out the same attribute object each time.
    EXPECT_EQ(attribute.Get(), FindAttribute(*router_, u"OneWay").Get());
    int32_t type = 0;
    shown->get_Type(&type);
    // The object that was added has type 3 by now, yet the entry still shows ktProhibit. An entry
    // does not follow later changes to the restriction it was made from.
    EXPECT_EQ(type, ktProhibit);
    VARIANT value{};
    shown->get_Value(&value);
    // No value was ever put, so the variant comes back empty rather than as a number.
    EXPECT_EQ(value.type, VARIANT::empty);
    EXPECT_EQ(setup_->get_Restriction(1, shown.Put()), E_INVALIDARG);
    // An index past the end is an error here, and it must not remove the entry at index 0.
    EXPECT_EQ(setup_->RemoveRestriction(1), E_INVALIDARG);
    EXPECT_EQ(setup_->RemoveRestriction(0), S_OK);
    EXPECT_NEAR(Solve(1, 10), 714.4, 0.1);

    // An attribute made by the host, whose name differs in case, is matched to the router's own.
    // The entry then shows the router's object and not the one passed in, as the pointer
    // comparison at the end proves.
    oneWay->put_Attribute(Make<NetAttribute>(u"ONEWAY", ktRestriction).Get());
    oneWay->put_Type(ktProhibit);
    EXPECT_EQ(setup_->AddRestriction(oneWay.Get()), S_OK);
    EXPECT_NEAR(Solve(1, 10), 2142.968, 0.1);
    EXPECT_EQ(setup_->get_Restriction(0, shown.Put()), S_OK);
    shown->get_Attribute(attribute.Put());
    EXPECT_EQ(attribute.Get(), FindAttribute(*router_, u"OneWay").Get());
}

TEST_F(RouterSettings, OrderStopsWithAllTheyHave) {
    const ComPtr<StopsCollection> stops = Make<StopsCollection>();
    uint32_t id = 0;
    // Record and percent are the same for all five stops, so the order can only come from the
    // points. By column the stops run 0, 0.5, 1, 2, 3, which are the ids 0, 2, 3, 1, 4. The first
    // and the last stop already lie at the two ends.
    for (const double column : {0.0, 2.0, 0.5, 1.0, 3.0})
        stops->Add(Make<Stop>(CRtStop{.flag = CRtFlag{.record = 7,
                                                      .percent = 25,
                                                      .point = {10 + column / 128, 50},
                                                      .side = StreetSide::right},
                                      .id = id++,
                                      .name = u"Depot",
                                      .secondsThere = 300,
                                      .keepsSide = true,
                                      .milesStraightAhead = 0.25})
                       .Get());
    ComPtr<IKTStopsCollection> ordered;
    ASSERT_EQ(router_->OptimizeStops(stops.Get(), ordered.Put()), S_OK);
    ASSERT_TRUE(ordered);
    std::vector<uint32_t> ids;
    // The ordered list has to carry every field over, not just the flags, because a host goes on
    // working with this list.
    for (const CRtStop& stop : ReadStops(*ordered)) {
        ids.push_back(stop.id);
        EXPECT_EQ(stop.flag->record, 7u);
        EXPECT_EQ(stop.flag->percent, 25);
        EXPECT_EQ(stop.flag->side, StreetSide::right);
        EXPECT_EQ(stop.name, u"Depot");
        EXPECT_EQ(stop.secondsThere, 300);
        EXPECT_TRUE(stop.keepsSide);
        EXPECT_EQ(stop.milesStraightAhead, 0.25);
    }
    EXPECT_EQ(ids, (std::vector<uint32_t>{0, 2, 3, 1, 4}));

    // A stop without a flag cannot be placed. The call still returns S_OK, but the list from the
    // call before has to be replaced by null, so a caller must check the pointer and not just the
    // result.
    stops->Add(Make<Stop>().Get());
    EXPECT_EQ(router_->OptimizeStops(stops.Get(), ordered.Put()), S_OK);
    EXPECT_FALSE(ordered);
    EXPECT_EQ(router_->OptimizeStops(nullptr, ordered.Put()), E_POINTER);
}

TEST_F(RouterSettings, TellHowLongATripTakes) {
    const ComPtr<StopsCollection> stops = Make<StopsCollection>();
    for (const uint32_t street : {1u, 4u})
        stops->Add(
            Make<Stop>(CRtStop{.flag = CRtFlag{.record = street, .percent = 50}, .secondsThere = 60}).Get());
    ComPtr<IKTTripPlanSettings> settings;
    ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
    // Reads the stops and settings afresh with each call, so it shows the effect of whatever was
    // put just before.
    const auto getMinutes = [&] {
        ComPtr<IKTDirections> route;
        EXPECT_EQ(router_->Solve(stops.Get(), nullptr, route.Put()), S_OK);
        // A DATE counts days, hence the factor of 24 * 60 to get minutes.
        DATE time = 0;
        if (route) route->get_TotalTime(&time);
        return time * 24 * 60;
    };
    // 133 seconds on the road and a minute at each stop.
    EXPECT_NEAR(getMinutes(), 253 / 60.0, 0.01);
    // Switching the trip plan on must not change the time by itself; the settings object acts on
    // the router it came from, without being handed back.
    settings->put_Enabled(VARIANT_TRUE);
    EXPECT_NEAR(getMinutes(), 253 / 60.0, 0.02);
    // The first span of 20 minutes is added once, which gives 253 / 60 + 20 = 24.22 minutes. The
    // second span of 2 adds nothing on a trip this short.
    settings->put_UseRests(VARIANT_TRUE);
    settings->put_FirstRestSpan(20);
    settings->put_SecondRestSpan(2);
    EXPECT_NEAR(getMinutes(), 253 / 60.0 + 20, 0.02);
}

TEST_F(RouterSettings, KeepRoutesOffBarriers) {
    router_->put_Impedance(u"Length");
    // The length without barriers, against which the later ones are compared. Comparing for
    // equality is fine, since the same search adds up the same numbers.
    const double free = Solve(1, 4);
    ComPtr<IKTNetBarriersCollection> barriers;
    ASSERT_EQ(router_->get_NetBarriers(barriers.Put()), S_OK);
    const ComPtr<NetBarrier> barrier = Make<NetBarrier>();
    barrier->put_ID(5);
    // Without a point there is no street to close.
    EXPECT_EQ(barriers->Add(barrier.Get()), E_FAIL);
    barrier->put_Point(Make<Point>(SGeoPoint{20, 50}).Get());
    // Ten degrees of longitude east of the town, so no street is near enough.
    EXPECT_EQ(barriers->Add(barrier.Get()), E_FAIL);
    // On Centre Lane.
    barrier->put_Point(Make<Point>(SGeoPoint{10 + 1.0 / 128, 50 + 1.5 / 128}).Get());
    EXPECT_EQ(barriers->Add(barrier.Get()), S_OK);
    EXPECT_GT(Solve(1, 4), free);
    // Remove takes the ID of a barrier, not its index. An ID that nobody uses is no error and
    // leaves the barrier with ID 5 in place.
    EXPECT_EQ(barriers->Remove(6), S_OK);
    EXPECT_GT(Solve(1, 4), free);
    EXPECT_EQ(barriers->Remove(5), S_OK);
    EXPECT_EQ(Solve(1, 4), free);
    // The same object can be added again after its removal, so that Clear has something to remove.
    EXPECT_EQ(barriers->Add(barrier.Get()), S_OK);
    EXPECT_GT(Solve(1, 4), free);
    EXPECT_EQ(barriers->Clear(), S_OK);
    EXPECT_EQ(Solve(1, 4), free);
}

TEST_F(RouterSettings, RestrictWhereFlagsLie) {
    ComPtr<IKTFlagCreator> flags;
    ASSERT_EQ(router_->get_FlagCreator(flags.Put()), S_OK);
    // Nearest to Low Street, which runs east, and a little farther from West Road, which runs north.
    const ComPtr<IKTRouterPoint> point = Make<Point>(SGeoPoint{10 + 0.15 / 128, 50 + 0.05 / 128});
    // Comparisons with NaN are false, so a check that only asks whether a bearing is too small or
    // too large would let it through. The table has a row for that.
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    // The point lies about 43 m from Low Street and 84 m from West Road. A bearing of 80 is 10
    // degrees off east and takes the nearer street; 190 is 10 degrees off south and takes the
    // other one, driven backwards. 45 is 45 degrees off both, more than its tolerance of 10. The
    // limits themselves are valid: 360 and 180 pass the range check that 361 and 181 do not, and
    // that row expects E_FAIL together with a flag on street 0.
    const struct {
        double bearing;
        double tolerance;
        HRESULT result;
        int32_t street;  ///< -1 for no flag
        double found;
    } cases[] = {
        {80, 30, S_OK, 0, 90},         {190, 30, S_OK, 6, 180},        {45, 10, E_FAIL, -1, 0},
        {0, 30, S_OK, 6, 0},           {-1, 30, E_INVALIDARG, -1, 0},  {80, 181, E_INVALIDARG, -1, 0},
        {360, 180, E_FAIL, 0, 0},      {361, 30, E_INVALIDARG, -1, 0}, {kNaN, 30, E_INVALIDARG, -1, 0},
        {80, -1, E_INVALIDARG, -1, 0},
    };
    for (const auto& [bearing, tolerance, result, street, found] : cases) {
        ComPtr<IKTFlag> flag;
        double heading = 0;
        EXPECT_EQ(flags->CreateFlagWithBearing(point.Get(), bearing, tolerance, &heading, flag.Put()), result)
            << bearing;
        // Starts at -1, so a row that expects no flag compares equal without a branch of its own.
        int32_t record = -1;
        if (flag) flag->get_EdgeID(&record);
        EXPECT_EQ(record, street) << bearing;
        EXPECT_NEAR(heading, found, 0.1) << bearing;
    }
}

TEST_F(RouterSettings, PutFlagsFartherAway) {
    ComPtr<IKTFlagCreator> flags;
    ASSERT_EQ(router_->get_FlagCreator(flags.Put()), S_OK);
    // 300 m west of West Road.
    const ComPtr<IKTRouterPoint> point = Make<Point>(SGeoPoint{10 - 0.0042, 50 + 0.5 / 128});
    ComPtr<IKTFlag> flag;
    double miles = 0;
    EXPECT_EQ(flags->get_SearchDistance(&miles), S_OK);
    // The distance is in miles: the initial 250 m are about 0.155 miles, too few for a point 300 m
    // away.
    EXPECT_NEAR(miles * 1609.33, 250, 0.1);
    EXPECT_EQ(flags->CreateFlag(point.Get(), flag.Put()), E_FAIL);
    // 0.25 miles are about 402 m, which takes in the road.
    EXPECT_EQ(flags->put_SearchDistance(0.25), S_OK);
    EXPECT_EQ(flags->CreateFlag(point.Get(), flag.Put()), S_OK);
}

TEST_F(RouterSettings, PutFlagsAheadOfMovingCars) {
    ComPtr<IKTFlagCreator> flags;
    ASSERT_EQ(router_->get_FlagCreator(flags.Put()), S_OK);
    // A car on Low Street that drives east.
    const ComPtr<IKTRouterPoint> point = Make<Point>(SGeoPoint{10 + 0.25 / 128, 50});
    // Returns how far along the street the flag lies, after the car has driven on for the given
    // time. Bearing 90 with a tolerance of 30 tells the router that it drives east, along the line
    // of the street.
    const auto findPercent = [&](double milesPerHour, double milliseconds) {
        ComPtr<IKTFlag> flag;
        double heading = 0;
        EXPECT_EQ(flags->CreateFlagWithBearingAndSpeed(point.Get(), 90, 30, milesPerHour, milliseconds,
                                                       &heading, flag.Put()),
                  S_OK);
        float percent = 0;
        if (flag) flag->get_Position(&percent);
        return percent;
    };
    // The point lies at a quarter of the street. With no speed or no time the car has not moved,
    // so the flag stays at 25 percent.
    EXPECT_NEAR(findPercent(0, 5000), 25, 0.01);
    EXPECT_NEAR(findPercent(60, 0), 25, 0.01);
    // 134.1 m of 558.9.
    EXPECT_NEAR(findPercent(60, 5000), 49, 0.1);
}

TEST_F(RouterSettings, ChangeSpeeds) {
    ComPtr<IKTSpeedGroups> groups;
    // Also fetches the groups of the current router into the shared pointer, so call it after each
    // Open and before groups is used again.
    const auto countGroups = [&] {
        EXPECT_EQ(router_->get_SpeedGroups(groups.Put()), S_OK);
        int32_t count = -1;
        groups->get_Count(&count);
        return count;
    };
    ComPtr<IKTSpeedGroup> group;
    // Describes the group that was fetched last as name, query and rounded speed in one text, so
    // one comparison covers all three.
    const auto describe = [&] {
        Bstr name;
        EXPECT_EQ(group->get_Name(name.Put()), S_OK);
        Bstr query;
        EXPECT_EQ(group->get_Query(query.Put()), S_OK);
        float speed = 0;
        EXPECT_EQ(group->get_Speed(&speed), S_OK);
        return platform::ToUtf8(name.View()) + "; " + platform::ToUtf8(query.View()) + "; " +
               std::to_string(std::lround(speed));
    };
    EXPECT_EQ(countGroups(), 0);
    Open("city.rni");
    EXPECT_EQ(countGroups(), static_cast<int32_t>(std::size(writer::kGroupSpeeds)));
    ASSERT_EQ(groups->get_Item(0, group.Put()), S_OK);
    // The groups of this dataset have speeds but neither names nor queries, which leaves the first
    // two parts of the text empty.
    EXPECT_EQ(describe(), "; ; 1");

    // Gives city.rs, which had no groups before, a table with two of them. The router has to be
    // opened anew to see it.
    writer::Table speeds;
    speeds.SetBlocks(2, 2);
    speeds.AddTexts("name", {"Highways", "Streets"});
    speeds.AddTexts("query", {"CLASS = 0", "CLASS = 3"});
    speeds.AddIntegers("speed", {100, 50}, 0);
    writer::WriteTableFile(folder_.Native() / "speeds.tgx", speeds);
    writer::InsertText(folder_.Native() / "city.rs", "</net:Sources>",
                       R"(<net:Tables><tgx:TableDef id="Speeds" href="speeds.tgx"/></net:Tables>)");
    Open("city.rs");
    EXPECT_EQ(countGroups(), 2);
    ASSERT_EQ(groups->get_Item(1, group.Put()), S_OK);
    EXPECT_EQ(describe(), "Streets; CLASS = 3; 50");
    // Writes through the group object; reading it back shows that name and query stay as they
    // were.
    EXPECT_EQ(group->put_Speed(60), S_OK);
    EXPECT_EQ(describe(), "Streets; CLASS = 3; 60");
    // Two groups have the indexes 0 and 1. The error past the end is E_FAIL here, unlike the
    // E_INVALIDARG of the restrictions.
    EXPECT_EQ(groups->get_Item(2, group.Put()), E_FAIL);
}

TEST_F(RouterSettings, ShowWhatTheDatasetSaysOfItself) {
    using I = IKTRoutingMetaData;
    // Pointers to the getters, so that the same list runs twice: first on a dataset without
    // metadata, where each getter has to fail, then on one that has a tag for each.
    const std::pair<std::string, HRESULT (I::*)(BSTR*)> getters[] = {
        {"Vendor", &I::get_Vendor},
        {"ProductName", &I::get_ProductName},
        {"ProductVersion", &I::get_ProductVersion},
        {"Geography", &I::get_Geography},
        {"Description", &I::get_Description},
        {"Time", &I::get_Time}};
    std::string tags;
    for (const auto& [name, getter] : getters) {
        Bstr none;
        EXPECT_EQ((*router_.Query<I>().*getter)(none.Put()), E_FAIL);
        tags += "<meta:MetaTag name=\"" + name + "\" value=\"its " + name + "\"/>";
    }
    writer::InsertText(folder_.Native() / "city.rs", "</dd:DrivingDirections>",
                       "<meta:MetaData version=\"1.0\">" + tags + "</meta:MetaData>");
    Open("city.rs");
    for (const auto& [name, getter] : getters) {
        Bstr text;
        // The temporary pointer that Query returns lives until the end of the whole expression, so
        // it still holds the interface during the call.
        EXPECT_EQ((*router_.Query<I>().*getter)(text.Put()), S_OK);
        EXPECT_EQ(platform::ToUtf8(text.View()), "its " + name);
    }
}

TEST_F(RouterSettings, ShowWhatAttributesAreFor) {
    const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town.network);
    // Pairs the usage stored with a column of the weights file with the type that the router must
    // show for it.
    const struct {
        std::u16string name;
        FieldUsage usage;
        int32_t type;
    } columns[] = {{u"Toll", FieldUsage::restriction, ktRestriction},
                   {u"Lanes", FieldUsage::descriptor, ktDescriptor},
                   {u"Passengers", FieldUsage::restrictionMinAllowed, ktMinAllowed},
                   {u"Height", FieldUsage::restrictionMaxAllowed, ktMaxAllowed}};
    // Twelve numbers, one for each street of the network. The measured columns stay in the list,
    // and the new ones are appended to them.
    for (const auto& [name, usage, type] : columns)
        weights.push_back({.name = platform::ToUtf8(name),
                           .numbers = std::vector<uint32_t>(12),
                           .type = static_cast<uint8_t>(usage)});
    folder_.Write("net0.wt2", writer::WriteWeights(town, weights));
    Open("city.rs");
    for (const auto& [name, usage, type] : columns) {
        const ComPtr<IKTNetAttribute> attribute = FindAttribute(*router_, name);
        int32_t found = 0;
        EXPECT_EQ(attribute->get_AttributeType(&found), S_OK);
        EXPECT_EQ(found, type) << platform::ToUtf8(name);
        EXPECT_EQ(attribute->get_Category(&found), S_OK);
        EXPECT_EQ(found, 2);
    }
}

TEST_F(RouterSettings, NeedTheHeightOfAVehicleWhereRoadsLimitIt) {
    const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town.network);
    // Every street lets vehicles through up to a height of 3.
    weights.push_back({.name = "Height",
                       .numbers = std::vector<uint32_t>(12, 3),
                       .type = static_cast<uint8_t>(FieldUsage::restrictionMaxAllowed)});
    folder_.Write("net0.wt2", writer::WriteWeights(town, weights));
    Open("city.rs");
    const ComPtr<Restriction> restriction = Make<Restriction>();
    restriction->put_Attribute(FindAttribute(*router_, u"Height").Get());
    // A limit needs a value to compare with, and none has been put yet.
    EXPECT_EQ(setup_->AddRestriction(restriction.Get()), E_FAIL);
    // The restriction object takes any number; the check comes when it is added. 1e300 does not
    // fit into a float and NaN compares with nothing, so both are refused. 4 comes last, so it is
    // the height in force afterwards.
    for (const double height : {1e300, std::numeric_limits<double>::quiet_NaN(), 4.0}) {
        VARIANT value{};
        value.type = VARIANT::real8;
        value.real8Value = height;
        EXPECT_EQ(restriction->put_Value(value), S_OK);
        EXPECT_EQ(setup_->AddRestriction(restriction.Get()), height == 4 ? S_OK : E_FAIL) << height;
    }
    // 4 is more than the 3 that each street allows, so there is no way at all and Solve returns 0.
    EXPECT_EQ(Solve(1, 4), 0);
}

TEST_F(RouterSettings, StartAsTheDatasetWants) {
    int32_t value = 0;
    setup_->get_UTurnPolicy(&value);
    EXPECT_EQ(value, ktUTurnsAlways);
    // A policy without a meaning is kept and shown as it was put, and the search further down has
    // to work all the same.
    setup_->put_UTurnPolicy(7);
    setup_->get_UTurnPolicy(&value);
    EXPECT_EQ(value, 7);
    // Has to be read before the first Solve, which switches the units to kilometres.
    setup_->get_DirectionsLengthUnits(&value);
    EXPECT_EQ(value, ktMiles);
    EXPECT_GT(Solve(1, 4), 0);
    Bstr impedance;
    EXPECT_EQ(router_->get_Impedance(impedance.Put()), S_OK);
    EXPECT_EQ(impedance.View(), u"Time");

    ComPtr<IKTRoadPreferences> preferences;
    ASSERT_EQ(router_->get_RoadPreferences(preferences.Put()), S_OK);
    int16_t percent = 0;
    EXPECT_EQ(preferences->get_Preference(1, &percent), S_OK);
    EXPECT_EQ(percent, 50);
    preferences->put_Preference(1, 80);
    preferences->get_Preference(1, &percent);
    EXPECT_EQ(percent, 80);
    // Preference 0 does not exist. The failed call also overwrites the 80 left from before with 0.
    EXPECT_EQ(preferences->get_Preference(0, &percent), E_FAIL);
    EXPECT_EQ(percent, 0);

    ComPtr<IKTNetAttributesAccess> access;
    ASSERT_EQ(router_->get_NetAttributesAccess(access.Put()), S_OK);
    VARIANT found{};
    // Lengths come in miles, so 869.684 m are expected as about 0.540. The restriction OneWay is
    // given as a real number too, just like the measures.
    for (const auto& [attribute, number] :
         {std::pair(u"Length", 869.684 / 1609.33), {u"Time", 31.309}, {u"OneWay", 0.0}}) {
        EXPECT_EQ(access->AttributeValue(attribute, 10, &found), S_OK);
        EXPECT_EQ(found.type, VARIANT::real8);
        EXPECT_NEAR(found.real8Value, number, 0.001);
    }
    EXPECT_EQ(access->AttributeValue(u"Width", 10, &found), E_FAIL);
    // The records run from 0 to 11, so 12 is the first one past the end.
    EXPECT_EQ(access->AttributeValue(u"Length", 12, &found), E_FAIL);

    Bstr projection;
    EXPECT_EQ(router_->get_SpatialReference(projection.Put()), S_OK);
    // Compares only the start of the text, the keyword for a geographic coordinate system.
    EXPECT_EQ(projection.View().substr(0, 6), u"GEOGCS");
}

TEST_F(RouterSettings, ShowStreetsThatAreOnlyOpenAgainstTheirLine) {
    constexpr uint32_t kEastRoad = 10;
    writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    // Flips both direction bits, so a street that is open one way becomes open the other way only.
    town.edges[kEastRoad].code ^= writer::Edge::open0 | writer::Edge::open1;
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {town});
    // Bypasses Open, so setup_ still belongs to the fixture's first router. The fixture's Solve
    // would set its units there and is of no use in this test.
    ASSERT_EQ(Make<RouterFactory>()->CreateRouter(folder.Path("city.rs").c_str(), router_.Put()), S_OK);
    ComPtr<IKTNetAttributesAccess> access;
    ASSERT_EQ(router_->get_NetAttributesAccess(access.Put()), S_OK);
    VARIANT length{};
    EXPECT_EQ(access->AttributeValue(u"Length", kEastRoad, &length), S_OK);
    // The length must be the same as with the street open along its line.
    EXPECT_NEAR(length.real8Value * 1609.33, 869.684, 0.01);
}

TEST_F(RouterSettings, ShowZeroForStreetsWithoutAValue) {
    const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town.network);
    // 9 stands for no value in this column. Street 1 gets it and has to be shown as 0, while
    // street 0 keeps its 7.
    weights.push_back({.name = "Width", .numbers = std::vector<uint32_t>(12, 7), .null = 9});
    weights.back().numbers[1] = 9;
    folder_.Write("net0.wt2", writer::WriteWeights(town, weights, writer::WeightsForm::parts));
    Open("city.rs");
    ComPtr<IKTNetAttributesAccess> access;
    ASSERT_EQ(router_->get_NetAttributesAccess(access.Put()), S_OK);
    for (const int32_t street : {0, 1}) {
        VARIANT width{};
        EXPECT_EQ(access->AttributeValue(u"Width", street, &width), S_OK);
        EXPECT_EQ(width.real8Value, street == 0 ? 7 : 0);
    }
}

TEST(Variant, ReadsNumbers) {
    // The cases below hold these pointers as they are, so the texts are freed only after the loop,
    // once each.
    const BSTR texts[] = {AllocBstr(u"2.5"), AllocBstr(u"2.5 t")};
    // Sets the type and the matching member of the union together; the member is passed as a
    // pointer to member, so one helper serves all types.
    const auto make = [](uint16_t type, auto VARIANT::*field, auto value) {
        VARIANT variant{};
        variant.type = type;
        variant.*field = value;
        return variant;
    };
    // A currency is an integer in units of 1/10000, so 25000 reads as 2.5, and VARIANT_TRUE is
    // stored as -1. No number comes from an empty variant, from 1e300, which is beyond a float, or
    // from a text with anything behind its number.
    const struct {
        VARIANT value;
        std::optional<float> number;
    } cases[] = {
        {{}, std::nullopt},
        {make(VARIANT::int8, &VARIANT::int8Value, -7), -7.0F},
        {make(VARIANT::uint8, &VARIANT::uint8Value, 200), 200.0F},
        {make(VARIANT::int16, &VARIANT::int16Value, -700), -700.0F},
        {make(VARIANT::uint16, &VARIANT::uint16Value, 40'000), 40'000.0F},
        {make(VARIANT::int32, &VARIANT::int32Value, -70'000), -70'000.0F},
        {make(VARIANT::uint32, &VARIANT::uint32Value, 3'000'000'000), 3e9F},
        {make(VARIANT::machineInt, &VARIANT::int32Value, -7), -7.0F},
        {make(VARIANT::machineUint, &VARIANT::uint32Value, 3'000'000'000), 3e9F},
        {make(VARIANT::int64, &VARIANT::int64Value, -5'000'000'000), -5e9F},
        {make(VARIANT::uint64, &VARIANT::uint64Value, 5'000'000'000), 5e9F},
        {make(VARIANT::real4, &VARIANT::real4Value, 2.5F), 2.5F},
        {make(VARIANT::real8, &VARIANT::real8Value, 2.5), 2.5F},
        {make(VARIANT::boolean, &VARIANT::int16Value, VARIANT_TRUE), -1.0F},
        {make(VARIANT::currency, &VARIANT::int64Value, 25000), 2.5F},
        {make(VARIANT::real8, &VARIANT::real8Value, 1e300), std::nullopt},
        {make(VARIANT::bstr, &VARIANT::bstrValue, texts[0]), 2.5F},
        {make(VARIANT::bstr, &VARIANT::bstrValue, texts[1]), std::nullopt},
    };
    for (const auto& [value, number] : cases) {
        Variant variant;
        EXPECT_EQ(variant.Set(value), S_OK);
        EXPECT_EQ(variant.ToFloat(), number) << "type " << value.type;
    }
    for (const BSTR text : texts)
        FreeBstr(text);
    constexpr uint16_t kArray = 0x2000;
    Variant array;
    // Arrays are refused, and the variant is left with the type error instead of keeping the old
    // or a half-copied value.
    EXPECT_EQ(array.Set(make(kArray | VARIANT::int32, &VARIANT::int32Value, 1)), DISP_E_BADVARTYPE);
    EXPECT_EQ(array.Get().type, VARIANT::error);
}

TEST(Registration, NamesClasses) {
    const ComPtr<IKTStop> stop = Make<Stop>();
    const ComPtr<IClassID> id = stop.Query<IClassID>();
    ASSERT_TRUE(id);
    Bstr name;
    // Expects that the classes are not registered when the test starts. The same object then gives
    // different answers, so the name is looked up with each call.
    EXPECT_EQ(id->get_ProgID(name.Put()), REGDB_E_CLASSNOTREG);
    EXPECT_EQ(RegisterClasses(), S_OK);
    EXPECT_EQ(id->get_ProgID(name.Put()), S_OK);
    EXPECT_EQ(name.View(), u"keluDataSourcesFile.KTStop.1");
    // Undoes the registration, so that the next run meets the state that the first check expects.
    EXPECT_EQ(UnregisterClasses(), S_OK);
    EXPECT_EQ(id->get_ProgID(name.Put()), REGDB_E_CLASSNOTREG);
}

}  // namespace
}  // namespace com
