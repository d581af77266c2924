#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/index/index_id_cracker.h"
#include "blockdb/index/key_table.h"
#include "blockdb/storage/streams/comp_stream.h"

/// A file of the first generation that tells for each key which blocks of a table have records with it. Its
/// keys are dealt out to index blocks:
///
///     magic number, version 0, kind, flags, code of an index block's room, count of index blocks
///     number of each index block, ascending; left out where they count from 0
///     byte at which each index block begins
///
/// All of these take 32 bits. A part of the file may be an index of its own.
class CKTLLIndexI {
public:
    /// Reads the description of the index that begins at a byte of the file, over a table of so many blocks.
    /// Failures are thrown.
    CKTLLIndexI(CCompStream& stream, uint32_t start, uint32_t tableBlocks);

    /// The blocks filed under at least one of the keys, ascending. Failures are thrown, also for keys that no
    /// such file can hold.
    std::vector<uint32_t> Find(std::vector<uint64_t> keys);

private:
    /// How the blocks under a key are written.
    enum class Kind : uint32_t {
        plain = 1,   ///< as a list, together with those of the index block's other keys
        aggregated,  ///< as an index of its own: the blocks under any of its keys
        bitmap,      ///< as a list on its own or as a row of bits
    };

    /// What is filed under a key of an index block, or an index block under its number.
    struct Entry {
        uint32_t key;
        uint32_t start;      ///< a byte of the file; in a plain index block a place in `lists`
        uint32_t count = 0;  ///< of the blocks listed there, in a plain index block
    };
    struct IndexBlock {
        uint32_t start;
        CKeyTable<Entry> entries;
        std::vector<uint32_t> lists{};
    };
    /// A set of numbers. A few bytes of a damaged file can repeat the same ones without end.
    class NumberSet {
    public:
        void Add(std::span<const uint32_t> numbers);
        /// Takes out all numbers, in ascending order.
        std::vector<uint32_t> Take();

    private:
        void Sort();

        std::vector<uint32_t> numbers_;
        size_t sorted_ = 0;
    };
    /// Blocks, and the places in the file where there are more.
    struct Findings {
        NumberSet blocks;
        NumberSet bitmaps;
        NumberSet indexes;
        uint64_t itemsRead = 0;  ///< keys and their lists, in the index blocks of all indexes
    };

    IndexBlock ReadIndexBlock(uint32_t start);
    void AddKey(uint64_t key, Findings& findings);
    void AddAllKeys(Findings& findings);
    void AddEntry(const IndexBlock& indexBlock, const Entry& entry, Findings& findings);
    std::vector<uint32_t> ReadBitmap(uint32_t start);
    std::vector<uint32_t> ReadBlockNumbers(uint64_t count);

    CCompStream& stream_;
    uint32_t tableBlocks_;  ///< fewer where the file has no room for higher numbers
    Kind kind_;
    CKTIndIDCrackerI cracker_;
    CKeyTable<Entry> indexBlocks_;
    std::optional<IndexBlock> lastRead_;
};
