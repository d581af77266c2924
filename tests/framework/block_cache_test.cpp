/*
 * Checks a cache whose byte limit is shared by several tables. Files keeps two tables over one
 * cache and notes each block that has to be read, so the text in read tells which requests the
 * cache could not answer. A block counts with the bytes it reports itself.
 */
#include "framework/util/block_cache.h"

#include <string>

#include <gtest/gtest.h>

namespace {

/// A block of so many bytes.
struct Bytes {
    size_t count = 0;

    size_t GetByteCount() const { return count; }
};

/// Two files over a cache of 100 bytes, and the blocks that had to be read so far.
struct Files {
    std::shared_ptr<const Bytes> Get(CBlockTable<Bytes>& file, uint32_t number, size_t bytes) {
        // The function runs when the block is not in the cache, so read grows on misses alone.
        return file.Get(number, [&] {
            read += (&file == &streets ? 's' : 'w') + std::to_string(number) + " ";
            return Bytes{bytes};
        });
    }

    // Declared before the tables that refer to it, so that it is built first and destroyed last.
    CBlockCache cache{100};
    CBlockTable<Bytes> streets{cache, 10};
    CBlockTable<Bytes> weights{cache, 10};
    std::string read{};
};

TEST(BlockCache, DropsWhatWasUsedLongestAgo) {
    Files files;
    files.Get(files.streets, 1, 40);
    files.Get(files.weights, 1, 40);
    // Makes w1 the block used longest ago, so it has to go when s2 would bring the cache to 120
    // bytes.
    files.Get(files.streets, 1, 40);
    files.Get(files.streets, 2, 40);  // in place of w1
    files.Get(files.streets, 1, 40);
    files.Get(files.weights, 1, 40);  // in place of s2
    files.Get(files.streets, 1, 40);
    EXPECT_EQ(files.read, "s1 w1 s2 w1 ");
    EXPECT_EQ(files.cache.GetByteCount(), 80u);
}

TEST(BlockCache, KeepsTheNewestBlockHoweverLarge) {
    Files files;
    const std::shared_ptr<const Bytes> held = files.Get(files.streets, 1, 60);
    files.Get(files.weights, 1, 1000);
    // Not read again, although the block alone exceeds the limit of 100.
    files.Get(files.weights, 1, 1000);
    EXPECT_EQ(files.read, "s1 w1 ");
    EXPECT_EQ(files.cache.GetByteCount(), 1000u);
    EXPECT_EQ(held->count, 60u) << "a block in use outlives its place in the cache";
}

TEST(BlockCache, ClearsOneTable) {
    Files files;
    files.Get(files.streets, 1, 10);
    files.Get(files.weights, 1, 10);
    files.streets.Clear();
    files.Get(files.streets, 1, 10);
    files.Get(files.weights, 1, 10);
    EXPECT_EQ(files.read, "s1 w1 s1 ");
    { const CBlockTable<Bytes> moved = std::move(files.weights); }
    // The table that took over w1 is gone and has given back its 10 bytes, which leaves those of
    // s1.
    EXPECT_EQ(files.cache.GetByteCount(), 10u);
}

TEST(BlockCache, FailuresLeaveNothingBehind) {
    Files files;
    // The return type has to be written out, as a body that only throws would give void.
    const auto fail = []() -> Bytes { ThrowXJException(kXJMissing); };
    EXPECT_THROW(files.streets.Get(1, fail), CXJExceptionEx);
    files.Get(files.streets, 1, 10);
    EXPECT_EQ(files.read, "s1 ");
    // The table has ten blocks, numbered 0 to 9.
    EXPECT_THROW(files.Get(files.streets, 10, 10), CXJExceptionEx) << "there is no such block";
}

}  // namespace
