#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "directions/rules/rule.h"

/// What the conditions of a rule may ask.
struct SRuleSources {
    CDirectionsNetworkI& network;
    const std::vector<CNameFields>& names;
    CFactsAccessI* facts;       ///< null for a rule that defines a fact
    std::u16string_view owner;  ///< whose rule it is
};

/// A condition by its name, such as `checkValue`. It ignores arguments that it has no use for.
/// CNotSupportedException when there is none, or when it cannot work with its arguments.
SRuleCondition CreateCondition(std::u16string_view name, std::span<const std::u16string_view> arguments,
                               const SRuleSources& sources);
/// What rules may use: the names of all conditions, and those that conditions take apart from the vocabulary.
std::vector<std::u16string_view> GetConditionWords();
/// Whether a fact holds at the place itself.
SRuleCondition CreateFactReference(std::u16string_view fact, const SRuleSources& sources);
