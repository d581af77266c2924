#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "framework/text/compare.h"

/// A word of the directions settings, and what it stands for.
template <class Value>
struct Word {
    std::u16string_view name;
    Value value;
};

/// All words for the values of a kind. Each kind has an overload `WordTable<Value> GetWords(Value)`, which
/// looks only at the type.
template <class Value>
using WordTable = std::span<const Word<Value>>;

/// Finds the value of a word, whose letter case does not matter. For an unknown word, answers false and
/// leaves `value` alone.
template <class Value>
bool ReadWord(std::u16string_view name, Value& value) {
    for (const Word<Value>& word : GetWords(Value())) {
        if (!StrEqualNoCase(word.name, name)) continue;
        value = word.value;
        return true;
    }
    return false;
}

/// For messages: "eRTSimple, eRTStop, eRTSequence".
template <class Value>
std::u16string ListWords() {
    std::u16string list;
    for (const Word<Value>& word : GetWords(Value()))
        list.append(list.empty() ? u"" : u", ").append(word.name);
    return list;
}

/// The word for a value, which must have one.
template <class Value>
std::u16string_view GetWord(Value value) {
    return std::ranges::find(GetWords(value), value, &Word<Value>::value)->name;
}
