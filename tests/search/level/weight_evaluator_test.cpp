/*
 * Checks what CWeightEvaluator makes of the settings of a search: the costs of edges, with
 * restrictions and the host's factors, and the costs of turns. The last test goes through
 * CSearchLevel and its stars, because whether a turn is banned depends on the junction and the
 * edge by which one comes.
 */
#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "search/level/search_level.h"
#include "search/opened_town.h"

namespace {

using Kind = CRouterRestrictionI::Kind;

// Edge 17 is closed by a one-way street.
TEST(WeightEvaluator, KnowsWhatEdgesCostAndWhichAreClosed) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    const auto evaluate = [&](const SSearchSettings& settings) {
        return CWeightEvaluator(nine.GetLevel(), settings);
    };
    // The name of a weight is found whatever its case, and without a restriction the one-way
    // street closes nothing.
    EXPECT_NEAR(evaluate({.impedance = u"time"}).GetEdgeCost(17), 104.362, 1e-4);
    const SSearchSettings closed{.impedance = u"Time", .restrictions = {{u"OneWay", Kind::prohibit}}};
    EXPECT_NEAR(evaluate(closed).GetEdgeCost(16), 104.362, 1e-4);
    EXPECT_EQ(evaluate(closed).GetEdgeCost(17), INFINITY);
    const SSearchSettings avoided{.impedance = u"Time", .restrictions = {{u"OneWay", Kind::avoid}}};
    // Avoiding leaves the cost as it is and just marks the edge.
    EXPECT_NEAR(evaluate(avoided).GetEdgeCost(17), 104.362, 1e-4);
    EXPECT_TRUE(evaluate(avoided).IsAvoided(17));
    EXPECT_FALSE(evaluate(avoided).IsAvoided(16));

    // The factor is the edge less 2, reckoned in double so that edge 1 gives -1 and does not wrap
    // round. NaN and negative factors close an edge, while 0 makes it free.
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
    SSearchSettings settings{.impedance = u"Time", .turnCosts = {0, 10, 5, 15, 0}};
    EXPECT_EQ(CWeightEvaluator(nine.GetLevel(), settings).GetTurnCost(TurnKind::uTurn), 15);
    EXPECT_TRUE(CWeightEvaluator(nine.GetLevel(), settings).AllowsBannedTurns());
    // Turn costs do not count towards a length. The restriction is not the reason, as the next
    // test has it together with costs by time.
    settings = {
        .impedance = u"LENGTH", .restrictions = {{u"TurnRestriction"}}, .turnCosts = {0, 10, 5, 15, 0}};
    EXPECT_EQ(CWeightEvaluator(nine.GetLevel(), settings).GetTurnCost(TurnKind::uTurn), 0);
    EXPECT_FALSE(CWeightEvaluator(nine.GetLevel(), settings).AllowsBannedTurns());
}

// Nobody may turn from street 0 onto street 8 and, at a negative cost, none may turn round.
TEST(WeightEvaluator, CountsNothingForBannedTurnsThatAnybodyMayTake) {
    OpenedTown nine({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    SSearchSettings settings{.impedance = u"Time", .turnCosts = {0, 0, 0, 15, 7}};
    // Builds the level anew for each call, since the settings change in between. NaN equals
    // nothing, so a street that is not in the star fails the comparison.
    const auto getCost = [&](uint32_t entryEdge, uint32_t street) {
        CSearchLevel level(nine.GetLevel(), settings);
        const CSearchStar star = level.GetStar(1, Travel::forward, entryEdge);
        for (const SStarEdge& next : star)
            if (next.edge / 2 == street) return level.GetWeights().GetTurnCost(star, next);
        return std::nanf("");
    };
    EXPECT_EQ(getCost(0, 8), 0);
    EXPECT_EQ(getCost(0, 1), 7);
    EXPECT_EQ(getCost(0, 0), 15);
    // A negative cost bans the turn, but the ban holds only once TurnRestriction is among the
    // restrictions. Until then the turn is free.
    settings.turnCosts = {0, 0, 0, -1, 7};
    EXPECT_EQ(getCost(0, 0), 0);
    settings.restrictions = {{u"TurnRestriction"}};
    EXPECT_EQ(getCost(0, 0), kNoWay);
    EXPECT_EQ(getCost(0, 8), kNoWay);
    EXPECT_EQ(getCost(0, 1), 7);
}

}  // namespace
