/*
 * Writes an index as a head, a table of block positions and the index blocks, each with its
 * sub-keys and lists. DealOut sorts the keys into blocks, WriteIndex places these, and
 * WriteIndexBlock writes the lists in one of three ways. In an aggregated index each list is
 * itself a small index, made by going through WriteIndex again. As positions count from the start
 * of the file, every level is told where it will begin.
 */
#include "blockdb/storage/writer/first_index_writer.h"

#include <algorithm>

#include "blockdb/storage/writer/number_writer.h"

namespace writer {

namespace {

using Numbers = std::vector<uint64_t>;
/// The lists of an index block by their sub-keys.
using Lists = std::map<uint64_t, std::vector<uint32_t>>;

void WriteCoded(BitWriter& bits, const Numbers& numbers) {
    NumberWriter column(numbers, {.generation = Generation::first});
    WriteColumn(bits, column, numbers.size());
}

// Throws std::out_of_range for a block size without a code.
uint32_t CodeOfBlockSize(uint32_t blockSize) {
    const std::map<uint32_t, uint32_t> codes{{65536, 0}, {256, 1},  {4096, 2}, {64, 3},
                                             {16, 4},    {100, 10}, {1, 100}};
    return codes.at(blockSize);
}

// With a block size of 256, key 600 goes to block 2 under sub-key 88. A dense index needs at least
// one key, since its last block sets how far the gaps are filled.
std::map<uint64_t, Lists> DealOut(const FirstIndex& index) {
    std::map<uint64_t, Lists> blocks;
    for (const auto& [key, list] : index.lists) {
        // For size 1 the key without its low eight bits is both block number and sub-key. Keys
        // that differ only in those bits would replace each other.
        if (index.blockSize == 1)
            blocks[key >> 8][key >> 8] = list;
        else
            blocks[key / index.blockSize][key % index.blockSize] = list;
    }
    for (uint64_t number = 0; index.isDense && number < blocks.rbegin()->first; ++number)
        blocks[number];
    return blocks;
}

BitWriter WriteIndex(const FirstIndex& index, uint32_t start);

/// The first and every second block of the list, then the others.
BitWriter WriteNested(const std::vector<uint32_t>& list, uint32_t start) {
    // One step above the eight bits that DealOut drops, so that the two halves land in blocks 0
    // and 1.
    constexpr uint64_t kOtherBlock = 1 << 8;
    // The kind stays plain, which ends the recursion after one level.
    FirstIndex nested{.isDense = list.size() > 2, .blockSize = 1};
    for (size_t i = 0; i < list.size(); ++i)
        nested.lists[i % 2 * kOtherBlock].push_back(list[i]);
    return WriteIndex(nested, start);
}

// The list must ascend, as its ends give the range and the search relies on the order. Blocks 3, 5
// and 6 become first block 3, length 4 and the bits 1, 0, 1, 1. One or two blocks are written as
// numbers instead, the higher first.
BitWriter WriteBitmap(const std::vector<uint32_t>& list) {
    constexpr uint32_t kAsList = 1;
    constexpr uint32_t kAsBits = 2;
    BitWriter bits;
    if (list.size() <= 2) {
        Numbers numbers(list.begin(), list.end());
        std::ranges::reverse(numbers);
        bits.WriteU32(kAsList);
        bits.WriteU32(static_cast<uint32_t>(numbers.size()));
        WriteCoded(bits, numbers);
        return bits;
    }
    bits.WriteU32(kAsBits);
    bits.WriteU32(list.front());
    bits.WriteU32(list.back() - list.front() + 1);
    for (uint32_t block = list.front(); block <= list.back(); ++block)
        bits.WriteBit(std::ranges::binary_search(list, block));
    return bits;
}

BitWriter WriteIndexBlock(FirstIndexKind kind, const Lists& lists, uint32_t start) {
    constexpr uint32_t kHeadBytes = 4;
    BitWriter body;
    Numbers keys;
    Numbers starts;
    Numbers counts;
    Numbers blocks;
    for (const auto& [key, list] : lists) {
        keys.push_back(key);
        // Has to be taken before the list is added; the padding below keeps these positions on
        // whole words.
        starts.push_back(start + kHeadBytes + body.GetByteCount());
        counts.push_back(list.size());
        blocks.insert(blocks.end(), list.begin(), list.end());
        if (kind == FirstIndexKind::aggregated)
            body.Append(WriteNested(list, static_cast<uint32_t>(starts.back())));
        if (kind == FirstIndexKind::bitmap) body.Append(WriteBitmap(list));
        body.PadToWord();
    }
    // Plain lists run together in one column, and their counts tell them apart. The other kinds
    // store the position of each list instead.
    if (kind == FirstIndexKind::plain) WriteCoded(body, blocks);
    body.PadToWord();

    BitWriter bits;
    // The block opens with the position just behind the body, where the number of keys stands.
    bits.WriteU32(start + kHeadBytes + body.GetByteCount());
    bits.Append(body);
    bits.WriteU32(static_cast<uint32_t>(keys.size()));
    WriteCoded(bits, keys);
    WriteCoded(bits, kind == FirstIndexKind::plain ? counts : starts);
    bits.PadToWord();
    return bits;
}

/// Its offsets count from the start of the file.
BitWriter WriteIndex(const FirstIndex& index, uint32_t start) {
    constexpr uint32_t kMagic = 0x4B54494E;
    const std::map<uint64_t, Lists> blocks = DealOut(index);
    const auto count = static_cast<uint32_t>(blocks.size());
    BitWriter bits;
    for (const uint32_t number : {kMagic, 0u, static_cast<uint32_t>(index.kind),
                                  uint32_t{index.isDense} | uint32_t{index.hasShortNumbers} << 1,
                                  CodeOfBlockSize(index.blockSize), count})
        bits.WriteU32(number);
    // Dense blocks run from 0 without a gap, so their place in the table is their number.
    if (!index.isDense)
        for (const auto& [number, lists] : blocks)
            bits.WriteU32(static_cast<uint32_t>(number));
    // The table of positions itself has to be skipped: two blocks of a sparse index at 0 begin at
    // 24 + 8 + 2 * 4 = 40.
    uint32_t blockStart = start + bits.GetByteCount() + 4 * count;
    BitWriter body;
    for (const auto& [number, lists] : blocks) {
        bits.WriteU32(blockStart);
        const BitWriter block = WriteIndexBlock(index.kind, lists, blockStart);
        body.Append(block);
        blockStart += block.GetByteCount();
    }
    bits.Append(body);
    return bits;
}

}  // namespace

std::vector<std::byte> WriteFirstIndex(const FirstIndex& index) {
    return WriteIndex(index, 0).GetBytes();
}

}  // namespace writer
