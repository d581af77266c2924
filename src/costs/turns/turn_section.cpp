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

template <class Record>
std::vector<Record> MakeRecords(const CCompStream& stream, uint32_t records, uint32_t leastBits) {
    stream.ExpectItems(records, leastBits);
    AllocationSize(records, sizeof(Record));
    return std::vector<Record>(records);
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
    }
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
            for (const STurnGroup& group : ReadBlock(entry))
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
                    [&] { return ReadTurnBlock([&] { return ReadBlock(entry); }); });
    const auto first = std::ranges::lower_bound(*block, key, {}, &STurnGroup::GetKey);
    const auto end = std::ranges::upper_bound(*block, key, {}, &STurnGroup::GetKey);
    return {{first, end}, block};
}

CTurnsBlockSection::Block CTurnsBlockSection::ReadBlock(const SBlockEntry& entry) {
    stream_.SeekAnew(entry.offset);
    Block groups = kind_ == Kind::pairs   ? ReadPairs(entry)
                   : kind_ == Kind::edges ? ReadEdges(entry)
                                          : ReadLists(entry);
    RequireWellFormed(
        std::ranges::is_sorted(groups, {}, [](const STurnGroup& group) { return group.edges.back(); }));
    std::ranges::stable_sort(groups, {}, &STurnGroup::GetKey);
    return groups;
}

CTurnsBlockSection::Block CTurnsBlockSection::ReadPairs(const SBlockEntry& entry) {
    constexpr uint32_t kMaxTurns = 0xFFFF;
    CNumLenDecompDispatcher edges;
    CNumLenDecompDispatcher firstTurns;
    CNumLenDecompDispatcher turns;
    for (CNumLenDecompDispatcher* column : {&edges, &firstTurns, &turns})
        column->Start(stream_);
    Block groups = MakeRecords<STurnGroup>(stream_, entry.records, 2);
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

CTurnsBlockSection::Block CTurnsBlockSection::ReadEdges(const SBlockEntry& entry) {
    CNumLenDecompDispatcher edges;
    CNumLenDecompDispatcher positions;
    CNumLenDecompDispatcher firstTurns;
    CNumLenDecompDispatcher turns;
    for (CNumLenDecompDispatcher* column : {&edges, &positions, &firstTurns, &turns})
        column->Start(stream_);
    Block groups = MakeRecords<STurnGroup>(stream_, entry.records, 1);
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

/// Each turn of a list becomes a group of its own.
CTurnsBlockSection::Block CTurnsBlockSection::ReadLists(const SBlockEntry& entry) {
    struct List {
        uint32_t edge;
        uint32_t first;
        uint32_t turns;
    };
    CNumLenDecompDispatcher edges;
    CNumLenDecompDispatcher unused;
    CNumLenDecompDispatcher firsts;
    CNumLenDecompDispatcher counts;
    edges.Start(stream_);
    if (kind_ == Kind::longLists) unused.Start(stream_);
    firsts.Start(stream_);
    counts.Start(stream_);
    std::vector<List> lists = MakeRecords<List>(
        stream_, entry.records, edges.GetLeastBits() + firsts.GetLeastBits() + counts.GetLeastBits());
    uint64_t total = 0;
    for (List& list : lists) {
        list.edge = edges.Read(stream_);
        if (kind_ == Kind::longLists) unused.Read(stream_);
        list.first = firsts.Read(stream_);
        list.turns = counts.Read(stream_);
        RequireWellFormed(uint64_t{list.first} + list.turns <= entry.listLength);
        total += list.turns;
    }
    const std::vector<uint32_t> turns =
        ReadNumberColumn<uint32_t, Generation::first>(stream_, entry.listLength);

    AllocationSize(total, sizeof(STurnGroup));
    Block groups;
    groups.reserve(total);
    for (const List& list : lists)
        for (uint32_t turn = 0; turn < list.turns; ++turn)
            groups.push_back({.edges = {kNoTurnEdge, list.edge},
                              .firstTurn = turns[list.first + turn],
                              .turns = 1,
                              .order = TurnOrder::driven,
                              .isSimple = false});
    return groups;
}
