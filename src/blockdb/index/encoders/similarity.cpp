/*
 * Scores two names by the characters they share within a short distance, with up to 300 points for
 * the shared portion of each name and up to 300 for their order.
 */
#include "blockdb/index/encoders/similarity.h"

#include <algorithm>
#include <string>
#include <vector>

#include "framework/text/letter_case.h"
#include "framework/text/utf16.h"

namespace {

/// How far apart the same character may stand in the two names.
size_t GetReach(size_t characters) {
    return characters <= 10 ? 2 : characters <= 15 ? 3 : 4;
}

}  // namespace

float GetSimilarity(std::u16string_view a, std::u16string_view b) {
    const std::u16string first = FirstUnits(UpperCase(a));
    const std::u16string second = FirstUnits(UpperCase(b));
    if (first == second) return 900;

    const size_t reach = GetReach(std::max(first.size(), second.size()));
    std::vector<bool> isMatched(first.size());
    std::u16string matches;  // in the order of the second name
    for (size_t i = 0; i < second.size(); ++i) {
        const size_t end = std::min(i + reach, first.size());
        // The window starts `reach` places back, cut off at 0, and ends before i + reach: for i =
        // 3 and a reach of 2 it covers 1 to 4.
        for (size_t j = i - std::min(i, reach); j < end; ++j) {
            if (isMatched[j] || first[j] != second[i]) continue;
            isMatched[j] = true;
            matches += second[i];
            break;
        }
    }
    // Also catches a single empty name, whose size would be a divisor below.
    if (matches.empty()) return 0;

    // ABCD and ACBD share four letters, with B and C misplaced: 300 + 300 + 300 * (4 - 2 / 2) / 4
    // = 825.
    size_t misplaced = 0;
    for (size_t j = 0, match = 0; j < first.size(); ++j)
        if (isMatched[j]) misplaced += first[j] != matches[match++];
    const auto count = static_cast<float>(matches.size());
    return 300 * count / static_cast<float>(first.size()) + 300 * count / static_cast<float>(second.size()) +
           300 * (count - static_cast<float>(misplaced) / 2) / count;
}
