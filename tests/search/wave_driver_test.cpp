/*
 * Checks the routes of CWaveDriver, and of the CDoubleWave searches used directly in some tests,
 * on towns made at random or drawn by hand. Most tests open a town, draw pairs of stops from a
 * seeded generator and solve each pair twice: with the settings under test, and with a search kept
 * on the lowest level, a stricter or laxer one, or PlainSearch. Routes that use upper levels are
 * brought down by Descend before their edges are compared or driven again. Several tests also
 * count climbs, detours or attempts and demand a minimum, so that they cannot pass on towns where
 * the case hardly occurs.
 */
#include "search/wave_driver.h"

#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "network/writer/levels.h"
#include "network/writer/weights_writer.h"
#include "projections/prj_text.h"
#include "search/manoeuvres.h"
#include "search/opened_town.h"
#include "search/plain_search.h"

namespace {

// The order of the restrictions matters: tests change OneWay as restrictions[0] and drop
// TurnRestriction with pop_back.
const SSearchSettings kByTime{.impedance = u"Time", .restrictions = {{u"OneWay"}, {u"TurnRestriction"}}};

/// Lets searches leave a level as soon as they can.
SSearchSettings LeaveEarly(SSearchSettings settings) {
    // The settings come by value, so kByTime itself stays as it is for the other searches of a
    // test.
    settings.levels.assign(3, {.areaMin = 1, .exitsMin = 1, .areaMax = 1});
    return settings;
}

/// Keeps searches on the lowest level.
SSearchSettings StayBelow(SSearchSettings settings) {
    // A single entry replaces whatever levels there were, and its area limit is the largest number
    // the type can hold.
    settings.levels = {{.areaMax = std::numeric_limits<uint32_t>::max()}};
    return settings;
}

/// A town with turn bans, but for turns between fast roads unless these are wanted too.
writer::Network MakeTown(std::mt19937& random, bool hasBansOnFastRoads) {
    // The seed of the grid is the first number drawn, and the bans take the next ones. Another
    // draw in between would change the town that belongs to a seed.
    writer::Network town = writer::MakeGrid(45, 45, random());
    writer::BanTurns(town, 300000, random);
    const auto isFast = [&](int street) { return town.streets[static_cast<size_t>(street)].kmh == 100; };
    // Only bans with fast streets on both sides go. One from a fast street into a slow one stays.
    if (!hasBansOnFastRoads)
        std::erase_if(town.bans, [&](const writer::TurnBan& ban) {
            return isFast(ban.fromStreet) && isFast(ban.toStreet);
        });
    return town;
}

// Describes a level for PlainSearch. The costs stand at the index of their edge, so the streets
// must be numbered as the level numbers them. They come from CWeightEvaluator and not from a
// calculation of their own, so a comparison tests the search rather than the reading of weights.
PlainTown Describe(const writer::NumberedNetwork& streets, CNetworkLevelI& level,
                   const SSearchSettings& settings) {
    const CWeightEvaluator weights(level, settings);
    PlainTown town{streets, {}};
    for (uint32_t edge = 0; edge < level.GetEdgeCount(); ++edge) {
        town.costs.push_back(weights.GetEdgeCost(edge));
        if (weights.IsAvoided(edge)) town.avoided.insert(edge);
    }
    return town;
}

/// Where a route may begin or end, in the middle of a street.
SStopPosition MakeStop(CNetworkLevelI& level, uint32_t edge) {
    // Throws if the level has no weight of that name, as value() is called on an empty result.
    const auto get = [&](std::u16string_view name) {
        return level.GetEdgeValue(edge, level.GetWeights().FindWeight(name).value());
    };
    // The two directions of a street differ in the last bit of their number, so edge 7 gives
    // places on 7 and 6. At 50 percent both are the same spot; elsewhere the other one would need
    // 100 minus the percentage. The point is read from the weights of the edge and does not depend
    // on the percentage.
    return {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = {get(u"FromX"), get(u"FromY")}};
}

// Takes one number from the generator for each stop, so the stops of a seed depend on how many
// were drawn before.
SStopPosition MakeStop(CNetworkLevelI& level, std::mt19937& random) {
    return MakeStop(level, static_cast<uint32_t>(random() % level.GetEdgeCount()));
}

/// Where a driver goes on who has driven some of a manoeuvre, from a place on its last edge so far.
SStopPosition GoOnWithin(const writer::Manoeuvre& ways, CNetworkLevelI& level, std::mt19937& random) {
    // Gives the stop its point. The places are replaced below, so the point need not lie near
    // them.
    SStopPosition stop = MakeStop(level, random);
    // Picks neither the first nor the final edge, so the manoeuvre needs at least three, or the
    // remainder would be taken by zero. Of four edges {a, b, c, d}, a remainder of 1 picks c.
    const auto last = ways.begin() + 1 + static_cast<ptrdiff_t>(random() % (ways.size() - 2));
    stop.places = {{*last, 50}};
    // A reverse iterator made from last points at the edge before it, so the edges driven are
    // listed from the latest to the earliest, without last itself. For c in {a, b, c, d} that is
    // {b, a}.
    stop.drivenBefore.assign(std::reverse_iterator(last), ways.rend());
    return stop;
}

/// The same stop for a plain search.
std::vector<SWavePoint> GetPoints(const SStopPosition& stop) {
    // Each place gets the same history, as it belongs to the driver and not to the direction he
    // leaves in. The point of the stop is not passed on.
    std::vector<SWavePoint> points;
    for (const SEdgePosition& place : stop.places)
        points.push_back({.edge = place.edge, .percent = place.percent, .drivenBefore = stop.drivenBefore});
    return points;
}

// Holds what the searches need to run, and sums that grow over the calls of Compare within one
// test. GoogleTest makes a new object for each test, so the sums begin at zero every time.
class WaveDriver : public testing::Test {
protected:
    /// Compares routes that use the upper level with the cheapest ones.
    void Compare(const writer::NumberedNetwork& lower, const writer::NumberedNetwork& upper, uint32_t seed,
                 double tolerance) {
        OpenedTown town({lower, upper});
        CNetworkLevelI& level = town.GetLevel();
        CWaveDriver plain(town.GetNetwork(), StayBelow(kByTime));
        CWaveDriver early(town.GetNetwork(), LeaveEarly(kByTime));
        // Only the lower level is described, because check drives routes after they have been
        // brought down to it.
        const PlainTown description = Describe(lower, level, kByTime);
        const PlainSearch check(description, kByTime);

        std::mt19937 random(seed);
        for (int pair = 0; pair < 40; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            // Departure and arrival are drawn in two statements. As arguments of one call they
            // could be drawn in either order, and a seed would not mean the same pair with every
            // compiler.
            const SStopPosition departure = MakeStop(level, random);
            const SStopPosition arrival = MakeStop(level, random);
            const CResultPath expected = plain.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            const CResultPath path = early.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            // Going up may neither lose a route nor find one where there is none. A failure leaves
            // Compare only, so the caller goes on with its next town.
            ASSERT_EQ(path.empty(), expected.empty());
            if (path.empty()) continue;
            // Adds one for a route with at least one element on level 1, however many it has
            // there.
            climbs_ += std::ranges::find(path, 1u, &SResultPathElement::level) != path.end();
            costs_ += path.back().cost;
            leastCosts_ += expected.back().cost;
            // The cost told must be what driving the edges costs, whichever levels they were found
            // on.
            EXPECT_NEAR(check.Drive(town.Descend(path)), path.back().cost, 0.05);
            // The tolerance is a share of the least cost: with 2, a route of least cost 10 may be
            // told to cost up to 30.05, and with 0 only 10.05. The line below keeps it from being
            // cheaper than the cheapest, here under 9.95.
            EXPECT_LE(path.back().cost, expected.back().cost * (1 + tolerance) + 0.05);
            EXPECT_GE(path.back().cost, expected.back().cost - 0.05);
        }
    }

    /// Compares routes by length on one level with the shortest ones.
    void CompareWithShortest(const writer::NumberedNetwork& streets, CStreetsNetDataSourceI& network,
                             uint32_t seed) {
        // One-way streets and banned turns still hold, as the restrictions of kByTime are kept.
        SSearchSettings byLength = kByTime;
        byLength.impedance = u"Length";
        byLength.turnCosts = {};
        CNetworkLevelI& level = network.GetLevel(0);
        const PlainTown description = Describe(streets, level, byLength);
        const PlainSearch check(description, byLength);
        CWaveDriver driver(network, byLength);
        std::mt19937 random(seed);
        for (int pair = 0; pair < 40; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const SStopPosition departure = MakeStop(level, random);
            const SStopPosition arrival = MakeStop(level, random);
            const double expected = check.FindLeastCost(GetPoints(departure), GetPoints(arrival));
            const CResultPath path = driver.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            // PlainSearch tells kNoWay where the driver returns an empty path, and both must agree
            // before costs can be compared.
            ASSERT_EQ(path.empty(), expected == kNoWay);
            if (path.empty()) continue;
            EXPECT_NEAR(path.back().cost, expected, 1e-5);
        }
    }

    CW32UICntxNull host_;
    XJ::CProgressIndI progress_;
    // Routes of Compare that used level 1. Tests ask for a minimum, since a search that never went
    // up would pass the comparison with ease.
    int climbs_ = 0;
    double costs_ = 0;  ///< of all routes
    // Of the same routes, found on the lowest level only. The ratio to costs_ shows the loss on
    // average, where the tolerance of Compare limits each single route.
    double leastCosts_ = 0;
};

// In degrees, and in a plane with such a unit that streets are hardly longer than the straight way.
TEST_F(WaveDriver, FindsTheShortestWays) {
    // Used for the last two seeds only; the others leave the projection empty.
    const std::string plane = PrjText(ProjectedPrj{.base = {},
                                                   .projection = "Transverse_Mercator",
                                                   .parameters = {{"Central_Meridian", 0}},
                                                   .unit = {"Cell", 71000}});
    for (uint32_t seed = 1; seed <= 8; ++seed) {
        const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(11, 11, seed));
        // Seeds 1 to 3 open the town by city.rni and 4 to 8 by city.rs, of which 7 and 8 lie in
        // the plane.
        OpenedTown town({streets}, seed < 4 ? "city.rni" : "city.rs", {}, {}, seed > 6 ? plane : "");
        CompareWithShortest(streets, town.GetNetwork(), seed);
    }
}

// Here one degree is drawn as one nautical mile, and streets are as much shorter. So the map shows ways to
// the north as long as they are, but those to the east up to twice as long.
TEST_F(WaveDriver, FindsTheShortestWaysOnMapsThatStretchThem) {
    // One folder serves all seeds, and each round writes its files anew before it opens the
    // network.
    const TemporaryFolder folder;
    for (uint32_t seed = 1; seed <= 6; ++seed) {
        const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(11, 11, seed, 1));
        writer::WriteDataset(folder.Native(), {streets});
        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(streets.network);
        // A degree of latitude is about 60 nautical miles but is drawn as one, so a length of 120
        // becomes 2. The expected routes use the shortened lengths too, because Describe reads
        // them from the opened level.
        for (auto& length : weights.front().numbers)
            length /= 60;
        // Comes after WriteDataset, so that the shortened lengths are the ones left in the folder,
        // and before the network is opened.
        folder.Write("net0.wt2", writer::WriteWeights(streets, weights));
        folder.Write("streets.prj",
                     PrjText(ProjectedPrj{.base = {.datum = "D_WGS_1984", .spheroid = "WGS_1984"},
                                          .projection = "Equidistant_Cylindrical",
                                          .parameters = {{"Central_Meridian", 0}, {"Central_Parallel", 0}},
                                          .unit = {"Nautical_Mile", 1852}}));
        CStreetsNetDataSourceI network({folder.Path(seed % 2 == 0 ? "city.rni" : "city.rs")});
        CompareWithShortest(streets, network, seed);
    }
}

// A short way at one end of the town, then a way from the other end, of which the host may see only the
// beginning.
TEST_F(WaveDriver, KeepsWhatItReadLastUnlessThatIsTooMuch) {
    // Says no to the first question, yes to the second and no to later ones. So the search gets
    // some way before it is stopped.
    class Impatient final : public CGenericBrkI {
        bool ShouldStop() override { return ++questions_ == 2; }
        int questions_ = 0;
    };
    const writer::NumberedNetwork streets =
        writer::NumberNetwork(writer::MakeGrid(45, 45, 1), {.junctionsPerBlock = 100});
    // The blocks looked at are the first one, near the short way, and the last one, where the
    // second way begins. With no edges to keep, neither stays. With 4000, only what the latest
    // search read stays, and with 100,000 both do, even if that search was stopped.
    const struct {
        size_t most;
        bool isStopped;
        bool keepsFirst;
        bool keepsLast;
    } cases[]{{0, false, false, false},
              {0, true, false, false},
              {4000, false, false, true},
              {100'000, false, true, true},
              {100'000, true, true, true}};
    for (const auto& [most, isStopped, keepsFirst, keepsLast] : cases) {
        SCOPED_TRACE(std::to_string(most) + (isStopped ? ", stopped" : ""));
        OpenedTown town({streets});
        CNetworkLevelI& level = town.GetLevel();
        SSearchSettings settings = kByTime;
        settings.mostEdgesKept = most;
        CWaveDriver driver(town.GetNetwork(), settings);
        // Weak pointers watch the blocks without keeping them in memory. They are taken before the
        // legs, while the caches of the network still hold what GetBlock returned.
        const std::weak_ptr<const CBlockReader> first = level.GetTopology().GetBlock(0);
        const std::weak_ptr<const CBlockReader> last =
            level.GetTopology().GetBlock(level.GetTopology().GetFile().GetBlockCount() - 1);
        driver.SolveLeg(MakeStop(level, 0), MakeStop(level, 20), progress_, host_.GetBreaker());
        const auto goOn = [&](CGenericBrkI& breaker) {
            // With 9000 edges, for example, this leads from edge 8999 to edge 6000.
            driver.SolveLeg(MakeStop(level, level.GetEdgeCount() - 1),
                            MakeStop(level, level.GetEdgeCount() / 3 * 2), progress_, breaker);
        };
        Impatient impatient;
        if (isStopped)
            EXPECT_THROW(goOn(impatient), CUserException);
        else
            goOn(host_.GetBreaker());
        // Must come before the checks: the caches would keep the blocks alive as well, and then a
        // block still in memory would say nothing about the driver.
        town.GetNetwork().ReleaseCaches();
        EXPECT_EQ(!first.expired(), keepsFirst);
        EXPECT_EQ(!last.expired(), keepsLast);
    }
}

// Some streets lead back to where they begin.
TEST_F(WaveDriver, LosesNothingOnACompleteUpperLevel) {
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        std::mt19937 random(seed);
        writer::Network streets = MakeTown(random, true);
        // Every fifth junction gets a street that ends where it begins, with two bends between.
        // They are added after the bans and at the end of the list, so the street numbers in the
        // bans still fit.
        for (size_t junction = 0; junction < streets.junctions.size(); junction += 5) {
            const auto [lon, lat] = streets.junctions[junction];
            const auto end = static_cast<int>(junction);
            streets.streets.push_back({end, end, {{lon + 0.002, lat}, {lon, lat + 0.002}}, "Close"});
        }
        const writer::NumberedNetwork town = writer::NumberNetwork(streets, {.junctionsPerBlock = 50});
        // Both levels are the same network, so going up takes no street away and the tolerance can
        // be zero.
        Compare(town, town, seed, 0);
    }
    EXPECT_GT(climbs_, 100);
}

// Speeds are so uneven that cheap ways with many streets are found late. In each town, one route would be
// told to cost more if the search went up before its labels were final.
TEST_F(WaveDriver, TellsWhatRoutesCostThatSoonGoUp) {
    for (const uint32_t seed : {209, 1353}) {
        std::mt19937 random(seed);
        writer::Network streets = writer::MakeGrid(11, 11, seed);
        // Speeds run from 5 to 119, each drawn by itself, so neighbouring streets may differ
        // greatly.
        for (writer::Street& street : streets.streets)
            street.kmh = 5 + random() % 115;
        const writer::Network roads =
            writer::MakeUpperLevel(streets, [](const writer::Street& street) { return street.kmh > 60; });
        // With a tolerance of 9 a route may cost ten times the least. What counts here is the
        // check in Compare that the cost told is the cost of the drive.
        Compare(writer::NumberNetwork(streets), writer::NumberNetwork(roads), seed, 9);
    }
}

// In every other town, the fast roads are broken into pieces, so that many searches above end without a way.
TEST_F(WaveDriver, FindsRoutesOverFastRoads) {
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        const writer::Network town = MakeTown(random, false);
        writer::Network upper = writer::MakeUpperLevel(town);
        // Each street of the upper level goes with a chance of three in four, in towns with even
        // seeds.
        if (seed % 2 == 0)
            std::erase_if(upper.streets, [&](const writer::Street&) { return random() % 4 > 0; });
        // A single route may cost up to three times the least, as a detour weighs much on a short
        // way. The sums at the end are held to two percent.
        Compare(writer::NumberNetwork(town), writer::NumberNetwork(upper), seed, 2);
    }
    EXPECT_GT(climbs_, 50);
    EXPECT_LT(costs_, 1.02 * leastCosts_);
}

// The level above lacks the small streets that are the shortest ways, and the fastest to the next fast road.
TEST_F(WaveDriver, HardlyLeavesTheStreetsOfTowns) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(150, 150, 1));
    OpenedTown town({streets, writer::NumberNetwork(writer::MakeUpperLevel(streets.network))});
    // The limits are for the sums over all pairs, not for each route: by time 0.8 percent above
    // the least, by length 0.001 percent.
    for (const auto& [impedance, mostOfLeast] : {std::pair(u"Time", 1.008), {u"Length", 1.00001}}) {
        SSearchSettings settings = kByTime;
        settings.impedance = impedance;
        CWaveDriver plain(town.GetNetwork(), StayBelow(settings));
        CWaveDriver usual(town.GetNetwork(), settings);
        // Starts anew for each impedance, so both are measured on the same pairs of stops.
        std::mt19937 random(1);
        double leastCosts = 0;
        double costs = 0;
        for (int pair = 0; pair < 100; ++pair) {
            const SStopPosition departure = MakeStop(town.GetLevel(), random);
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            const CResultPath best = plain.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            const CResultPath path = usual.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            ASSERT_EQ(path.empty(), best.empty());
            if (path.empty()) continue;
            leastCosts += best.back().cost;
            costs += path.back().cost;
        }
        EXPECT_LT(costs, mostOfLeast * leastCosts);
    }
}

// One may drive against one-way streets, where nothing else leads.
TEST_F(WaveDriver, AvoidsRoadsThatHaveAWayAround) {
    SSearchSettings avoiding = kByTime;
    // Turns driving against a one-way street from forbidden into merely unwelcome. The turn
    // restriction keeps its kind.
    avoiding.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    int detours = 0;
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork lower = writer::NumberNetwork(writer::MakeGrid(45, 45, seed));
        OpenedTown town({lower, writer::NumberNetwork(writer::MakeUpperLevel(lower.network))});
        const CWeightEvaluator weights(town.GetLevel(), avoiding);
        CWaveDriver strict(town.GetNetwork(), kByTime);
        CWaveDriver early(town.GetNetwork(), LeaveEarly(avoiding));
        for (int pair = 0; pair < 40; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const SStopPosition departure = MakeStop(town.GetLevel(), random);
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            // Where the strict search finds a way, no road to be avoided is needed, and so none
            // may be on the route. Other pairs prove nothing here and are left out.
            if (strict.SolveLeg(departure, arrival, progress_, host_.GetBreaker()).empty()) continue;
            // Brought down first, because weights knows the edges of the lowest level only.
            CResultPath path =
                town.Descend(early.SolveLeg(departure, arrival, progress_, host_.GetBreaker()));
            ASSERT_FALSE(path.empty());
            // Counts routes of more than two edges, which shows that enough of them had edges to
            // choose.
            detours += path.size() > 2;
            for (const SResultPathElement& part : path)
                EXPECT_FALSE(weights.IsAvoided(part.edge));
        }
    }
    EXPECT_GT(detours, 300);
}

// Only the lowest level has stops, to which one may have to drive on such a road.
TEST_F(WaveDriver, AvoidsPartsOfRoadsWhereNobodyStops) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                     writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
    SSearchSettings avoiding = kByTime;
    avoiding.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    for (const uint32_t index : {0, 1}) {
        CSearchLevel level(nine.GetNetwork().GetLevel(index), avoiding);
        uint32_t edge = 0;
        // Has no end of its own, so each of the two levels must have an edge to be avoided.
        while (!level.GetWeights().IsAvoided(edge))
            ++edge;
        CDoubleWave waves(level, UTurns::never);
        // Both places lie on the same edge, and with turning ruled out the way from 20 to 70
        // percent has to use that edge. The path must exist on level 0 and be refused on level 1.
        waves.Start(std::vector<SWavePoint>{{edge, 20}}, std::vector<SWavePoint>{{edge, 70}});
        waves.Run(host_.GetBreaker());
        EXPECT_EQ(waves.HasPath(), index == 0);
    }
}

// Each level has every other road of the one below, but the highest only single streets.
TEST_F(WaveDriver, HardlyTriesLevelsInPieces) {
    constexpr int kSize = 120;
    // All levels keep all junctions and differ only in their streets, so a junction has the same
    // number before each network is renumbered.
    std::vector<writer::Network> levels(4, writer::MakeGrid(kSize, kSize, 1));
    for (int level = 1; level < 4; ++level)
        std::erase_if(levels[static_cast<size_t>(level)].streets, [&](const writer::Street& street) {
            // Junctions are numbered row by row, so both ends have the same quotient if the street
            // runs along a row. The road is then the row and the place the column, and the other
            // way round for streets across.
            const bool runsEast = street.from / kSize == street.to / kSize;
            const int road = runsEast ? street.from / kSize : street.from % kSize;
            const int place = runsEast ? street.from % kSize : street.from / kSize;
            // Level 1 keeps roads 0, 2, 4, level 2 keeps 0, 4, 8 and level 3 keeps 0, 8, 16, the
            // last with only the streets that begin at places 1, 9, 17. So the street from 961 to
            // 962, in row 8 at place 1, is on the highest level, and the next one is not.
            return road % (1 << level) != 0 || (level == 3 && place % 8 != 1);
        });
    std::vector<writer::NumberedNetwork> numbered;
    for (const writer::Network& level : levels)
        numbered.push_back(writer::NumberNetwork(level));
    OpenedTown opened(numbered);
    CWaveDriver plain(opened.GetNetwork(), StayBelow(kByTime));
    CWaveDriver early(opened.GetNetwork(), LeaveEarly(kByTime));
    std::mt19937 random(1);
    DeveloperLines lines;
    size_t attempts = 0;
    double leastCosts = 0;
    double costs = 0;
    for (int pair = 0; pair < 40; ++pair) {
        SCOPED_TRACE("pair " + std::to_string(pair));
        const SStopPosition departure = MakeStop(opened.GetLevel(), random);
        const SStopPosition arrival = MakeStop(opened.GetLevel(), random);
        leastCosts += plain.SolveLeg(departure, arrival, progress_, host_.GetBreaker()).back().cost;
        // Drops what the plain search has written, so that only lines of the early one are counted
        // below.
        lines.Take();
        const CResultPath path = early.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
        ASSERT_FALSE(path.empty());
        costs += path.back().cost;
        const std::string told = lines.Take();
        size_t searches = 0;
        // Stepping on by one after each find keeps the same place from being found again for ever.
        for (size_t at = 0; (at = told.find("L2Time", at)) != told.npos; ++at)
            ++searches;
        EXPECT_LE(searches, 3u);
        attempts += searches;
    }
    // More than one attempt for each pair on average, so the limit of three is not met merely by
    // leaving the level alone.
    EXPECT_GT(attempts, 40u);
    // They are dearer where the third level is searched to the end before the second one has gone on.
    EXPECT_LT(costs, 1.3 * leastCosts);
}

// The stop lies at junction 0, and so at the beginning of street 0, too.
//
//     0 <--0--- 1 ---3--- 3
//     '---1- 2 -2-'
TEST_F(WaveDriver, LeavesCrossingsByRoadsThatAreNotToBeAvoided) {
    constexpr double kCell = 1.0 / 128;
    const writer::Network road{
        .junctions = {{10, 50}, {10 + kCell, 50}, {10 + kCell / 2, 50 - kCell}, {10 + 2 * kCell, 50}},
        .streets = {{.from = 1, .to = 0, .isOneWay = true},
                    {.from = 0, .to = 2},
                    {.from = 2, .to = 1},
                    {.from = 1, .to = 3}}};
    OpenedTown town({writer::NumberNetwork(road, writer::kNineLayout)});
    SSearchSettings avoiding = kByTime;
    avoiding.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    CWaveDriver driver(town.GetNetwork(), avoiding);
    // The same crossing seen from all four edges: at 0 percent of those that leave it and at 100
    // percent of those that reach it.
    const SStopPosition crossing{.places = {{0, 0}, {1, 100}, {2, 0}, {3, 100}}, .point = {10, 50}};
    const CResultPath path =
        driver.SolveLeg(crossing, MakeStop(town.GetLevel(), 6), progress_, host_.GetBreaker());
    // Edge 0 and then edge 6 would be two elements, but edge 0 runs against the one-way street.
    // The route over junction 2 has three and begins with edge 2.
    ASSERT_EQ(path.size(), 3u);
    EXPECT_EQ(path.front().edge, 2u);
}

// The ban covers the turn from edge 0 into edge 2, and this driver has made it already. Going on
// from 20 to 70 percent enters no further edge, so the history must not cost him the route, which
// is a single element.
TEST_F(WaveDriver, DrivesOnAlongTheLastEdgeOfABannedManoeuvre) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)}, "city.rs", {{0, 2}});
    const SStopPosition start{.places = {{2, 20}}, .drivenBefore = {0}};
    const SStopPosition end{.places = {{2, 70}}};
    const CResultPath path =
        CWaveDriver(nine.GetNetwork(), kByTime).SolveLeg(start, end, progress_, host_.GetBreaker());
    EXPECT_EQ(path.size(), 1u);
}

// Such roads may lead on a shorter way to where the waves have been before. But wherever there is a route
// without them, it is the one. Every other stop may be left in one direction only.
TEST_F(WaveDriver, TellsWhatRoutesCostOverRoadsToAvoid) {
    int found = 0;
    int detours = 0;
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        std::mt19937 random(seed);
        writer::Network grid = writer::MakeGrid(15, 15, seed);
        for (writer::Street& street : grid.streets)
            street.isOneWay = random() % 4 < 1 + seed % 3;
        // The share of one-way streets is a half, three quarters or a quarter for seed % 3 of 1, 2
        // or 0.
        writer::NumberedNetwork streets = writer::NumberNetwork(grid);
        OpenedTown town({streets}, "city.rni");
        SSearchSettings avoiding = kByTime;
        // Changes every third seed, while the share of one-way streets changes with each. So nine
        // seeds in a row bring every pairing of the two.
        avoiding.uTurns = static_cast<UTurns>(seed / 3 % 3);
        // Made before the kind is changed below, so this driver keeps to one-way streets.
        CWaveDriver strict(town.GetNetwork(), avoiding);
        avoiding.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
        CWaveDriver driver(town.GetNetwork(), avoiding);
        // Comes after the town is opened: the driver still meets one-way streets, while the plain
        // search may use all edges and learns from the avoided ones which are unwelcome.
        for (writer::Edge& street : streets.edges)
            street.code = 3;  // open both ways
        PlainTown description = Describe(streets, town.GetLevel(), avoiding);
        // Listed by edge number like the costs, and before the plain search is made from the
        // description.
        for (uint32_t edge = 0; edge < town.GetLevel().GetEdgeCount(); ++edge)
            description.angles.push_back(town.GetLevel().GetAngles({&edge, 1})[0]);
        const PlainSearch check(description, avoiding);
        for (int pair = 0; pair < 200; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            SStopPosition departure = MakeStop(town.GetLevel(), random);
            if (pair % 2 == 0) departure.places.pop_back();
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            const CResultPath legal = strict.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            const CResultPath path = driver.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            // Compares truth values: if the strict driver has a route, this one must have one too.
            // The reverse is allowed, as a way against one-way streets may be the only one.
            ASSERT_LE(path.empty(), legal.empty());
            if (path.empty()) continue;
            ++found;
            EXPECT_NEAR(check.Drive(path), path.back().cost, 0.05);
            if (legal.empty()) continue;
            ++detours;
            // Both costs are the same if a legal way exists, although a forbidden one might be
            // shorter.
            EXPECT_NEAR(path.back().cost, legal.back().cost, 0.05);
        }
    }
    EXPECT_GT(found, 10000);
    EXPECT_GT(detours, 5000);
}

/// Some streets of a level above, from end to end along their direction 0.
std::vector<writer::Manoeuvre> BanWholeRoads(const writer::LevelMap& map, std::mt19937& random) {
    std::vector<writer::Manoeuvre> banned;
    for (const std::vector<writer::LevelMap::Piece>& pieces : map.streets) {
        // Draws a number only for streets of three pieces or more, and bans about half of these.
        if (pieces.size() < 3 || random() % 2 == 0) continue;
        // The reference stays good through the inner loop, as the outer list grows only when the
        // next road begins. Pieces 4, 7 and 9, with 7 running the other way, become the edges 8,
        // 15 and 18.
        for (writer::Manoeuvre& ways = banned.emplace_back(); const writer::LevelMap::Piece& piece : pieces)
            ways.push_back(2 * piece.street + (piece.runsTheSameWay ? 0 : 1));
    }
    return banned;
}

// The other wave may have set out in the midst of a road that may not be driven from end to end.
TEST_F(WaveDriver, ReachesPartsOfClosedRoads) {
    SSearchSettings settings = kByTime;
    // The seconds of a path come from the same weight as its cost, so they can be held against the
    // expected cost below.
    settings.timeWeight = u"Time";
    // Gives the same moment whatever it is asked, so pairs with the clock must have the same
    // result as those without.
    const auto noon = [](float) { return 45000.5; };
    const SLegClock clock{noon, noon};
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork lower = writer::NumberNetwork(writer::MakeGrid(31, 31, seed));
        const writer::NumberedNetwork upper = writer::NumberNetwork(writer::MakeUpperLevel(lower.network));
        OpenedTown town({lower, upper}, "city.rs", BanWholeRoads(writer::MapLevels(upper, lower), random));
        CSearchLevel level(town.GetNetwork().GetLevel(1), settings);
        PlainTown description = Describe(upper, level.GetLevel(), kByTime);
        const uint32_t edges = level.GetLevel().GetEdgeCount();
        // Edges that cannot be driven as a whole are closed for the plain search too. A route may
        // still use a part of one, from a stop on it or to it.
        for (uint32_t edge = 0; edge < edges; ++edge)
            if (level.GetWeights().GetWholeEdgeCosts({&edge, 1})[0] == kNoWay)
                description.closed.insert(edge);
        const PlainSearch check(description, kByTime);
        // One object serves all pairs, so Start has to clear what the last search left.
        CDoubleWave waves(level, UTurns::always);
        for (int pair = 0; pair < 50; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const auto makeStop = [&] {
                const auto edge = static_cast<uint32_t>(random() % edges);
                const auto percent = static_cast<float>(10 + random() % 81);
                // The same spot from both directions: 30 percent of an edge is 70 percent of its
                // opposite.
                return std::vector<SWavePoint>{{edge, percent}, {edge ^ 1, 100 - percent}};
            };
            const std::vector<SWavePoint> departures = makeStop();
            const std::vector<SWavePoint> arrivals = makeStop();
            waves.Start(departures, arrivals, nullptr, pair % 2 == 0 ? &clock : nullptr);
            waves.Run(host_.GetBreaker());
            const double expected = check.FindLeastCost(departures, arrivals);
            ASSERT_EQ(waves.HasPath(), expected < kNoWay);
            if (!waves.HasPath()) continue;
            EXPECT_NEAR(waves.GetPath().cost, expected, 0.05);
            EXPECT_LE(waves.GetPath().seconds, expected + 0.05);
        }
    }
}

// The waves had not met below, so one may not turn there.
TEST_F(WaveDriver, DrivesOnBetweenExitsAtTheSamePlace) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                     writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
    CSearchLevel level(nine.GetNetwork().GetLevel(1), kByTime);
    CDoubleWave waves(level, UTurns::always);
    // Departure and arrival are one place on one edge, so a path that stayed there would cost
    // nothing. The cost asked for below shows that it drives on.
    const std::vector<SWavePoint> exit{{2, 50}};
    waves.Start(exit, exit);
    waves.Run(host_.GetBreaker());
    EXPECT_GT(waves.GetPath().cost, 15);
}

// West Road ends in the level above, but below it leads on.
TEST_F(WaveDriver, TurnsRoundAtDeadEndsOnlyWhereAllStreetsAreKnown) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                     writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
    CSearchLevel level(nine.GetNetwork().GetLevel(1), kByTime);
    for (const UTurns uTurns : {UTurns::always, UTurns::atDeadEnds}) {
        CDoubleWave waves(level, uTurns);
        // Edges 1 and 0 are the two directions of one street, so the driver has to turn round
        // somewhere. With atDeadEnds the end of the street on this level must not count as a place
        // to do so.
        waves.Start(std::vector<SWavePoint>{{1, 50}}, std::vector<SWavePoint>{{0, 50}});
        waves.Run(host_.GetBreaker());
        EXPECT_EQ(waves.HasPath(), uTurns == UTurns::always);
    }
}

/// How many manoeuvres a path drives.
ptrdiff_t CountDriven(const std::vector<writer::Manoeuvre>& manoeuvres, const CResultPath& path,
                      OpenedTown& town) {
    // Manoeuvres are given in edges of the lowest level, so the path is brought down before they
    // are looked for.
    std::vector<uint32_t> edges;
    for (const SResultPathElement& part : town.Descend(path))
        edges.push_back(part.edge);
    return std::ranges::count_if(manoeuvres, [&](const writer::Manoeuvre& ways) {
        // The edges must follow each other without a gap: a drive over 4, 8, 3, 6 contains {8, 3}
        // but not {8, 6}. A manoeuvre driven twice counts once.
        return std::search(edges.begin(), edges.end(), ways.begin(), ways.end()) != edges.end();
    });
}

// Here manoeuvres also begin or end on the other level, within one edge above, or lead up, along it and down.
TEST_F(WaveDriver, DrivesNoBannedManoeuvres) {
    int detours = 0;
    for (const uint32_t seed : {1, 3, 6, 7, 10, 52}) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork lower = writer::NumberNetwork(writer::MakeGrid(45, 45, seed));
        const writer::NumberedNetwork upper = writer::NumberNetwork(writer::MakeUpperLevel(lower.network));
        const std::vector<writer::Manoeuvre> banned = MakeManoeuvres(lower, 2000, 3, random);
        OpenedTown town({lower, upper}, "city.rs", banned);
        SSearchSettings onOneLevel = kByTime;
        onOneLevel.levels = {{.areaMax = std::numeric_limits<uint32_t>::max()}};
        CWaveDriver careful(town.GetNetwork(), onOneLevel);
        // Removes the turn restriction after the careful driver is made. The careless one then
        // ignores the manoeuvres and shows what the route would be without them.
        onOneLevel.restrictions.pop_back();
        CWaveDriver careless(town.GetNetwork(), onOneLevel);
        CWaveDriver early(town.GetNetwork(), LeaveEarly(kByTime));
        for (int pair = 0; pair < 40; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const SStopPosition departure = MakeStop(town.GetLevel(), random);
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            const auto solve = [&](CWaveDriver& driver) {
                return driver.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            };
            const auto countBanned = [&](const CResultPath& path) { return CountDriven(banned, path, town); };
            const CResultPath path = solve(careful);
            const CResultPath shortest = solve(careless);
            // Bans can cut a place off, so a missing route is no failure here.
            if (path.empty()) continue;
            EXPECT_EQ(countBanned(path), 0);
            EXPECT_EQ(countBanned(solve(early)), 0);
            // If the careless route breaks no ban, it is also the best one with bans, and the
            // careful driver must match its cost. If it does break one, the careful driver had to
            // go another way.
            if (countBanned(shortest) > 0)
                ++detours;
            else
                EXPECT_NEAR(path.back().cost, shortest.back().cost, 0.01);
        }
    }
    EXPECT_GT(detours, 50);
}

// The whole road is banned. Only the lowest level has its second street, and the highest one has the last two
// as one.
//
//     0 --0-- 1 --1-- 2 --2-- 3 --3-- 4
TEST_F(WaveDriver, KnowsManoeuvresThatLeaveTheMiddleLevelForAWhile) {
    const auto draw = [](std::vector<writer::Street> streets) {
        writer::Network road{.junctions = {}, .streets = std::move(streets)};
        // Every level gets the same five junctions, 1/128 of a degree apart, even those where none
        // of its streets end.
        for (int junction = 0; junction < 5; ++junction)
            road.junctions.push_back({10 + junction / 128.0, 50});
        return writer::NumberNetwork(road, writer::kNineLayout);
    };
    OpenedTown town({draw({{0, 1}, {1, 2}, {2, 3}, {3, 4}}), draw({{0, 1}, {2, 3}, {3, 4}}),
                     draw({{2, 4, {{10 + 3 / 128.0, 50}}}})},
                    "city.rs", {{0, 2, 4, 6}});
    CSearchLevel lowest(town.GetNetwork().GetLevel(0), kByTime);
    CSearchLevel middle(town.GetNetwork().GetLevel(1), kByTime);
    // From edge 0, the drive on to junction 4 would complete the banned road, so there must be no
    // exit to the highest level, whose one edge covers the last two streets. From edge 2 the first
    // edge was never driven, so the exit must be there.
    for (const uint32_t departure : {0, 2}) {
        SCOPED_TRACE("from " + std::to_string(departure));
        CDoubleWave below(lowest, UTurns::never);
        below.Start(std::vector<SWavePoint>{{departure, 50}}, std::vector<SWavePoint>{{6, 50}});
        below.Run(host_.GetBreaker(), 2);
        const std::vector<SLevelExit>& exits = below.GetForwardWave().exits;
        ASSERT_FALSE(exits.empty());
        SWavePoint start = exits.back().place;
        // The id is the index of the exit in the wave below, which is passed to Start as well. So
        // the search on the middle level can tell what was driven before.
        start.id = static_cast<uint32_t>(exits.size() - 1);
        CDoubleWave waves(middle, UTurns::never);
        // No arrivals are given and Run is not called: the exits looked at are those that Start
        // itself finds.
        waves.Start(std::vector{start}, {}, &below);
        EXPECT_EQ(waves.GetForwardWave().exits.empty(), departure == 0);
    }
}

// In these towns, cheap routes lead up, along several edges and down again, all within one manoeuvre. Some
// drivers come from within one, or from the end of its first edge.
TEST_F(WaveDriver, LosesNothingAroundBannedManoeuvresOnCompleteUpperLevels) {
    for (const uint32_t seed : {5, 25, 43, 59, 83, 93}) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(12, 12, seed));
        const std::vector<writer::Manoeuvre> banned = MakeManoeuvres(streets, 1500, 3, random);
        // Every level is a complete copy, so the early driver has no excuse for a dearer route
        // than the plain one.
        OpenedTown town(std::vector(seed % 2 == 0 ? 2 : 3, streets), "city.rs", banned);
        CWaveDriver plain(town.GetNetwork(), StayBelow(kByTime));
        CWaveDriver early(town.GetNetwork(), LeaveEarly(kByTime));
        for (size_t pair = 0; pair < 60; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            // Takes turns between a stop anywhere, one within a manoeuvre and one at the end of
            // its first edge. The pair number picks the manoeuvre, so there must be at least 60.
            SStopPosition departure = pair % 3 == 0 ? MakeStop(town.GetLevel(), random)
                                                    : GoOnWithin(banned[pair], town.GetLevel(), random);
            // Standing at 100 percent of the first edge, with nothing driven before, the driver
            // can still go on into the whole of the manoeuvre. Only the point of the stop drawn
            // before is kept.
            if (pair % 3 == 2)
                departure = {.places = {{banned[pair].front(), 100}}, .point = departure.point};
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            const CResultPath expected = plain.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            const CResultPath path = early.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            ASSERT_EQ(path.empty(), expected.empty());
            if (path.empty()) continue;
            EXPECT_EQ(CountDriven(banned, path, town), 0);
            EXPECT_NEAR(path.back().cost, expected.back().cost, 0.05);
        }
    }
}

// Where the cheapest way onto an edge may not lead on, a dearer one may. Some drivers come from within a
// manoeuvre. With so many that some places cannot be reached, others are reached only over roads to be
// avoided.
TEST_F(WaveDriver, FindsTheCheapestWaysAroundBannedManoeuvres) {
    for (uint32_t seed = 1; seed <= 120; ++seed) {
        std::mt19937 random(seed);
        const bool mayAvoid = seed % 2 == 0;
        writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(6, 6, seed));
        // Even seeds get far more manoeuvres on the same small grid, to cut off more places.
        const std::vector<writer::Manoeuvre> banned =
            MakeManoeuvres(streets, mayAvoid ? 1000 : 150, 3, random);
        OpenedTown town({streets}, "city.rs", banned);
        SSearchSettings settings = kByTime;
        // With the parity that decides on mayAvoid, six seeds in a row cover each kind of turning
        // both with and without roads to avoid.
        settings.uTurns = static_cast<UTurns>(seed % 3);
        if (mayAvoid) {
            settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
            // Only the copy for the plain search is opened, after the town itself was written with
            // its one-way streets.
            for (writer::Edge& street : streets.edges)
                street.code = 3;  // open both ways
        }
        PlainTown description = Describe(streets, town.GetLevel(), settings);
        // Describe leaves the manoeuvres out, so they are added by hand before the plain search is
        // made.
        description.banned = banned;
        const PlainSearch check(description, settings);
        CWaveDriver driver(town.GetNetwork(), settings);
        for (size_t pair = 0; pair < 20; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const SStopPosition departure = pair % 2 == 0 ? MakeStop(town.GetLevel(), random)
                                                          : GoOnWithin(banned[pair], town.GetLevel(), random);
            const SStopPosition arrival = MakeStop(town.GetLevel(), random);
            const double least = check.FindLeastCost(GetPoints(departure), GetPoints(arrival));
            const CResultPath path = driver.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            ASSERT_EQ(path.empty(), least == kNoWay);
            if (path.empty()) continue;
            // With roads to be avoided, the cost told is held against a drive along the path
            // itself; otherwise against the least cost of all ways.
            EXPECT_NEAR(path.back().cost, mayAvoid ? check.Drive(path) : least, 0.05);
        }
    }
}

}  // namespace
