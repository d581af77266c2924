#include "blockdb/index/encoders/key_formula.h"

#include <string>

#include <gtest/gtest.h>

namespace {

/// The keys that a formula gives a value, in decimal.
std::string Keys(std::u16string_view formula, const CRDataType& value) {
    CEncFormula encoder(0);
    if (!encoder.Parse(formula)) return "refused";
    std::vector<uint64_t> keys;
    if (!encoder.AddKeys(value, keys)) return "none";
    std::string text;
    for (const uint64_t key : keys)
        text += (text.empty() ? "" : " ") + std::to_string(key);
    return text;
}

TEST(KeyFormula, TakesNumbersAsTheyAre) {
    constexpr std::u16string_view kInput = uR"("$Input")";
    EXPECT_EQ(Keys(kInput, int32_t{-5}), "18446744073709551611");
    EXPECT_EQ(Keys(kInput, uint32_t{4'000'000'000}), "4000000000");
    EXPECT_EQ(Keys(kInput, SFixedPoint{5'000'000'000, 0}), "5000000000");
    EXPECT_EQ(Keys(kInput, 7.0), "7");
    EXPECT_EQ(Keys(kInput, CMyString(u"7")), "none");
}

TEST(KeyFormula, NeedsAllItsParametersAndNoField) {
    CEncFormula encoder;
    const auto valueOf = [](std::u16string_view name) -> std::optional<CRDataType> {
        if (name == u"$first") return int32_t{40};
        if (name == u"$second") return int32_t{2};
        return std::nullopt;
    };
    ASSERT_TRUE(encoder.Parse(u"$first + $second"));
    EXPECT_EQ(encoder.CalcKeys(valueOf), std::vector<uint64_t>{42});
    std::vector<uint64_t> keys;
    EXPECT_FALSE(encoder.AddKeys(int32_t{1}, keys));
    ASSERT_TRUE(encoder.Parse(u"$first + $third"));
    EXPECT_FALSE(encoder.CalcKeys(valueOf));
    ASSERT_TRUE(encoder.Parse(u"$first + speed"));
    EXPECT_FALSE(encoder.CalcKeys(valueOf));
}

}  // namespace
