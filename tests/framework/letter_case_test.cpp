#include "framework/text/letter_case.h"

#include <gtest/gtest.h>

#include "support/in_locale.h"

TEST(LetterCase, FollowsTheLocaleInPlainTextsToo) {
    std::u16string upper = u"something longer that was here before";
    UpperCase(u"Straße", upper);
    EXPECT_EQ(upper, u"STRASSE");
    EXPECT_EQ(UpperCase(u"big {i}"), u"BIG {I}");
    InLocale("tr_TR", [] { EXPECT_EQ(UpperCase(u"big {i}"), u"BİG {İ}"); });
}
