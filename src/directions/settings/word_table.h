#pragma once

#include <string_view>

#include "framework/text/compare.h"

/// A word of the directions settings, and what it stands for.
template <class Value>
struct Word {
    std::u16string_view name;
    Value value;
};

/// Whatever the letter case. False, and the value as it was, for a word that the table lacks.
template <class Value, size_t count>
bool FindWord(const Word<Value> (&words)[count], std::u16string_view name, Value& value) {
    for (const Word<Value>& word : words) {
        if (!StrEqualNoCase(word.name, name)) continue;
        value = word.value;
        return true;
    }
    return false;
}
