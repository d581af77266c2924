#pragma once

#include <cstdint>
#include <vector>

/// The bucket that stands for a house number in an index. The larger the number, the more neighbours share
/// one.
uint64_t GetHouseBucket(uint64_t number);
/// The buckets of the houses of a street, whose numbers run from `first` to `last` on one side and from
/// `first2` to `last2` on the other. A side with a 0 has none. Empty when neither side has houses.
std::vector<uint64_t> GetHouseBuckets(uint64_t first, uint64_t last, uint64_t first2, uint64_t last2);
