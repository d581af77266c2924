#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "framework/object/error.h"
#include "framework/util/block_cache.h"

inline constexpr uint32_t kNoTurnEdge = 0xFFFFFFFF;
inline constexpr uint32_t kNoTurn = 0xFFFFFFFF;

/// Searches follow a turn from the edge that they came to last. So every turn is stored twice: as it is
/// driven for searches that go backward, and from its last edge on for those that go forward.
enum class TurnOrder : uint8_t { driven, reversed };

/// The part of an edge between two positions, in percent of its length along the edge.
struct STurnPart {
    float start;
    float end;
};

/// A turn over several edges. Each edge of the lowest level has its place in the turn. On the levels above,
/// the edge that it belongs to stands there, with the part that it covers, or kNoTurnEdge.
struct CComplexTurnI {
    std::span<const uint32_t> edges;
    std::span<const STurnPart> parts;  ///< of each edge; none on the lowest level
    TurnOrder order;
    uint32_t lowerTurn;                 ///< the same turn on the level below, or kNoTurn
    std::shared_ptr<const void> owner;  ///< keeps the edges and parts
};

/// kXJMissing with the path of the file, unless its turns can be read.
inline void RequireTurns(bool canBeRead, const CCompStream& file) {
    Require(canBeRead, kXJMissing, file.GetPath(), u"The turns over several streets cannot be read");
}

/// Reads one block of a turn file. The same whatever is wrong with it.
template <class Read>
auto ReadTurnBlock(const CCompStream& file, Read&& read) {
    decltype(read()) block;
    RequireTurns(TryRun([&] { block = read(); }), file);
    return block;
}

/// The turns in a turn file (.tur), by level and number.
///
///     magic, version, where the index starts, where the levels start, count of levels
///     the index: four sections for each level, see turn_section.cpp
///     for each level: count of blocks; for each block: its first byte, turns, edges of all, first turn
///
/// All are 32-bit numbers; the blocks lie anywhere. An empty file has no levels. Throws for a malformed one.
class CTurnsFile {
public:
    CTurnsFile(CCompStream stream, CBlockCache& cache);

    CCompStream& GetStream() { return stream_; }
    /// The lists of the index have a number in each record that nobody reads.
    bool HasLongLists() const { return hasLongLists_; }
    uint32_t GetIndexStart() const { return indexStart_; }

    uint32_t GetLevelCount() const { return static_cast<uint32_t>(levels_.size()); }
    uint32_t GetTurnCount(uint32_t level) const { return levels_[level].turns; }
    /// kXJMissing when there is no such turn or it cannot be read.
    CComplexTurnI GetComplexTurn(uint32_t level, uint32_t turn);
    void ReleaseCaches(uint32_t level) { levels_[level].blocks.Clear(); }

private:
    struct CTurnsDataBlock {
        std::vector<uint32_t> firstEdges;  ///< of each turn, and last the count of all edges
        std::vector<uint32_t> edges;
        std::vector<TurnOrder> orders;
        std::vector<STurnPart> parts;      ///< above the lowest level
        std::vector<uint32_t> lowerTurns;  ///< above the lowest level

        size_t GetByteCount() const;
    };
    struct SBlockEntry {
        uint32_t offset;
        uint32_t turns;
        uint32_t edges;
        uint32_t firstTurn;
    };
    struct CTurnsLevelData {
        uint32_t turns;
        std::vector<SBlockEntry> entries;  ///< those with turns, in their order
        CBlockTable<CTurnsDataBlock> blocks;
    };

    CTurnsLevelData ReadLevel(CBlockCache& cache);
    CTurnsDataBlock ReadBlock(const SBlockEntry& entry, bool isLowest);

    CCompStream stream_;
    bool hasLongLists_ = false;
    uint32_t indexStart_ = 0;
    std::vector<CTurnsLevelData> levels_;
};
