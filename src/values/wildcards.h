#pragma once

#include <string_view>

struct SWildcards {
    char16_t run;  ///< stands for any run of units, also for none
    char16_t one;
    bool wholeCharacters;  ///< whether `one` stands for both halves of a surrogate pair
};

/// Whether a pattern describes the whole text. Letter case counts.
bool MatchWildcards(std::u16string_view text, std::u16string_view pattern, const SWildcards& wildcards);
