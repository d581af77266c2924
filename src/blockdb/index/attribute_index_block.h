#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "blockdb/index/key_table.h"
#include "blockdb/storage/database/direct_access.h"
#include "blockdb/storage/streams/comp_stream.h"

/// How an attribute index file holds its numbers, and what its lists name.
struct SAttrIndexFormat {
    enum Flag : uint32_t {
        kNamesRecords = 1 << 0,  ///< lists name records, else whole blocks of the table
        kIsExact = 1 << 1,       ///< all records of a list have the value that was looked for
        kHasWideKeys = 1 << 5,   ///< coded keys have 64 bits, else 32
        kIsCoded = 1 << 8,
        kListsHaveOffsets = 1 << 9,
        kListsNameCoding = 1 << 10,
    };

    uint32_t flags = 0;
    uint32_t blockSize = 0;  ///< the most keys of an index block

    bool Has(Flag flag) const { return (flags & flag) != 0; }
    /// The width of keys that are not coded: 0, 1 and 2 for 16, 32 and 64 bits.
    uint32_t GetKeySizeCode() const { return flags >> 2 & 3; }
    /// Whether keys may have more than 32 bits.
    bool HasKeysOf64Bits() const { return Has(kIsCoded) ? Has(kHasWideKeys) : GetKeySizeCode() == 2; }

    std::vector<uint64_t> ReadKeys(CCompStream& stream, uint32_t count) const;
    std::vector<uint32_t> ReadNumbers(CCompStream& stream, uint32_t count) const;
};

/// A decoded index block: its sub-keys, and the records filed under each.
class CKTLLIndexBlock2I {
public:
    /// Reads the index block that starts at a byte of the file. `expectIds` gets the length of all its lists
    /// before these are read, and before its keys the least that it can be. Failures are thrown.
    CKTLLIndexBlock2I(CCompStream& stream, uint32_t start, const SAttrIndexFormat& format,
                      const CKTDirectAccessXI& records, const std::function<void(uint64_t)>& expectIds);

    /// The records under a sub-key, in the order of the file; none for an unknown one. Where lists name
    /// blocks, these are the first records of the blocks.
    std::span<const SRecordPlace> Find(uint64_t subKey) const {
        const List* list = lists_.Find(subKey);
        if (!list) return {};
        if (list->count == 1) return {&list->only, 1};
        return std::span(places_).subspan(list->firstPlace, list->count);
    }
    /// Counts a record once for each sub-key that it is filed under.
    size_t GetRecordCount() const { return std::max(places_.size(), lists_.GetEntries().size()); }

private:
    struct List {
        uint64_t key;
        uint32_t count;
        uint32_t firstPlace;
        SRecordPlace only{};  ///< of a list of one record, to spare the way to `places_`
    };

    CKeyTable<List> lists_;
    std::vector<SRecordPlace> places_;  ///< empty when all lists have one record
};
