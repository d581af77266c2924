/*
 * Turns routes, given as segments at some level, into paths along the streets of the lowest level,
 * and checks the pieces, their times and the sides of the stops. Segments hold percentages of a
 * street, path elements fractions from 0 to 1. A street of an upper level is replaced by the lower
 * streets that the maps between levels list for it, and its time is shared out among them. Stops
 * then get their side as the driver sees it, which may add a turn at the end of a leg.
 */
#include "routing/directions/directions_path.h"

#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/level_maps_writer.h"
#include "routing/directions/town.h"
#include "support/failure.h"

namespace {

CRtStop At(uint32_t street, StreetSide side) {
    return {.flag = CRtFlag{.record = street, .side = side}};
}

// Such a stop is reached with its side on the driver's right: where the drive arrives the other
// way, the path turns round.
CRtStop Keep(uint32_t street, StreetSide side) {
    CRtStop stop = At(street, side);
    stop.keepsSide = true;
    return stop;
}

std::string BuildSides(Town& town, const std::vector<CRtStop>& stops,
                       const std::vector<CResultSegmentI>& segments) {
    std::string sides;
    // The side serves as an index, so this holds only while unknown, right and left have the
    // values 0, 1 and 2.
    for (const CDirStopI& stop : BuildDirectionsPath(stops, {segments}, *town.network).stops)
        sides += "-RL"[static_cast<size_t>(stop.side)];
    return sides;
}

TEST(DirectionsPath, TellsOnWhichSideStopsAre) {
    constexpr auto kLeft = StreetSide::left, kRight = StreetSide::right;
    const CResultSegmentI first{.record = 6, .to = 100};
    // The percentages of a reversed segment run with the drive: this leg stops halfway, and the
    // next goes on from 50 to 100, which is the start of the street.
    const CResultSegmentI back{.record = 3, .isReversed = true, .to = 50};
    const CResultSegmentI on{.record = 3, .leg = 1, .isReversed = true, .from = 50, .to = 100};
    const CResultSegmentI last{.record = 10, .leg = 1, .to = 100};
    // A search takes the direction along the street where both will do.
    const auto stay = [](uint16_t leg) {
        // With equal ends nothing is driven, so the direction given here does not settle the side.
        // The path takes that of the drive before or, at the beginning of a route, of the drive
        // after.
        return CResultSegmentI{.record = 3, .leg = leg, .from = 50, .to = 50};
    };
    Town town;
    // Street 3 is driven against its direction, so a stop on its left is told as R and one on its
    // right as L. A stop on another street than the one driven there gives a dash. Without any
    // drive, sides are told as seen along the street.
    const struct {
        std::vector<CRtStop> stops;
        std::vector<CResultSegmentI> segments;
        const char* sides;
    } cases[] = {
        {{At(6, kRight), At(3, kRight), At(10, kLeft)}, {first, back, on, last}, "RLL"},
        {{At(6, kLeft), At(3, kLeft), At(10, StreetSide::unknown)}, {first, back, on, last}, "LR-"},
        {{At(3, kLeft), At(6, kLeft), At(3, kLeft)}, {first, back, on, last}, "---"},  // on other streets
        {{At(6, kLeft), At(3, kLeft)}, {first, back}, "LR"},
        {{At(6, kLeft), At(3, kRight)}, {}, "LR"},
        {{At(6, kLeft), At(3, kLeft), At(3, kLeft), At(3, kLeft)}, {first, back, stay(1), stay(2)}, "LRRR"},
        {{At(3, kLeft), At(3, kLeft), At(3, kLeft)}, {stay(0), on}, "RRR"},
        {{At(3, kRight), At(3, kRight), At(3, kRight)}, {stay(0), stay(1)}, "RRR"},  // nothing is driven
        {{At(6, kLeft), At(3, kRight), Keep(3, kRight), At(3, kRight)},
         {first, back, stay(1), stay(2)},
         "LLRR"},
        {{Keep(6, kRight), Keep(3, kRight), Keep(3, kRight), Keep(3, kLeft)},
         {first, back, stay(1), stay(2)},
         "RRRR"},  // he turns for the second and the last one
        {{Keep(3, kRight), At(3, kRight), At(10, kLeft)}, {stay(0), on, last}, "RRL"},
        {{Keep(3, kLeft), Keep(3, kRight)}, {stay(0)}, "RR"},
        {{At(6, kLeft), At(6, kLeft), Keep(3, kRight)}, {first, stay(1)}, "LLR"},
        {{At(0, kLeft), At(0, kLeft)}, {{.level = 1, .to = 100}}, "--"},  // number 0 of another table
        {{At(6, kLeft), At(4, kLeft)}, {{.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 75}}, "L-"},
        {{At(6, kLeft), At(5, kLeft)}, {{.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 75}}, "LL"},
        {{At(6, kLeft), Keep(5, kLeft)},
         {{.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 75}},
         "LR"},
    };
    for (const auto& [stops, segments, sides] : cases)
        EXPECT_EQ(BuildSides(town, stops, segments), sides);
}

/// Each street with its direction, how far it is driven, and when.
std::string ShowDrive(const CPathI& path) {
    std::ostringstream driven;
    for (const auto& [street, leg, time, shift, seconds] : path.elements) {
        driven << (street.isAlong ? "" : "-") << street.number << ' ' << street.from << "-" << street.to;
        if (time) driven << " at " << std::round((*time - 45000) * 86400) << " for " << *seconds;
        driven << "; ";
    }
    return driven.str();
}

TEST(DirectionsPath, RunsAlongTheStreetsOfTheLowestLevel) {
    Town town;
    const std::vector<CRtStop> stops(2, At(0, StreetSide::unknown));
    // Half of West Road, whose second half takes a minute, and Ring Road from its end.
    const CPathI path = BuildDirectionsPath(stops,
                                            {{{.level = 1, .from = 25, .to = 100, .time = {{45000, 90}}},
                                              {.record = 1, .level = 1, .isReversed = true, .to = 50}}},
                                            *town.network);
    // From 25 to 100 percent is half of street 6 and all of street 7, so the 90 seconds are shared
    // as 25 to 50, which gives 30 and 60. Ring Road came without a time, so its piece shows none;
    // driven from its end, its first half is street 5 backwards.
    EXPECT_EQ(ShowDrive(path), "6 0.5-1 at 0 for 30; 7 0-1 at 30 for 60; -5 0-1; ");
}

TEST(DirectionsPath, TurnsRoundForAStopOnTheOtherSide) {
    Town town;
    // The route has passed the stop on that side before.
    const CPathI path = BuildDirectionsPath(std::vector{At(3, StreetSide::left), Keep(3, StreetSide::left)},
                                            {{{.record = 3, .to = 100, .time = {{45000, 60}}},
                                              {.record = 4, .to = 100},
                                              {.record = 3, .to = 100, .time = {{45000, 60}}}}},
                                            *town.network);
    // The drive ends along street 3, with the stop on the driver's left. The turn is one more
    // element against the street, without length or seconds, that begins when the one before ends.
    EXPECT_EQ(ShowDrive(path), "3 0-1 at 0 for 60; 4 0-1; 3 0-1 at 0 for 60; -3 0-0 at 60 for 0; ");
}

/// A road of 64 streets with two speeds, as one of several levels: there, so many streets are one.
writer::NumberedNetwork MakeRoad(int joined) {
    writer::Network road{.junctions = {{10, 50}}, .streets = {}};
    double place = 10;
    for (int street = 0; street < 64; ++street) {
        // The lengths differ, from 1 to 10 steps of 1/1024 degree, so that shares by length and by
        // count are not the same.
        place += (1 + street * street % 11) / 1024.0;
        // With 4 joined, streets 0 to 3 become one from junction 0 to 1, and their inner ends
        // become points on its way. The number must divide 64, or the last street would lack its
        // end junction. Only the first of the joined streets sets the speed, so roads joined by 4
        // or 64 all have 50.
        const int first = street / joined;
        if (street % joined == 0)
            road.streets.push_back({.from = first, .to = first + 1, .kmh = street % 2 == 0 ? 50.0 : 100.0});
        if ((street + 1) % joined == 0)
            road.junctions.push_back({place, 50});
        else
            road.streets.back().via.push_back({place, 50});
    }
    return writer::NumberNetwork(road, {.keepOrder = true});
}

TEST(DirectionsPath, BeginsWhereStreetsMeetWhateverTheLevel) {
    const Town road({MakeRoad(1), MakeRoad(4), MakeRoad(64)});
    const auto getUpper = [&](uint32_t level, uint32_t edge) {
        return road.network->GetLevel(level).MapToUpperLevel(edge).value();
    };
    const std::vector<CRtStop> stops(2, At(0, StreetSide::unknown));
    for (uint32_t street = 0; street < 64; ++street) {
        // As a search finds the place in the highest level.
        const SEdgeStretch<float> middle = getUpper(0, 2 * street);
        const SEdgeStretch<float> whole = getUpper(1, middle.edge);
        // Both stretches are percentages of the edge above. A middle edge that covers 25 to 50 and
        // a street that begins at 40 in it give 25 + 25 * 40 / 100 = 35.
        const float from = whole.from + (whole.to - whole.from) * middle.from / 100;
        const CPathI path =
            BuildDirectionsPath(stops, {{{.level = 2, .from = from, .to = 100}}}, *road.network);
        // Rounding may put the place slightly beside the junction. The path must still begin at
        // the very start of this street, with no sliver of the one before and nothing cut off.
        EXPECT_EQ(path.GetElementCount(), 64 - street);
        EXPECT_EQ(path.elements.front().street.number, street);
        EXPECT_EQ(path.elements.front().street.from, 0);
    }
}

TEST(DirectionsPath, KnowsHowFastPartsOfARoadAre) {
    const Town road({MakeRoad(1), MakeRoad(64)});
    CNetworkLevelI& streets = road.network->GetLevel(0);
    for (const char16_t* plannedBy : {u"Time", u"Length"}) {
        const uint32_t weight = streets.GetWeights().FindWeight(plannedBy).value();
        float usual = 0;
        // The segment below gets twice the sum of these weights as its seconds, so each street
        // must get twice its own weight. Shares by length alone would fail for Time, since every
        // second street is twice as fast.
        for (uint32_t street = 0; street < 64; ++street)
            usual += static_cast<float>(streets.GetEdgeValue(2 * street, weight));
        const CPathI path = BuildDirectionsPath(std::vector<CRtStop>(2, At(0, StreetSide::unknown)),
                                                {{{.level = 1, .to = 100, .time = {{45000, 2 * usual}}}}},
                                                *road.network, plannedBy);
        for (const CPathElementI& element : path.elements)
            EXPECT_NEAR(element.seconds.value(), 2 * streets.GetEdgeValue(2 * element.street.number, weight),
                        0.001);
    }
}

TEST(DirectionsPath, LeavesOutStreetsThatALegOnlyTouches) {
    Town town;
    const std::vector<CRtStop> stops(3, At(0, StreetSide::unknown));
    // Street 6 is left at its end and street 4 only touched at its start, so the first leg keeps
    // street 7 alone. The second leg would be empty, so it gets a piece of street 7, where the
    // first one ended.
    const CPathI path = BuildDirectionsPath(stops,
                                            {{{.record = 6, .from = 100, .to = 100},
                                              {.record = 7, .to = 100},
                                              {.record = 4},
                                              {.record = 4, .leg = 1}}},
                                            *town.network);
    std::string driven;
    for (const CPathElementI& element : path.elements)
        driven += std::to_string(element.leg) + ":" + std::to_string(element.street.number) + " ";
    EXPECT_EQ(driven, "0:7 1:7 ") << "the second leg has nothing else";
}

TEST(DirectionsPath, KeepsRoadsThatMapsOfTheLevelsDoNotFit) {
    const Town town;
    const writer::LevelMap sound =
        writer::MapLevels(writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout),
                          writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout));
    writer::LevelMap swapped = sound;
    std::swap(swapped.streets[0], swapped.streets[1]);
    writer::LevelMap torn = sound;
    torn.streets[0].erase(torn.streets[0].begin());
    // After the swap each upper street lists the other's pieces, so neither fits and both stay at
    // level 1. Without its first piece, street 0 stays as well, while street 1 is still replaced
    // by 4 and 5.
    const struct {
        const char* what;
        writer::LevelMap map;
        const char* driven;
    } cases[] = {
        {"sound", sound, "0:6 0:7 0:4 0:5 "},
        {"other roads", swapped, "1:0 1:1 "},
        {"a missing piece", torn, "1:0 0:4 0:5 "},
    };
    const std::vector<CRtStop> stops(2, At(0, StreetSide::unknown));
    for (const auto& [what, map, driven] : cases) {
        // The map replaces the one in the folder, and a new network is opened for each case so
        // that it reads this one.
        town.folder.Write("net1.ulc", writer::WriteLowerLevelMaps(map));
        CStreetsNetDataSourceI network({.path = town.folder.Path("city.rs")});
        std::ostringstream streets;
        for (const CPathElementI& element :
             BuildDirectionsPath(stops, {{{.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 100}}},
                                 network)
                 .elements)
            streets << element.street.level << ':' << element.street.number << ' ';
        EXPECT_EQ(streets.str(), driven) << what;
    }
}

TEST(DirectionsPath, RefusesRoutesThatDoNotFit) {
    Town town;
    const std::vector<CRtStop> stops{At(6, StreetSide::left), At(6, StreetSide::left)};
    // The code is 0 where nothing is thrown, as for street 11, the last of the twelve. Two stops
    // make one leg, number 0.
    const auto getError = [&](const std::vector<CResultSegmentI>& segments) {
        return GetFailure([&] { BuildDirectionsPath(stops, {segments}, *town.network); }).code;
    };
    EXPECT_EQ(getError({{.record = 11, .to = 100}}), 0);
    EXPECT_EQ(getError({{.record = 12, .to = 100}}), kXJMissing) << "no such street";
    EXPECT_EQ(getError({{.record = 0, .level = 2, .to = 100}}), kXJMissing) << "no such level";
    EXPECT_EQ(getError({{.record = 0, .leg = 1, .to = 100}}), kXJMissing) << "no such leg";
    EXPECT_EQ(getError({{.record = 0, .from = 60, .to = 40}}), kXJMissing);
    EXPECT_EQ(getError({{.record = 0, .to = std::nanf("")}}), kXJMissing);
}

}  // namespace
