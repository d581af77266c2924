#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

/// What the directory says of a block, besides the positions of its columns.
struct SBlockEntry {
    GUID id = kNoGuid;
    uint32_t recordCount = 0;
};

/// Where a file keeps the directory of its blocks, and in which form.
struct SDirectoryPlace {
    /// Reads an entry with the position of each column.
    using ReadEntry = SBlockEntry (*)(CCompStream& stream, std::span<uint32_t> positions);

    ReadEntry readEntry = nullptr;
    uint32_t start = 0;                    ///< 0: there are no blocks
    std::optional<uint32_t> blockCount{};  ///< none: the directory begins with it
};

/// The directory of the blocks of a database file.
struct CKtBlockInfoI {
    std::vector<GUID> blockIds;
    std::vector<uint32_t> recordCounts;
    std::vector<uint32_t> positions;  ///< the bytes at which the columns begin, block after block

    static CKtBlockInfoI Read(CCompStream& stream, const SDirectoryPlace& place, uint32_t columns);
};
