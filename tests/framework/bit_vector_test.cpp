/*
 * Compares CBitVector with a plain vector of bools through random changes, and then checks one
 * resize by hand. After each round the size, the count, Rank and Select are held against positions
 * collected from the model. Rank counts the set bits before a position, and Select gives the
 * position of a set bit, counted from 0.
 */
#include "framework/util/bit_vector.h"

#include <algorithm>
#include <random>
#include <vector>

#include <gtest/gtest.h>

namespace {

void ExpectEqual(const CBitVector& bits, const std::vector<bool>& model, int round) {
    std::vector<uint32_t> set;
    for (uint32_t i = 0; i < model.size(); ++i)
        if (model[i]) set.push_back(i);
    ASSERT_EQ(bits.GetSize(), model.size()) << "seed 3, round " << round;
    ASSERT_EQ(bits.GetCount(), set.size()) << "seed 3, round " << round;
    // The steps grow with n: 0 to 7 one by one, then 9, 11 and so on, which keeps large vectors
    // quick to check.
    for (uint32_t n = 0; n < set.size(); n += 1 + n / 7) {
        ASSERT_EQ(bits.Select(n), set[n]) << "seed 3, round " << round;
        ASSERT_EQ(bits.Rank(set[n]), n) << "seed 3, round " << round;
    }
    // Past the last set bit Select gives 0, the same as for a set bit 0.
    ASSERT_EQ(bits.Select(static_cast<uint32_t>(set.size())), 0u);
    ASSERT_EQ(bits.Rank(bits.GetSize()), set.size());
}

TEST(BitVector, AgreesWithAPlainOneThroughEveryChange) {
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(3);
    CBitVector bits;
    std::vector<bool> model;
    for (int round = 0; round < 400; ++round) {
        const auto size = static_cast<uint32_t>(random() % 3000);
        switch (random() % 8) {
            case 0:
                bits.Create(size);
                model.assign(size, false);
                break;
            case 1:
            case 2:
                bits.Resize(size);
                model.resize(size);
                break;
            case 3:
                bits.SetAll();
                std::fill(model.begin(), model.end(), true);
                break;
            case 4:
                bits.ClearAll();
                std::fill(model.begin(), model.end(), false);
                break;
            default:
                // An empty model has no bit to pick, and the remainder by its size would divide by
                // zero.
                for (int change = 0; change < 200 && !model.empty(); ++change) {
                    const auto bit = static_cast<uint32_t>(random() % model.size());
                    model[bit] = random() % 4 != 0;
                    model[bit] ? bits.Set(bit) : bits.Clear(bit);
                }
        }
        ExpectEqual(bits, model, round);
    }
}

TEST(BitVector, CountsAnewBehindACutThroughAGroup) {
    CBitVector bits(1024);
    bits.SetAll();
    // Asked before the cut, so that counts kept from the full vector would show up below.
    EXPECT_EQ(bits.Rank(1000), 1000u);
    bits.Resize(500);
    bits.Resize(1024);
    bits.Set(600);
    // The 500 bits that survived the cut and bit 600; those between came back cleared.
    EXPECT_EQ(bits.Rank(700), 501u);
    EXPECT_EQ(bits.Select(500), 600u);
}

}  // namespace
