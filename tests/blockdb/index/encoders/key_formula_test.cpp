/*
 * Checks the small formula language that turns values into 64-bit index keys. A formula is parsed
 * first and then calculated, either from named parameters or from a record whose fields have been
 * resolved to numbers and bound to positions. One formula may yield several keys, or none at all.
 * The last test pins the hash functions that some formulas call.
 */
#include "blockdb/index/encoders/key_formula.h"

#include <string>

#include <gtest/gtest.h>

#include "blockdb/index/encoders/hashes.h"
#include "values/row.h"

namespace {

using Keys = std::vector<uint64_t>;

const Keys kNone;

/// The keys of a value, or of constants alone.
Keys GetKeys(std::u16string_view formula, const CRDataType& input = int32_t{0}) {
    CEncFormula encoder;
    EXPECT_TRUE(encoder.Parse(formula)) << std::string(formula.begin(), formula.end());
    return encoder.CalcKeys([&](std::u16string_view) { return input; }).value_or(kNone);
}

TEST(KeyFormula, CallsFunctions) {
    // Each formula here must parse: a wrong number or type of arguments, or an unknown function
    // such as ABS, shows only when keys are calculated. Numbers are unsigned 64-bit, so -2 / 2 is
    // 0x7FFFFFFFFFFFFFFF, and division by zero gives 0. A shift by 64 gives 0 too, though C++
    // itself leaves it undefined. StrMid counts from 0, so 2 starts at the '3' of '12345'. The
    // last number of IsEqualUncertain is the least score that passes, 850 but not 851 for Martha,
    // and the order of its two texts matters. House rounds down more coarsely as numbers grow: 17
    // gives 16, 100 gives 96.
    const std::pair<std::u16string_view, Keys> cases[]{
        {u"ShiftLeft(5, 3)", {40}},
        {u"ShiftLeft(1, 64)", {0}},
        {u"ShiftRight(-1, 60)", {15}},
        {u"MinorBits(255, 4)", {15}},
        {u"MinorBits(255, 0)", {0}},
        {u"MajorBits(-1, 3)", {7}},
        {u"MajorBits(1234, 100)", {1234}},
        {u"ShiftLeft(1)", kNone},
        {u"ShiftLeft('1', 2)", kNone},
        {u"ABS(1)", kNone},
        {u"-2 / 2", {0x7FFFFFFFFFFFFFFF}},
        {u"7 / 2 + 1 / 0", {3}},

        {u"StrToInt('12abc')", {12}},
        {u"StrToInt('-5') + 6", {1}},
        {u"StrToInt(StrLeft('12345', 2))", {12}},
        {u"StrToInt(StrRight('12345', 2))", {45}},
        {u"StrToInt(StrRight('12345', 10))", {12345}},
        {u"StrToInt(StrMid('12345', 2, 10))", {345}},
        {u"CharCode(StrMid('12345', 7, 1), 4)", {0}},
        {u"CharCode(TrimLeadSp(' a '), 4)", {0x6120}},
        {u"CharCode(TrimTailSp(' a '), 4)", {0x2061}},
        {u"CharCode(TrimAllSp(' a '), 4)", {0x61}},
        {u"CharCode(ExcludeSpaces(' a b '), 4)", {0x6162}},
        {u"CharCode(MakeUpper('ab'), 4)", {0x4142}},
        {u"CharCode('ABCDE', 10)", {0x41424344}},
        {u"CharCode('𝄞AB', 2)", {0x3441}},

        {u"FixSL(4, 100000, '1234567')", {0x123456}},
        {u"FixSL(2, 25000, '1234')", {112}},
        {u"VarSL(100000, '1234')", {0x1234}},
        {u"VarSL(100000, '12345')", {012345}},
        {u"PostalCode('1a2')", {0x1612}},
        {u"PostalCode(1234567)", {0x12345}},

        {u"SndxFix('Robert', 'CENSUS-16')", {0x64E6}},
        {u"SndxFix('Robert', 'census-16')", kNone},
        {u"HashedSndx32('Robert', 'CENSUS-16')", {0x04A68B8A}},
        {u"Hash32(Sndx('Robert', 'CENSUS-16'))", {0x04A68B8A}},
        {u"Hash64(Sndx('Robert', 'CENSUS-16'))", {0xBECFE4D91F2F7D8C}},
        {u"HashedSndx64('', 'CENSUS-16')", {0}},
        {u"Hash64(Sndx('', 'CENSUS-16'))", kNone},
        {u"Hash32('Robert')", kNone},

        {u"IsEqualUncertain('Main', 'MAIN', 900)", {1}},
        {u"IsEqualUncertain('Martha', 'Marhta', 850)", {1}},
        {u"IsEqualUncertain('Martha', 'Marhta', 851)", {0}},
        {u"IsEqualUncertain('abcdefghxyz', 'xyzabcdefgh', 736)", {1}},
        {u"IsEqualUncertain('xyzabcdefgh', 'abcdefghxyz', 1)", {0}},

        {u"House(7)", {7}},
        {u"House(17)", {16}},
        {u"House(100)", {96}},
        {u"House(300)", {240}},
        {u"HouseRange(20, 14, 0, 5)", {14, 15, 16, 18, 20}},
        {u"HouseRange(0, 0, 3, 2) * 2", {0, 2, 4, 6}},
        {u"HouseRange(0, 5, 5, 0)", kNone},
        {u"Combine(5, 7)", {5, 7}},
        {u"Combine(5)", kNone},
    };
    for (const auto& [formula, keys] : cases)
        EXPECT_EQ(GetKeys(formula), keys) << std::string(formula.begin(), formula.end());
}

TEST(KeyFormula, TakesNumbersAsTheyAre) {
    // Unsigned and fixed-point values keep their full size here, and 7.5 loses its fraction. A
    // text is not converted, even if it looks like a number.
    const std::pair<CRDataType, Keys> cases[]{
        {int32_t{-5}, {0xFFFFFFFFFFFFFFFB}},
        {uint32_t{4'000'000'000}, {4'000'000'000}},
        {SFixedPoint{5'000'000'000, 0}, {5'000'000'000}},
        {7.5, {7}},
        {CMyString(u"7"), kNone},
    };
    CEncFormula encoder(3);
    ASSERT_TRUE(encoder.Parse(CEncFormula::kInput));
    // Both ways in must agree: AddKeys with the value of the field, and CalcKeys with a function
    // that returns it.
    for (const auto& [value, expected] : cases) {
        Keys keys;
        EXPECT_EQ(encoder.AddKeys(value, keys), !expected.empty());
        EXPECT_EQ(keys, expected);
        EXPECT_EQ(GetKeys(CEncFormula::kInput, value), expected);
    }
}

TEST(KeyFormula, NeedsAllItsParametersAndNoField) {
    CEncFormula encoder;
    const auto valueOf = [](std::u16string_view name) -> std::optional<CRDataType> {
        if (name == u"$first") return int32_t{40};
        if (name == u"$second") return int32_t{2};
        return std::nullopt;
    };
    ASSERT_TRUE(encoder.Parse(u"$first + $second"));
    EXPECT_EQ(encoder.CalcKeys(valueOf), Keys{42});
    Keys keys;
    // AddKeys brings one value for the input and has none for $first or $second.
    EXPECT_FALSE(encoder.AddKeys(int32_t{1}, keys));
    ASSERT_TRUE(encoder.Parse(u"$first + $third"));
    EXPECT_FALSE(encoder.CalcKeys(valueOf));
    // A name without $ means a field of a record, and CalcKeys has no record to take it from.
    ASSERT_TRUE(encoder.Parse(u"$first + speed"));
    EXPECT_FALSE(encoder.CalcKeys(valueOf));
}

// The order of calls is Parse, ResolveFieldNames, BindFields, CalcRecordKeys. Each step needs the
// one before it, and parsing a new formula starts over.
TEST(KeyFormula, MakesKeysOfRecords) {
    CEncFormula encoder;
    const auto numberOf = [](std::u16string_view name) -> std::optional<uint32_t> {
        if (name == u"first") return 7;
        if (name == u"last") return 5;
        return std::nullopt;
    };
    const auto parameter = [](std::u16string_view) { return CRDataType(int32_t{100}); };
    Row record({CMyString(u"Main"), int32_t{14}, SFixedPoint{170, 1}});
    // Fields 3, 5 and 7 lie at positions 0, 1 and 2 of the record, so last is 14 and first is
    // 17.0.
    const CID2Pos positions({3, 5, 7});

    ASSERT_TRUE(encoder.Parse(u"HouseRange(last, first, 0, 0) + $base"));
    EXPECT_FALSE(encoder.CalcRecordKeys(record, parameter)) << "not bound";
    ASSERT_TRUE(encoder.ResolveFieldNames(numberOf));
    EXPECT_EQ(encoder.GetFields(), (std::vector<uint32_t>{5, 7}));
    // Field 7 has no position here. The failed binding leaves the formula unbound, so the next
    // line gets no keys.
    EXPECT_FALSE(encoder.BindFields(CID2Pos({3, 5})));
    EXPECT_FALSE(encoder.CalcRecordKeys(record, parameter));
    ASSERT_TRUE(encoder.BindFields(positions));
    // The range 14 to 17 gives the keys 14, 15 and 16, as 17 rounds down to 16; adding 100 makes
    // 114 to 116.
    EXPECT_EQ(encoder.CalcRecordKeys(record, parameter), (Keys{114, 115, 116}));
    EXPECT_FALSE(encoder.CalcRecordKeys(record)) << "no value for the parameter";
    EXPECT_FALSE(encoder.CalcKeys(parameter)) << "no record";
    // Position 2 is bound but lies beyond the end of this record, which must give no keys instead
    // of a read past the end.
    Row shorter({CMyString(u"Main"), int32_t{14}});
    EXPECT_FALSE(encoder.CalcRecordKeys(shorter, parameter));

    ASSERT_TRUE(encoder.Parse(u"first + name"));
    EXPECT_FALSE(encoder.ResolveFieldNames(numberOf));
    EXPECT_FALSE(encoder.BindFields(positions));
}

TEST(Hashes, KeepTheirValues) {
    // Formulas make index keys of these hashes, so a changed value would no longer find the keys
    // of an existing index.
    EXPECT_EQ(Hash32(u"123456789"), 0xFC891918u);
    EXPECT_EQ(Hash64(u"123456789"), 0x04F232C421E16C89u);
}

}  // namespace
