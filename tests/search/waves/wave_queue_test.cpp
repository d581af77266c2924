/*
 * Pushes and pops at random, does the same to a map, and compares the two after each step. In both
 * orders an entry must come back as it went in, and the least key told must not be above the true
 * one; only the exact order must also pop the least.
 */
#include "search/waves/wave_queue.h"

#include <algorithm>
#include <map>
#include <random>
#include <string>

#include <gtest/gtest.h>

namespace {

/// Adds and takes entries at random. Compares with a plain list of what must be in the queue.
void CheckQueue(WaveOrder order, float greatestKey, uint32_t seed) {
    std::mt19937 random(seed);
    CWaveQueue queue(order);
    std::map<uint32_t, float> keys;  // by edge
    for (uint32_t edge = 0; edge < 3000; ++edge) {
        // Grows to about 300 entries in the first half and shrinks back towards none in the
        // second.
        const uint32_t percentAdded = edge < 1500 ? 60 : 40;
        if (keys.empty() || random() % 100 < percentAdded) {
            // At most 1000 different keys, so equal ones meet.
            const float key = greatestKey * (static_cast<float>(random() % 1000) / 1000);
            queue.Push({.key = key, .way = edge});
            keys[edge] = key;
        } else {
            const float least =
                std::ranges::min_element(keys, {}, [](const auto& item) { return item.second; })->second;
            const float told = queue.GetLeastKey();
            // May be too low by any amount, but too high only by a millionth of the greatest key.
            ASSERT_LE(told, least + greatestKey * 1e-6F);
            const uint32_t first = queue.GetFirst().way;
            const SWaveEntry entry = queue.Pop();
            ASSERT_EQ(entry.way, first);
            ASSERT_TRUE(keys.contains(entry.way));
            ASSERT_EQ(entry.key, keys[entry.way]);
            if (order == WaveOrder::least) {
                ASSERT_EQ(entry.key, least);
            }
            keys.erase(entry.way);
        }
        ASSERT_EQ(queue.IsEmpty(), keys.empty());
    }
}

TEST(WaveQueue, GivesBackWhatItGotAndTheLeastFirst) {
    for (const WaveOrder order : {WaveOrder::least, WaveOrder::nearLeast})
        for (const float greatestKey : {0.0F, 1e-30F, 1.0F, 1000.0F, 1e38F})
            for (uint32_t seed = 0; seed < 20; ++seed) {
                SCOPED_TRACE("seed " + std::to_string(seed) + ", keys up to " + std::to_string(greatestKey) +
                             (order == WaveOrder::least ? ", exact" : ""));
                CheckQueue(order, greatestKey, seed);
            }
}

}  // namespace
