#include "costs/formulas/formula_weight.h"

#include <array>
#include <cmath>
#include <limits>
#include <memory>

#include "costs/formulas/formula.h"
#include "framework/object/error.h"
#include "tables/descriptors/network_descriptor.h"

namespace {

/// Computes the values of a weight from those of the weights that its formula names.
struct CMathWeightEvaluator {
    using Values = std::array<double, SCompiledFormula::kMaxNames>;

    SCompiledFormula formula;
    std::vector<CNetWeightInfoI> inputs;  // in the order of the formula's names
    CWeightsEvalI direction;              // only when an input has other values against a street

    /// Where a street has no limit, that counts as 0.
    double GetInput(size_t input, uint32_t street, bool isAgainst) const {
        const double value = inputs[input].GetEvaluator(isAgainst)(street);
        return std::isnan(value) && IsLimit(static_cast<FieldUsage>(inputs[input].type)) ? 0.0 : value;
    }

    /// In single precision, like the values of other weights.
    double Evaluate(uint32_t street, bool isAgainst) const {
        Values values;
        for (size_t i = 0; i < inputs.size(); ++i) {
            values[i] = GetInput(i, street, isAgainst);
            if (std::isnan(values[i])) return values[i];
        }
        return static_cast<float>(formula.Run(values));
    }

    /// None unless an input has a value of its own at that time. The others then count as usual.
    TimeDomainValue EvaluateAtTime(uint32_t edge, std::chrono::local_seconds time) const {
        Values values;
        TimeRange range = kAllTime;
        bool isUsual = true;
        for (size_t i = 0; i < inputs.size(); ++i) {
            values[i] = std::numeric_limits<double>::quiet_NaN();
            if (!inputs[i].edgeAtTime) continue;
            const TimeDomainValue input = inputs[i].edgeAtTime(edge, time);
            range = Intersect(range, input.range);
            if (!input.value) continue;
            values[i] = *input.value;
            isUsual = false;
        }
        if (isUsual) return {std::nullopt, range};
        const uint32_t street = edge / 2;
        const bool isAgainst = direction && DirectionCode(direction(street)).IsAgainstStreet(edge % 2);
        for (size_t i = 0; i < inputs.size(); ++i) {
            if (std::isnan(values[i])) values[i] = GetInput(i, street, isAgainst);
            if (std::isnan(values[i])) return {std::nullopt, range};
        }
        return {formula.Run(values), range};
    }
};

}  // namespace

std::optional<CNetWeightInfoI> CompileFormulaWeight(std::u16string_view text,
                                                    const CNetWeightsCollectionI& weights) {
    std::optional<SCompiledFormula> formula = ParseFormula(text);
    if (!formula) return std::nullopt;
    // Shared by all copies: where formulas use each other, there would soon be many.
    const auto evaluator = std::make_shared<CMathWeightEvaluator>();
    evaluator->formula = std::move(*formula);
    bool dependsOnDirection = false;
    bool dependsOnTime = false;
    for (const std::u16string& name : evaluator->formula.names) {
        const std::optional<uint32_t> index = weights.FindWeight(name);
        if (!index || !weights.GetWeight(*index).edge) return std::nullopt;
        const CNetWeightInfoI& input = evaluator->inputs.emplace_back(weights.GetWeight(*index));
        dependsOnDirection |= input.reverse != nullptr;
        dependsOnTime |= input.edgeAtTime != nullptr;
    }
    CNetWeightInfoI weight;
    weight.edge = [evaluator](uint32_t street) { return evaluator->Evaluate(street, false); };
    if (dependsOnDirection) {
        const std::optional<uint32_t> direction = weights.FindWeight(u"Direction");
        RequireFound(direction);
        evaluator->direction = weights.GetWeight(*direction).edge;
        weight.reverse = [evaluator](uint32_t street) { return evaluator->Evaluate(street, true); };
    }
    if (dependsOnTime)
        weight.edgeAtTime = [evaluator](uint32_t edge, std::chrono::local_seconds time) {
            return evaluator->EvaluateAtTime(edge, time);
        };
    return weight;
}
