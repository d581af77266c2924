#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "directions/rules/rule.h"

/// A condition by its name, such as `checkValue`. It ignores arguments that it has no use for.
/// CNotSupportedException for an unknown name or for arguments of which it can make nothing. Empty for a
/// condition that holds nowhere.
CRule CreateCondition(std::u16string_view name, std::span<const std::u16string_view> arguments,
                      const SRuleSources& sources);
/// The names of all conditions, and the words of their arguments that are not in the vocabulary.
std::vector<std::u16string_view> GetConditionWords();
/// Whether a fact holds at the place itself.
CRule CreateFactReference(std::u16string_view fact, const SRuleSources& sources);
