/*
 * Checks numbers on their way to text and back, mostly in several locales, since decimal
 * separator, minus sign, exponent and digits differ. FormatDouble writes a short form that
 * StrToDouble must read back, and FormatFixed is compared with ICU on many values. The parsing
 * tests then separate readers that stop after the number from those that want the whole text to be
 * one.
 */
#include "framework/text/number_text.h"

#include <cmath>
#include <random>

#include <gtest/gtest.h>
#include <unicode/unum.h>

#include "framework/text/number_field.h"
#include "support/in_locale.h"

namespace {

constexpr const char* kLocales[] = {"en_US", "de_DE", "sv_SE", "tr_TR", "ar_EG", "en_US_POSIX"};

TEST(NumberText, ShortestReadableForm) {
    const std::pair<double, const char16_t*> cases[] = {
        {1.5, u"1.5"},
        {2.0, u"2"},
        {1200.0, u"1200"},
        {0.00123, u"0.00123"},
        {-0.25, u"-0.25"},
        {0.1 + 0.2, u"0.3"},
        {1234567890.1, u"1234567890.1"},
        {9999999999.5, u"9999999999.5"},
        {1e10, u"1e10"},
        {1.5e-7, u"1.5e-7"},
        {0.0, u"0e0"},  // stored texts hold it so
    };
    for (const auto& [value, text] : cases)
        EXPECT_EQ(FormatDouble(value), text);
}

TEST(NumberText, ReadsBackWhatItWrites) {
    for (const char* locale : kLocales)
        InLocale(locale, [] {
            for (double value : {1.5, -1234567.25, 1e-9, -2.5e-300, 1.7e308, 0.0}) {
                size_t end = 0;
                const std::u16string text = FormatDouble(value);
                EXPECT_DOUBLE_EQ(StrToDouble(text, end), value);
                EXPECT_EQ(end, text.size());
            }
        });
}

// The engine rounds and writes digits itself; ICU says what a locale expects.
TEST(NumberText, FixedFormIsThatOfIcu) {
    for (const char* locale : kLocales)
        InLocale(locale, [&] {
            UErrorCode status = U_ZERO_ERROR;
            const icu::LocalUNumberFormatPointer format(
                unum_open(UNUM_DECIMAL, nullptr, 0, WithLatinDigits(locale).c_str(), nullptr, &status));
            // FormatFixed puts nothing between thousands, so ICU must not either.
            unum_setAttribute(format.getAlias(), UNUM_GROUPING_USED, 0);
            // The fixed seed gives every run and locale the same values.
            std::mt19937 random(1);
            for (int i = 0; i < 2000; ++i) {
                // Dividing by a power of two keeps the value exact, so true ties occur: 1/8 with
                // two decimals is one, and both sides must round it alike.
                const double value =
                    (static_cast<double>(random() % 200'001) - 100'000) / (1 << random() % 12);
                const auto decimals = static_cast<int32_t>(random() % 5);
                unum_setAttribute(format.getAlias(), UNUM_FRACTION_DIGITS, decimals);
                char16_t expected[64];
                unum_formatDouble(format.getAlias(), value, expected, 64, nullptr, &status);
                ASSERT_EQ(FormatFixed(value, decimals), expected) << value << " with " << decimals;
            }
        });
}

TEST(NumberText, TrailingZeros) {
    const std::pair<std::u16string, std::u16string> cases[] = {
        {u"0.000", u"0"},       {u"1.2500", u"1.25"}, {u"5000", u"5000"}, {u"1.000e5", u"1e5"},
        {u"1.500e5", u"1.5e5"}, {u"000", u"0"},       {u"", u""},
    };
    // Taken by copy, because the zeros are stripped in place. Zeros count as trailing only after a
    // decimal point, also in front of an exponent, and one digit always remains of "000".
    for (auto [text, stripped] : cases) {
        StripTrailingZeros(text);
        EXPECT_EQ(text, stripped);
    }
}

TEST(NumberText, ReaderStopsAfterTheNumber) {
    struct Case {
        const char16_t* text;
        double value;
        size_t end;
    };
    // An end of 0 means that there was no number. An exponent without digits is not taken, so "7e"
    // ends at 1, and hexadecimal, inf and nan are not known. Numbers too large or too small are
    // still read to their end.
    const Case english[] = {
        {u" +1.5x", 1.5, 5}, {u"12,5", 12, 2}, {u"7e", 7, 1},           {u"7e+2", 700, 4},
        {u".5", 0.5, 2},     {u"-", 0, 0},     {u"0x10", 0, 1},         {u"inf", 0, 0},
        {u"nan", 0, 0},      {u"", 0, 0},      {u"1e999", HUGE_VAL, 5}, {u"1e-999", 0, 6},
    };
    for (const Case& c : english) {
        // A value that no case expects, so the reader has to set it even when it finds nothing.
        size_t end = 99;
        EXPECT_EQ(StrToDouble(c.text, end), c.value);
        EXPECT_EQ(end, c.end);
    }
    InLocale("sv_SE", [] {  // its minus sign is U+2212, its exponent "×10^"
        size_t end = 0;
        // -1.5 times 10^-2. The number takes ten units, and the blank before "km" ends it.
        EXPECT_EQ(StrToDouble(u"\u22121,5×10^\u22122 km", end), -0.015);
        EXPECT_EQ(end, 10u);
        // The plain hyphen works beside the locale's own sign.
        EXPECT_EQ(StrToDouble(u"-1,5", end), -1.5);
    });
}

TEST(NumberText, EitherSeparator) {
    for (const char* locale : {"en_US", "de_DE"})
        InLocale(locale, [] {
            EXPECT_EQ(ParseDoubleAnySeparator(u"3.25"), 3.25);
            EXPECT_EQ(ParseDoubleAnySeparator(u"3,25"), 3.25);
            EXPECT_EQ(ParseDoubleAnySeparator(u" 1.5"), 1.5);
            // The whole text must be one number: a blank in front is allowed, one behind is not.
            for (const char16_t* text : {u"1,234.5", u"12abc", u"1.5 ", u""})
                EXPECT_EQ(ParseDoubleAnySeparator(text), 0.0);
            EXPECT_EQ(ParseDoubleDot(u"3.25"), 3.25);
        });
    // A comma is accepted just where the locale has it as its separator, as the German line below
    // shows.
    EXPECT_EQ(ParseDoubleDot(u"3,25"), 0.0);
    InLocale("de_DE", [] { EXPECT_EQ(ParseDoubleDot(u"3,25"), 3.25); });
    EXPECT_EQ(ParseDoubleWithSeparator(u"3;25", u'.', u';'), 3.25);
}

TEST(NumberText, TellsZeroFromNoNumber) {
    double value = 42;
    // 2048 digits are refused for their length, and no failure touches the value.
    for (const std::u16string& text : {std::u16string(u"abc"), std::u16string(), std::u16string(2048, u'1')})
        EXPECT_FALSE(TryParseDouble(text, value));
    EXPECT_EQ(value, 42);
    EXPECT_TRUE(TryParseDouble(u"0", value));
    EXPECT_EQ(value, 0);
}

TEST(NumberText, Integers) {
    EXPECT_EQ(StrToInt64(u" -42x"), -42);
    // One more than INT64_MAX wraps around to the smallest number.
    EXPECT_EQ(StrToInt64(u"9223372036854775808"), INT64_MIN);
    EXPECT_EQ(StrToInt64(u"\u0664\u0662"), 42);  // Arabic digits
    EXPECT_EQ(StrToInt64(u"x"), 0);
    EXPECT_EQ(Int64ToText(-5), u"-5");
    EXPECT_EQ(Int64ToText(INT64_MIN), u"-9223372036854775808");
    // The type of the argument decides: the same bits as a signed number would be -1.
    EXPECT_EQ(Int64ToText(UINT64_MAX), u"18446744073709551615");
}

TEST(NumberText, Functions) {
    EXPECT_EQ(RoundHalfAway(2.5), 3);
    EXPECT_EQ(RoundHalfAway(-2.5), -3);
    // The exponent comes first: 10 to the power of -2, and below it 3 to the power of 13.
    EXPECT_EQ(PowInt(-2, 10.0), 0.01);
    EXPECT_EQ(PowInt(13, 3.0), 1594323);
}

}  // namespace
