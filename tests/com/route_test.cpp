/*
 * Uses the component as a host would, from opening a dataset to reading routes and the areas that
 * can be reached. The tests look at the units of the answers, relative paths, a damaged index, the
 * lifetime of objects, stopping through a sink, and floating-point traps. The fixture holds the
 * open router in router_. put_Impedance changes it for the questions that follow, so a test that
 * needs the former choice again has to put it back.
 */
#include <algorithm>
#include <cfenv>
#include <filesystem>
#include <set>

#include "com/com_route.h"

namespace {

// A DATE counts days, so a second is this part of one.
constexpr double kSecond = 1.0 / 86400;

TEST_F(ComRoute, TellsLengthAndTime) {
    // From the middle of Low Street, east of the centre, to the middle of Ring Road west of it.
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    ComPtr<IKTDirections> route = Solve(stops);
    ASSERT_TRUE(route);
    DATE time = 0;
    EXPECT_EQ(route->get_DriveTime(&time), S_OK);
    // The tolerance of 1e-9 days is less than a tenth of a millisecond.
    EXPECT_NEAR(time, 133 * kSecond, 1e-9);

    EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
    route = Solve(stops);
    ASSERT_TRUE(route);
    double miles = 0;
    EXPECT_EQ(route->get_TotalLength(&miles), S_OK);
    // The length comes in miles, about 1.428 here, and is compared in metres.
    EXPECT_NEAR(miles * 1609.33, 2298.3, 0.1);
}

TEST_F(ComRoute, StaysWithItsFilesWhereverTheHostGoes) {
    const std::filesystem::path start = std::filesystem::current_path();
    std::filesystem::current_path(folder_.Native());
    const HRESULT result = library_.Create<ktclass::RouterFactory>()->CreateRouter(u"city.rs", router_.Put());
    // The folder is put back before the assertion, which may leave the test and would strand later
    // ones elsewhere.
    std::filesystem::current_path(start);
    ASSERT_EQ(result, S_OK);
    EXPECT_TRUE(Solve(MakeStops({{1.5, 0}, {0.5, 2}})));
}

TEST_F(ComRoute, BeginsOnStreetsWhoseIndexOfPlacesIsDamaged) {
    const std::string sound = folder_.Read("streets.tgi");
    // Three kinds of damage: nothing left, the second half missing, and every byte moved on by
    // three.
    for (const std::string& damaged : {std::string(), sound.substr(0, sound.size() / 2), "GIF" + sound}) {
        folder_.Write("streets.tgi", damaged);
        Open("city.rs");
        EXPECT_TRUE(Solve(MakeStops({{1.5, 0}, {0.5, 2}}))) << damaged.size();
    }
    std::filesystem::remove(folder_.Native() / "streets.tgi");
    Open("city.rs");
    EXPECT_TRUE(Solve(MakeStops({{1.5, 0}, {0.5, 2}})));
}

TEST_F(ComRoute, OutlivesItsRouter) {
    ComPtr<IKTFlagCreator> creator;
    ASSERT_EQ(router_->get_FlagCreator(creator.Put()), S_OK);
    // From here on the creator has to keep alive what it needs to find streets.
    router_ = nullptr;
    ComPtr<IKTFlag> flag;
    {
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        point->put_X(10);
        point->put_Y(50);
        EXPECT_EQ(creator->CreateFlag(point.Get(), flag.Put()), S_OK);
        // This is ten degrees east of the place that was just found, with no street near enough.
        point->put_X(20);
        ComPtr<IKTFlag> none;
        EXPECT_EQ(creator->CreateFlag(point.Get(), none.Put()), E_FAIL);
        EXPECT_FALSE(none);
    }
    creator = nullptr;
    // The point went with its block and the creator just now, so the flag alone still keeps the
    // library in use.
    EXPECT_FALSE(library_.IsUnused());
    flag = nullptr;
    EXPECT_TRUE(library_.IsUnused());
}

TEST_F(ComRoute, StopsWhenTheHostWants) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    // The sink stops at question 1, then at 2 and so on, until the route is ready before that
    // question comes. The round without a stop ends the loop and has to bring a route.
    for (int stopAt = 1;; ++stopAt) {
        Sink sink(stopAt);
        const ComPtr<IKTDirections> route = Solve(stops, &sink);
        EXPECT_EQ(!route, sink.HasStopped()) << "question " << stopAt;
        if (!sink.HasStopped()) {
            // Ending in the first round would mean that the sink was not asked at all.
            EXPECT_GT(stopAt, 1);
            break;
        }
        EXPECT_TRUE(Solve(stops)) << "after question " << stopAt;
    }
    // VARIANT_TRUE is -1. This sink answers 1, which is neither of the two constants.
    Sink careless(
        kNever, [] {}, 1);
    EXPECT_TRUE(Solve(stops, &careless)) << "only VARIANT_FALSE stops it";
}

// The route starts where a one-way street begins. To come there along it costs infinitely much.
TEST_F(ComRoute, ServesHostsThatStopAtInfinity) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1, 0}, {0.5, 2}});
    constexpr int kStops = FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW;
    // From here on an invalid operation, a division by zero or an overflow raises a signal, which
    // would end the test unless the component holds these traps off while it works.
    if (feenableexcept(kStops) == -1) GTEST_SKIP() << "this processor never stops there";
    const ComPtr<IKTDirections> route = Solve(stops);
    EXPECT_EQ(fegetexcept(), kStops) << "the host's own work goes on as before";
    // The traps are switched off again, as later tests run in the same process.
    fedisableexcept(kStops);
    EXPECT_TRUE(route);
}

using Line = std::vector<std::pair<double, double>>;

Line ReadLine(IKTPointsCollection& points) {
    int32_t count = 0;
    points.get_Count(&count);
    Line line(static_cast<size_t>(count));
    for (int32_t i = 0; i < count; ++i) {
        ComPtr<IKTRouterPoint> point;
        EXPECT_EQ(points.get_Item(i, point.Put()), S_OK);
        // Longitude goes into the first of the pair, so lines and points compare from west to
        // east.
        point->get_X(&line[static_cast<size_t>(i)].first);
        point->get_Y(&line[static_cast<size_t>(i)].second);
    }
    return line;
}

/// The corners of the only part of an area.
Line ReadOutline(IKTDTOutput& areas, int32_t index) {
    ComPtr<IKTPolygon> polygon;
    EXPECT_EQ(areas.get_Polygon(index, polygon.Put()), S_OK);
    ComPtr<IKTPointsCollection> part;
    EXPECT_EQ(polygon->get_Item(0, part.Put()), S_OK);
    return ReadLine(*part);
}

TEST_F(ComRoute, FindsWhatCanBeReached) {
    const ComPtr<IKTDTInput> input = library_.Create<ktclass::KTDTInput>();
    const ComPtr<IKTDTRouter> router = router_.Query<IKTDTRouter>();
    ASSERT_TRUE(router);
    // S_OK is expected even when there is no result; the empty pointer tells that.
    const auto solve = [&](IKTProgressSink* sink = nullptr) {
        ComPtr<IKTDTOutput> areas;
        EXPECT_EQ(router->SolveDriveTime(input.Get(), sink, areas.Put()), S_OK);
        return areas;
    };
    EXPECT_FALSE(solve()) << "without an origin";
    input->put_Origin(PutFlag(1.5, 0).Get());
    EXPECT_FALSE(solve()) << "without limits";
    EXPECT_EQ(input->put_LimitCount(2), S_OK);
    EXPECT_FALSE(solve()) << "limits of 0";
    EXPECT_EQ(input->put_Limit(0, 20), S_OK);
    EXPECT_EQ(input->put_Limit(1, 1000), S_OK);
    // With a count of 2 the indexes are 0 and 1.
    EXPECT_EQ(input->put_Limit(2, 2000), E_FAIL);

    const ComPtr<IKTDTOutput> areas = solve();
    ASSERT_TRUE(areas);
    int32_t count = 0;
    EXPECT_EQ(areas->get_Count(&count), S_OK);
    EXPECT_EQ(count, 2);
    double limit = 0;
    EXPECT_EQ(areas->get_Value(0, &limit), S_OK);
    EXPECT_EQ(limit, 20);
    EXPECT_EQ(areas->get_Value(1, &limit), S_OK);
    EXPECT_EQ(limit, 1000);
    EXPECT_EQ(areas->get_Value(2, &limit), E_FAIL);
    ComPtr<IKTPolygon> noArea;
    EXPECT_EQ(areas->get_Polygon(2, noArea.Put()), E_FAIL);
    ComPtr<IKTDTDump> streets;
    EXPECT_EQ(areas->get_Dump(2, streets.Put()), E_FAIL);
    // The least point is the westernmost corner. The town begins at longitude 10, so reaching it
    // means that the area spans the town to that side.
    const auto least = std::ranges::min(ReadOutline(*areas, 1));
    EXPECT_NEAR(least.first, 10, 1e-6) << "the whole town";
    // The flag stands at about 10.0117, and 20 seconds do not lead from there to the western edge.
    EXPECT_GT(std::ranges::min(ReadOutline(*areas, 0)).first, 10.001);

    // By length, 20 is the whole town.
    EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
    const ComPtr<IKTDTOutput> areasByLength = solve();
    ASSERT_TRUE(areasByLength);
    EXPECT_NEAR(std::ranges::min(ReadOutline(*areasByLength, 0)).first, 10, 1e-6);
    // The solutions at the end go by time again. The earlier areas keep their own result.
    EXPECT_EQ(router_->put_Impedance(u"Time"), S_OK);

    // The streets of an area outlive the router.
    int32_t countNear = 0;
    EXPECT_EQ(areas->get_Dump(0, streets.Put()), S_OK);
    EXPECT_EQ(streets->get_Count(&countNear), S_OK);
    EXPECT_GE(countNear, 2);
    EXPECT_EQ(areas->get_Dump(1, streets.Put()), S_OK);
    EXPECT_EQ(streets->get_Count(&count), S_OK);
    EXPECT_GT(count, countNear);
    // This drops the fixture's pointer; router still holds its own, which the last two solutions
    // use.
    router_ = nullptr;
    ComPtr<IKTPointsCollection> street;
    // In a set, a street that is told twice would lower the number.
    std::set<Line> lines;
    for (int32_t i = 0; i < count; ++i) {
        ASSERT_EQ(streets->get_Item(i, street.Put()), S_OK);
        lines.insert(ReadLine(*street));
    }
    EXPECT_EQ(lines.size(), 13u) << "the town's streets, one of them in two pieces";
    EXPECT_EQ(streets->get_Item(count, street.Put()), E_FAIL);
    // The pointer held a line before, and has to be empty after a call that fails.
    EXPECT_FALSE(street);

    // A sink that stops at its first question leaves no areas, though the result is S_OK, and the
    // next solution is complete again.
    Sink sink(1);
    EXPECT_FALSE(solve(&sink));
    EXPECT_TRUE(solve());
}

}  // namespace
