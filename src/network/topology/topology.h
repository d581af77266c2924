#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/util/block_cache.h"
#include "network/topology/star.h"

/// The ends of a directed edge.
struct SEdgeJunctions {
    uint32_t from;
    uint32_t to;
    bool isOpen;  ///< may be driven in that direction
};

/// A star that keeps its block.
class CStarCursorI : public CStar {
public:
    CStarCursorI(std::shared_ptr<const CBlockReader> block, uint32_t junction, Travel travel,
                 uint32_t entryEdge)
        : CStar(*block, junction, travel, entryEdge), block_(std::move(block)) {}

private:
    std::shared_ptr<const CBlockReader> block_;
};

/// The topology of a level, read block by block as it is asked for.
class CTopoManager {
public:
    /// `isListed` answers false for the records of edges that stars leave out. None given: all are listed.
    CTopoManager(CCompStream file, CBlockCache& cache, std::function<bool(uint32_t)> isListed = {});

    const CTopoBlockReaderImpl& GetFile() const { return file_; }

    /// kXJUnexpected when there is no such junction.
    uint32_t GetBlockNumber(uint32_t junction) const {
        Require(junction < file_.GetJunctionCount(), kXJUnexpected);
        return junction / file_.GetJunctionsPerBlock();
    }
    /// kXJUnexpected when there is no such block.
    std::shared_ptr<const CBlockReader> GetBlock(uint32_t block);
    /// The star of any junction, for callers that ask now and then. Searches use CSearchLevel.
    CStarCursorI OpenStar(uint32_t junction, Travel travel, uint32_t entryEdge = CStar::kNoEdge) {
        return CStarCursorI(GetBlock(GetBlockNumber(junction)), junction, travel, entryEdge);
    }

    /// None when the block does not list the edge.
    std::optional<SEdgeJunctions> GetEdgeEnds(uint32_t block, uint32_t edge);

    void ReleaseCaches();

private:
    CTopoBlockReaderImpl file_;
    std::function<bool(uint32_t)> isListed_;
    CBlockTable<CBlockReader> blocks_;
    CBlockTable<std::vector<STopoEdge>> edges_;  ///< by record
};
