#include "costs/formulas/formula_weight.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

namespace {

/// A weight has its number of streets 0, 1 and so on, and none of others.
CWeightsEvalI Values(std::vector<double> values) {
    return [values = std::move(values)](uint32_t street) {
        return street < values.size() ? values[street] : std::numeric_limits<double>::quiet_NaN();
    };
}

CNetWeightsCollectionI MakeWeights() {
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight({.name = u"Length", .edge = Values({1, 2, 3})});
    weights.AddEdgeWeight({.name = u"Speed", .edge = Values({10, 20}), .reverse = Values({40, 50, 60})});
    weights.AddTurnWeight({.name = u"Delay", .turn = Values({1})});
    return weights;
}

TEST(FormulaWeight, ComputeOtherWeights) {
    const std::optional<CNetWeightInfoI> time =
        CompileFormulaWeight(u"length / speed * 60", MakeWeights());  // which need not live on
    ASSERT_TRUE(time);
    EXPECT_EQ(time->edge(0), 6);
    EXPECT_EQ(time->edge(1), 6);
    EXPECT_TRUE(std::isnan(time->edge(2)));
    EXPECT_EQ(time->reverse(0), 1.5);
    EXPECT_EQ(time->reverse(2), 3);
}

TEST(FormulaWeight, HaveSinglePrecision) {
    const std::optional<CNetWeightInfoI> third = CompileFormulaWeight(u"Length / 3", MakeWeights());
    ASSERT_TRUE(third);
    EXPECT_EQ(third->edge(0), 0.3333333432674408);
    EXPECT_FALSE(third->reverse);
}

TEST(FormulaWeight, HaveNoValueWhereAnInputHasNone) {
    // Not even where the formula does not need to know: 0 times anything, anything over 0.
    const CNetWeightsCollectionI weights = MakeWeights();
    EXPECT_TRUE(std::isnan(CompileFormulaWeight(u"1 / (0 * Length)", weights)->edge(3)));
    EXPECT_TRUE(std::isnan(CompileFormulaWeight(u"Length / 0", weights)->edge(3)));
    EXPECT_EQ(CompileFormulaWeight(u"60", weights)->edge(3), 60);
}

TEST(FormulaWeight, RefuseWhatIsNoWeightOfEdges) {
    EXPECT_FALSE(CompileFormulaWeight(u"Length * Width", MakeWeights()));
    EXPECT_FALSE(CompileFormulaWeight(u"Length + Delay", MakeWeights()));
    EXPECT_FALSE(CompileFormulaWeight(u"Length +", MakeWeights()));
}

}  // namespace
