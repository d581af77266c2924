#pragma once

#include <cstdint>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "network/topology/first_slots.h"

/// An edge as a topology file lists it. Direction 0 runs from the lower junction number to the higher one.
struct STopoEdge {
    uint32_t lower;
    uint32_t upper;
    uint32_t record;
    uint8_t openDirections;  ///< 1: direction 0 may be driven; 2: direction 1
};

/// The turn from one edge record onto another, in whichever direction each is driven.
struct STurnPair {
    uint32_t from;
    uint32_t to;

    auto operator<=>(const STurnPair&) const = default;
};

/// What a topology file says of the junctions of one block.
struct STopoBlock {
    uint32_t firstJunction = 0;
    uint32_t junctions = 0;
    CFirstSlots firstSlots{};              ///< each has one for every end of an edge there
    std::vector<STopoEdge> edges{};        ///< all with an end in the block
    std::vector<STurnPair> bannedTurns{};  ///< in ascending order
};

/// Reads the topology file of a level: which edges meet at which junction, and which turns are banned.
///
///     "EXRT", version, edges, junctions, blocks, junctions per block, two numbers nobody reads
///     for each block: its first byte; last the first byte of the trailer
///     the blocks, see topology_file.cpp
///     trailer, which may be missing: "VALN", version, value, flags, a number nobody reads
///
/// All are 32-bit numbers. Block b holds the junctions from b * junctions per block on. A malformed file is
/// refused with CArchiveException, and so is a malformed block when it is read.
class CTopoBlockReaderImpl {
public:
    explicit CTopoBlockReaderImpl(CCompStream stream);

    uint32_t GetEdgeCount() const { return edges_; }
    uint32_t GetJunctionCount() const { return junctions_; }
    uint32_t GetJunctionsPerBlock() const { return junctionsPerBlock_; }
    uint32_t GetBlockCount() const { return static_cast<uint32_t>(blockStarts_.size()) - 1; }

    /// A number that the engine only hands out; 256 without a trailer.
    uint32_t GetTopologyValue() const { return value_; }
    /// The level has one-way streets.
    bool GetTopologyFlag0() const { return (flags_ & kNoOneWayData) == 0; }
    /// The level has turn bans.
    bool GetTopologyFlag1() const { return (flags_ & kNoTurnBans) == 0; }
    /// The one-way rule does not apply by default.
    bool GetTopologyFlag2() const { return (flags_ & kOneWayIsOptional) != 0; }

    STopoBlock ReadBlock(uint32_t block);
    /// Only the edges of a block.
    std::vector<STopoEdge> ReadEdgeRecords(uint32_t block);

private:
    enum Flags : uint32_t { kNoOneWayData = 1, kNoTurnBans = 2, kOneWayIsOptional = 4 };
    struct BlockHead;

    void ReadTrailer();
    BlockHead ReadHead(uint32_t block);
    CFirstSlots ReadFirstSlots(const BlockHead& head);
    std::vector<STopoEdge> ReadEdgeRecords(const BlockHead& head);
    std::vector<STurnPair> ReadTurnPairs(const BlockHead& head);

    CCompStream stream_;
    uint32_t edges_ = 0;
    uint32_t junctions_ = 0;
    uint32_t junctionsPerBlock_ = 0;
    std::vector<uint32_t> blockStarts_;  ///< and where the trailer starts
    uint32_t value_ = 256;
    uint32_t flags_ = 0;
};
