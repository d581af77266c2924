/*
 * Checks where reading a whole number stops and what becomes of numbers out of range.
 */
#include "platform/number.h"

#include <gtest/gtest.h>

namespace {

TEST(PlatformNumber, WholeNumbers) {
    struct Case {
        const char16_t* text;
        int32_t number;
        uint32_t unsignedNumber;
        size_t end;
    };
    // Too large numbers stop at the limit, but negative ones wrap when unsigned: 2^32 - 42 =
    // 4294967254. Without digits, end is 0 despite blanks or sign.
    const Case cases[] = {
        {u" \t-42x", -42, 4294967254u, 5},
        {u"+7", 7, 7, 2},
        {u"2147483648", INT32_MAX, 2147483648u, 10},
        {u"-2147483649", INT32_MIN, 2147483647u, 11},
        {u"99999999999999999999999", INT32_MAX, UINT32_MAX, 23},
        {u" x", 0, 0, 0},
        {u"-", 0, 0, 0},
        {u"", 0, 0, 0},
    };
    for (const Case& c : cases) {
        size_t end = 99;
        EXPECT_EQ(platform::ParseInt32(c.text, &end), c.number);
        EXPECT_EQ(end, c.end);
        EXPECT_EQ(platform::ParseUInt32(c.text), c.unsignedNumber);
    }
}

}  // namespace
