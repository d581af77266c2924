#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/util/block_cache.h"
#include "network/maps/edge_stretch.h"
#include "network/maps/item_blocks.h"

/// Which edges of the next higher level the edges of a level belong to, read from the level's file (.imc).
class CInterLevelMapManager {
public:
    /// `upperEdges` is the count of edge records in the higher level. Throws CArchiveException for a
    /// malformed file.
    CInterLevelMapManager(CCompStream file, uint32_t upperEdges, CBlockCache& cache);

    /// The stretch that a directed edge covers of one in the higher level. None when it belongs to no edge
    /// there, or its block cannot be read.
    std::optional<SEdgeStretch<double>> MapEdge(uint32_t edge) { return Map<double>(edge); }
    std::optional<SEdgeStretch<float>> MapEdgeFloat(uint32_t edge) { return Map<float>(edge); }

    void ReleaseCaches() { blocks_.Clear(); }

private:
    struct Layout {
        uint32_t scale;                      ///< of positions: 1 percent
        std::vector<uint32_t> firstRecords;  ///< from which each block may hold entries
        ItemBlocks entries;
    };
    struct Entry {
        uint32_t record;
        uint32_t upperEdge;  ///< runs as direction 0 of the record does
        uint32_t from;       ///< along direction 0 of the upper edge
        uint32_t to;
    };

    static Layout ReadLayout(CCompStream& stream);
    std::vector<Entry> ReadBlock(uint32_t block);
    template <class Percent>
    std::optional<SEdgeStretch<Percent>> Map(uint32_t edge);

    CCompStream stream_;
    uint32_t upperEdges_;
    Layout layout_;
    CBlockTable<std::vector<Entry>> blocks_;
};
