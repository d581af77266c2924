/*
 * Packs a LevelMap into three byte images: a bit for each lower junction, a table from lower
 * streets to upper ones, and a table from upper junctions and streets to lower ones. The longer
 * lists are cut into blocks, whose content AppendBlocks gets from a callback. Inside a block, a
 * column of numbers goes through a NumberWriter, which is given all its values first, then writes
 * its head and then the values in the same order.
 */
#include "network/writer/level_maps_writer.h"

#include <algorithm>
#include <span>

#include "blockdb/storage/writer/number_writer.h"
#include "network/writer/block_table.h"

namespace writer {

namespace {

constexpr NumberRule kNumbers{.generation = Generation::first};
constexpr uint32_t kWordBytes = sizeof(uint32_t);

// Takes vectors and spans alike, since the iterator pair widens 32-bit numbers to the 64 bits of a
// column. The padding lets the next part begin at a whole word, which the byte offsets in
// WriteStreets count on.
template <class Numbers>
BitWriter WriteNumbers(const Numbers& numbers) {
    BitWriter bits;
    NumberWriter column({numbers.begin(), numbers.end()}, kNumbers);
    WriteColumn(bits, column, numbers.size());
    bits.PadToWord();
    return bits;
}

/// A street of the lower level and the upper one to which it belongs.
struct Entry {
    // LevelMap groups pieces by upper street. Sorting them by lower street would lose that number,
    // so it travels with the piece.
    uint32_t upper;
    LevelMap::Piece piece;
};

// All three heads come first, then the entries row by row. Both ends of a piece share one column,
// which is why it stands twice in the inner list: pieces 0 to 75000 and 75000 to 100000 give the
// positions 0, 75000, 75000, 100000. Pushing and writing must keep the same order.
BitWriter WriteEntries(std::span<const Entry> entries) {
    std::vector<uint64_t> records;
    std::vector<uint64_t> upperRecords;
    std::vector<uint64_t> positions;
    for (const Entry& entry : entries) {
        records.push_back(entry.piece.street);
        upperRecords.push_back(entry.upper);
        positions.push_back(entry.piece.from);
        positions.push_back(entry.piece.to);
    }
    NumberWriter recordColumn(records, kNumbers);
    NumberWriter upperColumn(upperRecords, kNumbers);
    NumberWriter positionColumn(positions, kNumbers);
    BitWriter bits;
    for (NumberWriter* column : {&recordColumn, &upperColumn, &positionColumn})
        column->WriteHead(bits);
    for (const Entry& entry : entries) {
        for (NumberWriter* column : {&recordColumn, &upperColumn, &positionColumn, &positionColumn})
            column->WriteNext(bits);
        bits.WriteBit(entry.piece.runsTheSameWay);
    }
    bits.PadToWord();
    return bits;
}

using Pieces = std::vector<LevelMap::Piece>;

/// A block that begins at a byte of the file.
BitWriter WriteStreets(std::span<const Pieces> streets, uint32_t offset) {
    std::vector<uint64_t> firstPieces;
    std::vector<uint64_t> records;
    std::vector<uint64_t> starts;
    std::vector<bool> directions;
    for (const Pieces& street : streets) {
        // The count of pieces so far is the index of this street's first one. Streets with 2, 1
        // and 3 pieces give 0, 2, 3, and the total written below closes the last street.
        firstPieces.push_back(records.size());
        for (const LevelMap::Piece& piece : street) {
            records.push_back(piece.street);
            // Only the start is stored. In a map from MapLevels a piece ends where the next one
            // starts, and the last at the end of the street.
            starts.push_back(piece.from);
            directions.push_back(piece.runsTheSameWay);
        }
    }
    NumberWriter recordColumn(records, kNumbers);
    NumberWriter startColumn(starts, kNumbers);
    BitWriter pieces;
    recordColumn.WriteHead(pieces);
    startColumn.WriteHead(pieces);
    for (const bool runsTheSameWay : directions) {
        recordColumn.WriteNext(pieces);
        startColumn.WriteNext(pieces);
        pieces.WriteBit(runsTheSameWay);
    }
    pieces.PadToWord();

    const BitWriter firsts = WriteNumbers(firstPieces);
    // Offsets count from the start of the file, not of the block. Three words stand before the
    // first list, so a block at byte 100 has it at 112.
    const uint32_t firstsStart = offset + 3 * kWordBytes;
    BitWriter bits;
    bits.WriteU32(static_cast<uint32_t>(records.size()));
    bits.WriteU32(firstsStart);
    bits.WriteU32(firstsStart + firsts.GetByteCount());
    bits.Append(firsts);
    bits.Append(pieces);
    return bits;
}

}  // namespace

std::vector<std::byte> WriteJunctionExits(const LevelMap& map, const NumberedNetwork& lower) {
    std::vector<bool> exits(lower.network.junctions.size());
    for (const uint32_t junction : map.junctions)
        exits.at(junction) = true;
    BitWriter file;
    file.WriteBytes("EXIT");
    // This counts all lower junctions, not just the exits, and so tells how many bits follow.
    file.WriteU32(static_cast<uint32_t>(exits.size()));
    for (const bool isExit : exits)
        file.WriteBit(isExit);
    return file.GetBytes();
}

std::vector<std::byte> WriteUpperLevelMap(const LevelMap& map, uint32_t entriesPerBlock) {
    std::vector<Entry> entries;
    for (uint32_t upper = 0; upper < map.streets.size(); ++upper)
        for (const LevelMap::Piece& piece : map.streets[upper])
            entries.push_back({upper, piece});
    // The block index below holds only the first lower street of each block, so the entries must
    // ascend by that street for a search to pick the right block.
    std::ranges::sort(entries, {}, [](const Entry& entry) { return entry.piece.street; });

    BitWriter file;
    file.WriteBytes("HMAP");
    file.WriteU32(static_cast<uint32_t>(entries.size()));
    file.WriteU32(CountBlocks(entries.size(), entriesPerBlock));
    file.WriteU32(entriesPerBlock);
    file.WriteU32(kPositionScale);
    // One number per block: 2500 entries in blocks of 1000 give the streets of entries 0, 1000 and
    // 2000. The block size must be above 0, or the loop would not advance.
    for (size_t first = 0; first < entries.size(); first += entriesPerBlock)
        file.WriteU32(entries[first].piece.street);
    AppendBlocks(file, entries.size(), entriesPerBlock, [&](size_t first, size_t count, uint32_t) {
        return WriteEntries(std::span(entries).subspan(first, count));
    });
    return file.GetBytes();
}

std::vector<std::byte> WriteLowerLevelMaps(const LevelMap& map, const LowerMapsLayout& layout) {
    constexpr uint32_t kJunctionsStart = 5 * kWordBytes;
    BitWriter junctions;
    junctions.WriteU32(static_cast<uint32_t>(map.junctions.size()));
    junctions.WriteU32(layout.junctionsPerBlock);
    junctions.WriteU32(CountBlocks(map.junctions.size(), layout.junctionsPerBlock));
    const auto writeJunctions = [&](size_t first, size_t count, uint32_t) {
        return WriteNumbers(std::span(map.junctions).subspan(first, count));
    };
    AppendBlocks(junctions, map.junctions.size(), layout.junctionsPerBlock, writeJunctions, kJunctionsStart);

    // The junction section must be complete here, as its size decides where the streets begin.
    const uint32_t streetsStart = kJunctionsStart + junctions.GetByteCount();
    BitWriter streets;
    streets.WriteU32(static_cast<uint32_t>(map.streets.size()));
    streets.WriteU32(layout.streetsPerBlock);
    streets.WriteU32(CountBlocks(map.streets.size(), layout.streetsPerBlock));
    streets.WriteU32(kPositionScale);
    streets.WriteU32(streetsStart + 5 * kWordBytes);  // the table follows
    const auto writeStreets = [&](size_t first, size_t count, uint32_t offset) {
        return WriteStreets(std::span(map.streets).subspan(first, count), offset);
    };
    AppendBlocks(streets, map.streets.size(), layout.streetsPerBlock, writeStreets, streetsStart);

    BitWriter file;
    file.WriteBytes("ULMC");
    file.WriteU32(0x01000000);
    file.WriteU32(kJunctionsStart);
    // All bits set stands for a file without a street section.
    file.WriteU32(layout.hasStreets ? streetsStart : 0xFFFFFFFF);
    file.WriteU32(0);
    file.Append(junctions);
    if (layout.hasStreets) file.Append(streets);
    return file.GetBytes();
}

}  // namespace writer
