/*
 * Checks the three kinds of case change: by the rules of the current locale for shown text,
 * without any locale for names, and in one form for all languages where texts are compared.
 * InLocale switches the language around the calls.
 */
#include "framework/text/letter_case.h"

#include <gtest/gtest.h>

#include "support/in_locale.h"

namespace {

TEST(LetterCase, FollowsTheLocale) {
    EXPECT_EQ(UpperCase(u"big {i}"), u"BIG {I}");
    // Upper case may be longer than its source: each ß becomes SS.
    EXPECT_EQ(UpperCase(std::u16string(50, u'ß')), std::u16string(100, u'S'));
    EXPECT_EQ(LowerCase(u"ÉTÉ"), u"été");
    EXPECT_EQ(TitleCase(u"new YORK city"), u"New York City");
    InLocale("tr_TR", [] { EXPECT_EQ(UpperCase(u"big {i}"), u"BİG {İ}"); });
}

TEST(LetterCase, NamesIgnoreTheLocale) {
    InLocale("tr_TR", [] {
        EXPECT_EQ(UpperInvariant(u"fieldsdesc é"), u"FIELDSDESC É");
        EXPECT_EQ(LowerInvariant(u"FIELDS"), u"fields");
    });
}

TEST(LetterCase, IsOneForAllLanguagesWhereTextsCompare) {
    // Starts out longer than the results and is used again for each, so leftovers would show.
    std::u16string upper = u"something longer that was here before";
    for (const char* locale : {"en_US", "tr_TR"})
        InLocale(locale, [&] {
            // All forms of i end as a plain I, even with a separate dot U+0307, but the dot on z
            // stays.
            for (const auto& [text, expected] : {std::pair(u"Straße", u"STRASSE"),
                                                 {u"İzmir, Iğdır", u"IZMIR, IĞDIR"},
                                                 {u"I\u0307zmi\u0307r, z\u0307", u"IZMIR, Z\u0307"}}) {
                UpperToCompare(text, upper);
                EXPECT_EQ(upper, expected);
            }
        });
}

}  // namespace
