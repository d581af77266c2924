/*
 * Runs a router on small datasets and checks the streets, costs, times and messages that come out.
 * The fixture writes the network of nine junctions and opens a router on it. A test that needs
 * other files writes them into the same folder first and then opens the router again, with Reopen
 * where the descriptor changes too. Solve turns a route into a short text of street numbers and
 * leaves its cost in total_, which therefore belongs to the last call that found a way. Tests that
 * look at times call the router itself, since it writes the arrivals into the stops that it is
 * given.
 */
#include "routing/router/router.h"

#include <cmath>
#include <limits>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/turn_writer.h"
#include "network/writer/weights_writer.h"
#include "platform/utf8.h"
#include "routing/places/flag_creator.h"
#include "routing/places/stop_placement.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

/// The network of nine junctions behind a router.
class Router : public testing::Test {
protected:
    Router() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    }

    // A share of 0 is the start of the street as it is drawn and 1 its end. In the tests this name
    // hides the At for times of day, which is why they write ::At(8) for eight o'clock.
    static CRtStop At(uint32_t street, float share) {
        return {.flag = CRtFlag{.record = street, .percent = share * 100}};
    }
    /// The streets that a route drives. A "|" stands where the route comes to a stop on its way.
    std::string Solve(std::initializer_list<CRtStop> stops) {
        // The router writes times into its stops. The copy keeps the stops of the caller
        // unchanged.
        std::vector<CRtStop> places(stops);
        const std::optional<CResultRouteI> route = router_->Solve(places);
        if (!route) return "no way";
        std::ostringstream streets;
        uint32_t leg = 0;
        total_ = 0;
        float legCost = 0;
        for (const CResultSegmentI& segment : route->segments) {
            // The exchange stores the new leg and gives back the old one, so the condition holds
            // just where a leg begins. The cost of the leg before is added at that moment.
            if (std::exchange(leg, segment.leg) != segment.leg) {
                streets << "| ";
                total_ += legCost;
            }
            streets << segment.record << " ";
            // The cost of a segment includes those before it on the same leg, so the last one
            // holds the cost of the whole leg.
            legCost = segment.cost;
        }
        total_ += legCost;
        return streets.str();
    }

    /// Opens the dataset again. Its descriptor gets new texts before those that stand first in each pair.
    void Reopen(std::initializer_list<std::pair<std::string_view, std::string_view>> added,
                const std::string& descriptor = "city.rs") {
        // The changed text is stored under another name, so each call begins with the original
        // descriptor and drops the additions of earlier calls. A text goes before the first place
        // that matches.
        std::string text = folder_.Read(descriptor);
        for (const auto& [place, addition] : added)
            text.insert(text.find(place), addition);
        router_.emplace(folder_.Write("other_" + descriptor, text), folder_.Path("city.xml"));
    }

    // The lines and the folder are declared before the router. They exist when it is opened and go
    // away after it.
    DeveloperLines lines_{};
    const TemporaryFolder folder_;
    std::optional<CRouterI> router_;
    double total_ = 0;
};

TEST_F(Router, GoesAroundJamsThatItWouldMeet) {
    // West Road takes ten minutes from 8 to 10 o'clock.
    writer::WriteTimetable(folder_.Native(), "times", {{6, ::At(8), ::At(10), 600}});
    Reopen({{"</net:Network>",
             "<net:TimeDomains><net:TimeDomain attribute=\"Time\" elementtype=\"Edge\" "
             "href=\"times.rdc\"/></net:TimeDomains>"}});
    const auto leaveAt = [&](double hour) {
        CRtStop start = At(1, 0.5F);
        // Times are counted in days, so seven o'clock is 45000 + 7 / 24.
        start.time = 45000 + hour / 24;
        return Solve({start, At(4, 0.5F)});
    };
    constexpr double kMinute = 1.0 / 60;
    EXPECT_EQ(leaveAt(7), "1 0 6 7 4 ");
    EXPECT_EQ(leaveAt(9), "1 8 2 7 4 ");
    EXPECT_EQ(leaveAt(8 - 0.5 * kMinute), "1 8 2 7 4 ") << "the jam begins before one comes there";
    EXPECT_EQ(leaveAt(10 - 0.5 * kMinute), "1 0 6 7 4 ") << "the jam is over when one comes there";
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 0 6 7 4 ") << "without a time, usual ones count";

    // Somebody who has to go on to the middle of Low Street first comes to West Road after a minute.
    CRtStop start = At(1, 0.5F);
    start.flag->side = StreetSide::left;
    start.keepsSide = true;
    start.milesStraightAhead = 0.35;
    // This is 7:59:15, so the driver would come to West Road at 8:00:15, in the jam, and turns
    // round instead. Half a minute earlier he comes there at 7:59:45 and drives on. A number that
    // stands twice in a row is a street driven in two pieces, as where the stretch straight ahead
    // ends within it.
    start.time = 45000 + (8 - 0.75 * kMinute) / 24;
    EXPECT_EQ(Solve({start, At(4, 0.5F)}), "1 0 0 0 1 1 8 2 7 4 ");
    *start.time -= 0.5 * kMinute / 24;
    EXPECT_EQ(Solve({start, At(4, 0.5F)}), "1 0 0 6 7 4 ");
}

TEST_F(Router, FindsTheExpectedRoutes) {
    constexpr double kMetresPerMile = 1609.33;
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 0 6 7 4 ");
    EXPECT_NEAR(total_, 133.05, 0.01);
    // The name is given in lower case on purpose: weights are found whatever the case. The cost is
    // now in miles, hence the factor in the checks below.
    ASSERT_TRUE(router_->ChangeCosts().SetImpedance(u"length"));
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 8 9 4 ");
    EXPECT_NEAR(total_ * kMetresPerMile, 2298.3, 0.1);
    EXPECT_EQ(Solve({At(0, 0.25F), At(3, 0.5F)}), "0 6 2 3 ");
    EXPECT_EQ(Solve({At(1, 0.5F), At(10, 0.5F)}), "1 8 3 10 ");
    // The stop in the middle of street 3 ends one leg and begins the next, so the street is listed
    // on both sides of the bar.
    EXPECT_EQ(Solve({At(0, 0.25F), At(3, 0.5F), At(10, 0.5F)}), "0 6 2 3 | 3 10 ");
    EXPECT_NEAR(total_ * kMetresPerMile, 2562.144, 0.1);

    // Without the one-way rule and the turn ban.
    const auto usual = std::exchange(router_->ChangeSettings().restrictions, {});
    EXPECT_EQ(Solve({At(0, 0.25F), At(3, 0.5F)}), "0 8 3 ");
    EXPECT_EQ(Solve({At(1, 0.5F), At(10, 0.5F)}), "1 10 ");
    router_->ChangeSettings().restrictions = usual;
    EXPECT_EQ(Solve({At(1, 0.5F), At(10, 0.5F)}), "1 8 3 10 ");
}

TEST_F(Router, TellsWhenARouteIsDriven) {
    constexpr double kDay = 45000;
    constexpr double kSecond = 1.0 / 86400;
    // Leaves at 8:00 after a minute, and must rest after another one for a quarter of an hour.
    router_->GetTripPlanSettings() = {.windows = {{0, 0}}, .drivingSpan = 120 * kSecond};
    std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F), At(4, 0.75F)};
    stops[0].time = kDay + 8.0 / 24;
    stops[0].secondsThere = 60;
    const std::optional<CResultRouteI> route = router_->Solve(stops);
    ASSERT_TRUE(route);
    const std::string told = lines_.Take();
    // 60 seconds at the start, 133.05 of driving and 900 of rest make 1093, which is 18 minutes
    // and 13 seconds. The part ends at the second stop.
    EXPECT_NE(told.find("Part Start 2023-03-15 08:00:00\nPart Stop 2023-03-15 08:18:13\n"), told.npos)
        << told;
    EXPECT_NEAR(route->segments[0].time->start, *stops[0].time + 60 * kSecond, 1e-9);
    double driven = 0;
    double rests = 0;
    // A rest has no segment of its own. It shows as a gap between the end of one segment and the
    // start of the next, or the arrival at the last stop.
    for (size_t i = 0; i < route->segments.size(); ++i) {
        const SDrivingTime& time = *route->segments[i].time;
        driven += time.seconds;
        const double end = time.start + time.seconds * kSecond;
        const double next =
            i + 1 < route->segments.size() ? route->segments[i + 1].time->start : *stops[2].time;
        rests += next - end;
    }
    EXPECT_NEAR(driven, 133.05 + 0.25 * 20.118, 0.01);
    EXPECT_NEAR(rests * 24 * 60, 15, 0.01);
    EXPECT_NEAR(*stops[1].time, *stops[0].time + (60 + 133.05 + 900) * kSecond, 0.1 * kSecond);
    const CDirectionsI directions = router_->BuildDirections(stops, *route);
    EXPECT_NEAR(directions.totalLength, 1.862, 0.001);
    // The 1093.05 seconds to the second stop and 5.03 to the third make 1098.08, or 18.3 minutes:
    // the stay and the rest count as part of the trip.
    EXPECT_NEAR(directions.tripMinutes, 18.3, 0.01);

    stops[0].time.reset();
    EXPECT_FALSE(router_->Solve(stops)->segments[0].time) << "nobody knows when it begins";
}

TEST_F(Router, KeepsToTheHoursOfTheTimeZoneWhereALegBegins) {
    // Ring Road is an hour ahead of all other streets. Nobody knows the time on Centre Lane.
    writer::Table zones;
    zones.SetBlocks(2, 2);
    zones.AddIntegers("zone_id", {1, 2});
    zones.AddDecimals("shift", {1.0 / 24, 2.0 / 24}, 8);
    folder_.Write("zones.tgx", writer::WriteTable(zones));
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    // Streets 4 and 5 are in zone 2, whose shift is an hour more than that of zone 1. Streets 8
    // and 9 have the number 9, which the table of zones does not contain.
    weights.push_back({.name = "TimeZoneID", .numbers = {1, 1, 1, 1, 2, 2, 1, 1, 9, 9, 1, 1}});
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
    Reopen(
        {{"<net:Hierarchy>", R"(<net:Tables><tgx:TableDef id="timezones" href="zones.tgx"/></net:Tables>)"}});

    constexpr double kDay = 45000;
    constexpr double kHour = 1.0 / 24;
    constexpr double kSecond = kHour / 3600;
    router_->GetTripPlanSettings() = {.windows = {{9 * kHour, 17 * kHour}}, .hasBreaks = false};
    std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F), At(4, 0.75F)};
    // The start is at 15:57 by the clock of street 1. After 133.05 seconds the driver is on street
    // 4, where it is an hour later, so he arrives 46.95 seconds before 17:00.
    stops[0].time = kDay + 16 * kHour - 180 * kSecond;
    stops[1].secondsThere = 60;
    const std::optional<CResultRouteI> route = router_->Solve(stops);
    ASSERT_TRUE(route);
    EXPECT_NEAR(*stops[1].time, kDay + 17 * kHour - (180 - 133.05) * kSecond, 0.1 * kSecond);
    // What is left of the stay when the hours end is done the next morning.
    const double nextMorning = kDay + 1 + 9 * kHour + (60 - (180 - 133.05)) * kSecond;
    EXPECT_NEAR(*stops[2].time, nextMorning + 0.25 * 20.118 * kSecond, 0.1 * kSecond);
    EXPECT_NEAR(route->segments.back().time->start, nextMorning - kHour, 0.1 * kSecond)
        << "a route has the time of its first stop";

    // Who sets out early on Ring Road comes to the other streets before the hours there, but goes on.
    std::vector<CRtStop> early{At(4, 0.5F), At(1, 0.5F), At(1, 0.25F)};
    // This is 9:06 on Ring Road but 8:06 on the other streets. The last stop has to be reached
    // before 8:12 there, so the driver cannot have waited for nine o'clock.
    early[0].time = kDay + 9.1 * kHour;
    ASSERT_TRUE(router_->Solve(early));
    EXPECT_LT(*early[2].time, kDay + 8.2 * kHour);

    // Who comes to Centre Lane, or sets out there, does not change the clock.
    for (const auto& [from, to] : {std::pair(9, 9), {9, 4}, {4, 9}, {1, 9}, {9, 1}}) {
        std::vector<CRtStop> ends{At(static_cast<uint32_t>(from), 0.25F),
                                  At(static_cast<uint32_t>(to), 0.5F)};
        ends[0].time = kDay + 12 * kHour;
        ASSERT_TRUE(router_->Solve(ends));
        const double minutes = (*ends[1].time - *ends[0].time) * 1440;
        EXPECT_TRUE(minutes > 0 && minutes < 10) << from << " to " << to << ": " << minutes;
    }
}

TEST_F(Router, PrefersTheRoadsThatTheDriverLikes) {
    folder_.Write("preferences.txt", "5\r\nSpeeds\r\n1 1 1 1 1\r\nSensitivities\r\n0 0 1 0 0\r\n");
    for (const bool isXml : {true, false}) {
        SCOPED_TRACE(isXml);
        // The fast roads are those of class 2.
        if (isXml)
            Reopen({{"CLASS = &quot;0&quot;", "CLASS = &quot;2&quot; OR "}});
        else
            Reopen({{"LevelsNum", "PrefTable=preferences.txt\r\n"}}, "city.rni");
        EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 0 6 7 4 ");
        // By the ini file, turns cost time as well.
        EXPECT_NEAR(total_, isXml ? 133.05 : 143.05, 0.01) << "at first, no roads are preferred";
        router_->ChangeSettings().roadPreference = 0;
        EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 8 9 4 ");
        // A value of 101 is refused when a route by time is solved, not when it is set. It stays
        // set for the checks that follow, and so shows that areas and routes by length do not read
        // it.
        router_->ChangeSettings().roadPreference = 101;
        EXPECT_THROW(Solve({At(1, 0.5F), At(4, 0.5F)}), CException);
        EXPECT_TRUE(router_->SolveDriveTime(*At(1, 0.5F).flag, {.limits = {60}}))
            << "areas do not depend on it";
        router_->ChangeCosts().SetImpedance(u"Length");
        EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 8 9 4 ") << "only times depend on it";
    }
}

TEST_F(Router, LeavesStopsStraightAhead) {
    router_->ChangeCosts().SetImpedance(u"Length");
    EXPECT_EQ(Solve({At(2, 0.5F), At(6, 0.5F)}), "2 6 ");
    // East along Mid Street as far as the middle of street 3, where the route may turn round at the next
    // junction; or west, where it comes to the end of the street.
    CRtStop start = At(2, 0.5F);
    // 0.35 miles are about 563 metres. Street 2 is 558.931 metres long, so half of it leaves about
    // 284 metres, which end near the middle of street 3.
    start.milesStraightAhead = 0.35;
    start.keepsSide = true;
    start.flag->side = StreetSide::right;
    // Only the beginning is compared: street 2 and both pieces of street 3. What follows is left
    // open.
    EXPECT_EQ(Solve({start, At(6, 0.5F)}).substr(0, 6), "2 3 3 ");
    // The next stop is on the way.
    EXPECT_EQ(Solve({start, At(2, 0.75F)}), "2 ");
    EXPECT_NEAR(total_ * 1609.33, 558.931 / 4, 0.01);
    std::vector<CRtStop> stops{start, At(2, 0.75F)};
    stops[0].time = 45000;
    ASSERT_TRUE(router_->Solve(stops));
    EXPECT_NEAR((*stops[1].time - 45000) * 86400, 40.243 / 4, 0.01);
    // From the end of its street, too.
    start.flag->percent = 100;
    EXPECT_EQ(Solve({start, At(9, 0.5F)}), "3 3 9 ");
}

TEST_F(Router, LeavesStopsStraightAheadInTheBetterDirection) {
    const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeGrid(8, 8, 5));
    writer::WriteDataset(folder_.Native(), {town});
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    router_->ChangeCosts().SetImpedance(u"Length");
    CNetworkLevelI& level = router_->GetNetwork().GetLevel(0);
    const uint32_t length = level.GetWeights().FindWeight(u"Length").value();
    /// Infinite when there is no way.
    const auto measure = [&](const CRtStop& from, const CRtStop& to) {
        std::vector<CRtStop> stops{from, to};
        const std::optional<CResultRouteI> route = router_->Solve(stops);
        double miles = 0;
        // Adds up what the segments cover, not their costs: the length of a street times the
        // driven part of it in percent. Without a route the sum is not used.
        for (const CResultSegmentI& segment : route ? route->segments : std::vector<CResultSegmentI>())
            miles += level.GetEdgeValue(level.GetRecordEdge(segment.record, true), length) *
                     (segment.to - segment.from) / 100;
        return route ? miles : std::numeric_limits<double>::infinity();
    };
    std::mt19937 random(7);
    std::uniform_int_distribution<uint32_t> anyStreet(0,
                                                      static_cast<uint32_t>(town.network.streets.size()) - 1);
    std::uniform_real_distribution<float> anyShare(0.05F, 0.95F);
    int choices = 0;
    for (int round = 0; round < 300; ++round) {
        CRtStop start = At(anyStreet(random), anyShare(random));
        start.milesStraightAhead = anyShare(random);
        const CRtStop end = At(anyStreet(random), anyShare(random));
        // The free choice has to be measured before keepsSide is set, because the same stop is
        // used for both sides afterwards.
        const double both = measure(start, end);
        start.keepsSide = true;
        start.flag->side = StreetSide::right;
        const double along = measure(start, end);
        start.flag->side = StreetSide::left;
        const double against = measure(start, end);
        // Free to choose, the router must find the shorter of the two ways that begin along the
        // street and against it. If it finds none, neither direction may have one.
        if (std::isinf(both))
            EXPECT_TRUE(std::isinf(along) && std::isinf(against)) << round;
        else
            EXPECT_NEAR(both, std::min(along, against), 1e-4) << round;
        choices += std::isfinite(along) && std::isfinite(against) ? 1 : 0;
    }
    // Over a hundred rounds must have had a way in both directions, or the comparison with the
    // shorter one would hardly test a choice.
    EXPECT_GT(choices, 100);
}

// Street 1 is one-way. Where street 5 is barred, nothing else leads east.
//
//     0 --0-- 1 <-1-- 2 --2-- 3
//             |       |
//             3       4
//             |       |
//             4 --5-- 5
TEST_F(Router, AvoidsRoadsStraightAheadWhileOthersLeadOn) {
    constexpr double kCell = 1.0 / 128;
    writer::Network town{
        .streets = {{0, 1}, {.from = 2, .to = 1, .isOneWay = true}, {2, 3}, {1, 4}, {2, 5}, {4, 5}}};
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {2, 0}, {3, 0}, {1, 1}, {2, 1}})
        town.junctions.push_back({10 + x * kCell, 50 - y * kCell});
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town, writer::kNineLayout)});
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    CRtStop eastwards = At(0, 0.5F);
    eastwards.keepsSide = true;
    eastwards.flag->side = StreetSide::right;
    const struct {
        CRtStop start;
        const char* route;
        const char* routeAgainstStreet1;
    } cases[] = {{At(1, 0.5F), "1 0 0 0 3 5 4 2 ", "1 2 "}, {eastwards, "0 3 3 5 4 2 ", "0 1 1 2 "}};
    for (const bool isBarred : {false, true}) {
        // The barrier stands in the middle of street 5. It is set in the second pass and not
        // removed, so the open town has to come first.
        if (isBarred) router_->GetNetwork().GetBarriers().AddBarrier(5, 50, 1);
        for (const auto kind : {CRouterRestrictionI::Kind::prohibit, CRouterRestrictionI::Kind::avoid}) {
            // The usual restrictions go first, so OneWay is there once and in the kind that is
            // being tested.
            router_->ChangeSettings().restrictions.clear();
            ASSERT_TRUE(router_->ChangeCosts().AddRestriction({u"OneWay", kind}));
            const bool isProhibited = kind == CRouterRestrictionI::Kind::prohibit;
            // The stop is a copy, so the stretch straight ahead is not written into the table of
            // cases.
            for (auto [start, route, routeAgainstStreet1] : cases) {
                start.milesStraightAhead = 0.3;
                // While street 5 is open, both kinds give the same route. With the barrier, a
                // prohibited street 1 leaves no way, while one that is merely avoided is driven
                // against its direction, as in "1 2 ".
                EXPECT_EQ(Solve({start, At(2, 0.9F)}), !isBarred      ? route
                                                       : isProhibited ? "no way"
                                                                      : routeAgainstStreet1);
            }
        }
    }
}

TEST_F(Router, ObeysTurnBansThatBeginOnTheWayStraightAhead) {
    // Nobody may come along Low Street and go on north past Mid Street, but from 9:00 to 7:00 of the next
    // day.
    folder_.Write("net0.tur", writer::WriteTurns({{1, 12, 14}}));
    // The value 0 lifts the ban, and hours that end before they begin run past midnight. So the
    // ban holds from 7:00 to 9:00: who leaves at 8:00 meets it, who leaves at 12:00 does not.
    // There are two rows because a turn is stored twice.
    writer::WriteTimetable(folder_.Native(), "bans", {{0, ::At(9), ::At(7), 0}, {1, ::At(9), ::At(7), 0}});
    Reopen({{"</net:Network>",
             "<net:TimeDomains><net:TimeDomain attribute=\"TurnRestriction\" elementtype=\"turn\" "
             "href=\"bans.rdc\"/></net:TimeDomains>"}});
    CRtStop start = At(1, 0.5F);
    start.keepsSide = true;
    start.flag->side = StreetSide::left;
    const auto leaveAt = [&](double hour, double miles, uint32_t end) {
        start.milesStraightAhead = miles;
        start.time = 45000 + hour / 24;
        return Solve({start, At(end, 0.5F)});
    };
    // As far as to the middle of West Road, and beyond its junction with Mid Street.
    EXPECT_EQ(leaveAt(8, 0.8, 4), "1 0 6 6 6 6 7 4 ");
    EXPECT_EQ(leaveAt(12, 0.8, 4), "1 0 6 6 7 4 ");
    EXPECT_EQ(leaveAt(8, 1.3, 4), "1 0 6 6 6 7 4 ");
    EXPECT_EQ(leaveAt(12, 1.3, 2), "1 0 6 7 7 7 2 ") << "it may not turn off earlier";
}

TEST_F(Router, KnowsHowDriversHeadInBothFormsOfADataset) {
    // To the north-east, where a degree of longitude is half as long as one of latitude.
    const writer::Network road{.junctions = {{10, 60}, {10.02, 60.01}}, .streets = {{.from = 0, .to = 1}}};
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(road)});
    for (const char* file : {"city.rs", "city.rni"}) {
        router_.emplace(folder_.Path(file), folder_.Path("city.xml"));
        const std::optional<CRtFlag> flag =
            CRtFlagCreatorI(router_->GetStreets())
                .CreateFlag({.point = {10.01, 60.005}, .bearing = SBearing{230, 10}});
        ASSERT_TRUE(flag) << file;
        EXPECT_NEAR(flag->heading.value(), 225, 0.1) << file;
    }
}

TEST_F(Router, ComesToStreetsWithoutALength) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    const auto length = std::ranges::find(weights, "Length", &writer::WeightColumn::name);
    // The length of street 4 becomes 0, and 0 becomes the value that stands for a missing number.
    // The street thus has no length at all rather than a length of zero.
    length->null = length->numbers[4] = 0;
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights, writer::WeightsForm::parts));
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 0 6 7 4 ");
    // A stop at the end of the street can be reached by the other streets of the crossing too.
    // Placing it there must work although nobody knows how long its own street is.
    EXPECT_GT(PlaceStop(At(4, 1), router_->GetStreets())->places.size(), 2u) << "its end is on a crossing";
}

// Who drives west on street 0 and may not turn round comes back by the toll road only.
//
//     .-2-.
//     '---0 --0-- 1 --1-- 2
TEST_F(Router, ComesBackByRoadsToAvoidToWhereItHasBeen) {
    constexpr double kCell = 1.0 / 128;
    const writer::NumberedNetwork town = writer::NumberNetwork(
        {.junctions = {{10, 50}, {10 + kCell, 50}, {10 + 2 * kCell, 50}},
         .streets = {{.from = 0, .to = 1},
                     {.from = 1, .to = 2},
                     {.from = 0, .to = 0, .via = {{10 - kCell, 50}, {10 - kCell, 50 + kCell}}}}},
        writer::kNineLayout);
    writer::WriteDataset(folder_.Native(), {town});
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town.network);
    weights.push_back({.name = "Toll", .numbers = {0, 0, 1}, .type = 2});
    folder_.Write("net0.wt2", writer::WriteWeights(town, weights));
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    // The loop is avoided, not prohibited, so it may be driven when nothing else leads on.
    ASSERT_TRUE(router_->ChangeCosts().AddRestriction({u"Toll", CRouterRestrictionI::Kind::avoid}));
    router_->ChangeSettings().uTurns = UTurns::never;
    CRtStop start = At(0, 0.5F);
    start.keepsSide = true;
    start.flag->side = StreetSide::left;
    // The driver comes back over the part of street 0 that he has driven already, now eastwards.
    // The search must therefore not treat that street as done in both directions.
    EXPECT_EQ(Solve({start, At(1, 0.5F)}), "0 2 0 1 ");
}

// Roads 0, 1 and 2 are fast, and nobody may turn from street 3 onto road 1.
//
//     0 ==0== 1 ==1== 2 ==2== 3
//             |       |
//             3       4
//             |       |
//             4 --5-- 5
TEST_F(Router, LeavesCrossingsAndComesToThemByAnyStreet) {
    constexpr double kCell = 1.0 / 128;
    writer::Network town{.streets = {{0, 1}, {1, 2}, {2, 3}, {1, 4}, {2, 5}, {4, 5}}, .bans = {{3, 1}}};
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {2, 0}, {3, 0}, {1, 1}, {2, 1}})
        town.junctions.push_back({10 + x * kCell, 50 - y * kCell});
    for (const size_t road : {0, 1, 2})
        town.streets[road].kmh = 100;
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town, writer::kNineLayout)});
    Reopen({{"</tgx:Fields>",
             "<tgx:FieldDef name='FAST' type='Float' usagetype='RestrictionMinAllowed' "
             "value='streets.SPEED'/>"}});
    // A stop with the share 0 or 1 is on a junction, and the street that it names is only one of
    // those that meet there. The first case comes by street 3 to the start of road 1 and ends
    // there, so the banned turn is not needed.
    const struct {
        const char* what;
        CRtStop from, to;
        const char* route;
        const char* routeThatAvoidsFastRoads;
    } cases[] = {
        {"to the start of a road onto which one may not turn", At(3, 0.5F), At(1, 0), "3 ", "3 "},
        {"from there", At(1, 0), At(3, 0.5F), "3 ", "3 "},
        {"from one end of a road to the other", At(1, 0), At(1, 1), "1 ", "3 5 4 "},
        {"between crossings of other streets, too", At(3, 0), At(4, 0), "1 ", "3 5 4 "},
        {"from where only a fast road leads on", At(2, 1), At(3, 0), "2 1 ", "2 4 5 3 "},
        {"between two such places", At(2, 1), At(0, 0), "2 1 0 ", "2 4 5 3 0 "},
        {"from the midst of a fast road", At(1, 0.4F), At(2, 0.5F), "1 2 ", "1 2 "},
        {"along such a road", At(2, 0), At(2, 1), "2 ", "2 "},
    };
    // A restriction that compares with a limit needs a number from the driver and is refused
    // without one. With 60, the roads of 100 count as roads to avoid.
    EXPECT_FALSE(router_->ChangeCosts().AddRestriction({.weight = u"FAST"})) << "without a limit";
    for (const auto& [what, from, to, route, routeThatAvoidsFastRoads] : cases) {
        EXPECT_EQ(Solve({from, to}), route) << what;
        ASSERT_TRUE(router_->ChangeCosts().AddRestriction(
            {.weight = u"FAST", .kind = CRouterRestrictionI::Kind::avoid, .parameter = 60.0F}));
        EXPECT_EQ(Solve({from, to}), routeThatAvoidsFastRoads) << what;
        // The restriction just added is the last in the list. It has to go, or the next case would
        // avoid fast roads in its first route too.
        router_->ChangeSettings().restrictions.pop_back();
    }
}

// Nobody may turn from street 0 onto 1 or from 2 onto 3. Street 2 is one-way.
//
//     0 --0-- 1 --1-- 2 --2-> 3 --3-- 4
//             |       |
//             4       5
//             |       |
//             5 --6-- 6
TEST_F(Router, GoesOnFromACrossingByTheStreetOnWhichItCameThere) {
    constexpr double kCell = 1.0 / 128;
    writer::Network town{
        .streets = {{0, 1}, {1, 2}, {.from = 2, .to = 3, .isOneWay = true}, {3, 4}, {1, 5}, {2, 6}, {5, 6}},
        .bans = {{0, 1}, {2, 3}}};
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {2, 0}, {3, 0}, {4, 0}, {1, 1}, {2, 1}})
        town.junctions.push_back({10 + x * kCell, 50 - y * kCell});
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town, writer::kNineLayout)});
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    router_->ChangeSettings().uTurns = UTurns::never;
    // This stop is the start of street 1, which is junction 1. The cases come there by street 0 or
    // 4 or begin there.
    const CRtStop crossing = At(1, 0);
    CRtStop turningOff = crossing;  // onto a street to whose side the stop keeps
    turningOff.keepsSide = true;
    turningOff.flag->side = StreetSide::right;
    CRtStop goingAhead = crossing;
    goingAhead.milesStraightAhead = 0.6;
    CRtStop comingAhead = At(4, 0.5F);  // as far as to the crossing
    comingAhead.milesStraightAhead = 0.6;
    // A stop on a crossing does not end a ban: who came by street 0 has to go round by 4, 6 and 5
    // to reach street 1, even after stopping twice. A route that begins there has no such past and
    // takes street 1 at once. The last case shows the limit: from street 2 nothing is allowed,
    // neither the turn nor going back, so the driver may go on by any street.
    const struct {
        const char* what;
        std::initializer_list<CRtStop> stops;
        const char* route;
    } cases[] = {
        {"who may not turn", {At(0, 0.5F), crossing, At(1, 0.5F)}, "0 | 4 6 5 1 "},
        {"who may", {At(4, 0.5F), crossing, At(1, 0.5F)}, "4 | 1 "},
        {"who stops twice", {At(0, 0.5F), crossing, crossing, At(1, 0.5F)}, "0 | 0 | 4 6 5 1 "},
        {"who sets out there", {crossing, crossing, At(1, 0.5F)}, "0 | 1 "},
        {"who turns round", {At(0, 0.5F), crossing, At(0, 0.5F)}, "0 | 0 "},
        {"who has turned off", {At(4, 0.5F), turningOff, At(0, 0.5F)}, "4 | 1 5 6 4 0 "},
        {"who only stops there again", {comingAhead, turningOff, crossing, At(0, 0.5F)}, "4 1 | 1 | 0 "},
        {"who goes ahead", {At(0, 0.5F), goingAhead, At(1, 0.5F)}, "0 | 4 6 5 1 "},
        {"who sets out ahead", {goingAhead, At(5, 0.5F)}, "4 6 6 5 "},
        {"who could not go on", {At(2, 0.5F), At(3, 0), At(3, 0.5F)}, "2 | 3 "},
    };
    for (const auto& [what, stops, route] : cases)
        EXPECT_EQ(Solve(stops), route) << what;
}

// A level above has 30 streets of a road as one. The driver comes there to the far end of a street of 1.6 m,
// and then stops in its middle, which is within a metre of both ends.
TEST_F(Router, DrivesAShortStreetBelowARoadOnce) {
    constexpr int kShort = 200;
    writer::Network road{.junctions = {{10, 50}}, .streets = {}};
    for (int street = 0; street < kShort + 2; ++street) {
        const double length = (street == kShort ? 15 : 1024) * writer::kStreetScale;
        road.junctions.push_back({10, road.junctions.back().lat + length});
        // The speed changes after each run of 30 streets, which keeps the runs apart on the level
        // above. Streets 0 to 29 have 100, 30 to 59 have 99, and so on.
        road.streets.push_back(
            {.from = street, .to = street + 1, .kmh = street / 30 % 2 == 0 ? 100.0 : 99.0});
    }
    const auto isWanted = [](const writer::Street&) { return true; };
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(road, {.keepOrder = true}),
                                            writer::NumberNetwork(writer::MakeUpperLevel(road, isWanted))});
    Reopen({{"</net:Params>",
             "<tgx:Param name='AreaMin' value='1'/><tgx:Param name='ExitsMin' value='1'/>"
             "<tgx:Param name='AreaMax' value='1'/>"}});
    const std::string streets = Solve({At(0, 0.5F), At(kShort, 1), At(kShort, 0.5F), At(kShort + 1, 0.5F)});
    // 200 / 30 is 6 without the rest, so street 200 is part of road 6 above. The first leg ends on
    // that road and must not list street 200 once more below it.
    EXPECT_TRUE(streets.ends_with(" 5 6 | 200 | 201 ")) << streets;

    std::vector<CRtStop> stops{At(0, 0.5F), At(kShort, 1)};
    stops[0].time = 45000;
    const std::optional<CResultRouteI> route = router_->Solve(stops);
    // Both numbers are in seconds. If the short street were driven twice or left out, the arrival
    // and the cost could still agree, so the check of the streets above is needed as well.
    EXPECT_NEAR((*stops[1].time - 45000) * 86400, route.value().segments.back().cost, 1);
}

// While the driver stays at the crossing 1, street 0 closes but for the way back.
//
//     0 --0-- 1 --1-- 2
//      \      |       |
//       5     2       4
//        \    |       |
//         ----3 --3-- 4
TEST_F(Router, LeavesACrossingByAnyStreetWhenItsOwnHasClosed) {
    constexpr double kCell = 1.0 / 128;
    writer::Network town{.streets = {{0, 1}, {1, 2}, {1, 3}, {3, 4}, {4, 2}, {0, 3}}};
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {2, 0}, {1, 1}, {2, 1}})
        town.junctions.push_back({10 + x * kCell, 50 - y * kCell});
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town, writer::kNineLayout)});
    writer::WriteTimetable(folder_.Native(), "times", {{0, ::At(10), ::At(12), 1}});
    Reopen({{"</net:Network>",
             R"(<net:TimeDomains><net:TimeDomain attribute="OneWay" elementtype="Edge" href="times.rdc"/>
                </net:TimeDomains>)"}});
    CRtStop start = At(0, 0.5F);
    // The driver leaves at 9:54, and an hour at the crossing makes it past 10:54. Street 0 is then
    // closed in one direction, from 10:00 to 12:00.
    start.time = 41000 + 9.9 / 24;
    CRtStop crossing = At(1, 0);
    crossing.secondsThere = 3600;
    // Usually a driver goes on as one who came by street 0. That no longer works here, so he may
    // leave by any street and takes street 1 directly.
    EXPECT_EQ(Solve({start, crossing, At(1, 0.5F)}), "0 | 1 ");
}

TEST_F(Router, TellsDevelopersWhyThereIsNoWay) {
    // Checks that there is no route and hands over the errors told since the last call, so each
    // message belongs to one attempt.
    const auto explain = [&](std::initializer_list<CRtStop> stops) {
        EXPECT_EQ(Solve(stops), "no way");
        return lines_.TakeErrors();
    };
    CRtStop north = At(8, 0.5F);  // a one-way street
    north.keepsSide = true;
    north.flag->side = StreetSide::left;
    constexpr const char* kWrongSide = " keeps to a side of its street that the restriction OneWay closes\n";
    EXPECT_EQ(explain({At(1, 0.5F), north}), std::string("Stop 2") + kWrongSide);
    EXPECT_EQ(explain({north, At(1, 0.5F)}), std::string("Stop 1") + kWrongSide);

    // A road of three streets, of which trucks may not use the one in the middle, but for an hour each day.
    const writer::NumberedNetwork road = writer::NumberNetwork(
        {.junctions = {{10, 50}, {10.01, 50}, {10.02, 50}, {10.03, 50}}, .streets = {{0, 1}, {1, 2}, {2, 3}}},
        writer::kNineLayout);
    writer::WriteDataset(folder_.Native(), {road});
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(road.network);
    // The 1 closes street 1, which lies between the other two. The timetable below sets it to 0
    // from 8:00 to 9:00.
    weights.push_back({.name = "Trucks", .numbers = {0, 1, 0}, .type = 2});
    folder_.Write("net0.wt2", writer::WriteWeights(road, weights));
    writer::WriteTimetable(folder_.Native(), "times", {{1, ::At(8), ::At(9), 0}});
    Reopen({{"</net:Network>",
             "<net:TimeDomains><net:TimeDomain attribute=\"Trucks\" elementtype=\"Edge\" "
             "href=\"times.rdc\"/></net:TimeDomains>"}});
    ASSERT_TRUE(router_->ChangeCosts().AddRestriction({.weight = u"Trucks"}));
    // Stops are counted from 1. The first two are on the same street and have a way between them,
    // so the message must name the second pair.
    EXPECT_EQ(explain({At(0, 0.5F), At(0, 0.7F), At(2, 0.5F)}), "There is no way between stops 2 and 3\n");
    CRtStop ahead = At(0, 0.5F);
    ahead.milesStraightAhead = 0.1;
    EXPECT_EQ(explain({ahead, At(2, 0.5F)}),
              "There is no way between stops 1 and 2 that begins straight ahead\n");
    EXPECT_EQ(explain({At(0, 0.5F), At(1, 0.5F)}),
              "Stop 2 lies on a street that the restriction Trucks closes\n");
    // The same stops as before, but with a time. Whether street 1 is closed now depends on the
    // clock, so the message no longer blames the restriction.
    CRtStop start = At(0, 0.5F);
    start.time = 45000.5;
    EXPECT_EQ(explain({start, At(1, 0.5F)}), "There is no way between stops 1 and 2\n")
        << "the street may have been open";
}

TEST_F(Router, LetsWalkersKeepToAnySide) {
    CRtStop end = At(8, 0.5F);  // a one-way street to the north
    end.keepsSide = true;
    end.flag->side = StreetSide::left;
    EXPECT_EQ(Solve({At(1, 0.5F), end}), "no way");
    // The left side means driving south, against the direction of street 8. Without the one-way
    // rule that is allowed, both at the end of a route and at its start.
    router_->ChangeSettings().restrictions.clear();
    EXPECT_EQ(Solve({At(9, 0.5F), end}), "9 8 ");
    EXPECT_EQ(Solve({end, At(1, 0.5F)}), "8 1 ");
    end.milesStraightAhead = 0.1;
    EXPECT_EQ(Solve({end, At(1, 0.5F)}), "8 8 1 ");
}

TEST_F(Router, LeavesOutWaysStraightAheadThatLeadNowhere) {
    // Who may not turn round cannot come back from the western end of the road.
    writer::WriteDataset(folder_.Native(),
                         {writer::NumberNetwork(
                             {.junctions = {{10, 50}, {10.01, 50}, {10.02, 50}}, .streets = {{1, 0}, {1, 2}}},
                             writer::kNineLayout)});
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    router_->ChangeSettings().uTurns = UTurns::never;
    CRtStop start = At(0, 0.5F);
    start.milesStraightAhead = 0.1;
    // The 0.1 miles end within street 0, so it is listed twice. Without a side to keep to, the
    // router drops the way to the west and drives east.
    EXPECT_EQ(Solve({start, At(1, 0.5F)}), "0 0 1 ");
    start.keepsSide = true;
    // Street 0 is drawn from the middle junction to the west, so its right side leads to the dead
    // end.
    start.flag->side = StreetSide::right;
    EXPECT_EQ(Solve({start, At(1, 0.5F)}), "no way");
}

TEST_F(Router, StopsWhenTheHostWants) {
    // The host is its own breaker and asks to stop at the first question. Each kind of search has
    // to ask it: for a plain route, for one that begins straight ahead and for an area.
    struct Host final : CW32UICntxNull, CGenericBrkI {
        CGenericBrkI& GetBreaker() override { return *this; }
        bool ShouldStop() override { return true; }
    } host;
    std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F)};
    EXPECT_THROW(router_->Solve(stops, &host), CUserException);
    stops[0].milesStraightAhead = 0.1;
    EXPECT_THROW(router_->Solve(stops, &host), CUserException);
    EXPECT_THROW(router_->SolveDriveTime(*stops[0].flag, {.limits = {60}}, &host), CUserException);
    // The router can still be used after searches that were broken off.
    EXPECT_TRUE(router_->Solve(stops));
}

TEST_F(Router, OrdersStops) {
    std::vector<CRtStop> stops(5);
    // Stops without a place on the map cannot be ordered.
    EXPECT_THROW(router_->OrderStops(stops), CException);
    for (const auto& [stop, lon] : {std::pair(0, 10.0), {1, 10.3}, {2, 10.1}, {3, 10.2}, {4, 10.4}})
        stops[static_cast<size_t>(stop)].flag = CRtFlag{.point = {lon, 50}};
    // The longitudes rise in this order from 10.0 to 10.4. Points are enough for ordering: no
    // street is named here.
    EXPECT_EQ(router_->OrderStops(stops), (std::vector<uint32_t>{0, 2, 3, 1, 4}));

    // Four corners, with 35 miles to the north and 28 to the east, which an ini dataset draws as 44.
    router_.emplace(folder_.Path("city.rni"), folder_.Path("city.xml"));
    stops.clear();
    for (const SGeoPoint corner : {SGeoPoint{10, 60}, {10, 60.5}, {10.8, 60}, {10.8, 60.5}})
        stops.push_back({.flag = CRtFlag{.point = corner}});
    // The first and the last stop keep their places. Going east first costs 28 + 28 miles beside
    // the diagonal, going north first 35 + 35. By the drawn 44 the second would look better, so
    // this result shows that real distances count.
    EXPECT_EQ(router_->OrderStops(stops), (std::vector<uint32_t>{0, 2, 1, 3}));
}

TEST_F(Router, DrawsAreasAroundThePlaceOnTheStreet) {
    const CRtFlag onStreet = router_->GetStreets().MakeFlag({0, 50});
    CRtFlag beside = onStreet;
    // The point is moved but the street and the share on it stay, so the area must not change.
    beside.point = {10.1, 50.1};
    const auto outline = [&](const CRtFlag& origin) {
        return router_->SolveDriveTime(origin, {.limits = {60}}).value()[0].outline;
    };
    const std::vector<SGeoPoint> byTime = outline(onStreet);
    EXPECT_EQ(outline(beside), byTime);
    router_->ChangeCosts().SetImpedance(u"Length");
    EXPECT_NE(outline(onStreet), byTime);
    router_->ChangeCosts().SetImpedance(u"Time");
    // Going back to the first impedance must give the first outline again, so nothing of the area
    // by length may be left over.
    EXPECT_EQ(outline(onStreet), byTime);
}

TEST_F(Router, GoesRoundBarriers) {
    router_->ChangeCosts().SetImpedance(u"Length");
    router_->GetNetwork().GetBarriers().AddBarrier(9, 50, 1);
    EXPECT_NE(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 8 9 4 ");
    // Barriers are removed by the number that was given last when they were added. The old route
    // has to come back without opening the router again.
    router_->GetNetwork().GetBarriers().RemoveBarrier(1);
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 8 9 4 ");

    // One stands between stops that lie straight ahead of each other.
    CRtStop start = At(2, 0.5F);
    start.milesStraightAhead = 0.35;
    EXPECT_EQ(Solve({start, At(3, 0.25F)}), "2 3 ");
    // Street 3 is drawn towards street 2, so a driver from there comes to 75 percent before 25.
    // The barrier is therefore between the two stops, and the route has to reach the second one
    // from the other end.
    router_->GetNetwork().GetBarriers().AddBarrier(3, 75, 1);
    EXPECT_EQ(Solve({start, At(3, 0.25F)}), "2 9 5 11 3 ");
}

//                   .--1-- 2
//     0 ----0---- 1
//                   '--2-- 3
TEST_F(Router, TellsOfNoForkWhereTheOtherRoadIsClosed) {
    constexpr double kCell = 1.0 / 128;
    const writer::NumberedNetwork fork = writer::NumberNetwork(
        {.junctions = {{10, 0}, {10 + kCell, 0}, {10 + 2 * kCell, kCell / 5}, {10 + 2 * kCell, -kCell / 5}},
         .streets = {{.from = 0, .to = 1, .name = "Main Road"},
                     {.from = 1, .to = 2, .name = "North Road"},
                     {.from = 1, .to = 3, .name = "South Road"}}},
        writer::kNineLayout);
    writer::WriteDataset(folder_.Native(), {fork});
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(fork.network);
    // The toll is on South Road alone. Closing toll roads thus leaves the route as it is and takes
    // away the other branch of the fork.
    weights.push_back({.name = "Toll", .numbers = {0, 0, 1}, .type = 2});
    folder_.Write("net0.wt2", writer::WriteWeights(fork, weights));
    folder_.CopyFrom(SAMPLE_DIRECTIONS);
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    std::vector<CRtStop> stops{At(0, 0.5F), At(1, 0.5F)};
    // Solves anew in each call, so the second text is made with the restriction in force.
    const auto tell = [&] {
        const CDirectionsI directions = router_->BuildDirections(stops, router_->Solve(stops).value());
        return platform::ToUtf8(directions.items.at(1).text.lines.at(0).text);
    };
    EXPECT_EQ(tell(), "Keep left onto North Road");
    ASSERT_TRUE(router_->ChangeCosts().AddRestriction({.weight = u"Toll"}));
    EXPECT_EQ(tell(), "Continue onto North Road");
}

TEST_F(Router, KnowsItsCosts) {
    std::vector<std::u16string> names;
    for (const SRouterAttribute& attribute : router_->GetCosts().GetAttributes())
        names.push_back(attribute.name);
    EXPECT_EQ(names, (std::vector<std::u16string>{u"Length", u"Time", u"TurnRestriction", u"OneWay"}));
    const SRouterSettings& settings = router_->GetSettings();
    EXPECT_EQ(settings.impedance, u"Time");
    EXPECT_EQ(router_->GetCosts().GetTimeWeight(), u"Time");
    EXPECT_EQ(settings.restrictions.size(), 2u);
    CRouterCosts& changed = router_->ChangeCosts();
    // A restriction cannot be what a route minimises, and a length cannot be a restriction, not
    // even with a number given for it.
    EXPECT_FALSE(changed.SetImpedance(u"OneWay"));
    EXPECT_FALSE(changed.AddRestriction({.weight = u"Length", .parameter = 1.0F}));
    // The name is found in another case, and OneWay is not listed a second time.
    EXPECT_TRUE(changed.AddRestriction({u"oneway", CRouterRestrictionI::Kind::avoid}));
    EXPECT_EQ(changed.GetClosingWeights(), (std::vector<std::u16string>{u"TurnRestriction", u"OneWay"}));
    // This dataset has no table of speeds, so there is nothing to set.
    EXPECT_FALSE(changed.SetSpeed(0, 1));
}

// By StaticTime, a street takes 60 seconds at first.
TEST_F(Router, GoesByTheSpeedsThatTheHostHasSet) {
    writer::Table speeds;
    speeds.SetBlocks(5, 5);
    speeds.AddTexts("name", {"0", "1", "2", "3", "4"});
    speeds.AddDecimals("speed", {30, 30, 30, 30, 30}, 0);
    folder_.Write("speeds.tgx", writer::WriteTable(speeds));
    Reopen({{"<net:Hierarchy>", R"(<net:Tables><tgx:TableDef id="Speeds" href="speeds.tgx"/></net:Tables>)"},
            {"</tgx:Fields>", R"(<tgx:FieldDef name="StaticTime" type="Float" )"
                              R"(value="1800 / Speeds.speed WHERE Speeds.name = streets.CLASS"/>)"}});
    float cost = 0;
    const auto drive = [&] {
        std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F)};
        stops[0].time = 45000;
        // The route has a single leg, so its last segment holds the whole cost.
        cost = router_->Solve(stops).value().segments.back().cost;
        return std::lround((*stops[1].time - 45000) * 86400);
    };
    CRouterCosts& costs = router_->ChangeCosts();
    EXPECT_EQ(drive(), 133) << "by Time";
    ASSERT_TRUE(costs.SetImpedance(u"Length"));
    // The shortest way is two halves and two whole streets, so StaticTime gives 3 * 60 = 180
    // seconds.
    EXPECT_EQ(drive(), 180);
    // The table has the classes 0 to 4, so 5 is refused.
    EXPECT_FALSE(costs.SetSpeed(5, 60));
    EXPECT_TRUE(costs.SetSpeed(3, 60));
    EXPECT_EQ(drive(), 239) << "by Time, as StaticTime holds for usual speeds only";
    ASSERT_TRUE(costs.SetImpedance(u"StaticTime"));
    // When StaticTime itself is minimised, the speeds that the host has set do count, and the cost
    // equals the driving time.
    EXPECT_EQ(drive(), 105);
    EXPECT_EQ(cost, 105);
    // This is the usual speed again, so StaticTime may tell the time for routes by length once
    // more.
    EXPECT_TRUE(costs.SetSpeed(3, 30));
    EXPECT_EQ(drive(), 180);
    EXPECT_EQ(cost, 180);
    ASSERT_TRUE(costs.SetImpedance(u"LENGTH"));
    EXPECT_EQ(drive(), 180) << "by StaticTime again";
}

TEST_F(Router, GoesByLengthWhereNobodyKnowsTimes) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    // Without this weight the router still opens and takes the shortest way, but the directions
    // have no time of arrival.
    std::erase_if(weights, [](const writer::WeightColumn& weight) { return weight.name == "Time"; });
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
    router_.emplace(folder_.Path("city.rs"), folder_.Path("city.xml"));
    std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F)};
    stops[0].time = 45000;
    EXPECT_EQ(Solve({stops[0], stops[1]}), "1 8 9 4 ");
    EXPECT_FALSE(router_->BuildDirections(stops, router_->Solve(stops).value()).end)
        << "or one would arrive when one sets out";
}

TEST_F(Router, GoesByLengthOverStreetsWithoutATime) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    const auto time = std::ranges::find(weights, "Time", &writer::WeightColumn::name);
    // Streets take a minute each, but for street 8, whose 0 stands for a missing time.
    std::ranges::fill(time->numbers, 60000);
    time->numbers[8] = 0;
    time->null = 0;
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights, writer::WeightsForm::parts));
    writer::WriteTimetable(folder_.Native(), "times", {{6, ::At(8), ::At(10), 0}});
    constexpr std::string_view kTimes =
        "<net:TimeDomains><net:TimeDomain attribute=\"OneWay\" "
        "elementtype=\"Edge\" href=\"times.rdc\"/></net:TimeDomains>";
    // The first pass adds an empty text and so leaves the descriptor unchanged. The second gives
    // street 6 hours of its own. It is not on the expected route, so both passes must give the
    // same result.
    for (const std::string_view times : {std::string_view(), kTimes}) {
        Reopen({{"</net:Network>", times}});
        ASSERT_TRUE(router_->ChangeCosts().SetImpedance(u"Length"));
        std::vector<CRtStop> stops{At(1, 0.5F), At(4, 0.5F)};
        stops[0].time = 45000;
        EXPECT_EQ(Solve({stops[0], stops[1]}), "1 8 9 4 ") << times;
        ASSERT_TRUE(router_->Solve(stops));
        // Half of street 1, the whole of 9 and half of 4 make two minutes. Street 8 adds nothing,
        // but the route may still use it, since it goes by length.
        EXPECT_NEAR((*stops[1].time - 45000) * 1440, 2, 1e-6);
    }
}

TEST_F(Router, RefusesWhatItCannotDo) {
    // The streets of this network are numbered from 0 to 11, so 12 does not exist. The failure
    // names the stop at fault, counted from 1.
    EXPECT_EQ(GetFailure([&] { Solve({At(0, 0.5F), At(12, 0.5F)}); }).source, u"Stop 2");
    EXPECT_EQ(GetFailure([&] { Solve({At(0, 0.5F), CRtStop{}}); }).code, kXJUnspecified);
    EXPECT_EQ(GetFailure([&] { router_->SolveDriveTime({.record = 12}, {.limits = {60}}); }).code,
              kXJUnspecified);
    // A route needs at least two stops.
    EXPECT_THROW(Solve({At(0, 0.5F)}), CException);
    EXPECT_THROW(CRouterI(folder_.Path("other.rs"), folder_.Path("city.xml")), CException);
    EXPECT_THROW(CRouterI(folder_.Path("city.rs"), folder_.Path("other.xml")), CException);
}

TEST_F(Router, OpensAnIniDatasetWithoutComplaints) {
    router_.emplace(folder_.Path("city.rni"), folder_.Path("city.xml"));
    // The lines have been collected since the fixture opened its first router, so neither that
    // opening nor this one may have told an error.
    EXPECT_EQ(lines_.TakeErrors(), "");
    EXPECT_EQ(Solve({At(1, 0.5F), At(4, 0.5F)}), "1 0 6 7 4 ");
}

}  // namespace
