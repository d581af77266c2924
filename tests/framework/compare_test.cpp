/*
 * Checks the comparison of texts without case, their collation and the handling of white space.
 * Both kinds of comparison have to give the same results in each tested locale, which is why
 * Turkish, with its own rules for i, is among them.
 */
#include "framework/text/compare.h"

#include <gtest/gtest.h>

#include "support/in_locale.h"

namespace {

TEST(Compare, CaseDoesNotCountInAnyLocale) {
    for (const char* locale : {"en_US", "tr_TR"})
        InLocale(locale, [] {
            for (const auto& [a, b] :
                 {std::pair(u"Straße", u"STRASSE"), std::pair(u"FieldsDesc", u"FIELDSDESC"),
                  std::pair(u"ÉTÉ", u"été"), std::pair(u"", u"")})
                EXPECT_TRUE(StrEqualNoCase(a, b));
            // The dotted capital İ does not fold to a plain i, not even in Turkish.
            EXPECT_NE(StrCmpNoCase(u"\u0130", u"i"), 0);
        });
    // In the order of units after folding, shorter texts first.
    const char16_t* sorted[] = {u"", u"_a", u"A", u"ab", u"B", u"BZ", u"bé", u"Ä", u"ж"};
    // The underscore comes before A because folding goes to small letters: 5F is below 61 but
    // above 41.
    for (size_t i = 0; i + 1 < std::size(sorted); ++i)
        EXPECT_LT(StrCmpNoCase(sorted[i], sorted[i + 1]), 0) << i;
    EXPECT_EQ(StrNCmpNoCase(u"abcX", u"ABCy", 3), 0);
    EXPECT_LT(StrNCmpNoCase(u"abcX", u"ABCy", 4), 0);
}

TEST(Compare, CollationMindsAccentsOnly) {
    EXPECT_EQ(StrCollate(u"resume", u"Resume"), 0);
    EXPECT_EQ(StrCollate(u"resume", u"résumé"), -1);
    EXPECT_EQ(StrCollate(u"", u"a"), -1);
    for (const char* locale : {"en_US", "sv_SE", "tr_TR"})
        InLocale(locale, [] {
            // Swedish sorts ö after z, so this holds only if collation ignores the locale.
            EXPECT_EQ(StrCollate(u"ö", u"z"), -1);
            EXPECT_EQ(StrCollate(u"highway", u"HIGHWAY"), 0);
        });
}

TEST(Compare, WhiteSpace) {
    for (char16_t unit : std::u16string_view(u"\t\r \u0085\u00A0\u2028\u202F"))
        EXPECT_TRUE(IsWhiteSpace(unit)) << int{unit};
    // U+0420 has the low byte of a space, which a test of that byte alone would accept.
    for (char16_t unit : std::u16string_view(u"a\u001C\u001F\u200B\u0420"))
        EXPECT_FALSE(IsWhiteSpace(unit)) << int{unit};
    EXPECT_EQ(StrTrim(u" \u00A0a b\t"), u"a b");
    EXPECT_EQ(StrTrim(u" \t"), u"");
    EXPECT_EQ(StrSqueeze(u"  N  Birch \t"), u"N Birch");
}

}  // namespace
