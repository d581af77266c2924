#pragma once

#include <cstdint>

/// Where an index files a key: under a sub-key in one of its index blocks.
struct SIndexPlace {
    uint64_t block = 0;
    uint64_t subKey = 0;

    friend bool operator==(const SIndexPlace&, const SIndexPlace&) = default;
};

/// Deals the keys of an index out to its index blocks. Each index block has room for the same number of keys
/// that follow each other. With room for one key, it takes 256 instead and files them under a single sub-key.
class CKTIndIDCrackerI {
public:
    CKTIndIDCrackerI() = default;

    uint32_t GetBlockSize() const { return blockSize_; }
    SIndexPlace Split(uint64_t key) const {
        if (shift_ > 0) return {key >> shift_, key & (blockSize_ - 1)};
        if (blockSize_ > 1) return {key / blockSize_, key % blockSize_};
        return {key >> 8, key >> 8};
    }
    /// The key of a place, without the bits that do not count.
    uint64_t Join(SIndexPlace place) const {
        return blockSize_ > 1 ? place.block * blockSize_ + place.subKey : place.block;
    }

private:
    friend CKTIndIDCrackerI CreateIndIDCracker(uint32_t blockSize);

    uint32_t blockSize_ = 1;
    uint32_t shift_ = 0;  ///< 0 for sizes that are no power of 2
};

/// Throws kXJUnexpected for a block size of 0.
CKTIndIDCrackerI CreateIndIDCracker(uint32_t blockSize);

/// Index files of the first generation name their block size by a code. 0 for an unknown one.
uint32_t IndIDBlockSizeFromCode(uint32_t code);
