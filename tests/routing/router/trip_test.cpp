/*
 * Solves trips along a single chain of streets and checks when the driver leaves, arrives, sleeps
 * and rests. A plain simulation in whole minutes gives the expected diary for random trips, and
 * the directions of the router are brought into the same text to compare them. The other tests
 * work out arrival times by hand for time zones, timetables and roads without a place to stop.
 * Each test first calls `Open`, which creates the router, then sets the trip plan on it and
 * solves; `Solve` writes the times of arrival into the stops that it is given.
 */
#include <cmath>
#include <iomanip>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/weights_writer.h"
#include "routing/router/router.h"
#include "support/temporary_folder.h"

namespace {

// Times of the router count in days, so `kDay + 9.0 / 24` is nine o'clock. The diary counts
// minutes from the start of this day, which it shows as day 0.
constexpr int kDay = 45000;
constexpr int kDayMinutes = 1440;

/// When a driver works, in minutes.
struct Hours {
    int from;  ///< of the day, as `to`
    int to;
    int allowance;
    int span;  ///< from one rest to the next; 0 without rests
    int rest;

    // Hours may run over midnight: from 1320 to 360, both 1380 and 300 are open, while 720 is not.
    // If `from` equals `to`, the second form holds for each minute and the driver works around the
    // clock. The end itself is already closed.
    bool IsOpen(int minute) const {
        const int time = minute % kDayMinutes;
        return from < to ? from <= time && time < to : from <= time || time < to;
    }
    // Gives back `minute` itself if that is open, so there is no wait with hours around the clock.
    int GetNextOpen(int minute) const {
        while (!IsOpen(minute))
            ++minute;
        return minute;
    }
    // Looks strictly after `minute`, so that a driver who stands at the end of one day gets the
    // end of the next: with `to` at 1020, 1019 gives 1020, but 1020 gives 2460. The loop ends only
    // if `to` is below 1440.
    int GetNextEnd(int minute) const {
        do
            ++minute;
        while (minute % kDayMinutes != to);
        return minute;
    }
    // The router takes fractions of a day, so 540 minutes become 0.375.
    STripPlanSettings GetSettings() const {
        return {.finishAllowance = allowance / 1440.0,
                .windows = {{from / 1440.0, to / 1440.0}},
                .hasBreaks = span > 0,
                .breakLength = rest / 1440.0,
                .drivingSpan = span / 1440.0};
    }
};

std::ostream& operator<<(std::ostream& out, const Hours& hours) {
    return out << hours.from << "-" << hours.to << " and " << hours.allowance << ", rests of " << hours.rest
               << " after " << hours.span;
}

struct Leg {
    int stay;  ///< at the stop where it begins, in minutes
    int drive;
};

// Minute 1530 becomes "1/1:30": one whole day, then 25 hours modulo 24.
std::string ShowTime(int minute) {
    std::ostringstream text;
    text << minute / kDayMinutes << "/" << minute / 60 % 24 << ":" << std::setw(2) << std::setfill('0')
         << minute % 60;
    return text.str();
}

/// What happens on a trip, minute by minute.
std::string KeepDiary(const Hours& hours, int start, const std::vector<Leg>& legs) {
    // Each turn of the inner loop spends one minute, first of the stay and then of the drive.
    // Whatever interrupts the trip moves `time` on without spending either.
    std::string diary;
    const auto write = [&](const char* what, int from, std::optional<int> to = {}) {
        diary += std::string(what) + " " + ShowTime(from) + (to ? " - " + ShowTime(*to) : "") + "\n";
    };
    int time = start;
    bool hasWorked = false;  // within the hours
    for (auto [stay, drive] : legs) {
        // Taken before any wait, since the directions tell the departure as if the stay began on
        // arrival. For hours from 9:00 to 17:00, an arrival at 18:00 and a stay of 30 minutes, the
        // diary has a departure at 18:30 and a night from 18:30 to 9:30.
        const int departure = time + stay;
        // Whoever starts outside the hours does not wait for them. With hours from 9:00 to 17:00,
        // a start at 18:00 goes on until 17:00 of the next day, and nights come only after some
        // minute within the hours.
        if (hasWorked) time = hours.GetNextOpen(time);
        int evening = hours.GetNextEnd(time);
        int sinceBreak = 0;
        bool isUnderWay = false;
        while (drive > 0) {
            const bool isNight = time == evening;
            // A rest has to be over before the evening, or the night takes its place: at 16:40 one
            // of 19 minutes is taken before 17:00, one of 20 is not. After a rest is left out,
            // `sinceBreak` runs past the span, so the equality does not hold again until something
            // resets it. Around the clock the evening is no limit.
            const bool isRest = isUnderWay && hours.span > 0 && sinceBreak == hours.span &&
                                (evening - time > hours.rest || hours.from == hours.to);
            // What is left of the leg, stay included, is finished without a stop if it is shorter
            // than the allowance. With an allowance of 20 minutes, 19 are still driven after
            // hours, but 20 wait for the morning.
            if ((isNight || isRest) && stay + drive >= hours.allowance) {
                const int next = isRest ? time + hours.rest : hours.GetNextOpen(time);
                // Around the clock, the evening leads to no wait, so it must not count as a break
                // either.
                if (next > time) sinceBreak = 0;
                if (next > time && isUnderWay) write(isRest ? "rest" : "night", time, next);
                time = next;
                if (isNight) evening = hours.GetNextEnd(time);
            }
            // This comes after the check for the night. A stay that ends right at 17:00 thus gives
            // the departure at 17:00 first and then the night, which the check itself does not
            // write as the driver is not under way yet.
            if (stay == 0 && !isUnderWay) {
                write("depart", departure);
                if (time > departure) write("night", departure, time);
                isUnderWay = true;
                // Minutes of the stay count towards the span, but a stay at least as long as the
                // span replaces the rest. A shorter one brings the first rest of the drive
                // forward.
                if (sinceBreak >= hours.span) sinceBreak = 0;
            }
            hasWorked |= hours.IsOpen(time);
            --(isUnderWay ? drive : stay);
            ++sinceBreak;
            ++time;
        }
        write("arrive", time);
    }
    return diary;
}

/// A road of twelve streets that take hours, with a style that tells of nights and rests.
class Trip : public testing::Test {
protected:
    static constexpr int kStreets = 12;

    Trip() {
        writer::Network road{.junctions = {{10, 50}}, .streets = {}};
        for (int street = 0; street < kStreets; ++street) {
            road.junctions.push_back({10 + (street + 1) / 128.0, 50});
            road.streets.push_back({.from = street, .to = street + 1});
        }
        // The tests name streets by record number, so the records must keep the order of the
        // chain.
        town_ = writer::NumberNetwork(road, {.keepOrder = true});
        writer::WriteDataset(folder_.Native(), {town_});
        std::string settings = folder_.Read("city.xml");
        constexpr std::string_view kGroup = R"(<Group id="Maneuver"/>)";
        settings.replace(settings.find(kGroup), kGroup.size(),
                         R"(<Group id="Maneuver"><Resource key="DayEnd" stringId="sOn"/>)"
                         R"(<Resource key="RestBreak" stringId="sOn"/></Group>)");
        folder_.Write("city.xml", settings);
    }

    /// Answers the descriptor of the same town where a weight of the streets changes with the time.
    std::string AddTimetable(const std::string& weight, const std::vector<writer::TimetableRow>& rows) {
        writer::WriteTimetable(folder_.Native(), "times", rows);
        std::string descriptor = folder_.Read("city.rs");
        descriptor.insert(descriptor.find("</net:Network>"),
                          "<net:TimeDomains><net:TimeDomain attribute=\"" + weight +
                              "\" elementtype=\"Edge\" href=\"times.rdc\"/></net:TimeDomains>");
        folder_.Write("timed.rs", descriptor);
        return "timed.rs";
    }
    /// The same where the clocks of all streets from one on are some hours ahead.
    std::string AddTimeZone(size_t firstStreet, int hours) {
        writer::Table zones;
        zones.SetBlocks(2, 2);
        zones.AddIntegers("zone_id", {1, 2});
        zones.AddDecimals("shift", {0, hours / 24.0}, 8);
        folder_.Write("zones.tgx", writer::WriteTable(zones));
        // `Open` adds these as a column of weights, so this has to run before it. As an argument
        // of `Open` it does.
        zones_.assign(kStreets, 1);
        std::fill(zones_.begin() + static_cast<ptrdiff_t>(firstStreet), zones_.end(), 2);
        std::string descriptor = folder_.Read("city.rs");
        descriptor.insert(descriptor.find("<net:Hierarchy>"),
                          "<net:Tables><tgx:TableDef id=\"timezones\" href=\"zones.tgx\"/></net:Tables>");
        folder_.Write("zones.rs", descriptor);
        return "zones.rs";
    }
    /// Opens the road with the minutes that each street takes.
    void Open(const std::vector<int>& minutes, const std::string& descriptor = "city.rs") {
        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town_.network);
        // Weights of time are in milliseconds. Streets beyond the end of `minutes` keep the time
        // that was measured.
        for (writer::WeightColumn& weight : weights)
            for (size_t street = 0; weight.name == "Time" && street < minutes.size(); ++street)
                weight.numbers[street] = static_cast<uint32_t>(minutes[street]) * 60000;
        if (!zones_.empty()) weights.push_back({.name = "TimeZoneID", .numbers = zones_});
        folder_.Write("net0.wt2", writer::WriteWeights(town_, weights));
        // This replaces the router along with its trip plan, so settings have to be made after
        // each `Open`.
        router_.emplace(folder_.Path(descriptor), folder_.Path("city.xml"));
    }

    /// What directions say that happens, without the ends of days on which the driver goes on at once.
    std::string Tell(const std::vector<CRtStop>& stops, const CResultRouteI& route) {
        std::string told;
        // Rounds to whole minutes, as the diary has no finer times. A missing time throws.
        const auto show = [](const std::optional<STripTime>& time) {
            return ShowTime(static_cast<int>(std::lround((time.value().time - kDay) * kDayMinutes)));
        };
        double last = 0;
        for (const CDirItemI& item : router_->BuildDirections(stops, route).items) {
            EXPECT_GE(item.start.value().time, last - 1e-6) << "time does not run backwards";
            last = item.end.value().time;
            const std::string start = show(item.start);
            const std::string end = show(item.end);
            // The item of a departure ends when the driver leaves, that of an arrival starts when
            // the driver gets there.
            if (item.kind == ItemKind::departure) told += "depart " + end + "\n";
            if (item.kind == ItemKind::arrival) told += "arrive " + start + "\n";
            if (item.kind == ItemKind::dayEnd && start != end) told += "night " + start + " - " + end + "\n";
            if (item.kind == ItemKind::restBreak) told += "rest " + start + " - " + end + "\n";
        }
        return told;
    }

    // Declared before the router, so that the folder outlives it.
    const TemporaryFolder folder_{};
    writer::NumberedNetwork town_;
    std::vector<uint32_t> zones_{};  ///< of the streets; none in a dataset without time zones
    std::optional<CRouterI> router_{};
};

TEST_F(Trip, IsToldAsItIsDriven) {
    std::mt19937 random(11);
    const auto any = [&](int least, int most) {
        return std::uniform_int_distribution<int>(least, most)(random);
    };
    std::vector<int> minutes(kStreets);
    int nights = 0;
    for (int round = 0; round < 1000; ++round) {
        if (round % 50 == 0) {
            // Multiples of 4 make each quarter of a street a whole number of minutes, from 1 to
            // 50, which the diary needs.
            std::ranges::generate(minutes, [&] { return 4 * any(1, 50); });
            Open(minutes);
        }
        Hours hours{540, 1020, any(0, 2) * 20, any(0, 2) * any(30, 150), any(1, 30)};
        if (round % 2 == 0) {
            hours.from = any(0, 95) * 15;
            // 96 quarters of an hour are a full day, so `to` equals `from` and the driver works
            // around the clock. Otherwise the hours last from 2 to 15 hours and may run over
            // midnight.
            hours.to = (hours.from + (any(0, 3) == 0 ? 96 : any(8, 60)) * 15) % kDayMinutes;
        }
        const int start = any(0, kDayMinutes - 1);

        // Stops lie at quarters of streets.
        std::vector<CRtStop> stops;
        std::vector<Leg> legs;
        // The last stop lies at quarter 8 + 3 * 12 = 44 at most, the beginning of record 11, so
        // trips stay on the twelve streets.
        for (int quarter = any(0, 8); stops.size() < 4;) {
            const CRtFlag flag{.record = static_cast<uint32_t>(quarter / 4),
                               .percent = static_cast<float>(quarter % 4 * 25)};
            stops.push_back({.flag = flag});
            if (stops.size() == 4) break;
            const int stay = any(0, 2) * any(0, round % 3 == 0 ? 600 : 100);
            // About a fifth of the stays are exactly as long as the span, the edge at which a stay
            // begins to count as a rest.
            legs.push_back({any(0, 4) == 0 ? hours.span : stay, 0});
            stops.back().secondsThere = legs.back().stay * 60;
            for (int end = quarter + any(1, 12); quarter < end; ++quarter)
                legs.back().drive += minutes[static_cast<size_t>(quarter / 4)] / 4;
        }
        stops.front().time = kDay + start / 1440.0;
        router_->GetTripPlanSettings() = hours.GetSettings();
        const std::optional<CResultRouteI> route = router_->Solve(stops);
        ASSERT_TRUE(route) << round;
        const std::string diary = KeepDiary(hours, start, legs);
        ASSERT_EQ(Tell(stops, *route), diary)
            << "round " << round << ", start " << ShowTime(start) << ", hours " << hours;
        nights += diary.find("night") != std::string::npos ? 1 : 0;
    }
    // Makes sure that the random trips do not agree merely because hardly any of them has a night.
    EXPECT_GT(nights, 100);
}

TEST_F(Trip, HasNoRestRightAfterAStay) {
    Open(std::vector<int>(kStreets, 30));
    router_->GetTripPlanSettings() = Hours{540, 1020, 0, 120, 15}.GetSettings();
    constexpr int kSpan = 120 * 60;
    // Each of the two legs takes an hour, half of the span, so a rest falls due only by the
    // minutes of a stay before it. One second less than the span gives a rest just after the
    // departure, the whole span gives none. Even the longest case ends before 17:00, so that no
    // night mixes in.
    const struct {
        int stays[2];  ///< in seconds
        int rests;
    } kCases[] = {
        {{kSpan - 1, 0}, 1}, {{kSpan, 0}, 0},     {{kSpan + 1, 0}, 0},       {{0, kSpan - 1}, 1},
        {{0, kSpan}, 0},     {{kSpan, kSpan}, 0}, {{0, kSpan + 15 * 60}, 0}, {{kSpan - 1, kSpan - 1}, 2}};
    for (const auto& [stays, rests] : kCases) {
        std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                                   {.flag = CRtFlag{.record = 1, .percent = 100}},
                                   {.flag = CRtFlag{.record = 3, .percent = 100}}};
        stops[0].time = kDay + 9.0 / 24;
        stops[0].secondsThere = stays[0];
        stops[1].secondsThere = stays[1];
        ASSERT_TRUE(router_->Solve(stops));
        const double seconds = (*stops[2].time - *stops[0].time) * 86400;
        EXPECT_NEAR(seconds, stays[0] + stays[1] + 120 * 60 + rests * 15 * 60, 0.1)
            << stays[0] << " " << stays[1];
    }
}

// A rest is due after half of street 2. Where nobody can stop, the driver goes on to its end.
TEST_F(Trip, HasRestsWhereOneMayStop) {
    const struct {
        const char* what;
        writer::RoadClass road;
        uint32_t street;
        float percent;
    } cases[] = {{"street", writer::RoadClass::street, 2, 50},
                 {"highway", writer::RoadClass::highway, 2, 50},
                 {"ramp", writer::RoadClass::ramp, 3, 0},
                 {"ferry, by the descriptor below", writer::RoadClass::major, 3, 0},
                 {"roundabout", writer::RoadClass::roundabout, 3, 0}};
    for (const auto& [what, road, street, percent] : cases) {
        SCOPED_TRACE(what);
        town_.network.streets[2].roadClass = road;
        // Writes the descriptor anew for each case, before the name of the road class is replaced
        // in it and before `Open` puts in its own weights.
        writer::WriteDataset(folder_.Native(), {town_});
        std::string descriptor = folder_.Read("city.rs");
        constexpr std::string_view kMajor = "majorroad";
        folder_.Write("city.rs", descriptor.replace(descriptor.find(kMajor), kMajor.size(), "ferry"));
        Open(std::vector<int>(kStreets, 10));
        // Equal ends of the hours keep nights out of this test.
        router_->GetTripPlanSettings() = Hours{0, 0, 0, 25, 15}.GetSettings();
        std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                                   {.flag = CRtFlag{.record = 3, .percent = 100}}};
        stops[0].time = kDay + 9.0 / 24;
        const CResultRouteI route = router_->Solve(stops).value();
        // Finds the first segment after the rest. The small margin lets one count that starts at
        // 40 minutes up to rounding.
        const auto next = std::ranges::find_if(route.segments, [&](const CResultSegmentI& segment) {
            return segment.time->start > *stops[0].time + 40 / 1440.0 - kMoment;
        });
        ASSERT_NE(next, route.segments.end());
        EXPECT_EQ(next->record, street);
        EXPECT_NEAR(next->from, percent, 0.01);
        // It is 40 minutes in each case: 25 of driving until the rest is due and 15 of rest. A
        // driver who has to go on to the end of street 2 gets there after 30 minutes, and street 3
        // is still expected to begin at 40.
        EXPECT_NEAR(next->time->start, *stops[0].time + 40 / 1440.0, 1e-6) << "when the rest is over";
    }
}

// The second stop lies eleven hours ahead, so the hours from 9:00 to 13:00 are there from 22:00 to 2:00 by
// the clock of the route.
TEST_F(Trip, TellsNightsInAnotherTimeZone) {
    Open(std::vector<int>(kStreets, 60), AddTimeZone(4, 11));
    router_->GetTripPlanSettings() = Hours{540, 780, 0, 0, 0}.GetSettings();
    std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 2, .percent = 0}},
                               {.flag = CRtFlag{.record = 4, .percent = 50}},
                               {.flag = CRtFlag{.record = kStreets - 1, .percent = 100}}};
    stops[0].time = kDay + 9.0 / 24;
    const std::optional<CResultRouteI> route = router_->Solve(stops);
    ASSERT_TRUE(route);
    // From 11:30 there are 7.5 hours left. The driver covers four from 22:00 to 2:00 and the other
    // 3.5 from the next 22:00, which ends at 1:30. On the clock of the last stop, eleven hours
    // ahead, that is 12:30.
    EXPECT_EQ(Tell(stops, *route),
              "depart 0/9:00\n"
              "arrive 0/11:30\n"
              "depart 0/11:30\n"
              "night 0/11:30 - 0/22:00\n"
              "night 1/2:00 - 1/22:00\n"
              "arrive 2/1:30\n");
    EXPECT_NEAR(*stops[2].time, kDay + 2 + 12.5 / 24, 1e-4) << "but stops have the time of their zones";
}

// Behind the border it is 8:20 at the second stop and 8:40 at the third.
TEST_F(Trip, DoesNotWaitBehindABorderForTheHoursOfTheSameDay) {
    Open(std::vector<int>(kStreets, 20), AddTimeZone(1, -1));
    router_->GetTripPlanSettings() = Hours{540, 1020, 0, 0, 0}.GetSettings();
    std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                               {.flag = CRtFlag{.record = 1, .percent = 0}},
                               {.flag = CRtFlag{.record = 2, .percent = 0}},
                               {.flag = CRtFlag{.record = 4, .percent = 0}}};
    stops[0].time = kDay + 9.0 / 24;
    ASSERT_TRUE(router_->Solve(stops));
    // Four streets take 80 minutes and the clock goes back by one hour, which gives 9:20. Waiting
    // at the second stop from 8:20 until 9:00 would give 10:00.
    EXPECT_NEAR(*stops[3].time, kDay + (9.0 - 1 + 80 / 60.0) / 24, 1e-4);
}

TEST_F(Trip, KeepsToTheHoursWhereStreetsTakeLongerInTheMorning) {
    std::vector<writer::TimetableRow> rows;
    // The values for the morning differ from street to street, from 3600 to 10200, so that the
    // evening cuts the trips at many different places.
    for (uint32_t street = 0; street < kStreets; ++street)
        rows.push_back({street, ::At(9), ::At(12), 3600 + 600 * static_cast<int32_t>(street)});
    Open(std::vector<int>(kStreets, 40), AddTimetable("Time", rows));
    constexpr double kSecond = 1.0 / 86400;
    for (const int allowance : {0, 30})
        for (int start = 540; start < 1020; start += 7) {
            router_->GetTripPlanSettings() = Hours{540, 1020, allowance, 0, 0}.GetSettings();
            std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                                       {.flag = CRtFlag{.record = kStreets - 1, .percent = 100}}};
            stops[0].time = kDay + start / 1440.0;
            const std::optional<CResultRouteI> route = router_->Solve(stops);
            ASSERT_TRUE(route);
            for (const CResultSegmentI& segment : route->segments) {
                const double end = segment.time->start + segment.time->seconds * kSecond;
                // The limit belongs to the day on which the segment starts: 17:00, or 17:30 with
                // the allowance. A street that the night interrupts must therefore not appear as
                // one segment that runs past it.
                const double latest = std::floor(segment.time->start) + (1020 + allowance) / 1440.0;
                EXPECT_LE(end, latest + 1.5 * kSecond)
                    << "start " << ShowTime(start) << ", street " << segment.record;
            }
        }
}

// Street 4 is closed from 14:00 until the next morning. Whoever drove on after hours would come there at
// 18:30.
TEST_F(Trip, LeadsOverRoadsThatAreOpenTheNextMorning) {
    Open(std::vector<int>(kStreets, 60), AddTimetable("OneWay", {{4, ::At(14), ::At(8), 0}}));
    router_->GetTripPlanSettings() = Hours{540, 1020, 0, 0, 0}.GetSettings();
    std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                               {.flag = CRtFlag{.record = 5, .percent = 100}}};
    // The chain has no detour, so the search itself must reckon with the night, whichever weight
    // it minimizes. From 14:30 the driver covers 2.5 of the six hours until 17:00 and the other
    // 3.5 from 9:00, passing street 4 from 10:30 on.
    for (const char16_t* impedance : {u"Time", u"Length"}) {
        ASSERT_TRUE(router_->ChangeCosts().SetImpedance(impedance));
        stops[0].time = kDay + 14.5 / 24;
        ASSERT_TRUE(router_->Solve(stops));
        EXPECT_NEAR(*stops[1].time, kDay + 1 + 12.5 / 24, 1e-4);
    }
}

// The first street is closed from 14:00 until 11:00, when the rest of the stay there is not done yet.
TEST_F(Trip, LeavesByRoadsThatAreOpenAfterAStay) {
    Open(std::vector<int>(kStreets, 60), AddTimetable("OneWay", {{0, ::At(14), ::At(11), 0}}));
    router_->GetTripPlanSettings() = Hours{540, 1020, 0, 0, 0}.GetSettings();
    std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0}},
                               {.flag = CRtFlag{.record = 0, .percent = 100}}};
    stops[0].time = kDay + 15.5 / 24;
    stops[0].secondsThere = 4 * 3600;
    ASSERT_TRUE(router_->Solve(stops));
    // Of the four hours of the stay, 1.5 pass until 17:00 and 2.5 from 9:00. The driver leaves at
    // 11:30, when the street has been open for half an hour, and needs one hour.
    EXPECT_NEAR(*stops[1].time, kDay + 1 + 12.5 / 24, 1e-4);
}

}  // namespace
