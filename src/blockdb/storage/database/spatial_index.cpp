#include "blockdb/storage/database/spatial_index.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <unordered_map>

#include "blockdb/storage/database/container.h"
#include "framework/object/error.h"

namespace {

constexpr uint32_t kIdentitySection = 0x31;
constexpr uint32_t kBlocksSection = 0x34;
constexpr uint32_t kFieldsSection = 0x35;
constexpr uint32_t kPositionsSection = 0x36;

bool Meets(const SExtent32& extent, const CKTSpIndexI::Rectangle& rectangle) {
    return rectangle.minX <= extent.endX && rectangle.maxX >= extent.minX && rectangle.minY <= extent.endY &&
           rectangle.maxY >= extent.minY;
}

struct GuidHash {
    size_t operator()(const GUID& id) const {
        static_assert(std::has_unique_object_representations_v<GUID>);
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(&id), sizeof id});
    }
};

}  // namespace

bool CKTSpIndexI::Load() {
    constexpr int kUnusedWords = 6;
    if (isLoaded_) return true;
    return isLoaded_ = TryRun([&] {
               entries_.clear();
               stream_.Seek(dataOffset_);
               stream_.SkipBits(kUnusedWords * 32);
               stream_.ExpectItems(entryCount_, 8);
               for (uint32_t i = 0; i < entryCount_; ++i) {
                   const uint32_t kind = stream_.ReadVarUInt(7);
                   Entry entry{kind > 2 ? State::full : static_cast<State>(kind)};
                   if (entry.state == State::extent) {
                       const auto coordinate = [&] {
                           return int64_t{static_cast<int32_t>(stream_.ReadU32())};
                       };
                       entry.extent.minX = coordinate();
                       entry.extent.minY = coordinate();
                       entry.extent.endX = coordinate() + 1;
                       entry.extent.endY = coordinate() + 1;
                   }
                   entries_.push_back(entry);
               }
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

CSpatialFile::CSpatialFile(std::unique_ptr<CCompStream> stream, const CCfHeaderI& header,
                           const GUID& databaseId, std::span<const GUID> blockIds)
    : stream_(std::move(stream)) {
    const SContainerHeader container = SContainerHeader::Read(*stream_, SContainerHeader::kSpatialMagic);
    container.tags.Require(*stream_, kIdentitySection);
    ExpectDatabase(*stream_, databaseId);
    const uint32_t entryCount = stream_->ReadVarUInt(7);
    const uint32_t indexCount = stream_->ReadVarUInt(7);
    if (!blockIds.empty()) MapBlocks(container.tags, entryCount, blockIds);
    if (indexCount > 0) ReadIndexes(container.tags, indexCount, entryCount, header);
}

// Without a list of blocks the entries follow the blocks. With one, each entry names its block; entries of
// blocks that the database does not have are passed over.
void CSpatialFile::MapBlocks(const CKtTagAddressIm& tags, uint32_t entryCount,
                             std::span<const GUID> blockIds) {
    const auto blockCount = static_cast<uint32_t>(blockIds.size());
    entryOfBlock_.resize(blockCount);
    if (!tags.Seek(*stream_, kBlocksSection)) {
        if (entryCount != blockCount) ThrowNotSupportedException();
        for (uint32_t block = 0; block < blockCount; ++block)
            entryOfBlock_[block] = block;
        return;
    }

    // Blocks that share an id take the entries of that id in their order.
    std::unordered_map<GUID, std::vector<uint32_t>, GuidHash> blocks;
    for (uint32_t block = blockCount; block-- > 0;)
        blocks[blockIds[block]].push_back(block);
    uint32_t mapped = 0;
    stream_->ExpectItems(entryCount, 128);
    for (uint32_t entry = 0; entry < entryCount; ++entry) {
        const auto named = blocks.find(stream_->ReadGuid());
        if (named == blocks.end()) continue;
        if (named->second.empty()) ThrowNotSupportedException();
        entryOfBlock_[named->second.back()] = entry;
        named->second.pop_back();
        ++mapped;
    }
    if (mapped != blockCount) ThrowNotSupportedException();
}

void CSpatialFile::ReadIndexes(const CKtTagAddressIm& tags, uint32_t indexCount, uint32_t entryCount,
                               const CCfHeaderI& header) {
    std::vector<std::optional<uint32_t>> fields;
    tags.Require(*stream_, kFieldsSection);
    stream_->ExpectItems(indexCount, 128);
    for (uint32_t i = 0; i < indexCount; ++i)
        fields.push_back(header.FindField(stream_->ReadGuid()));

    tags.Require(*stream_, kPositionsSection);
    for (const std::optional<uint32_t> field : fields) {
        const uint32_t offset = stream_->ReadVarUInt(15);
        if (field) indexes_.push_back({*field, {*stream_, offset, entryCount, entryOfBlock_}});
    }
}

CKTSpIndexI* CSpatialFile::GetIndex(uint32_t field) {
    const auto index = std::ranges::find(indexes_, field, &FieldIndex::field);
    return index == indexes_.end() ? nullptr : &index->index;
}
