#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "framework/util/block_cache.h"
#include "network/maps/edge_mapper.h"
#include "network/maps/item_blocks.h"
#include "network/topology/topology_file.h"

/// Which junctions of the level below the junctions of a level are.
class CJunctionMapManager {
public:
    CJunctionMapManager(std::shared_ptr<CCompStream> file, ItemBlocks junctions, uint32_t lowerJunctions,
                        CBlockCache& cache);

    /// kXJUnexpected when there is no such junction, kXJUnspecified for a malformed block.
    uint32_t MapJunction(uint32_t junction);

    void ReleaseCaches() { blocks_.Clear(); }

private:
    std::vector<uint32_t> ReadBlock(uint32_t block);

    std::shared_ptr<CCompStream> stream_;
    ItemBlocks junctions_;
    uint32_t lowerJunctions_;
    CBlockTable<std::vector<uint32_t>> blocks_;
};

/// The maps from a level to the one below.
struct SLevelMapReaders {
    std::unique_ptr<CJunctionMapManager> junctions;
    std::unique_ptr<CULEdgeMapperI> edges;  ///< empty when the file has only junctions
};

/// Opens the maps of a level (.ulc). kXJMissing for a malformed file, and later for a malformed block of
/// edges.
SLevelMapReaders OpenLevelMaps(CCompStream file, const CTopoBlockReaderImpl& level,
                               const CTopoBlockReaderImpl& lowerLevel, CBlockCache& cache);
