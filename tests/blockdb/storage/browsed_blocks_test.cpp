/*
 * Checks the set operations on query results by expanding them into plain sets of block and place.
 * For 500 seeds, Intersect, Unite and Subtract must agree with the same operations on the expanded
 * operands. The last test covers the lookup of a block by its id.
 */
#include "blockdb/storage/database/browsed_blocks.h"

#include <algorithm>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "blockdb/storage/database/direct_access.h"

namespace {

constexpr uint32_t kBlocks = 6;
constexpr uint32_t kRecords = 5;  // in each block

/// Records by block and place.
using Records = std::set<std::pair<uint32_t, uint32_t>>;

/// A random result: blocks are left out, full, or have some records.
CKTBrowsedBlocks MakeBlocks(std::mt19937& random) {
    CKTBrowsedBlocks blocks;
    for (uint32_t block = 0; block < kBlocks; ++block)
        switch (random() % 4) {
            case 0: break;
            case 1: blocks.AddBlock(block); break;
            // Each place has an even chance. If all five are drawn, they are added one by one and
            // must behave like a full block.
            default:
                for (uint32_t index = 0; index < kRecords; ++index)
                    if (random() % 2) blocks.AddRecord(block, index);
        }
    return blocks;
}

Records Expand(const CKTBrowsedBlocks& blocks) {
    Records records;
    for (size_t i = 0; i < blocks.GetCount(); ++i) {
        const CKTBrowsedBlock block = blocks[i];
        // Ids have to ascend strictly. A result with blocks out of order or repeated fails here,
        // even if its records are right.
        EXPECT_TRUE(i == 0 || blocks[i - 1].blockId < block.blockId);
        for (const uint32_t index : block.records)
            records.emplace(block.blockId, index);
        for (uint32_t index = 0; block.isFull && index < kRecords; ++index)
            records.emplace(block.blockId, index);
    }
    return records;
}

TEST(BrowsedBlocks, CombineLikeSetsOfRecords) {
    // Subtract needs the record counts: a full block without its places 0 and 2 leaves 1, 3 and 4,
    // which can be listed only if its size of five is known.
    const CKTDirectAccessXI table(std::vector<uint32_t>(kBlocks, kRecords));
    for (uint32_t seed = 0; seed < 500; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const CKTBrowsedBlocks a = MakeBlocks(random);
        const CKTBrowsedBlocks b = MakeBlocks(random);
        const Records left = Expand(a);
        const Records right = Expand(b);

        Records both;
        Records either = left;
        Records onlyLeft;
        std::ranges::set_intersection(left, right, std::inserter(both, both.end()));
        either.insert(right.begin(), right.end());
        std::ranges::set_difference(left, right, std::inserter(onlyLeft, onlyLeft.end()));
        EXPECT_EQ(Expand(Intersect(a, b)), both);
        EXPECT_EQ(Expand(Unite(a, b)), either);
        EXPECT_EQ(Expand(Subtract(a, b, table)), onlyLeft);
    }
}

TEST(BrowsedBlocks, AreFoundByTheirId) {
    CKTBrowsedBlocks blocks;
    for (const uint32_t block : {2u, 5u, 9u})
        blocks.AddBlock(block);
    // Find gives the place of the first block whose id is not less than the one asked for: 6 leads
    // to block 9 at place 2, and 10 to the end.
    EXPECT_EQ(blocks.Find(0), 0u);
    EXPECT_EQ(blocks.Find(5), 1u);
    EXPECT_EQ(blocks.Find(6), 2u);
    EXPECT_EQ(blocks.Find(10), blocks.GetCount());
}

}  // namespace
