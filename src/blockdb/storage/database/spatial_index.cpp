/*
 * Picks the blocks that may hold shapes near a rectangle. The first query loads all entries; each
 * block then finds its entry through a table of indices, and full blocks or those whose extent
 * meets the rectangle are kept. Releasing the caches makes the next query read the file again.
 */
#include "blockdb/storage/database/spatial_index.h"

#include <algorithm>

#include "framework/util/error_report.h"
#include "framework/util/missing_data.h"

namespace {

// An extent ends one past its greatest coordinate, yet equality counts: a greatest x of 9 gives
// endX 10, which still meets a rectangle with minX 10.
bool Meets(const SExtent32& extent, const CKTSpIndexI::Rectangle& rectangle) {
    return rectangle.minX <= extent.endX && rectangle.maxX >= extent.minX && rectangle.minY <= extent.endY &&
           rectangle.maxY >= extent.minY;
}

}  // namespace

SExtent32 ReadExtent(CCompStream& stream) {
    const auto coordinate = [&] { return int64_t{static_cast<int32_t>(stream.ReadU32())}; };
    // Braced members are initialised in order, which fixes the reading order. In 64 bits the added
    // 1 cannot overflow.
    return {.minX = coordinate(), .minY = coordinate(), .endX = coordinate() + 1, .endY = coordinate() + 1};
}

void CKTSpIndexI::Load() {
    if (isLoaded_) return;
    std::vector<Entry> entries;
    const bool isRead = TryOrTell(stream_.GetPath(), [&] {
        stream_.SeekAnew(place_.start);
        stream_.ExpectItems(place_.entryCount, 8);
        for (uint32_t i = 0; i < place_.entryCount; ++i)
            entries.push_back(place_.readEntry(stream_));
    });
    if (isRead)
        entries_ = std::move(entries);
    else
        CMissingData::Note();
    // Set after a failure too, so that an unreadable index is not tried again at each query.
    isLoaded_ = true;
}

CKTBrowsedBlocks CKTSpIndexI::Search(const Rectangle& rectangle) {
    Load();
    CKTBrowsedBlocks found;
    for (uint32_t block = 0; block < entryOfBlock_.size(); ++block) {
        const Entry entry = GetEntry(block);
        if (entry.state == State::full || (entry.state == State::extent && Meets(entry.extent, rectangle)))
            found.AddBlock(block);
    }
    return found;
}

std::optional<CKTSpIndexI::Entry> CKTSpIndexI::GetBlockExtent(uint32_t block) {
    Load();
    return block < entryOfBlock_.size() ? std::optional(GetEntry(block)) : std::nullopt;
}

void CKTSpIndexI::ReleaseCaches() {
    isLoaded_ = false;
    entries_.clear();
}

void CSpatialFile::ReleaseCaches() {
    for (FieldIndex& index : indexes_)
        index.index.ReleaseCaches();
}

CKTSpIndexI* CSpatialFile::GetIndex(uint32_t field) {
    const auto index = std::ranges::find(indexes_, field, &FieldIndex::field);
    return index == indexes_.end() ? nullptr : &index->index;
}
