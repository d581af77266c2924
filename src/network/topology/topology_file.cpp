#include "network/topology/topology_file.h"

#include <algorithm>

#include "blockdb/storage/codecs/run_length_codec.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"

// A block:
//
//     first bytes of its columns: first slots, edges, banned turns    32 bits each
//     counts of junctions, edges, slots and banned turns, as in BlockHead
//
// Each edge has a slot at either end, if that end is in the block; those of a junction follow each other. An
// edge of the edges' column:
//
//     one junction, the way from there to the other, record number    a number codec each
//     1: open in direction 0; 2: open in direction 1                  a run-length word codec
//     which direction is the stored one, as weights files tell too    1 bit

namespace {

constexpr uint32_t kFileMagic = 0x54525845;     // "EXRT"
constexpr uint32_t kTrailerMagic = 0x4E4C4156;  // "VALN"
constexpr uint32_t kVersion = 1;
constexpr uint32_t kCountBits = 5;
constexpr uint32_t kMaxEdges = 0x7FFFFFFF;  // directed edges are numbered with 32 bits

}  // namespace

struct CTopoBlockReaderImpl::BlockHead {
    uint32_t firstSlotsStart;
    uint32_t edgesStart;
    uint32_t bannedTurnsStart;
    uint32_t junctions;
    uint32_t firstJunction;
    uint32_t edges;
    uint32_t slots;
    uint32_t bannedTurns;
};

CTopoBlockReaderImpl::CTopoBlockReaderImpl(CCompStream stream) : stream_(std::move(stream)) {
    RequireWellFormed(stream_.ReadU32() == kFileMagic);
    RequireWellFormed(stream_.ReadU32() == kVersion);
    edges_ = stream_.ReadU32();
    stream_.ExpectItems(edges_, 1);  // the one that each edge has in its block
    junctions_ = stream_.ReadU32();
    const uint64_t blocks = stream_.ReadU32();
    junctionsPerBlock_ = stream_.ReadU32();
    stream_.SkipBits(2 * 32);
    RequireWellFormed(junctionsPerBlock_ > 0 && junctions_ <= blocks * junctionsPerBlock_);
    RequireWellFormed(edges_ <= kMaxEdges);

    stream_.ExpectItems(blocks + 1, 32);
    blockStarts_.resize(blocks + 1);
    std::ranges::generate(blockStarts_, [&] { return stream_.ReadU32(); });
    TryRun([&] { ReadTrailer(); });
}

void CTopoBlockReaderImpl::ReadTrailer() {
    stream_.Seek(blockStarts_.back());
    if (stream_.ReadU32() != kTrailerMagic || stream_.ReadU32() != kVersion) return;
    const uint32_t value = stream_.ReadU32();
    flags_ = stream_.ReadU32();
    value_ = value;  // a trailer cut short tells nothing
}

CTopoBlockReaderImpl::BlockHead CTopoBlockReaderImpl::ReadHead(uint32_t block) {
    RequireWellFormed(block < GetBlockCount());
    stream_.SeekAnew(blockStarts_[block]);
    BlockHead head;
    for (uint32_t* start : {&head.firstSlotsStart, &head.edgesStart, &head.bannedTurnsStart})
        *start = stream_.ReadU32();
    for (uint32_t* count :
         {&head.junctions, &head.firstJunction, &head.edges, &head.slots, &head.bannedTurns})
        *count = stream_.ReadVarUInt(kCountBits);

    const uint64_t firstJunction = uint64_t{block} * junctionsPerBlock_;
    RequireWellFormed(head.firstJunction == firstJunction && firstJunction <= junctions_);
    RequireWellFormed(head.junctions == std::min(junctionsPerBlock_, junctions_ - head.firstJunction));
    RequireWellFormed(head.edges <= edges_ && head.slots <= uint64_t{2} * head.edges);
    return head;
}

CFirstSlots CTopoBlockReaderImpl::ReadFirstSlots(const BlockHead& head) {
    stream_.Seek(head.firstSlotsStart);
    CRleNDecompDispatcher numbers;
    numbers.Start(stream_);
    CFirstSlots slots;
    std::vector<uint32_t> page(std::min(head.junctions, CFirstSlots::kPage));
    uint32_t last = 0;
    for (uint32_t left = head.junctions; left > 0; left -= static_cast<uint32_t>(page.size())) {
        page.resize(std::min(left, CFirstSlots::kPage));
        numbers.ReadMany(stream_, page);
        RequireWellFormed(last <= page.front() && std::ranges::is_sorted(page));
        last = page.back();
        slots.AddPage(page);
    }
    RequireWellFormed(last <= head.slots);
    slots.End(head.slots);
    return slots;
}

std::vector<STopoEdge> CTopoBlockReaderImpl::ReadEdgeRecords(const BlockHead& head) {
    stream_.Seek(head.edgesStart);
    CNumLenDecompDispatcher junctions(stream_);
    CNumLenDecompDispatcher distances(stream_);
    CNumLenDecompDispatcher records(stream_);
    CRleWDecompDispatcher openDirections;
    openDirections.Start(stream_);

    stream_.ExpectItems(head.edges, 1);
    CheckedCount(head.edges, sizeof(STopoEdge));
    std::vector<STopoEdge> edges(head.edges);
    for (STopoEdge& edge : edges) {
        const uint32_t junction = junctions.Read(stream_);
        const uint32_t other = junction + distances.Read(stream_);
        edge.lower = std::min(junction, other);
        edge.upper = std::max(junction, other);
        edge.record = records.Read(stream_);
        openDirections.Read(stream_);
        const std::span<const std::byte> open = openDirections.GetBytes();
        if (!open.empty()) edge.openDirections = std::to_integer<uint8_t>(open[0]);
        stream_.SkipBits(1);
        RequireWellFormed(edge.upper < junctions_ && edge.record < edges_);
    }
    return edges;
}

std::vector<STurnPair> CTopoBlockReaderImpl::ReadTurnPairs(const BlockHead& head) {
    if (head.bannedTurns == 0) return {};
    stream_.Seek(head.bannedTurnsStart);
    CNumLenDecompDispatcher records(stream_);
    // No two turns are alike, and so many cannot do without bits.
    if (head.bannedTurns > head.edges) stream_.ExpectItems(head.bannedTurns, 1);
    CheckedCount(head.bannedTurns, sizeof(STurnPair));
    std::vector<STurnPair> turns(head.bannedTurns);
    for (STurnPair& turn : turns) {
        turn.from = records.Read(stream_);
        turn.to = records.Read(stream_);
    }
    std::ranges::sort(turns);
    return turns;
}

STopoBlock CTopoBlockReaderImpl::ReadBlock(uint32_t block) {
    return AtPlace(stream_.GetPath(), [&]() -> STopoBlock {
        const BlockHead head = ReadHead(block);
        return {head.firstJunction, head.junctions, ReadFirstSlots(head), ReadEdgeRecords(head),
                ReadTurnPairs(head)};
    });
}

std::vector<STopoEdge> CTopoBlockReaderImpl::ReadEdgeRecords(uint32_t block) {
    return AtPlace(stream_.GetPath(), [&] { return ReadEdgeRecords(ReadHead(block)); });
}
