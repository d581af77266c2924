/*
 * Checks the value types at their edges: rounding, rescaling, reading and writing of fixed-point
 * numbers, validity of dates, reuse of a value's storage, and sorting of values into groups. A
 * fixed-point number is an integer mantissa with a count of decimals, so {125, 2} is 1.25, and
 * most of its cases sit near the limits of 64 bits. Tables pair an input with its expected result,
 * where an empty optional stands for a refusal. Division is instead compared with a second
 * calculation in 128 bits.
 */
#include "values/types/value.h"

#include <limits>
#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "support/in_locale.h"
#include "values/shapes/stored_shape.h"
#include "values/types/field_type.h"
#include "values/types/group_ranges.h"

namespace {

using Fixed = std::optional<SFixedPoint>;
// The __extension__ mark keeps pedantic compilers from warning about the non-standard 128-bit
// type.
__extension__ typedef __int128 Int128;

// Taking 128 bits lets the smallest 64-bit number be negated, which would overflow in its own
// type.
Int128 Magnitude(Int128 value) {
    return value < 0 ? -value : value;
}

TEST(FixedPoint, RoundsHalfAwayFromZero) {
    // The fixed seed repeats the same pairs on every run, so a failure can be reproduced.
    std::mt19937_64 random(11);
    for (int round = 0; round < 100'000; ++round) {
        // The random shift spreads the operands over all sizes, from a few bits to the full 64;
        // unshifted numbers would nearly all be huge.
        const auto a = static_cast<int64_t>(random()) >> random() % 60;
        // Setting the lowest bit rules out a zero divisor.
        const int64_t b = (static_cast<int64_t>(random()) >> random() % 60) | 1;
        const Int128 divisor = Magnitude(b);
        // Adds one half before dividing, with everything doubled to stay in integers: 7 / 3
        // becomes (14 + 3) / 6 = 2. Working on magnitudes and restoring the sign afterwards makes
        // halves go away from zero.
        const Int128 magnitude = (2 * Magnitude(a) + divisor) / (2 * divisor);
        const auto expected = static_cast<int64_t>((a < 0) != (b < 0) ? -magnitude : magnitude);
        ASSERT_EQ(RoundDivide64(a, b), expected) << a << " / " << b;
    }
    // An odd divisor never leaves exactly one half, so the loop cannot reach that case; -2.5
    // covers it here.
    EXPECT_EQ(RoundDivide64(-25, 10), -3);
}

// 9 with 18 decimals needs the mantissa 9e18, which is below the 64-bit limit of about 9.22e18,
// while 10 would need 1e19. Dropping a decimal rounds, so 1.25 becomes 1.3.
TEST(FixedPoint, RescalesWhatFits) {
    const struct {
        SFixedPoint number;
        uint32_t decimals;
        Fixed rescaled;
    } cases[] = {
        {{125, 2}, 1, SFixedPoint{13, 1}},
        {{125, 2}, 4, SFixedPoint{12500, 4}},
        {{9, 0}, 18, SFixedPoint{9'000'000'000'000'000'000, 18}},
        {{10, 0}, 18, std::nullopt},
        {{std::numeric_limits<int64_t>::min(), 0}, 1, std::nullopt},
        {{1, 0}, 19, std::nullopt},
    };
    for (const auto& [number, decimals, rescaled] : cases) {
        SFixedPoint result = number;
        EXPECT_EQ(SetFixedDecimals(result, decimals), rescaled.has_value());
        // A refused change must leave the number as it was, hence the fallback to the input.
        EXPECT_EQ(result, rescaled.value_or(number)) << number.mantissa << " to " << decimals;
    }
}

TEST(FixedPoint, ReadsTexts) {
    const struct {
        const char16_t* text;
        uint32_t decimals;
        Fixed number;
        // A row that leaves this out expects the same result from both ways of reading. Lenient
        // reading keeps the number at the start and ignores what follows, so "1.2.3" gives 1.2,
        // but it does not rescue a number that is too large.
        Fixed lenient = number;
    } cases[] = {
        {u"1,5", 2, SFixedPoint{150, 2}},
        {u"+1.5", 2, SFixedPoint{150, 2}},
        {u"1.239", 2, SFixedPoint{124, 2}},
        {u"-0.005", 3, SFixedPoint{-5, 3}},
        {u"12a", 2, std::nullopt, SFixedPoint{1200, 2}},
        {u"1.2.3", 1, std::nullopt, SFixedPoint{12, 1}},
        {u"1-2", 0, std::nullopt, SFixedPoint{1, 0}},
        {u"1.5E2", 0, SFixedPoint{150, 0}},
        {u"15e-1 km", 1, std::nullopt, SFixedPoint{15, 1}},
        {u"1e400", 0, std::nullopt},
        {u"1e-30", 2, SFixedPoint{0, 2}},
        {u"-9223372036854775808", 0, SFixedPoint{std::numeric_limits<int64_t>::min(), 0}},
        {u"9223372036854775808", 0, std::nullopt},
        {u"99999999999999999999999", 0, std::nullopt},
        {u"1234567890123", 10, std::nullopt},
    };
    for (const auto& [text, decimals, number, lenient] : cases) {
        EXPECT_EQ(ParseFixedRounded(text, decimals), number) << testing::PrintToString(std::u16string(text));
        EXPECT_EQ(ParseFixedRounded(text, decimals, true), lenient)
            << testing::PrintToString(std::u16string(text));
    }
}

TEST(FixedPoint, WritesTheLocalesSeparator) {
    EXPECT_EQ(FixedPointToText({-5, 3}), u"-0.005");
    EXPECT_EQ(FixedPointToText({12345, 2}), u"123.45");
    EXPECT_EQ(FixedPointToText({std::numeric_limits<int64_t>::min(), 0}), u"-9223372036854775808");
    // The separator follows the current locale, so the expectations above hold only where it is a
    // point.
    InLocale("de_DE", [] { EXPECT_EQ(FixedPointToText({12345, 2}), u"123,45"); });
}

// Month and day count from zero: {2001, 1, 28} is 29 February 2001, which does not exist, and
// month 12 would be a thirteenth. The last part of a time holds the seconds of the minute in
// thousandths, up to 59'999.
TEST(Date, KnowsTheDaysOfItsMonths) {
    const struct {
        SDate date;
        bool exists;
    } cases[] = {
        {{2001, 1, 28}, false}, {{2000, 1, 28}, true},  {{1900, 1, 28}, true},
        {{2001, 0, 30}, true},  {{2001, 3, 30}, false}, {{2001, 12, 0}, false},
    };
    for (const auto& [date, exists] : cases)
        EXPECT_EQ(date.IsValid(), exists) << date.year << "-" << date.month << "-" << date.day;
    EXPECT_TRUE((SDateTime{{2001, 0, 0}, 23, 59, 59'999}.IsValid()));
    EXPECT_FALSE((SDateTime{{2001, 0, 0}, 23, 59, 60'000}.IsValid()));
}

TEST(Value, IsRefilledWithoutLosingItsType) {
    CRDataType value(CRDataType::String);
    EXPECT_TRUE(value.IsNull());
    value.Fill<CMyString>().Assign(u"Main Street");
    const char16_t* buffer = value.Get<CMyString>()->c_str();
    value.SetNull();
    EXPECT_TRUE(value.Get<CMyString>()->IsEmpty());
    value.Fill<CMyString>().Assign(u"Ring Road");
    // Setting a value to null empties its text but keeps the buffer. The second text is shorter
    // than the first, so it fits without a new allocation.
    EXPECT_EQ(value.Get<CMyString>()->c_str(), buffer) << "a record's texts need no new room";
    EXPECT_EQ(value.Get<double>(), nullptr);
    // The loop relies on the types from FLOAT64 to Time having consecutive numbers.
    for (uint32_t type = CRDataType::FLOAT64; type <= CRDataType::Time; ++type)
        EXPECT_EQ(CRDataType(static_cast<CRDataType::Type>(type)).GetType(), type);
}

TEST(GroupRanges, SortValuesIntoGroups) {
    const std::vector<std::u16string> numbers{u"1..10", u"11,12", u"*"};
    // Find gives the position of the matching group. "*" takes whatever the others leave, so 99
    // lands in group 2, and without that group it has none. Even "*" does not accept a value of
    // another type.
    const CGroupRanges ofNumbers(numbers, CRDataType::INT32);
    EXPECT_EQ(ofNumbers.Find(int32_t{5}), 0u);
    EXPECT_EQ(ofNumbers.Find(int32_t{12}), 1u);
    EXPECT_EQ(ofNumbers.Find(int32_t{99}), 2u);
    EXPECT_EQ(ofNumbers.Find(5.0), std::nullopt) << "made for another type";
    EXPECT_EQ(CGroupRanges(std::span(numbers).first(2), CRDataType::INT32).Find(int32_t{99}), std::nullopt);

    const std::vector<std::u16string> decimals{u"0..1.4", u"1.5"};
    EXPECT_EQ(CGroupRanges(decimals, CRDataType::FixedPt).Find(SFixedPoint{150, 2}), 1u);

    const std::vector<std::u16string> texts{u"A..C", u"9, 2", u"1.1 .. 1.10"};
    // Text ranges include both ends and ignore case, so "b" and "C" fall into A..C. A null text
    // belongs to no group.
    const CGroupRanges ofTexts(texts, CRDataType::String);
    EXPECT_EQ(ofTexts.Find(CMyString(u"b")), 0u);
    EXPECT_EQ(ofTexts.Find(CMyString(u"C")), 0u);
    EXPECT_EQ(ofTexts.Find(CMyString(u"d")), std::nullopt);
    EXPECT_EQ(ofTexts.Find(CMyString(u"2 ")), 1u) << "blanks do not count";
    EXPECT_EQ(ofTexts.Find(CMyString(u"02")), std::nullopt) << "texts are no numbers";
    EXPECT_EQ(ofTexts.Find(CMyString(u"1.10")), 2u);
    EXPECT_EQ(ofTexts.Find(CRDataType(CRDataType::String)), std::nullopt);
}

}  // namespace
