#include "values/wildcards.h"

#include "framework/text/utf16.h"

bool MatchWildcards(std::u16string_view text, std::u16string_view pattern, const SWildcards& wildcards) {
    // Where to go on when the text after the last run does not fit: the run takes one more unit. Earlier runs
    // need no second try, since whatever they could give up the last one can take.
    size_t afterRun = pattern.npos;
    size_t runEnd = 0;

    size_t t = 0;
    size_t p = 0;
    while (t < text.size()) {
        if (p < pattern.size() && pattern[p] == wildcards.run) {
            afterRun = ++p;
            runEnd = t;
        } else if (p < pattern.size() && pattern[p] == wildcards.one) {
            t += wildcards.wholeCharacters ? CharUnits(text, t) : 1;
            ++p;
        } else if (p < pattern.size() && pattern[p] == text[t]) {
            ++t;
            ++p;
        } else if (afterRun != pattern.npos) {
            runEnd += wildcards.wholeCharacters ? CharUnits(text, runEnd) : 1;
            t = runEnd;
            p = afterRun;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == wildcards.run)
        ++p;
    return p == pattern.size();
}
