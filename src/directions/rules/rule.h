#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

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

/// Whether a rule of the directions settings holds, such as
///
///     @Intersection And Not checkValue(ROADGROUP, keluRCRamp)
///
/// or one of its conditions.
using CRule = std::function<bool(const SRuleEvalContext&)>;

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
