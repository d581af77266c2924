/*
 * Runs the double wave over random towns and compares the cost of each path with that of a plain
 * search. Each town exists twice: as files that OpenedTown opens, and as a PlainTown that gets the
 * same costs, angles and barriers. Both searches get the same departures and arrivals, and Drive
 * then adds up the path of the waves piece by piece, as a second check. The other test compares no
 * costs; it only wants a true answer from runs that are given ten times the number of edges.
 */
#include "search/waves/double_wave.h"

#include <random>

#include <gtest/gtest.h>

#include "search/manoeuvres.h"
#include "search/opened_town.h"
#include "search/plain_search.h"

namespace {

/// A town with streets that lead back to where they begin, and with turn bans wherever they can be.
writer::NumberedNetwork MakeTown(std::mt19937& random) {
    constexpr double kCell = 1.0 / 128;
    writer::Network town = writer::MakeGrid(7, 7, random());
    for (int i = 0; i < 10; ++i) {
        const auto junction = static_cast<int>(random() % town.junctions.size());
        const writer::LonLat place = town.junctions[static_cast<size_t>(junction)];
        // The way goes to a third of a cell east, then to a third of a cell north, and back, so
        // the loop has an area while both its ends are one junction.
        town.streets.push_back(
            {.from = junction,
             .to = junction,
             .via = {{place.lon + kCell / 3, place.lat}, {place.lon, place.lat + kCell / 3}},
             .isOneWay = i % 2 == 0});
    }
    writer::BanTurns(town, 1500, random);
    return writer::NumberNetwork(town, {.junctionsPerBlock = 9});
}

/// Some place, and what was spent to come there.
SWavePoint MakePlace(std::mt19937& random, uint32_t edges, uint32_t limit) {
    const uint32_t edge = random() % edges;
    // The percent is 0, 25, 50, 75 or 100, so both ends of an edge come up. The cost is a whole
    // number below `limit`; with a limit of 1 it is 0.
    return {edge, static_cast<float>(random() % 5 * 25), static_cast<float>(random() % limit)};
}

/// A place on both edges of a street or only on one.
std::vector<SWavePoint> MakeStop(std::mt19937& random, uint32_t edges) {
    std::vector<SWavePoint> stop{MakePlace(random, edges, 1)};
    // The edges of one street differ in the last bit, and each counts its percent from its own
    // start: 25 on edge 6 is 75 on edge 7.
    if (random() % 3 > 0) stop.push_back({stop[0].edge ^ 1, 100 - stop[0].percent});
    return stop;
}

/// Places all over the town, as waves leave them that went on from another level.
std::vector<SWavePoint> MakeExits(std::mt19937& random, uint32_t edges) {
    std::vector<SWavePoint> exits(20);
    std::ranges::generate(exits, [&] { return MakePlace(random, edges, 20); });
    return exits;
}

/// What a path costs from one of the departures to one of the arrivals.
double Drive(const CResultPath& path, const PlainSearch& plain, const std::vector<SWavePoint>& departures,
             const std::vector<SWavePoint>& arrivals) {
    // One place may be listed twice at different costs, and the least counts. A path that begins
    // or ends elsewhere gets kNoWay.
    const auto costOf = [](const std::vector<SWavePoint>& places, uint32_t edge, float percent) {
        float least = kNoWay;
        for (const SWavePoint& place : places)
            if (place.edge == edge && place.percent == percent) least = std::min(least, place.cost);
        return least;
    };
    return costOf(departures, path.front().edge, path.front().from) + plain.Drive(path) +
           costOf(arrivals, path.back().edge, path.back().to);
}

// Costs are small whole numbers, so that many ways cost the same. Some towns have their bans in a turn file,
// and in some, nobody may turn left or round.
TEST(DoubleWave, FindsWhatAPlainSearchFinds) {
    CW32UICntxNull context;
    size_t found = 0;
    size_t missing = 0;
    // The remainders by 2, 3 and 4 choose the angles, the U-turn policy, and the barriers with the
    // turn file, so 12 seeds in a row go through all combinations that can occur.
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        std::mt19937 random(seed);
        const auto below = [&](uint32_t limit) { return static_cast<float>(random() % limit); };
        const writer::NumberedNetwork streets = MakeTown(random);
        const bool hasAngles = seed % 2 == 0;
        writer::NumberedNetwork written = streets;
        std::vector<writer::Manoeuvre> banned;
        // Takes the bans out of `written` alone; `streets` keeps them for the plain search.
        if (seed % 4 == 1) banned = TakeBans(written);
        OpenedTown opened({written}, hasAngles ? "city.rni" : "city.rs", banned);
        CNetworkLevelI& level = opened.GetLevel();

        PlainTown town{streets, {}};
        for (uint32_t edge = 0; edge < level.GetEdgeCount(); ++edge) {
            town.costs.push_back(below(4));
            if (hasAngles) town.angles.push_back(level.GetAngles({&edge, 1})[0]);
        }
        for (uint32_t barrier = 0; barrier < seed % 4; ++barrier) {
            const uint32_t edge = random() % level.GetEdgeCount();
            const float percent = 10 + 20 * below(5);
            // A second barrier on the same edge is left out of both towns, which must stay alike.
            if (!town.barriers.emplace(edge, percent).second) continue;
            town.barriers[edge ^ 1] = 100 - percent;
            // The network counts along the street: 30 on an edge against it is 70 there.
            opened.GetNetwork().GetBarriers().AddBarrier(
                level.GetEdgeRecord(edge), level.IsAgainstStreet(edge) ? 100 - percent : percent, barrier);
        }
        const uint32_t time = level.GetWeights().FindWeight(u"Time").value();
        // An edge costs its time multiplied by its factor, so dividing by the time leaves the cost
        // from `town.costs`: time 2 and cost 3 give the factor 1.5.
        const SSearchSettings settings{
            .impedance = u"Time",
            .restrictions = {{u"OneWay"}, {u"TurnRestriction"}},
            .uTurns = static_cast<UTurns>(seed % 3),
            .turnCosts = {below(2), below(4) - 1, below(3), below(10) - 1, below(2)},
            .edgeFactors = {
                [&](uint32_t edge) { return town.costs[edge] / level.GetEdgeValue(edge, time); }}};
        SCOPED_TRACE("U-turn policy " + std::to_string(seed % 3) + ", " +
                     (hasAngles ? "angles" : "no angles") + (banned.empty() ? "" : ", a turn file") +
                     ", barriers on " + std::to_string(town.barriers.size() / 2) + " streets");
        CSearchLevel searched(level, settings);
        // Serves all 50 pairs, so Start must leave nothing behind from the pair before.
        CDoubleWave waves(searched, settings.uTurns);
        const PlainSearch plain(town, settings);
        for (int pair = 0; pair < 50; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const auto makePlaces = pair % 5 == 0 ? MakeExits : MakeStop;
            const std::vector<SWavePoint> departures = makePlaces(random, level.GetEdgeCount());
            std::vector<SWavePoint> arrivals = makePlaces(random, level.GetEdgeCount());
            // Both stops on one edge: from 25 to 75 may be a straight drive, from 75 to 25 must
            // leave the edge or turn.
            if (pair % 5 == 1) arrivals[0].edge = departures[0].edge;
            waves.Start(departures, arrivals);
            waves.Run(context.GetBreaker());
            const SWavePath path = waves.GetPath();

            const double expected = plain.FindLeastCost(departures, arrivals);
            ++(expected < kNoWay ? found : missing);
            // Without a way, both must say kNoWay.
            ASSERT_EQ(path.cost, expected);
            if (path.elements.empty()) continue;
            EXPECT_EQ(Drive(path.elements, plain, departures, arrivals), expected);
        }
    }
    // Of 3000 pairs. Without this, towns where hardly a way exists would pass unnoticed.
    EXPECT_GT(found, 1000);
    EXPECT_GT(missing, 10);
}

// From a stop where all streets but one are very long, as at a ferry.
TEST(DoubleWave, SearchesShortStreetsStraightOnBesideLongOnes) {
    CW32UICntxNull context;
    OpenedTown opened({writer::NumberNetwork(writer::MakeGrid(45, 45, 1))});
    CNetworkLevelI& level = opened.GetLevel();
    const uint32_t time = level.GetWeights().FindWeight(u"Time").value();
    const uint32_t last = level.GetEdgeCount() - 1;
    for (uint32_t stop = last / 2; stop < last / 2 + 40; ++stop) {
        std::mt19937 random(stop);
        std::vector<double> costs(level.GetEdgeCount());
        std::ranges::generate(costs, [&] { return 1 + random() % 100 / 10.0; });
        const SEdgeJunctions at = level.GetEdgeJunctions(stop);
        bool isFirst = true;
        for (uint32_t edge = 0; edge < last; edge += 2) {
            const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
            const bool isNear =
                ends.from == at.from || ends.from == at.to || ends.to == at.from || ends.to == at.to;
            // The order matters: the exchange may only run for a street that is near the stop and
            // not the stop's own, or the one short street would be used up elsewhere.
            if (isNear && edge != (stop & ~1U) && !std::exchange(isFirst, false))
                costs[edge] = costs[edge + 1] = 1e4;
        }
        CSearchLevel searched(level, {.impedance = u"Time", .edgeFactors = {[&](uint32_t edge) {
                                                                return costs[edge] /
                                                                       level.GetEdgeValue(edge, time);
                                                            }}});
        CDoubleWave waves(searched, UTurns::always);
        waves.Start(std::vector<SWavePoint>{{stop, 50}, {stop ^ 1, 50}}, std::vector<SWavePoint>{{last, 50}});
        EXPECT_TRUE(waves.Run(context.GetBreaker(), 10 * level.GetEdgeCount())) << stop;
    }
}

}  // namespace
