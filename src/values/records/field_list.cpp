/*
 * Keeps field numbers in plain lists, searched from the front, where the index of a number is its
 * position in a record.
 */
#include "values/records/field_list.h"

#include <algorithm>

#include "framework/text/utf16.h"

std::optional<uint32_t> CID2Pos::Find(uint32_t number) const {
    const auto found = std::ranges::find(numbers_, number);
    if (found == numbers_.end()) return std::nullopt;
    return static_cast<uint32_t>(found - numbers_.begin());
}

uint32_t AddOnce(std::vector<uint32_t>& numbers, uint32_t number) {
    const auto known = std::ranges::find(numbers, number);
    // Taken before push_back, which may invalidate `known`. With 7 and 9 listed, 9 answers 1,
    // while 4 is appended and answers 2.
    const auto position = static_cast<uint32_t>(known - numbers.begin());
    if (known == numbers.end()) numbers.push_back(number);
    return position;
}

std::vector<std::u16string> SplitFieldList(std::u16string_view text) {
    std::vector<std::u16string> names;
    for (std::u16string_view name; NextToken(text, u", ", name);)
        names.emplace_back(name);
    return names;
}
