#include "costs/formulas/formula_weight.h"

#include <array>
#include <cmath>
#include <memory>

#include "costs/formulas/formula.h"

namespace {

struct CMathWeightEvaluator {
    SCompiledFormula formula;
    std::vector<CWeightsEvalI> inputs;  // in the order of the formula's names

    /// In single precision, like the values of other weights.
    double Evaluate(uint32_t street) const {
        std::array<double, SCompiledFormula::kMostNames> values;
        for (size_t i = 0; i < inputs.size(); ++i) {
            values[i] = inputs[i](street);
            if (std::isnan(values[i])) return values[i];
        }
        return static_cast<float>(formula.Run(values));
    }
};

/// Copies share the evaluator: where formulas use each other, there would soon be many.
CWeightsEvalI Share(CMathWeightEvaluator evaluator) {
    return [shared = std::make_shared<const CMathWeightEvaluator>(std::move(evaluator))](uint32_t street) {
        return shared->Evaluate(street);
    };
}

}  // namespace

std::optional<CNetWeightInfoI> CompileFormulaWeight(std::u16string_view text,
                                                    const CNetWeightsCollectionI& weights) {
    std::optional<SCompiledFormula> formula = ParseFormula(text);
    if (!formula) return std::nullopt;
    CMathWeightEvaluator along{.formula = *formula, .inputs = {}};
    CMathWeightEvaluator against{.formula = std::move(*formula), .inputs = {}};
    bool hasReverse = false;
    for (const std::u16string& name : along.formula.names) {
        const std::optional<uint32_t> index = weights.FindWeight(name);
        if (!index || !weights.GetWeight(*index).edge) return std::nullopt;
        const CNetWeightInfoI& input = weights.GetWeight(*index);
        along.inputs.push_back(input.edge);
        against.inputs.push_back(input.reverse ? input.reverse : input.edge);
        hasReverse |= input.reverse != nullptr;
    }
    CNetWeightInfoI weight;
    weight.edge = Share(std::move(along));
    if (hasReverse) weight.reverse = Share(std::move(against));
    return weight;
}
