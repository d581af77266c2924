/*
 * Reads turns over several edges from blocks of packed columns. The constructor checks the header
 * and reads the list of blocks of each level, but no turns. GetComplexTurn finds the block by the
 * turn's number, has ReadBlock decode it as a whole unless it is cached, and returns spans into
 * it. Level 0 is the lowest and has fewer columns than the others. All blocks come from one
 * stream, whose position each read moves.
 */
#include "costs/turns/turn_file.h"

#include <algorithm>

#include "blockdb/storage/codecs/number_codec.h"

// A block begins with the heads of its columns, in this order; then its turns follow:
//
//     order                                                1 bit
//     count of edges, lower turn, then for each edge:      a number codec each
//         edge, start and end of its part
//
// Lower turns and parts are only there above the lowest level, and parts only of places with an edge.

namespace {

constexpr uint32_t kMagic = 0x1234ABCD;
constexpr uint32_t kVersion = 0x00070200;
constexpr uint32_t kLongListsVersion = 0x01000000;

// Positions arrive unsigned but are signed numbers: 5000000 is 50 percent, and 0xFFFFFFFF is -1
// unit, not a huge position.
float ToPercent(uint32_t position) {
    constexpr double kUnitsPerPercent = 100000.0;
    return static_cast<float>(static_cast<int32_t>(position) / kUnitsPerPercent);
}

}  // namespace

CTurnsFile::CTurnsFile(CCompStream stream, CBlockCache& cache) : stream_(std::move(stream)) {
    if (stream_.GetLength() == 0) return;
    RequireWellFormed(stream_.ReadU32() == kMagic);
    const uint32_t version = stream_.ReadU32();
    RequireWellFormed(version == kVersion || version == kLongListsVersion);
    // Turns are read alike in both versions; the difference concerns the lists of the index.
    hasLongLists_ = version == kLongListsVersion;
    indexStart_ = stream_.ReadU32();
    const uint32_t levelsStart = stream_.ReadU32();
    const uint32_t levels = stream_.ReadU32();
    if (levels == 0) return;
    RequireWellFormed(indexStart_ < levelsStart);
    stream_.Seek(levelsStart);
    // A level takes at least the 32 bits of its block count. Checking this first keeps a damaged
    // count from reserving far too much memory.
    stream_.ExpectItems(levels, 32);
    levels_.reserve(levels);
    while (levels_.size() < levels)
        levels_.push_back(ReadLevel(cache));
}

CTurnsFile::CTurnsLevelData CTurnsFile::ReadLevel(CBlockCache& cache) {
    const uint32_t blocks = stream_.ReadU32();
    stream_.ExpectItems(blocks, 4 * 32);
    std::vector<SBlockEntry> entries;
    // The sums have 64 bits so that many 32-bit counts cannot wrap round before they are checked.
    uint64_t turns = 0;
    uint64_t edges = 0;
    for (uint32_t block = 0; block < blocks; ++block) {
        SBlockEntry entry;
        for (uint32_t* number : {&entry.offset, &entry.turns, &entry.edges, &entry.firstTurn})
            *number = stream_.ReadU32();
        // Blocks without turns are left out, so first turns strictly increase, as the binary
        // search in GetComplexTurn needs.
        if (entry.turns == 0) continue;
        // Blocks must follow without gaps: after one with 10 turns, the next has to begin with
        // turn 10.
        RequireWellFormed(entry.firstTurn == turns);
        turns += entry.turns;
        edges += entry.edges;
        entries.push_back(entry);
    }
    stream_.ExpectInAll(turns);
    stream_.ExpectInAll(edges);
    const auto count = static_cast<uint32_t>(entries.size());
    return {static_cast<uint32_t>(turns), std::move(entries), CBlockTable<CTurnsDataBlock>(cache, count)};
}

CTurnsFile::CTurnsDataBlock CTurnsFile::ReadBlock(const SBlockEntry& entry, bool isLowest) {
    stream_.SeekAnew(entry.offset);
    CNumLenDecompDispatcher counts, lowerTurns, edges, starts, ends;
    const auto start = [&](std::initializer_list<CNumLenDecompDispatcher*> columns) {
        for (CNumLenDecompDispatcher* column : columns)
            column->Start(stream_);
    };
    // Each Start reads a head from where the last one ended, so the columns must stand here in the
    // order of the file.
    if (isLowest)
        start({&counts, &edges});
    else
        start({&counts, &lowerTurns, &edges, &starts, &ends});

    stream_.ExpectItems(entry.turns, 1);
    // The least size of an edge is known only now that the head of its column has been read.
    stream_.ExpectItems(entry.edges, edges.GetLeastBits());
    CheckedCount(entry.edges, sizeof(uint32_t) + sizeof(STurnPart));
    CTurnsDataBlock block;
    for (uint32_t turn = 0; turn < entry.turns; ++turn) {
        block.firstEdges.push_back(static_cast<uint32_t>(block.edges.size()));
        block.orders.push_back(stream_.ReadBit() ? TurnOrder::reversed : TurnOrder::driven);
        const uint32_t count = counts.Read(stream_);
        // Cannot go below 0, as every earlier count passed the same test. With 10 edges in the
        // block and 7 read, a turn may have 3 at most.
        RequireWellFormed(count <= entry.edges - block.edges.size());
        if (!isLowest) block.lowerTurns.push_back(lowerTurns.Read(stream_));
        for (uint32_t i = 0; i < count; ++i) {
            const uint32_t edge = edges.Read(stream_);
            block.edges.push_back(edge);
            if (isLowest) continue;
            STurnPart& part = block.parts.emplace_back();
            // The columns of starts and ends hold nothing for such a place, and reading them would
            // misplace all that follows. Its part stays 0 to 0, so that parts and edges keep the
            // same positions.
            if (edge == kNoTurnEdge) continue;
            part.start = ToPercent(starts.Read(stream_));
            part.end = ToPercent(ends.Read(stream_));
        }
    }
    // Closes the last turn, whose count of edges is the difference to this number.
    block.firstEdges.push_back(static_cast<uint32_t>(block.edges.size()));
    return block;
}

CComplexTurnI CTurnsFile::GetComplexTurn(uint32_t level, uint32_t turn) {
    CTurnsLevelData& data = levels_[level];
    RequireTurns(turn < data.turns, stream_);
    // Finds the last block that begins at or before the turn. With blocks that begin at 0 and 10,
    // turn 12 lies in the second, at index 2. The check above ensures that there is a block, and
    // the first begins at 0.
    const auto entry = std::ranges::upper_bound(data.entries, turn, {}, &SBlockEntry::firstTurn) - 1;
    const bool isLowest = level == 0;
    const std::shared_ptr<const CTurnsDataBlock> block =
        data.blocks.Get(static_cast<uint32_t>(entry - data.entries.begin()),
                        [&] { return ReadTurnBlock(stream_, [&] { return ReadBlock(*entry, isLowest); }); });

    const uint32_t index = turn - entry->firstTurn;
    const uint32_t first = block->firstEdges[index];
    const uint32_t count = block->firstEdges[index + 1] - first;
    // The spans point into the block, and `owner` keeps it alive even after the cache has dropped
    // it.
    return {.edges = std::span(block->edges).subspan(first, count),
            .parts = isLowest ? std::span<const STurnPart>() : std::span(block->parts).subspan(first, count),
            .order = block->orders[index],
            .lowerTurn = isLowest ? kNoTurn : block->lowerTurns[index],
            .owner = block};
}

size_t CTurnsFile::CTurnsDataBlock::GetByteCount() const {
    // Counts capacity instead of size, since that is the memory that the vectors take up.
    const auto count = [](const auto& items) { return items.capacity() * sizeof items[0]; };
    return sizeof *this + count(firstEdges) + count(edges) + count(orders) + count(parts) + count(lowerTurns);
}
