#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "costs/turns/turn_file.h"
#include "framework/util/bit_vector.h"

/// Turns with consecutive numbers that the index lists under the same edge.
struct STurnGroup {
    /// The edge with which the turns begin and the one after it, which is the key. Sections that know only
    /// the key have kNoTurnEdge before it.
    std::array<uint32_t, 2> edges;
    uint32_t firstTurn;  ///< in sections of lists the place where it stands there
    uint32_t turns;
    TurnOrder order;
    bool isSimple;  ///< the turns have no further edges

    uint64_t GetKey() const { return MakeKey(edges.back(), order); }
    static uint64_t MakeKey(uint32_t edge, TurnOrder order) {
        return uint64_t{edge} << 1 | static_cast<uint64_t>(order);
    }
};

/// A section of the index in a turn file: the groups of turns under each edge.
class CTurnsBlockSection {
public:
    enum class Kind {
        pairs,      ///< turns under their second edge
        edges,      ///< turns under their first edge
        lists,      ///< turns under each of their edges, and all as if they were stored as driven
        longLists,  ///< the same with another number in each record
    };
    /// Groups in the order of the file.
    struct Groups {
        std::span<const STurnGroup> items{};
        std::span<const uint32_t> lists{};  ///< turns, of which the groups have parts
        std::shared_ptr<const void> owner{};
    };

    /// Reads the directory of the section at the position of the stream.
    CTurnsBlockSection(Kind kind, CCompStream& stream, CBlockCache& cache);

    /// kXJMissing when they cannot be read.
    Groups Find(uint32_t edge, TurnOrder order) {
        if (entries_.empty()) return {};
        const uint64_t key = STurnGroup::MakeKey(edge, order);
        if (hasFilter_) {
            if (filter_.GetSize() == 0) MakeFilter();
            if (!filter_.Test(FilterBit(filter_, key))) return {};
        }
        return FindInBlock(edge, key);
    }

    void ReleaseCaches() {
        blocks_.Clear();
        filter_ = {};
    }

private:
    struct Block {
        std::vector<STurnGroup> groups;
        std::vector<uint32_t> lists{};

        size_t GetByteCount() const {
            return sizeof *this + groups.capacity() * sizeof groups[0] + lists.capacity() * sizeof lists[0];
        }
    };
    struct SBlockEntry {
        uint32_t offset;
        uint32_t records;
        uint32_t listLength;  ///< the turns of all lists
        uint32_t lowestEdge;
        uint32_t highestEdge;
    };

    static std::vector<SBlockEntry> ReadDirectory(Kind kind, CCompStream& stream);

    static uint32_t FilterBit(const CBitVector& filter, uint64_t key) {
        return static_cast<uint32_t>(key) & (filter.GetSize() - 1);
    }
    void MakeFilter();
    Groups FindInBlock(uint32_t edge, uint64_t key);
    Block ReadBlock(const SBlockEntry& entry);
    std::vector<STurnGroup> ReadPairs(const SBlockEntry& entry);
    std::vector<STurnGroup> ReadEdges(const SBlockEntry& entry);
    Block ReadLists(const SBlockEntry& entry);

    Kind kind_;
    CCompStream& stream_;
    std::vector<SBlockEntry> entries_;  ///< those with records, in ascending order of edges
    CBlockTable<Block> blocks_;
    /// Searches ask about every edge that they reach, and few have turns. A clear bit says that there are
    /// none under a key; several keys share a bit.
    bool hasFilter_;
    CBitVector filter_{};
};
