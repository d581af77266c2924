/*
 * Checks a tree of text patterns that finds the longest one at the start of a text. Lengths count
 * UTF-16 units, so a character outside the basic plane counts as two. The same texts are matched
 * twice, before and after the empty pattern joins the tree, because that pattern changes what
 * happens to texts that match nothing else.
 */
#include "blockdb/index/encoders/gram_tree.h"

#include <gtest/gtest.h>

namespace {

TEST(GramTree, FindsTheLongestPattern) {
    CGramTree tree;
    for (const auto& [pattern, value] :
         {std::pair(u"A", 1u), {u"AB", 2u}, {u"ABCD", 3u}, {u"ŁX", 4u}, {u"𝄞", 5u}})
        EXPECT_TRUE(tree.AddString(pattern, value));
    EXPECT_FALSE(tree.AddString(u"AB", 6)) << "once is enough";

    struct Case {
        std::u16string_view text;
        size_t units;  // 0: no match
        uint32_t value;
        uint32_t unitsWithOthers;  // once the tree has the empty pattern
    };
    // "ABC" goes on towards ABCD but falls back to AB, the last complete pattern. "ŁA" has no
    // match, since Ł alone only begins a pattern.
    const Case cases[]{
        {u"A", 1, 1, 1},  {u"AC", 1, 1, 1}, {u"ABC", 2, 2, 2}, {u"ABCDE", 4, 3, 4}, {u"ŁX", 2, 4, 2},
        {u"𝄞A", 2, 5, 2}, {u"ŁA", 0, 0, 1}, {u"BA", 0, 0, 1},  {u"東京", 0, 0, 1},  {u"", 0, 0, 0},
    };
    const auto check = [&](const Case& each, size_t units, uint32_t value) {
        const CGramTree::Match match = tree.MatchLongest(each.text);
        EXPECT_EQ(match.units, units) << testing::PrintToString(each.text);
        EXPECT_EQ(match.value, value) << testing::PrintToString(each.text);
    };
    for (const Case& each : cases)
        check(each, each.units, each.value);

    // The empty pattern may be added again and then takes the new value, while a second AB is
    // refused and leaves 2 in place.
    EXPECT_TRUE(tree.AddString(u"", 8));
    EXPECT_TRUE(tree.AddString(u"", 9)) << "the last one counts";
    // Texts without a match now take one unit and the value 9, as "BA" does. The empty text still
    // has no match, and real patterns still win.
    for (const Case& each : cases)
        check(each, each.unitsWithOthers, each.units > 0 || each.text.empty() ? each.value : 9);
}

}  // namespace
