#include "network/maps/upper_level_map.h"

#include <algorithm>

#include "blockdb/storage/codecs/number_codec.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "framework/util/missing_data.h"

// The file, in 32-bit numbers:
//
//     "HMAP", entries, blocks, entries per block, scale of the positions
//     for each block: the first edge record that may stand in it; in the first block any may
//     for each block: its first byte; last the end of the last one
//
// An entry of a block, in ascending order of its record:
//
//     edge record, edge record of the higher level             a number codec each
//     start and end along direction 0 of that edge             another for both
//     whether direction 0 of both records runs the same way    1 bit

namespace {

constexpr uint32_t kMagic = 0x50414D48;  // "HMAP"

}  // namespace

CInterLevelMapManager::CInterLevelMapManager(CCompStream file, uint32_t upperEdges, CBlockCache& cache)
    : stream_(std::move(file)),
      upperEdges_(upperEdges),
      layout_(ReadLayout(stream_)),
      blocks_(cache, layout_.entries.GetBlockCount()) {}

CInterLevelMapManager::Layout CInterLevelMapManager::ReadLayout(CCompStream& stream) {
    RequireWellFormed(stream.ReadU32() == kMagic);
    const uint32_t entries = stream.ReadU32();
    const uint32_t blocks = stream.ReadU32();
    const uint32_t entriesPerBlock = stream.ReadU32();
    const uint32_t scale = stream.ReadU32();
    RequireWellFormed(scale > 0);
    std::vector<uint32_t> firstRecords = stream.ReadU32s(blocks);
    if (blocks > 0) firstRecords[0] = 0;
    RequireWellFormed(std::ranges::is_sorted(firstRecords));
    return {scale, std::move(firstRecords), ItemBlocks(stream, entries, entriesPerBlock, blocks)};
}

std::vector<CInterLevelMapManager::Entry> CInterLevelMapManager::ReadBlock(uint32_t block) {
    const uint32_t count = layout_.entries.Seek(stream_, block);
    CNumLenDecompDispatcher records(stream_);
    CNumLenDecompDispatcher upperRecords(stream_);
    CNumLenDecompDispatcher positions(stream_);

    stream_.ExpectItems(count, 1);
    CheckedCount(count, sizeof(Entry));
    std::vector<Entry> entries(count);
    for (Entry& entry : entries) {
        entry.record = records.Read(stream_);
        const uint32_t upperRecord = upperRecords.Read(stream_);
        entry.from = positions.Read(stream_);
        entry.to = positions.Read(stream_);
        const bool runsTheSameWay = stream_.ReadBit();
        entry.upperEdge = 2 * upperRecord + (runsTheSameWay ? 0 : 1);
        RequireWellFormed(upperRecord < upperEdges_);
    }
    RequireWellFormed(std::ranges::is_sorted(entries, {}, &Entry::record));
    return entries;
}

template <class Percent>
std::optional<SEdgeStretch<Percent>> CInterLevelMapManager::Map(uint32_t edge) {
    if (layout_.firstRecords.empty()) return std::nullopt;
    const uint32_t record = edge / 2;
    const auto nextBlock = std::ranges::upper_bound(layout_.firstRecords, record);
    const auto block = static_cast<uint32_t>(nextBlock - layout_.firstRecords.begin() - 1);
    const std::vector<Entry>& entries = blocks_.Hold(block, [&] {
        std::vector<Entry> read;
        if (!TryOrTell(stream_.GetPath(), [&] { read = ReadBlock(block); })) CMissingData::Note();
        return read;
    });
    const auto entry = std::ranges::lower_bound(entries, record, {}, &Entry::record);
    if (entry == entries.end() || entry->record != record) return std::nullopt;

    const uint32_t upperEdge = entry->upperEdge ^ (edge & 1);
    const auto percentOf = [&](uint32_t position) {
        return std::min<Percent>(static_cast<Percent>(position) / static_cast<Percent>(layout_.scale), 100);
    };
    const Percent from = percentOf(entry->from);
    const Percent to = percentOf(entry->to);
    if (upperEdge & 1) return SEdgeStretch<Percent>{upperEdge, 100 - to, 100 - from};
    return SEdgeStretch<Percent>{upperEdge, from, to};
}

template std::optional<SEdgeStretch<double>> CInterLevelMapManager::Map(uint32_t edge);
template std::optional<SEdgeStretch<float>> CInterLevelMapManager::Map(uint32_t edge);
