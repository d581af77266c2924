/*
 * Checks the helpers for UTF-16 text, which count in units or in characters and must not take half
 * a surrogate pair for a character of its own.
 */
#include "framework/text/utf16.h"

#include <gtest/gtest.h>

namespace {

constexpr const char16_t* kClef = u"x𝄞y";  // three characters of four units

TEST(Utf16, ASurrogatePairIsOneCharacter) {
    EXPECT_EQ(CharCount(kClef), 3u);
    EXPECT_EQ(CharsToUnits(kClef, 2), 3u);
    EXPECT_EQ(CharsToUnits(kClef, 9), 4u);
    // A low half before a high half makes no pair, so each counts as one character.
    const char16_t lone[] = {0xDC00, 0xD834, u'x', 0};
    EXPECT_EQ(CharCount(lone), 3u);
    EXPECT_EQ(StrChr(kClef, 0xD834), std::u16string_view::npos);
    EXPECT_EQ(StrChr(kClef, u'y'), 3u);
}

TEST(Utf16, CopiesNeverSplitAPair) {
    const std::pair<size_t, std::u16string> cases[] = {
        {1, u""}, {2, u"x"}, {3, u"x"}, {4, u"x𝄞"}, {5, kClef}};
    // The size includes the null. With 3, there is room for x and half a clef, so the copy ends
    // behind x.
    for (const auto& [size, expected] : cases) {
        char16_t text[6] = u"#####";
        StrCopyBounded(std::span(text, size), kClef);
        EXPECT_EQ(std::u16string(text), expected);
    }
}

TEST(Utf16, Tokens) {
    const auto tokens = [](std::u16string_view text, std::u16string_view delimiters) {
        std::u16string joined;
        for (std::u16string_view token; NextToken(text, delimiters, token);)
            joined.append(token) += u'|';
        return joined;
    };
    EXPECT_EQ(tokens(u",,ab,c", u","), u"ab|c|");
    EXPECT_EQ(tokens(u"a b,", u", "), u"a|b|");
    EXPECT_EQ(tokens(u"a𝄞b\U0001D11Fc", u"𝄞"),
              u"a|b\U0001D11Fc|");  // the halves that they share do not count
    EXPECT_EQ(tokens(u"a b", u""), u"a b|");
    EXPECT_EQ(tokens(u",", u","), u"");
}

}  // namespace
