/*
 * Checks StrPrintf, which takes printf formats but writes numbers in the manner of the current
 * locale, and ignores whatever does not fit its arguments. The last test formats a string into
 * itself.
 */
#include "framework/text/format_text.h"

#include <gtest/gtest.h>

#include "framework/text/my_string.h"
#include "support/in_locale.h"

namespace {

TEST(FormattedOutput, Numbers) {
    EXPECT_EQ(StrPrintf(u"%.2f|%8.2f|%08.2f|%8.2f", 3.14159, 3.5, 3.5, -3.5),
              u"3.14|    3.50|00003.50|   -3.50");
    EXPECT_EQ(StrPrintf(u"%5d|%05d|%d", 42, 42, 1234567), u"   42|00042|1234567");
    EXPECT_EQ(StrPrintf(u"%5d|%5i", -42, -1005), u"   -42| -1005");  // the sign has a column of its own
    // Exponents have neither a plus sign nor padding, unlike in C, and a tie goes to the even
    // digit: 2.5 gives 2.
    EXPECT_EQ(StrPrintf(u"%f|%e|%E|%.0f", 1.5, 12345.678, 1e-7, 2.5), u"1.500000|1.234568e4|1.000000E-7|2");
    EXPECT_EQ(StrPrintf(u"%g|%g|%g|%.3g", 0.05, 1234.5, 0.0, 12345.0), u"0.05|1234.5|0|1.234e4");
    EXPECT_EQ(StrPrintf(u"%*d|%.*f", 4, 7, 1, 2.25), u"   7|2.2");
    EXPECT_EQ(StrPrintf(u"%x|%04X|%6x|%o", 255, 0xABC, 0xFu, 8), u"ff|0ABC|     f|10");
}

TEST(FormattedOutput, IntegersAreExact) {
    EXPECT_EQ(StrPrintf(u"%lu|%d", 4'000'000'000u, -1), u"4000000000|-1");
    EXPECT_EQ(StrPrintf(u"%u", -1), u"4294967295");
    // 2^53 + 1 is the first whole number that a double cannot hold, so integers must not pass
    // through one.
    EXPECT_EQ(StrPrintf(u"%I64d|%I64u", (int64_t{1} << 53) + 1, UINT64_MAX),
              u"9007199254740993|18446744073709551615");
    EXPECT_EQ(StrPrintf(u"%40d", 7), std::u16string(39, u' ') + u"7");
}

TEST(FormattedOutput, Texts) {
    const char16_t* none = nullptr;
    EXPECT_EQ(StrPrintf(u"%s=%s", u"a", CMyString(u"b")), u"a=b");
    EXPECT_EQ(StrPrintf(u"%s|%.2s|%5s", none, u"abcdef", u"ab"), u"(null)|ab|   ab");
    // The second unit is half of the clef. A character is left out rather than split.
    EXPECT_EQ(StrPrintf(u"%.2s|", u"a𝄞"), u"a|");
    EXPECT_EQ(StrPrintf(u"%hs %c%C", "\xE9t\xE9", 'x', u'Ж'), u"été xЖ");
}

TEST(FormattedOutput, FormatsThatDoNotFitTheirArguments) {
    EXPECT_EQ(StrPrintf(u"100%% %", 1), u"100% ");
    // An argument of the wrong kind prints nothing but is used up, so "next" goes to the first %s
    // and the second finds none.
    EXPECT_EQ(StrPrintf(u"%d.%s.%s", u"text", u"next"), u".next.");
    EXPECT_EQ(StrPrintf(u"%n%k%d", 1, 2), u"2");
}

TEST(FormattedOutput, KeysAreTheSameInEveryLocale) {
    // Locales that may write digits of their own. A key built from a number must come out the
    // same, or it would not be found.
    for (const char* locale : {"ar_EG", "fa_IR", "mr_IN", "ne_NP", "bn_BD"})
        InLocale(locale, [] { EXPECT_EQ(StrPrintf(u"Level%lu", 1234u), u"Level1234"); });
    InLocale("de_DE", [] { EXPECT_EQ(StrPrintf(u"%.1f", 2.5), u"2,5"); });
    // The Swedish minus sign U+2212 takes one of the five columns.
    InLocale("sv_SE", [] { EXPECT_EQ(StrPrintf(u"%05.1f", -2.5), u"\u221202,5"); });
}

TEST(FormattedOutput, AStringMayFormatItself) {
    CMyString text(u"net");
    // The text is source and target at once, so it must be read to the end before it is replaced.
    text.Format(u"%s.%s", text, u"rni");
    EXPECT_EQ(text, u"net.rni");
}

}  // namespace
