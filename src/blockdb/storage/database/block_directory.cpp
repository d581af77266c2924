/*
 * Reads the directory of a database file into three parallel arrays: entry i of the ids and counts
 * goes with the `columns` positions that start at i * columns.
 */
#include "blockdb/storage/database/block_directory.h"

CKtBlockInfoI CKtBlockInfoI::Read(CCompStream& stream, const SDirectoryPlace& place, uint32_t columns) {
    CKtBlockInfoI blocks;
    if (place.start == 0) return blocks;
    stream.Seek(place.start);
    const uint32_t count = place.blockCount ? *place.blockCount : stream.ReadVarUInt(7);
    const uint64_t leastEntryBytes = 4 + uint64_t{4} * columns;
    // Both checks precede the reserves, whose sizes come from the file. With 3 columns an entry
    // takes at least 16 bytes, 128 bits.
    stream.ExpectItems(count, 8 * leastEntryBytes);
    CheckedCount(count, leastEntryBytes);
    blocks.blockIds.reserve(count);
    blocks.recordCounts.reserve(count);
    blocks.positions.reserve(size_t{count} * columns);
    for (uint32_t block = 0; block < count; ++block) {
        blocks.positions.resize(blocks.positions.size() + columns);
        const SBlockEntry entry = place.readEntry(stream, std::span(blocks.positions).last(columns));
        blocks.blockIds.push_back(entry.id);
        blocks.recordCounts.push_back(entry.recordCount);
    }
    return blocks;
}
