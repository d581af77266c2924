#include "search/wave_driver.h"

#include <random>

#include <gtest/gtest.h>

#include "network/writer/levels.h"
#include "search/opened_town.h"
#include "search/plain_search.h"

namespace {

const SSearchSettings kByTime{.impedance = u"Time", .restrictions = {{u"OneWay"}, {u"TurnRestriction"}}};

/// Lets searches leave a level as soon as they can.
SSearchSettings LeaveEarly(SSearchSettings settings) {
    settings.levels = {{.areaMin = 1, .exitsMin = 1, .areaMax = 1}};
    return settings;
}

/// A town with turn bans, but for turns between fast roads unless these are wanted too.
writer::Network MakeTown(std::mt19937& random, bool hasBansOnFastRoads) {
    writer::Network town = writer::MakeGrid(45, 45, random());
    const writer::NumberedNetwork streets = writer::NumberNetwork(town, {.keepOrder = true});
    const auto street = [&] { return static_cast<int>(random() % town.streets.size()); };
    for (int i = 0; i < 300000; ++i) {
        const writer::TurnBan ban{street(), street()};
        const auto isFast = [&](int number) { return town.streets[static_cast<size_t>(number)].kmh == 100; };
        const bool isWanted = hasBansOnFastRoads || !isFast(ban.fromStreet) || !isFast(ban.toStreet);
        if (isWanted && streets.JunctionOf(ban)) town.bans.push_back(ban);
    }
    return town;
}

/// A route over several levels as it is driven on the lowest one.
CResultPath Descend(const CResultPath& path, CStreetsNetDataSourceI& network) {
    CResultPath driven;
    for (const SResultPathElement& part : path) {
        CULEdgesCollectionI pieces{{part.edge, part.from, part.to}};
        if (part.level == 1) pieces = network.GetLevel(1).GetLowerLevelPieces(part.edge, part.from, part.to);
        for (const auto& [edge, from, to] : pieces) {
            if (!driven.empty() && driven.back().edge == edge && std::abs(driven.back().to - from) < 0.01)
                driven.back().to = static_cast<float>(to);
            else
                driven.push_back(
                    {.edge = edge, .from = static_cast<float>(from), .to = static_cast<float>(to)});
        }
    }
    return driven;
}

class WaveDriver : public testing::Test {
protected:
    /// Compares routes that use the upper level with the cheapest ones.
    void Compare(const writer::NumberedNetwork& lower, const writer::NumberedNetwork& upper, uint32_t seed,
                 double tolerance) {
        OpenedTown town({lower, upper});
        CNetworkLevelI& level = town.GetLevel();
        CWaveDriver plain(town.GetNetwork(), kByTime);
        CWaveDriver early(town.GetNetwork(), LeaveEarly(kByTime));
        const CWeightEvaluator weights(level, kByTime);
        PlainTown description{lower, {}};
        for (uint32_t edge = 0; edge < level.GetEdgeCount(); ++edge)
            description.costs.push_back(weights.GetEdgeCost(edge));
        const PlainSearch check(description, kByTime);

        std::mt19937 random(seed);
        for (int pair = 0; pair < 40; ++pair) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
            const auto place = [&] {
                const auto edge = static_cast<uint32_t>(random() % level.GetEdgeCount());
                const auto get = [&](std::u16string_view name) {
                    return level.GetEdgeValue(edge, level.GetWeights().FindWeight(name).value());
                };
                return SStopPosition{.places = {{edge, 50}, {edge ^ 1, 50}},
                                     .point = {get(u"FromX"), get(u"FromY")}};
            };
            const SStopPosition departure = place();
            const SStopPosition arrival = place();
            const CResultPath expected = plain.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            const CResultPath path = early.SolveLeg(departure, arrival, progress_, host_.GetBreaker());
            ASSERT_EQ(path.empty(), expected.empty());
            if (path.empty()) continue;
            climbs_ += std::ranges::find(path, 1u, &SResultPathElement::level) != path.end();
            EXPECT_NEAR(check.Drive(Descend(path, town.GetNetwork())), path.back().cost, 0.05);
            EXPECT_LE(path.back().cost, expected.back().cost * (1 + tolerance) + 0.05);
            EXPECT_GE(path.back().cost, expected.back().cost - 0.05);
        }
    }

    CW32UICntxNull host_;
    XJ::CProgressIndI progress_;
    int climbs_ = 0;
};

TEST_F(WaveDriver, LosesNothingOnACompleteUpperLevel) {
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        std::mt19937 random(seed);
        const writer::NumberedNetwork town =
            writer::NumberNetwork(MakeTown(random, true), {.junctionsPerBlock = 50});
        Compare(town, town, seed, 0);
    }
    EXPECT_GT(climbs_, 100);
}

// In every other town, the fast roads are broken into pieces, so that many searches above end without a way.
TEST_F(WaveDriver, FindsRoutesOverFastRoads) {
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        const writer::Network town = MakeTown(random, false);
        writer::Network upper = writer::MakeUpperLevel(town);
        if (seed % 2 == 0)
            std::erase_if(upper.streets, [&](const writer::Street&) { return random() % 4 > 0; });
        Compare(writer::NumberNetwork(town), writer::NumberNetwork(upper), seed, 2);
    }
    EXPECT_GT(climbs_, 50);
}

// The waves had not met below, so one may not turn there.
TEST_F(WaveDriver, DrivesOnBetweenExitsAtTheSamePlace) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                     writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
    CSearchLevel level(nine.GetNetwork().GetLevel(1), kByTime);
    CDoubleWave waves(level, UTurns::always);
    const std::vector<SWavePoint> exit{{2, 50}};
    waves.Start(exit, exit);
    waves.Run(host_.GetBreaker());
    EXPECT_GT(waves.GetPath().cost, 15);
}

}  // namespace
