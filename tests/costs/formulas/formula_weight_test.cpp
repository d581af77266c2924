/*
 * Checks how a formula over existing weights becomes a new edge weight. MakeWeights supplies the
 * inputs for three streets; CompileFormulaWeight finds the names among them and returns a weight
 * whose functions compute when called, by street for edge and reverse, by directed edge and time
 * for edgeAtTime. A missing result is NaN in the plain functions and an empty value in the timed
 * one. A timed answer also carries the range in which it holds, cut to what the ranges of the
 * timed inputs have in common.
 */
#include "costs/formulas/formula_weight.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

namespace {

using std::chrono::local_seconds;
using std::chrono::seconds;

/// The values of streets 0, 1 and so on. Others have none.
CWeightsEvalI Values(std::vector<double> values) {
    return [values = std::move(values)](uint32_t street) {
        return street < values.size() ? values[street] : std::numeric_limits<double>::quiet_NaN();
    };
}

CNetWeightsCollectionI MakeWeights() {
    constexpr double kBothWaysAlong = 7;
    constexpr double kBothWaysAgainst = 3;
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight(
        {.name = u"Direction", .edge = Values({kBothWaysAlong, kBothWaysAgainst, kBothWaysAlong})});
    weights.AddEdgeWeight({.name = u"Length", .edge = Values({1, 2, 3})});
    weights.AddEdgeWeight({.name = u"Speed", .edge = Values({10, 20}), .reverse = Values({40, 50, 60})});
    weights.AddTurnWeight({.name = u"Delay", .turn = Values({1})});
    return weights;
}

TEST(FormulaWeight, ComputeOtherWeights) {
    const std::optional<CNetWeightInfoI> time =
        CompileFormulaWeight(u"60 / speed * length", MakeWeights());  // which need not live on
    ASSERT_TRUE(time);
    // 60 / 10 * 1 and 60 / 20 * 2 both give 6. In reverse, 60 / 40 * 1 is 1.5: Length has no
    // reverse values, so its ordinary ones serve both ways.
    EXPECT_EQ(time->edge(0), 6);
    EXPECT_EQ(time->edge(1), 6);
    EXPECT_TRUE(std::isnan(time->edge(2)));
    EXPECT_EQ(time->reverse(0), 1.5);
    EXPECT_EQ(time->reverse(2), 3);
}

TEST(FormulaWeight, HaveSinglePrecision) {
    const std::optional<CNetWeightInfoI> third = CompileFormulaWeight(u"Length / 3", MakeWeights());
    ASSERT_TRUE(third);
    // This is one third rounded to a float and widened again. No input has a reverse function, so
    // the result has none either.
    EXPECT_EQ(third->edge(0), 0.3333333432674408);
    EXPECT_FALSE(third->reverse);
}

TEST(FormulaWeight, HaveNoValueWhereAnInputHasNone) {
    // Not even where the formula does not need to know: 0 times anything, anything over 0.
    const CNetWeightsCollectionI weights = MakeWeights();
    EXPECT_TRUE(std::isnan(CompileFormulaWeight(u"1 / (0 * Length)", weights)->edge(3)));
    EXPECT_TRUE(std::isnan(CompileFormulaWeight(u"Length / 0", weights)->edge(3)));
    // A formula without names has no input that could be missing, so it has a value even for a
    // street past the end of the lists.
    EXPECT_EQ(CompileFormulaWeight(u"60", weights)->edge(3), 60);
}

TEST(FormulaWeight, RefuseWhatIsNoWeightOfEdges) {
    EXPECT_FALSE(CompileFormulaWeight(u"Length * Width", MakeWeights()));
    // Delay exists, but it has values for turns only.
    EXPECT_FALSE(CompileFormulaWeight(u"Length + Delay", MakeWeights()));
    EXPECT_FALSE(CompileFormulaWeight(u"Length +", MakeWeights()));
}

/// A value of all edges from one second to another, and none at other times.
CTDWeightsEvalI Between(int from, int to, double value) {
    // The ranges are half-open: the first second belongs to the value and the end does not, so the
    // three answers join without gap or overlap.
    return [=](uint32_t, local_seconds time) {
        const local_seconds first{seconds(from)};
        const local_seconds end{seconds(to)};
        if (time < first) return TimeDomainValue{std::nullopt, {kAllTime.from, first}};
        if (time >= end) return TimeDomainValue{std::nullopt, {end, kAllTime.to}};
        return TimeDomainValue{value, {first, end}};
    };
}

TEST(FormulaWeight, DependOnTheTimeWhereAnInputDoes) {
    CNetWeightsCollectionI weights = MakeWeights();
    weights.AddEdgeWeight({.name = u"Jam", .edge = Values({1, 1}), .edgeAtTime = Between(10, 20, 2)});
    weights.AddEdgeWeight({.name = u"Works", .edge = Values({0, 0, 0}), .edgeAtTime = Between(15, 30, 500)});
    const std::optional<CNetWeightInfoI> cost = CompileFormulaWeight(u"Works + Jam * Speed", weights);
    ASSERT_TRUE(cost && cost->edgeAtTime);
    EXPECT_FALSE(CompileFormulaWeight(u"Speed * Length", weights)->edgeAtTime);

    struct Case {
        uint32_t edge;
        int time;
        std::optional<double> value;
        int from;  // the range of the answer
        int to;
    };
    constexpr int kOpen = -1;
    // At 10 Jam is 2 and Works falls back to its usual 0, so edge 0 costs 0 + 2 * 10 = 20 until
    // Works changes at 15. Then it costs 500 + 20 = 520, and from 20 on, with Jam back at 1, 510.
    // At 5 and at 30 no input has a value for the time, so the formula has none, although the
    // usual values would suffice.
    for (const Case& c : {
             Case{0, 5, {}, kOpen, 10},
             {0, 10, 20, 10, 15},
             {0, 15, 520, 15, 20},
             {0, 20, 510, 20, 30},  // the usual value of Jam
             {0, 30, {}, 30, kOpen},
             {1, 10, 80, 10, 15},   // against the street
             {2, 10, 100, 10, 15},  // edge 0 of street 1 is the one against it
             {3, 10, 40, 10, 15},
             {4, 10, {}, 10, 15},  // Speed has no value along street 2
             {5, 15, 620, 15, 20},
             {5, 20, {}, 20, 30},  // nor Jam a usual one
         }) {
        const TimeDomainValue answer = cost->edgeAtTime(c.edge, local_seconds(seconds(c.time)));
        EXPECT_EQ(answer.value, c.value) << "edge " << c.edge << " at " << c.time;
        const TimeRange range{c.from == kOpen ? kAllTime.from : local_seconds(seconds(c.from)),
                              c.to == kOpen ? kAllTime.to : local_seconds(seconds(c.to))};
        EXPECT_EQ(answer.range, range) << "edge " << c.edge << " at " << c.time;
    }
}

}  // namespace
