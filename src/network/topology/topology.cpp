/*
 * Serves the blocks of a level out of two tables over one shared cache: whole blocks for stars,
 * and bare edge lists, sorted by record, for finding the ends of an edge. Each table is given a
 * function that reads from the file.
 */
#include "network/topology/topology.h"

#include <algorithm>

CTopoManager::CTopoManager(CCompStream file, CBlockCache& cache, std::function<bool(uint32_t)> isListed)
    : file_(std::move(file)),
      isListed_(std::move(isListed)),
      blocks_(cache, file_.GetBlockCount()),
      edges_(cache, file_.GetBlockCount()) {}

std::shared_ptr<const CBlockReader> CTopoManager::GetBlock(uint32_t block) {
    return blocks_.Get(block, [&] { return CBlockReader(file_.ReadBlock(block), isListed_); });
}

std::optional<SEdgeJunctions> CTopoManager::GetEdgeEnds(uint32_t block, uint32_t edge) {
    if (block >= file_.GetBlockCount()) return std::nullopt;
    const auto edges = edges_.Get(block, [&] {
        std::vector<STopoEdge> sorted = file_.ReadEdgeRecords(block);
        std::ranges::sort(sorted, {}, &STopoEdge::record);
        return sorted;
    });
    // Edge 7 is record 3 in direction 1, so its ends come swapped and bit 1 of openDirections
    // decides.
    const uint32_t record = edge / 2;
    const auto found = std::ranges::lower_bound(*edges, record, {}, &STopoEdge::record);
    if (found == edges->end() || found->record != record) return std::nullopt;
    const bool isOpen = found->openDirections >> (edge & 1) & 1;
    if (edge & 1) return SEdgeJunctions{found->upper, found->lower, isOpen};
    return SEdgeJunctions{found->lower, found->upper, isOpen};
}

void CTopoManager::ReleaseCaches() {
    blocks_.Clear();
    edges_.Clear();
}
