/*
 * Checks how a key is split into the number of an index block and a place within it, and joined
 * again. For sizes above 1 these are quotient and remainder: 12345 with blocks of 100 gives 123
 * and 45.
 */
#include "blockdb/index/index_id_cracker.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"

namespace {

TEST(IndexIdCracker, DealsKeysOutToBlocks) {
    struct Case {
        uint32_t blockSize;
        uint64_t key;
        SIndexPlace place;
    };
    const Case cases[]{
        {16, 0x123, {0x12, 3}},
        {32, 0x123, {9, 3}},
        {65536, 5ull << 32 | 7, {5 * 65536, 7}},
        {100, 12345, {123, 45}},
        {1000, 1ull << 63, {9223372036854775, 808}},
    };
    for (const Case& test : cases) {
        const CKTIndIDCrackerI cracker = CreateIndIDCracker(test.blockSize);
        EXPECT_EQ(cracker.GetBlockSize(), test.blockSize);
        EXPECT_EQ(cracker.Split(test.key), test.place) << test.blockSize;
        EXPECT_EQ(cracker.Join(test.place), test.key) << test.blockSize;
    }

    // A size of 1 is a case of its own: the low byte is dropped and both parts get the rest, so
    // joining gives 0x123 and not the whole key.
    const CKTIndIDCrackerI single = CreateIndIDCracker(1);
    EXPECT_EQ(single.Split(0x12345), (SIndexPlace{0x123, 0x123}));
    EXPECT_EQ(single.Join({0x123, 0x123}), 0x123u);
    EXPECT_THROW(CreateIndIDCracker(0), CXJExceptionEx);
}

}  // namespace
