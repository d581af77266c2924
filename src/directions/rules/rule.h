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

/// The place of a route for which a rule is evaluated.
struct SRuleEvalContext {
    const CPathI& path;
    std::optional<SPathPosition> pre;  ///< the place before; none at the first element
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

    // Where steps lead that end the rule. The two differ in the last bit only, so that Not can swap them.
    static constexpr uint32_t kFails = 0xFFFFFFFE;
    static constexpr uint32_t kHolds = 0xFFFFFFFF;

    struct Step {
        SRuleCondition condition;
        std::array<uint32_t, 2> next{kFails, kHolds};  ///< by the answer of the condition
    };

    std::vector<Step> steps_{};
};

/// What a rule is compiled with. The network and the facts must outlive it.
struct SRuleSources {
    CDirectionsNetworkI& network;
    CFactsAccessI* facts = nullptr;  ///< null for a rule that defines a fact, as it cannot name others
    std::u16string_view owner{};     ///< whose rule it is
    bool isOfInstruction = false;    ///< only these judge what a recognizer has found
};

/// kXJNotSupported for a rule that cannot be read, with the owner as its source and a message that quotes the
/// rule. Reports conditions that never hold.
CRule CompileRule(std::u16string_view text, const SRuleSources& sources);
