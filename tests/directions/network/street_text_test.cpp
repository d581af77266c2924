/*
 * Checks that ReadStreetText gives one text for a value, whether the column holds text, integers,
 * floating or fixed point numbers.
 */
#include "directions/network/street_text.h"

#include <gtest/gtest.h>

#include "platform/utf8.h"
#include "support/in_locale.h"

namespace {

TEST(StreetText, IsTheSameHoweverAColumnIsStored) {
    struct Case {
        CRDataType value;
        std::string_view text;
    };
    // Blanks are trimmed and inner runs become one. 95000 with 3 decimals is 95. Missing values
    // give empty text, but 0 stays "0".
    const Case cases[]{
        {CMyString(u"95"), "95"},
        {CMyString(u" 95  "), "95"},
        {int32_t{95}, "95"},
        {95.0, "95"},
        {SFixedPoint{95000, 3}, "95"},
        {CMyString(u" N  Birch"), "N Birch"},
        {CMyString(u"0"), "0"},
        {int32_t{0}, "0"},
        {-1.0, "-1"},
        {CRDataType(CRDataType::String), ""},
        {CRDataType(CRDataType::FixedPt), ""},
        {CMyString(u" "), ""},
    };
    for (const char* locale : {"en_US", "de_DE", "sv_SE"})
        InLocale(locale, [&] {
            for (const auto& [value, text] : cases)
                EXPECT_EQ(platform::ToUtf8(ReadStreetText(value)), text);
        });
}

}  // namespace
