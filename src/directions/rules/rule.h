#pragma once

#include <array>
#include <cstdint>
#include <functional>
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
    const CRecognitionData* data = nullptr;  ///< of the result that is judged
};

/// One question of a rule.
using SRuleCondition = std::function<bool(const SRuleEvalContext&)>;

/// A condition of the directions settings, such as
///
///     @Intersection And Not checkValue(ROADGROUP, keluRCRamp)
class CRule {
public:
    /// kXJNotSupported when the network lacks what the rule needs.
    bool Evaluate(const SRuleEvalContext& context) const;

private:
    friend class CRuleParser;

    // Where the steps lead that decide the rule. One is the other with its last bit turned.
    static constexpr uint32_t kFails = 0xFFFFFFFE;
    static constexpr uint32_t kHolds = 0xFFFFFFFF;

    struct Step {
        SRuleCondition condition;
        std::array<uint32_t, 2> next{kFails, kHolds};  ///< by the answer
    };

    std::vector<Step> steps_{};
};

/// Compiles the rules of a style.
class CRuleEvaluatorFactory {
public:
    /// The network must outlive this and all rules.
    CRuleEvaluatorFactory(CDirectionsNetworkI& network, std::vector<CNameFields> names)
        : network_(network), names_(std::move(names)) {}

    /// Without facts, for rules that define facts themselves, a rule cannot name any. The facts must outlive
    /// the rule. kXJNotSupported for a rule that cannot be read: the source says whose rule it is, and the
    /// message quotes it.
    CRule CompileRule(std::u16string_view text, CFactsAccessI* facts = nullptr,
                      std::u16string_view owner = {}) const;

private:
    CDirectionsNetworkI& network_;
    std::vector<CNameFields> names_;
};
