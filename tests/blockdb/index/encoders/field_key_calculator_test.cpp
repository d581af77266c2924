/*
 * Checks the keys that numbered encoders make of field values. One helper builds a calculator for
 * an encoder, feeds it one value and compares both the keys and the returned flag. The same
 * encoder may take texts and numbers, and a separated field gives a key for each word. Unknown
 * encoder numbers are refused on construction, before any value is seen.
 */
#include "blockdb/index/encoders/field_key_calculator.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"

namespace {

using Keys = std::vector<uint64_t>;

const Keys kNone;

// An empty expected list means that the value has no key: AddKeys must then return false and add
// nothing. A key of 0 is a real key.
void Check(uint32_t encoder, const CRDataType& value, const Keys& expected, bool isSeparated = false) {
    const CKTFieldKeyCalcIm calculator(0, encoder, isSeparated);
    Keys keys;
    EXPECT_EQ(calculator.AddKeys(value, keys), !expected.empty()) << encoder;
    EXPECT_EQ(keys, expected) << encoder;
}

TEST(FieldKeyCalculator, EncodesTexts) {
    struct Case {
        uint32_t encoder;
        std::u16string_view text;
        Keys keys;
    };
    // U+1D11E is the pair D834 DD1E, and the low bytes 34 and 1E both enter the key. Encoder 41
    // turns ß into SS, so "ßab" gives the bytes of SSA.
    const Case cases[]{
        {0, u"12abc", {12}},
        {1, u"abc", {0}},
        {0, u"-5", {0xFFFFFFFFFFFFFFFB}},
        {2, u"AB", {0x4142}},
        {2, u"ABCDE", {0x41424344}},
        {2, u"𝄞AB", {0x341E41}},
        {2, u"", {0}},

        {20, u"99999999999999999999", {147447}},
        {23, u"1234", {112}},
        {28, u"12345", {0x12345}},
        {28, u"1234567", {0x123456}},
        {30, u"123", {0x123}},
        {30, u"1234567", {7279}},
        {34, u"", {0}},

        {41, u"12345", {0x12345}},
        {41, u"1234AB", {0x12340}},
        {41, u"ab1", {0x414231}},
        {41, u"ABCDE", {0x42434445}},
        {41, u"ßab", {0x535341}},
        {41, u"", kNone},

        {44, u"Robert", {0x64E6}},
        {45, u"Robert", {0x64E60000}},
        {44, u"", {0}},
    };
    for (const Case& each : cases)
        Check(each.encoder, CMyString(each.text), each.keys);
}

TEST(FieldKeyCalculator, TakesWholeNumbersOfEveryType) {
    constexpr uint64_t kMinusFive = 0xFFFFFFFFFFFFFFFB;
    Check(0, int32_t{-5}, {kMinusFive});
    // The 32 bits are read as signed, so this is -5 again and has the same key as the signed
    // value.
    Check(0, uint32_t{0xFFFFFFFB}, {kMinusFive});
    Check(1, SFixedPoint{0xFFFFFFFB, 0}, {kMinusFive});
    // 700 with two decimal places is 7.00, a whole number; 7.5 below is not, and gets no key
    // instead of a rounded one.
    Check(1, SFixedPoint{700, 2}, {7});
    Check(0, 7.0, {7});
    Check(0, 7.5, kNone);
    // One more than 32 bits can hold.
    Check(0, SFixedPoint{0x100000000, 0}, kNone);
    Check(0, CRDataType(CRDataType::INT32), kNone);
    Check(2, int32_t{5}, kNone);
}

TEST(FieldKeyCalculator, FindsTextsByEachOfTheirWords) {
    // Spaces, hyphens and full stops part the words, so Robert and Lee get a key each. A text of
    // nothing but separators has no words and no key.
    Check(44, CMyString(u" Robert-Lee. "), {0x64E6, 0x6000}, true);
    Check(2, CMyString(u" -.,"), kNone, true);
    Check(0, int32_t{5}, kNone, true);
}

TEST(FieldKeyCalculator, RefusesUnknownEncoders) {
    for (const uint32_t encoder : {3u, 19u, 35u, 40u, 42u, 43u, 46u}) {
        try {
            const CKTFieldKeyCalcIm calculator(0, encoder, false);
            // Without this line, a constructor that accepts the number would let the test pass
            // unnoticed.
            ADD_FAILURE() << encoder;
        } catch (const CXJExceptionEx& error) {
            EXPECT_EQ(error.code, kXJUnexpected);
        }
    }
}

}  // namespace
