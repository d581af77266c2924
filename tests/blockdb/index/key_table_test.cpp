/*
 * Checks a lookup table over ascending 64-bit keys against a std::set. For 300 seeds it looks up
 * each key and both its neighbours, so that hits and near misses are compared alike. Keys that
 * repeat or descend must be refused on construction.
 */
#include "blockdb/index/key_table.h"

#include <random>
#include <set>

#include <gtest/gtest.h>

namespace {

struct Entry {
    uint64_t key;
};

TEST(KeyTable, FindsEveryKeyAndNoOther) {
    EXPECT_FALSE(CKeyTable<Entry>().Find(0));
    constexpr uint64_t kFar = uint64_t{1} << 63;
    for (uint32_t seed = 0; seed < 300; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937_64 random(seed);
        // From keys without gaps to a few that lie anywhere, with or without a crowd far away from them.
        const uint64_t range = std::max<uint64_t>(random() >> random() % 64, 1);
        // The set sorts the keys and drops duplicates, which the table would refuse.
        std::set<uint64_t> keys;
        for (uint64_t i = random() % 100 + 1; i > 0; --i)
            keys.insert(random() % range);
        for (uint64_t i = random() % 50; i > 0; --i)
            keys.insert(kFar + i);

        std::vector<Entry> entries;
        for (const uint64_t key : keys)
            entries.push_back({key});
        const CKeyTable<Entry> table(entries);
        // For key 0 the lower neighbour wraps to the greatest uint64_t, which then has to be a
        // miss.
        for (const uint64_t key : keys)
            for (const uint64_t wanted : {key - 1, key, key + 1}) {
                const Entry* found = table.Find(wanted);
                ASSERT_EQ(found != nullptr, keys.contains(wanted)) << wanted;
                ASSERT_TRUE(!found || found->key == wanted) << wanted;
            }
    }
}

TEST(KeyTable, RefusesKeysThatDoNotAscend) {
    EXPECT_THROW(CKeyTable<Entry>({{3}, {5}, {5}}), CArchiveException);
    EXPECT_THROW(CKeyTable<Entry>({{3}, {5}, {4}}), CArchiveException);
}

}  // namespace
