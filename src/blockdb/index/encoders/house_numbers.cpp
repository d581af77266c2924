/*
 * Rounds house numbers down to buckets and lists the buckets that the numbers of a street touch.
 */
#include "blockdb/index/encoders/house_numbers.h"

#include <algorithm>
#include <bit>
#include <tuple>

namespace {

constexpr uint64_t kHighest = 255;

}  // namespace

uint64_t GetHouseBucket(uint64_t number) {
    const uint64_t house = std::min(number, kHighest);
    // From 16 on, the four highest bits remain: 37 >> 4 is 2, so 37 loses two bits and gives 36.
    // Everything from 240 up ends in 240.
    const int lostBits = std::bit_width(house >> 4);
    return house >> lostBits << lostBits;
}

std::vector<uint64_t> GetHouseBuckets(uint64_t first, uint64_t last, uint64_t first2, uint64_t last2) {
    uint64_t low = 0;
    uint64_t high = 0;
    if (first != 0 && last != 0) std::tie(low, high) = std::minmax(first, last);
    if (first2 != 0 && last2 != 0) {
        low = std::min({low, first2, last2});  // without a first side this is 0, as in stored keys
        high = std::max({high, first2, last2});
    }
    if (high == 0) return {};

    std::vector<uint64_t> buckets;
    // Buckets never fall as numbers rise, so comparing with the last one is enough: 14 to 20 gives
    // 14, 15, 16, 18, 20.
    for (uint64_t house = std::min(low, kHighest); house <= std::min(high, kHighest); ++house)
        if (buckets.empty() || buckets.back() != GetHouseBucket(house))
            buckets.push_back(GetHouseBucket(house));
    return buckets;
}
