#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "network/topology/topology_file.h"

/// The stars of a block of junctions: which edges meet at each. CStar walks them.
///
/// Either end of an edge has a slot at its junction, so that a loop has two. The slots of a junction follow
/// each other in the order of the file. Values of edges stand beside a block, in columns in the order of its
/// slots.
class CBlockReader {
public:
    struct Slot {
        uint32_t otherJunction;
        uint32_t leavingEdge;  ///< directed from the slot's junction to the other
    };

    /// Leaves out the edges for whose record `isListed` answers false. None given: all are listed.
    explicit CBlockReader(STopoBlock block, const std::function<bool(uint32_t)>& isListed = {});

    const std::vector<Slot>& GetSlots() const { return slots_; }
    size_t GetByteCount() const;

private:
    friend class CStar;

    enum Flags : uint8_t {
        kOpen0 = 1,  ///< in direction 0
        kOpen1 = 2,
        kHasBan = 4,  ///< a turn from or onto the edge is banned
    };

    bool IsBanned(const STurnPair& turn) const;
    void CloseGaps(const std::vector<uint32_t>& ends);
    void MarkBans();

    uint32_t firstJunction_;
    std::vector<uint32_t> firstSlots_;  ///< of each junction, and last the count of slots
    std::vector<Slot> slots_;
    std::vector<uint8_t> flags_;
    std::vector<STurnPair> bannedTurns_;  ///< in ascending order
};
