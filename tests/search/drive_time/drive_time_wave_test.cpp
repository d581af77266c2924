/*
 * Checks CDTWave, which finds how far one can drive within several limits, against a simpler
 * search. A random town goes in twice: as an opened network for the wave, and as a PlainTown whose
 * edge costs the settings impose on that network. FindZone turns the least costs of the plain
 * search into the stretches that the wave should give for one limit. The last test starts at the
 * very end of an edge in a fixed network.
 */
#include "search/drive_time/drive_time_wave.h"

#include <algorithm>
#include <map>
#include <random>

#include <gtest/gtest.h>

#include "search/opened_town.h"
#include "search/plain_search.h"

namespace {

// One generator serves the grid, the bans and later the costs and places, so a draw added or moved
// changes the town of a seed.
writer::NumberedNetwork MakeTownWithBans(std::mt19937& random) {
    writer::Network town = writer::MakeGrid(5, 4, random());
    writer::BanTurns(town, 200, random);
    return writer::NumberNetwork(town, {.junctionsPerBlock = 7});
}

struct Stretch {
    float from;
    float to;
};
using Zone = std::map<uint32_t, Stretch>;  // by edge

/// What a plain search reaches from a place within a limit, or from where it reaches the place.
Zone FindZone(const PlainTown& town, const PlainSearch& plain, const std::vector<SWavePoint>& places,
              Travel travel, float limit) {
    const bool isForward = travel == Travel::forward;
    Zone zone;
    for (uint32_t edge = 0; edge < town.costs.size(); ++edge) {
        // Forwards the cost runs to the end of the edge, backwards from its beginning. Either way
        // it includes the whole edge, so taking that off leaves the cost of coming to it.
        const double least = isForward ? plain.FindLeastCost(places, std::vector<SWavePoint>{{edge, 100}})
                                       : plain.FindLeastCost(std::vector<SWavePoint>{{edge, 0}}, places);
        if (least == kNoWay) continue;
        // In percent of the way over the edge, which is driven backwards from an arrival.
        double start = 0;
        double entryCost = least - town.costs[edge];
        // A place on the edge itself costs nothing to come to, and the drive begins there: for a
        // place at 25 percent, after 25 percent of the way forwards and after 75 backwards.
        for (const SWavePoint& place : places) {
            if (place.edge != edge) continue;
            start = isForward ? place.percent : 100 - place.percent;
            entryCost = 0;
        }
        if (entryCost >= limit) continue;
        // A limit of 9.5 and an entry cost of 6 leave 3.5, which on an edge of cost 4 reach 87.5
        // percent. Forwards that is the stretch from 0 to 87.5, backwards from 12.5 to 100.
        const double reach = start + (limit - entryCost) / town.costs[edge] * 100;
        const auto end = static_cast<float>(std::min(reach, 100.0));
        const auto begin = static_cast<float>(start);
        zone[edge] = isForward ? Stretch{begin, end} : Stretch{100 - end, 100 - begin};
    }
    return zone;
}

// Among short streets are long ones, so that the wave comes to some junctions by a dear way first. In some
// towns, nobody may turn left.
TEST(DriveTimeWave, ReachesWhatAPlainSearchReaches) {
    size_t found = 0;
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork streets = MakeTownWithBans(random);
        const bool hasAngles = seed % 2 == 0;
        OpenedTown opened({streets}, hasAngles ? "city.rni" : "city.rs");
        CNetworkLevelI& level = opened.GetLevel();
        PlainTown town{streets, {}};
        for (uint32_t edge = 0; edge < level.GetEdgeCount(); ++edge) {
            town.costs.push_back(random() % 3 == 0 ? 1 + random() % 40 : 1 + random() % 4);
            if (hasAngles) town.angles.push_back(level.GetAngles({&edge, 1})[0]);
        }
        const auto below = [&](uint32_t end) { return static_cast<float>(random() % end); };
        const uint32_t time = level.GetWeights().FindWeight(u"Time").value();
        const SSearchSettings settings{.impedance = u"Time",
                                       .turnCosts = {0, below(4) - 1, below(3), below(3), 0},
                                       .edgeFactors = {[&](uint32_t edge) {
                                           // Dividing by the network's own value cancels it out,
                                           // so that the wave reckons with the costs of PlainTown.
                                           return town.costs[edge] / level.GetEdgeValue(edge, time);
                                       }}};
        CSearchLevel searched(level, settings);
        const PlainSearch plain(town, settings);
        const uint32_t edge = random() % level.GetEdgeCount();
        // Both are the same point of one street, seen in its two directions.
        const std::vector<SWavePoint> places{{edge, 25}, {edge ^ 1, 75}};

        for (const Travel travel : {Travel::forward, Travel::backward}) {
            const std::vector<float> limits{0.5F, 5, 9.5F, 15, 50};
            CDTWave wave(searched, travel, limits);
            for (const SWavePoint& place : places)
                wave.AddStart(place);
            while (wave.Step()) {
            }
            // More would mean that some junction was counted twice.
            EXPECT_LE(wave.GetJunctionCount(), streets.network.junctions.size());
            for (size_t i = 0; i < limits.size(); ++i) {
                SCOPED_TRACE("seed " + std::to_string(seed) + ", limit " + std::to_string(limits[i]) +
                             (travel == Travel::forward ? " forward" : " backward"));
                const Zone zone = FindZone(town, plain, places, travel, limits[i]);
                EXPECT_EQ(wave.GetPortions(i).size(), zone.size());
                found += zone.size();
                for (const SEdgeStretch<float>& portion : wave.GetPortions(i)) {
                    ASSERT_TRUE(zone.contains(portion.edge)) << portion.edge;
                    EXPECT_NEAR(portion.from, zone.at(portion.edge).from, 1e-3) << portion.edge;
                    EXPECT_NEAR(portion.to, zone.at(portion.edge).to, 1e-3) << portion.edge;
                }
            }
        }
    }
    // Empty zones would agree as well. Over 20 towns, 2 directions and 5 limits, this asks for
    // more than five edges on average.
    EXPECT_GT(found, 1000U);
}

TEST(DriveTimeWave, ComesRoundToTheOneWayStreetAtWhoseEndItStarts) {
    OpenedTown town({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    CSearchLevel level(town.GetLevel(), {.impedance = u"Time"});
    constexpr uint32_t kOneWay = 16;
    constexpr uint32_t kFromItsEnd = 5;
    constexpr uint32_t kToItsStart = 0;
    for (const Travel travel : {Travel::forward, Travel::backward}) {
        CDTWave wave(level, travel, {1e6F});
        const bool isForward = travel == Travel::forward;
        // Nothing of the one-way edge is left to drive from here, so its full stretch appears only
        // if the wave, led on by the second start, comes round and enters it at the other end.
        wave.AddStart({.edge = kOneWay, .percent = isForward ? 100.0F : 0.0F});
        wave.AddStart({.edge = isForward ? kFromItsEnd : kToItsStart, .percent = isForward ? 0.0F : 100.0F});
        while (wave.Step()) {
        }
        const std::vector<SEdgeStretch<float>> portions = wave.GetPortions(0);
        const auto found = std::ranges::find(portions, kOneWay, &SEdgeStretch<float>::edge);
        ASSERT_NE(found, portions.end());
        EXPECT_EQ(found->from, 0);
        EXPECT_EQ(found->to, 100);
    }
}

}  // namespace
