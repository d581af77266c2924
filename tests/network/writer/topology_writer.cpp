/*
 * Writes the junctions, streets and turn bans of a level as a header, blocks of junctions and a
 * closing record with the flags. Streets and bans are first handed out to the blocks of their
 * junctions, then each block is encoded by itself. Inside a block, slots, edges and bans are
 * separate columns, found by offsets that count from the start of the file.
 */
#include "network/writer/topology_writer.h"

#include <algorithm>
#include <string>

#include "blockdb/storage/writer/run_writer.h"
#include "network/writer/block_table.h"

namespace writer {

namespace {

constexpr NumberRule kNumbers{.generation = Generation::first};
/// Each number counts from the one before.
constexpr NumberRule kDifferences{.generation = Generation::first, .base = {}};

/// What one block lists, by record numbers.
struct Block {
    // In rising order of records. A street between two blocks is listed in both.
    std::vector<uint32_t> edges;  ///< all with an end at one of its junctions
    std::vector<std::pair<uint32_t, uint32_t>> bans;
};

std::vector<Block> SplitIntoBlocks(const NumberedNetwork& town) {
    const auto junctions = static_cast<uint32_t>(town.network.junctions.size());
    // Nine junctions with four to a block give BlockOf(8) + 1 = 3 blocks. Zero is handled apart
    // because junctions - 1 would wrap around.
    std::vector<Block> blocks(junctions == 0 ? 0 : town.BlockOf(junctions - 1) + 1);
    for (uint32_t record = 0; record < town.edges.size(); ++record) {
        const Edge& edge = town.edges[record];
        blocks.at(edge.block).edges.push_back(record);
        const uint32_t other = town.BlockOf(edge.upper);
        // With four junctions to a block, a street from 2 to 5 goes into blocks 0 and 1, one from
        // 1 to 3 into block 0 just once.
        if (other != edge.block) blocks.at(other).edges.push_back(record);
    }
    // value() throws for a ban whose streets do not share exactly one junction; NumberNetwork
    // rejects these beforehand.
    for (const TurnBan& ban : town.network.bans)
        blocks.at(town.BlockOf(town.JunctionOf(ban).value()))
            .bans.emplace_back(static_cast<uint32_t>(ban.fromStreet), static_cast<uint32_t>(ban.toStreet));
    for (Block& block : blocks)
        std::ranges::sort(block.bans);
    return blocks;
}

/// Where the ends of edges at each junction of a block begin, and last their count.
std::vector<uint64_t> FirstSlots(const NumberedNetwork& town, const Block& block, uint32_t firstJunction,
                                 uint32_t junctions) {
    // Each count goes one place further on, so that the running sum turns counts into beginnings:
    // 2, 0 and 3 ends give 0, 2, 2, 5. Ends in other blocks are left out.
    std::vector<uint64_t> slots(junctions + 1);
    for (const uint32_t record : block.edges)
        for (const uint32_t junction : {town.edges[record].lower, town.edges[record].upper})
            if (junction >= firstJunction && junction < firstJunction + junctions)
                ++slots[junction - firstJunction + 1];
    for (size_t i = 1; i < slots.size(); ++i)
        slots[i] += slots[i - 1];
    return slots;
}

BitWriter WriteEdges(const NumberedNetwork& town, const std::vector<uint32_t>& records) {
    std::vector<uint64_t> lower;
    std::vector<uint64_t> distances;
    std::vector<std::string> openDirections;
    for (const uint32_t record : records) {
        const Edge& edge = town.edges[record];
        lower.push_back(edge.lower);
        // Cannot wrap, as the upper number is not below the lower one. Junctions 120 and 123 are
        // stored as 120 and 3.
        distances.push_back(edge.upper - edge.lower);
        // The drawn0 bit is masked out here because it follows each row as a bit of its own.
        openDirections.emplace_back(1, static_cast<char>(edge.code & (Edge::open0 | Edge::open1)));
    }
    NumberWriter lowerColumn(lower, kDifferences);
    NumberWriter distanceColumn(distances, kNumbers);
    NumberWriter recordColumn({records.begin(), records.end()}, kDifferences);
    RunWriter openColumn =
        RunWriter::Of<WordWriter>(openDirections, TextRule{.generation = Generation::first});
    // This order is that of the file, both for the heads and within each row.
    ColumnWriter* const columns[]{&lowerColumn, &distanceColumn, &recordColumn, &openColumn};

    BitWriter bits;
    for (ColumnWriter* column : columns)
        column->WriteHead(bits);
    for (const uint32_t record : records) {
        for (ColumnWriter* column : columns)
            column->WriteNext(bits);
        bits.WriteBit(town.edges[record].code & Edge::drawn0);
    }
    bits.PadToWord();
    return bits;
}

// Lays the pairs out flat: bans (3, 5) and (4, 1) become 3, 5, 4, 1. Without bans not even a head
// is written, and the count in the block tells so.
BitWriter WriteBans(const Block& block) {
    std::vector<uint64_t> records;
    for (const auto& [from, to] : block.bans) {
        records.push_back(from);
        records.push_back(to);
    }
    NumberWriter column(records, kNumbers);
    BitWriter bits;
    if (!records.empty()) WriteColumn(bits, column, records.size());
    bits.PadToWord();
    return bits;
}

/// A block that begins at a byte of the file.
BitWriter WriteBlock(const NumberedNetwork& town, const Block& block, uint32_t firstJunction,
                     uint32_t junctions, uint32_t offset) {
    std::vector<uint64_t> slots = FirstSlots(town, block, firstJunction, junctions);

    BitWriter counts;
    // The last slot is the total of ends, so it has to be read before it is removed below.
    for (const uint64_t count : {uint64_t{junctions}, uint64_t{firstJunction}, uint64_t{block.edges.size()},
                                 slots.back(), uint64_t{block.bans.size()}})
        counts.WriteVarUInt(count, 5);
    counts.PadToWord();

    slots.pop_back();
    RunWriter slotColumn(slots, kNumbers);
    BitWriter slotBits;
    WriteColumn(slotBits, slotColumn, slots.size());
    slotBits.PadToWord();

    const BitWriter columns[]{std::move(slotBits), WriteEdges(town, block.edges), WriteBans(block)};
    BitWriter bits;
    // The offsets themselves and the counts come before the first column: a block at byte 100 with
    // 8 bytes of counts has its slots at 100 + 12 + 8 = 120.
    offset += sizeof(uint32_t) * std::size(columns) + counts.GetByteCount();
    for (const BitWriter& column : columns) {
        bits.WriteU32(offset);
        offset += column.GetByteCount();
    }
    bits.Append(counts);
    for (const BitWriter& column : columns)
        bits.Append(column);
    return bits;
}

}  // namespace

std::vector<std::byte> WriteTopology(const NumberedNetwork& town, uint32_t flags) {
    const std::vector<Block> blocks = SplitIntoBlocks(town);
    const size_t junctions = town.network.junctions.size();
    const uint32_t perBlock = town.layout.junctionsPerBlock;

    BitWriter file;
    file.WriteBytes("EXRT");
    file.WriteU32(1);
    file.WriteU32(static_cast<uint32_t>(town.edges.size()));
    file.WriteU32(static_cast<uint32_t>(junctions));
    file.WriteU32(static_cast<uint32_t>(blocks.size()));
    file.WriteU32(perBlock);
    file.WriteU32(0);
    file.WriteU32(0);
    // Dividing by the same block size as BlockOf finds the block that was filled for these
    // junctions.
    AppendBlocks(file, junctions, perBlock, [&](size_t first, size_t count, uint32_t offset) {
        return WriteBlock(town, blocks[first / perBlock], static_cast<uint32_t>(first),
                          static_cast<uint32_t>(count), offset);
    });

    file.WriteBytes("VALN");
    for (const uint32_t number : {1u, 256u, flags, 0u})
        file.WriteU32(number);
    return file.GetBytes();
}

}  // namespace writer
