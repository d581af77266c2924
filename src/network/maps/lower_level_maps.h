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

    void ReleaseCaches() { pages_.Clear(); }

private:
    /// Usual blocks are one page. But junctions that are mapped evenly take no bits, so a small file may have
    /// any number of them.
    static constexpr uint32_t kPage = 1 << 20;

    std::vector<uint32_t> ReadPage(uint32_t block, uint32_t page);

    std::shared_ptr<CCompStream> stream_;
    ItemBlocks junctions_;
    uint32_t lowerJunctions_;
    uint32_t pagesPerBlock_;
    CBlockTable<std::vector<uint32_t>> pages_;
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
