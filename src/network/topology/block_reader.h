#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "network/topology/topology_file.h"

/// Which way a search moves from a junction: along the edges that leave it, or back along those that arrive.
enum class Travel : uint8_t { forward, backward };

/// The stars of a block of junctions: which edges meet at each. CStar walks them.
///
/// Either end of an edge has a slot at its junction, so that a loop has two. The slots of a junction follow
/// each other in the order of the file.
class CBlockReader {
public:
    struct Slot {
        uint32_t otherJunction;
        uint32_t leavingEdge;  ///< directed from the slot's junction to the other
    };

    /// Leaves out the edges for whose record `isListed` answers false. None given: all are listed.
    explicit CBlockReader(STopoBlock block, const std::function<bool(uint32_t)>& isListed = {});

    const std::vector<Slot>& GetSlots() const { return slots_; }
    /// Whether a search that came to a junction by one edge may not go on over the next.
    bool IsTurnBanned(uint32_t entryEdge, uint32_t nextEdge, Travel travel) const;
    size_t GetByteCount() const;

private:
    friend class CStar;

    enum Flags : uint8_t {
        kOpen0 = 1,  ///< in direction 0
        kOpen1 = 2,
        kHasBan = 4,  ///< a turn from or onto the edge is banned
    };

    void CloseGaps(const std::vector<uint32_t>& ends);
    void MarkBans();

    uint32_t firstJunction_;
    CFirstSlots firstSlots_;
    std::vector<Slot> slots_;
    std::vector<uint8_t> flags_;
    std::vector<STurnPair> bannedTurns_;  ///< in ascending order
};
