#include "blockdb/storage/database/spatial_index.h"

#include <algorithm>

#include "framework/object/error.h"

namespace {

bool Meets(const SExtent32& extent, const CKTSpIndexI::Rectangle& rectangle) {
    return rectangle.minX <= extent.endX && rectangle.maxX >= extent.minX && rectangle.minY <= extent.endY &&
           rectangle.maxY >= extent.minY;
}

}  // namespace

bool CKTSpIndexI::Load() {
    if (isLoaded_) return true;
    return isLoaded_ = TryRun([&] {
               entries_.clear();
               stream_.Seek(place_.start);
               stream_.ExpectItems(place_.entryCount, 8);
               for (uint32_t i = 0; i < place_.entryCount; ++i)
                   entries_.push_back(place_.readEntry(stream_));
           });
}

std::optional<CKTBrowsedBlocks> CKTSpIndexI::Search(const Rectangle& rectangle) {
    if (!Load()) return std::nullopt;
    CKTBrowsedBlocks found;
    for (uint32_t block = 0; block < entryOfBlock_.size(); ++block) {
        const Entry& entry = entries_[entryOfBlock_[block]];
        if (entry.state == State::full || (entry.state == State::extent && Meets(entry.extent, rectangle)))
            found.AddBlock(block);
    }
    return found;
}

std::optional<CKTSpIndexI::Entry> CKTSpIndexI::GetBlockExtent(uint32_t block) {
    if (block >= entryOfBlock_.size() || !Load()) return std::nullopt;
    return entries_[entryOfBlock_[block]];
}

CKTSpIndexI* CSpatialFile::GetIndex(uint32_t field) {
    const auto index = std::ranges::find(indexes_, field, &FieldIndex::field);
    return index == indexes_.end() ? nullptr : &index->index;
}
