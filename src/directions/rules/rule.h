#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"
#include "directions/recognition/recognition_data.h"
#include "directions/rules/facts.h"

/// Where a rule is asked whether it holds.
struct SRuleEvalContext {
    const CPathI& path;
    std::optional<SPathPosition> pre;  ///< where the route comes from; none before its first element
    SPathPosition cur;
    std::vector<SFactOccurrence>* occurrences = nullptr;  ///< receives those of all facts that held
    const CRecognitionData* data = nullptr;               ///< of the result that is judged
};

/// A condition of the directions settings, such as
///
///     @Intersection And Not checkValue(ROADGROUP, keluRCRamp)
class CRule {
public:
    /// Code -5 when the network lacks what the rule needs.
    bool Evaluate(const SRuleEvalContext& context) const;
    /// The facts that the rule names, in ascending order.
    const std::vector<uint32_t>& GetFacts() const;

private:
    friend class CRuleEvaluatorFactory;
    struct Program;
    std::shared_ptr<const Program> program_{};
};

/// Compiles the rules of a style.
class CRuleEvaluatorFactory {
public:
    /// The network must outlive this and all rules.
    CRuleEvaluatorFactory(CDirectionsNetworkI& network, std::vector<CNameFields> names);
    ~CRuleEvaluatorFactory();

    /// Without facts, for rules that define facts themselves, a rule cannot name any. The facts must outlive
    /// the rule. CNotSupportedException for a rule that cannot be read.
    CRule CompileRule(std::u16string_view text, CFactsAccessI* facts = nullptr);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
