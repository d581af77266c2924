#include "costs/turns/turn_section.h"

#include <algorithm>
#include <bit>

#include "blockdb/storage/codecs/number_codec.h"
#include "framework/util/missing_data.h"

// A section of the index:
//
//     count of blocks; for each block: its first byte, records, turns in lists, lowest and highest edge
//
// All are 32-bit numbers; only sections of lists have the third. A block begins with the heads of its
// columns. Its records follow in ascending order of edges, with a number codec for each item but the bits:
//
//     pairs: edge, edge before it, order (1 bit), is simple (1 bit), first turn, turns
//     edges: edge, start and end of the part that the turns cover, order (1 bit), first turn, turns
//     lists: edge, in long lists a number nobody reads, first place in the list, places
//
// After records of lists comes the list, a column of turns.

namespace {

TurnOrder ReadOrder(CCompStream& stream) {
    return stream.ReadBit() ? TurnOrder::reversed : TurnOrder::driven;
}

bool HasLists(CTurnsBlockSection::Kind kind) {
    return kind == CTurnsBlockSection::Kind::lists || kind == CTurnsBlockSection::Kind::longLists;
}

std::vector<STurnGroup> MakeRecords(const CCompStream& stream, uint32_t records, uint32_t leastBits) {
    stream.ExpectItems(records, leastBits);
    return std::vector<STurnGroup>(records);
}

}  // namespace

CTurnsBlockSection::CTurnsBlockSection(Kind kind, CCompStream& stream, CBlockCache& cache)
    : kind_(kind),
      stream_(stream),
      entries_(ReadDirectory(kind, stream)),
      blocks_(cache, static_cast<uint32_t>(entries_.size())),
      hasFilter_(!HasLists(kind)) {}

std::vector<CTurnsBlockSection::SBlockEntry> CTurnsBlockSection::ReadDirectory(Kind kind,
                                                                               CCompStream& stream) {
    std::vector<SBlockEntry> entries;
    uint64_t records = 0;
    uint64_t places = 0;
    for (uint32_t blocks = stream.ReadU32(); blocks > 0; --blocks) {
        SBlockEntry entry{};
        entry.offset = stream.ReadU32();
        entry.records = stream.ReadU32();
        if (HasLists(kind)) entry.listLength = stream.ReadU32();
        entry.lowestEdge = stream.ReadU32();
        entry.highestEdge = stream.ReadU32();
        if (entry.records == 0) continue;
        RequireWellFormed(entries.empty() || entries.back().highestEdge < entry.lowestEdge);
        entries.push_back(entry);
        records += entry.records;
        places += entry.listLength;
    }
    stream.ExpectInAll(records);
    stream.ExpectInAll(places);
    return entries;
}

void CTurnsBlockSection::MakeFilter() {
    constexpr uint64_t kBitsPerRecord = 16;
    constexpr uint64_t kMaxBits = 1 << 26;
    uint64_t records = 0;
    for (const SBlockEntry& entry : entries_)
        records += entry.records;
    CBitVector filter(static_cast<uint32_t>(std::bit_ceil(std::min(kBitsPerRecord * records, kMaxBits))));
    const bool isComplete = TryRun([&] {
        for (const SBlockEntry& entry : entries_)
            for (const STurnGroup& group : ReadBlock(entry).groups)
                filter.Set(FilterBit(filter, group.GetKey()));
    });
    if (!isComplete) {
        filter.SetAll();  // a search that needs the damaged block will be told
        CMissingData::Note();
    }
    filter_ = std::move(filter);
}

CTurnsBlockSection::Groups CTurnsBlockSection::FindInBlock(uint32_t edge, uint64_t key) {
    const auto next = std::ranges::upper_bound(entries_, edge, {}, &SBlockEntry::lowestEdge);
    if (next == entries_.begin() || edge > (next - 1)->highestEdge) return {};
    const SBlockEntry& entry = *(next - 1);
    const std::shared_ptr<const Block> block =
        blocks_.Get(static_cast<uint32_t>(&entry - entries_.data()),
                    [&] { return ReadTurnBlock(stream_, [&] { return ReadBlock(entry); }); });
    const auto first = std::ranges::lower_bound(block->groups, key, {}, &STurnGroup::GetKey);
    const auto end = std::ranges::upper_bound(block->groups, key, {}, &STurnGroup::GetKey);
    return {{first, end}, block->lists, block};
}

CTurnsBlockSection::Block CTurnsBlockSection::ReadBlock(const SBlockEntry& entry) {
    stream_.SeekAnew(entry.offset);
    Block block = kind_ == Kind::pairs   ? Block{ReadPairs(entry)}
                  : kind_ == Kind::edges ? Block{ReadEdges(entry)}
                                         : ReadLists(entry);
    RequireWellFormed(
        std::ranges::is_sorted(block.groups, {}, [](const STurnGroup& group) { return group.edges.back(); }));
    std::ranges::stable_sort(block.groups, {}, &STurnGroup::GetKey);
    return block;
}

std::vector<STurnGroup> CTurnsBlockSection::ReadPairs(const SBlockEntry& entry) {
    constexpr uint32_t kMaxTurns = 0xFFFF;
    CNumLenDecompDispatcher edges(stream_);
    CNumLenDecompDispatcher firstTurns(stream_);
    CNumLenDecompDispatcher turns(stream_);
    std::vector<STurnGroup> groups = MakeRecords(stream_, entry.records, 2);
    for (STurnGroup& group : groups) {
        group.edges.back() = edges.Read(stream_);
        group.edges.front() = edges.Read(stream_);
        group.order = ReadOrder(stream_);
        group.isSimple = stream_.ReadBit() != 0;
        group.firstTurn = firstTurns.Read(stream_);
        group.turns = turns.Read(stream_);
        RequireWellFormed(group.turns <= kMaxTurns);
    }
    return groups;
}

std::vector<STurnGroup> CTurnsBlockSection::ReadEdges(const SBlockEntry& entry) {
    CNumLenDecompDispatcher edges(stream_);
    CNumLenDecompDispatcher positions(stream_);
    CNumLenDecompDispatcher firstTurns(stream_);
    CNumLenDecompDispatcher turns(stream_);
    std::vector<STurnGroup> groups = MakeRecords(stream_, entry.records, 1);
    for (STurnGroup& group : groups) {
        group.edges = {kNoTurnEdge, edges.Read(stream_)};
        positions.Read(stream_);  // the turns tell them too
        positions.Read(stream_);
        group.order = ReadOrder(stream_);
        group.firstTurn = firstTurns.Read(stream_);
        group.turns = turns.Read(stream_);
    }
    return groups;
}

/// A list may belong to several edges.
CTurnsBlockSection::Block CTurnsBlockSection::ReadLists(const SBlockEntry& entry) {
    CNumLenDecompDispatcher edges(stream_);
    CNumLenDecompDispatcher unused;
    if (kind_ == Kind::longLists) unused.Start(stream_);
    CNumLenDecompDispatcher firsts(stream_);
    CNumLenDecompDispatcher counts(stream_);
    Block block{MakeRecords(stream_, entry.records,
                            edges.GetLeastBits() + firsts.GetLeastBits() + counts.GetLeastBits())};
    for (STurnGroup& group : block.groups) {
        group.edges = {kNoTurnEdge, edges.Read(stream_)};
        if (kind_ == Kind::longLists) unused.Read(stream_);
        group.firstTurn = firsts.Read(stream_);
        group.turns = counts.Read(stream_);
        // An empty list may lie anywhere.
        RequireWellFormed(group.turns == 0 || uint64_t{group.firstTurn} + group.turns <= entry.listLength);
    }
    block.lists = ReadNumberColumn<uint32_t, Generation::first>(stream_, entry.listLength);
    return block;
}
