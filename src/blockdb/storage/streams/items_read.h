#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>

#include "blockdb/storage/streams/comp_stream.h"

/// Counts the items in the parts of a file, such as columns or blocks, as far as these were read. Parts may
/// share their bytes, and some items take none.
class CItemsRead {
public:
    /// So many items are known to exist from elsewhere.
    explicit CItemsRead(const CCompStream& stream, uint64_t proved = 0) : stream_(stream), proved_(proved) {}

    /// Refuses so many items of a part that the file could not hold them beside those of the others.
    void Expect(size_t part, uint64_t count) {
        uint64_t& known = counts_[part];
        if (count <= known) return;
        const uint64_t total = total_ + count - known;
        if (total > proved_) stream_.ExpectInAll(total - proved_);
        total_ = total;
        known = count;
    }

private:
    const CCompStream& stream_;
    uint64_t proved_;
    std::unordered_map<size_t, uint64_t> counts_{};  ///< of each part, which may be read again and again
    uint64_t total_ = 0;
};
