/*
 * Checks the conversion of values to text and back to numbers and dates. Locales other than the
 * default are set by InLocale around single expectations.
 */
#include "values/types/conversion.h"

#include <gtest/gtest.h>

#include "support/in_locale.h"

TEST(Conversion, WritesValuesAsTheLocaleDoes) {
    struct Case {
        CRDataType value;
        std::u16string_view text;
    };
    // Months and days count from zero, so {2024, 11, 30} is December 31. A fixed-point number is
    // its integer divided by a power of ten: {1500, 3} is 1.5. An empty date leaves just the time,
    // and null values give empty texts.
    for (const auto& [value, text] : {
             Case{2.5, u"2.5"},
             Case{int32_t{-5}, u"-5"},
             Case{uint32_t{4294967295}, u"4294967295"},
             Case{SFixedPoint{1500, 3}, u"1.5"},
             Case{CMyString(u"a"), u"a"},
             Case{SDate{2024, 11, 30}, u"12/31/24"},
             Case{SDate{1900, 1, 28}, u"2/29/0"},  // the stored data has this day
             Case{SDate{1905, 0, 0}, u"1/1/5"},
             Case{SDateTime{SDate(), 13, 5, 30500}, u"1:05:30\u202FPM"},
             Case{CRDataType(CRDataType::Date), u""},
             Case{CRDataType(CRDataType::String), u""},
             Case{CRDataType(CRDataType::Shape32), u""},
         })
        EXPECT_EQ(ValueToText(value), text);
    InLocale("de_DE", [] {
        EXPECT_EQ(ValueToText(2.5), u"2,5");
        EXPECT_EQ(ValueToText(SDate{1942, 0, 0}), u"01.01.42");
    });
    InLocale("th_TH", [] { EXPECT_EQ(ValueToText(SDate{1905, 0, 0}), u"1/1/48"); });  // 2448
    InLocale("sv_SE", [] { EXPECT_EQ(ValueToText(SDate{1905, 0, 0}), u"1905-01-01"); });
    // This year has no text at all, which differs from the empty text of a null.
    EXPECT_EQ(ValueToText(SDate{4000, 0, 0}), std::nullopt);
}

TEST(Conversion, ReadsNumbersAndDates) {
    EXPECT_EQ(ValueToDouble(uint32_t{4294967295}), 4294967295.0);
    EXPECT_EQ(ValueToDouble(SFixedPoint{125, 2}), 1.25);
    // A null number counts as 0, while a text is refused here and read only by FormulaNumber.
    EXPECT_EQ(ValueToDouble(CRDataType(CRDataType::INT32)), 0.0);
    EXPECT_EQ(ValueToDouble(CMyString(u"5")), std::nullopt);
    EXPECT_EQ(FormulaNumber(CMyString(u"3,5")), 3.5);

    EXPECT_EQ(ParseDateValue(u"12/31/2024 10:30"), (SDate{2024, 11, 30}));
    EXPECT_EQ(ParseDateValue(u"soon"), std::nullopt);
    // German dates put the day first, so this is January 2.
    InLocale("de_DE", [] { EXPECT_EQ(ParseDateValue(u"2.1.2024"), (SDate{2024, 0, 1})); });
}
