#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "network/topology/topology.h"

/// The stars of a level as one search sees them, with columns of its own beside the slots of each block. The
/// view fetches a block when the search first comes there and keeps it, so that nothing is looked up in a
/// cache while the search goes on.
template <class Columns>
class CStarView {
public:
    struct Block {
        std::shared_ptr<const CBlockReader> stars;  ///< empty until the search comes there
        Columns columns;
    };
    /// Makes the columns of a block out of its number and its stars.
    using MakeColumns = std::function<Columns(uint32_t block, const CBlockReader& stars)>;

    CStarView(CTopoManager& topology, MakeColumns makeColumns)
        : topology_(topology),
          junctionsPerBlock_(topology.GetFile().GetJunctionsPerBlock()),
          makeColumns_(std::move(makeColumns)),
          blocks_(topology.GetFile().GetBlockCount()) {}

    /// The junction must exist.
    const Block& GetBlockOf(uint32_t junction) {
        const uint32_t number = junction / junctionsPerBlock_;
        if (!blocks_[number].stars) [[unlikely]]
            Fetch(number);
        return blocks_[number];
    }

private:
    void Fetch(uint32_t number) {
        std::shared_ptr<const CBlockReader> stars = topology_.GetBlock(number);
        blocks_[number].columns = makeColumns_(number, *stars);
        blocks_[number].stars = std::move(stars);
    }

    CTopoManager& topology_;
    uint32_t junctionsPerBlock_;
    MakeColumns makeColumns_;
    std::vector<Block> blocks_;
};
