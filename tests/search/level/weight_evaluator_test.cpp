#include "search/level/weight_evaluator.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "search/opened_town.h"

namespace {

using Kind = CRouterRestrictionI::Kind;

// Edge 17 is closed by a one-way street.
TEST(WeightEvaluator, KnowsWhatEdgesCostAndWhichAreClosed) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    const auto evaluate = [&](const SSearchSettings& settings) {
        return CWeightEvaluator(nine.GetLevel(), settings);
    };
    EXPECT_NEAR(evaluate({.impedance = u"time"}).GetEdgeCost(17), 104.362, 1e-4);
    const SSearchSettings closed{.impedance = u"Time", .restrictions = {{u"OneWay", Kind::prohibit}}};
    EXPECT_NEAR(evaluate(closed).GetEdgeCost(16), 104.362, 1e-4);
    EXPECT_EQ(evaluate(closed).GetEdgeCost(17), INFINITY);
    const SSearchSettings avoided{.impedance = u"Time", .restrictions = {{u"OneWay", Kind::avoid}}};
    EXPECT_NEAR(evaluate(avoided).GetEdgeCost(17), 104.362, 1e-4);
    EXPECT_TRUE(evaluate(avoided).IsAvoided(17));
    EXPECT_FALSE(evaluate(avoided).IsAvoided(16));

    const SSearchSettings preferring{
        .impedance = u"Time",
        .edgeFactors = {[](uint32_t edge) { return edge == 0 ? NAN : static_cast<double>(edge) - 2; }}};
    EXPECT_EQ(evaluate(preferring).GetEdgeCost(0), INFINITY);
    EXPECT_EQ(evaluate(preferring).GetEdgeCost(1), INFINITY);
    EXPECT_EQ(evaluate(preferring).GetEdgeCost(2), 0);
    EXPECT_NEAR(evaluate(preferring).GetEdgeCost(16), 14 * 104.362, 1e-3);

    EXPECT_THROW(evaluate({.impedance = u"Fuel"}), CXJExceptionEx);
    EXPECT_THROW(evaluate({.impedance = u"Time", .restrictions = {{u"Toll"}}}), CXJExceptionEx);
}

TEST(WeightEvaluator, CountsTurnsOnlyWhereTheyMatter) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    SSearchSettings settings{.impedance = u"Time", .turnCosts = {0, 10, -5, 15, 0}};
    EXPECT_EQ(CWeightEvaluator(nine.GetLevel(), settings).GetTurnCost(TurnKind::uTurn), 15);
    EXPECT_EQ(CWeightEvaluator(nine.GetLevel(), settings).GetTurnCost(TurnKind::right), 0);
    EXPECT_TRUE(CWeightEvaluator(nine.GetLevel(), settings).AllowsBannedTurns());
    settings = {
        .impedance = u"LENGTH", .restrictions = {{u"TurnRestriction"}}, .turnCosts = {0, 10, 5, 15, 0}};
    EXPECT_EQ(CWeightEvaluator(nine.GetLevel(), settings).GetTurnCost(TurnKind::uTurn), 0);
    EXPECT_FALSE(CWeightEvaluator(nine.GetLevel(), settings).AllowsBannedTurns());
}

}  // namespace
