/*
 * Lays out a container of sections with the encoded entries of each index behind it, and derives
 * such entries from shapes. BlockExtents turns shapes and record counts into one entry per block;
 * WriteSpatialFile encodes the entries of each index and appends them in the order of the indexes.
 * The positions section tells where each index begins in the file, so the container is built
 * twice: once to learn its size, once with the final offsets.
 */
#include "blockdb/storage/writer/spatial_writer.h"

namespace writer {

namespace {

constexpr uint32_t kIdentitySection = 0x31;
constexpr uint32_t kBlocksSection = 0x34;
constexpr uint32_t kFieldsSection = 0x35;
constexpr uint32_t kPositionsSection = 0x36;

BitWriter WriteEntries(const SpatialIndex& index) {
    constexpr int kUnusedWords = 6;
    BitWriter bits;
    for (int i = 0; i < kUnusedWords; ++i)
        bits.WriteU32(0);
    for (const BlockExtent& entry : index.entries) {
        bits.WriteVarUInt(static_cast<uint32_t>(entry.kind), 7);
        // Only `within` is followed by coordinates, so entries differ in length.
        if (entry.kind != BlockExtent::Kind::within) continue;
        const auto& [least, most] = entry.extent;
        for (const int32_t side : {least.x, least.y, most.x, most.y})
            bits.WriteU32(static_cast<uint32_t>(side));
    }
    return bits;
}

}  // namespace

std::vector<std::byte> WriteSpatialFile(const SpatialFile& file) {
    const size_t entryCount = file.indexes.empty() ? 0 : file.indexes[0].entries.size();
    BitWriter identity;
    identity.WriteGuid(file.tableId);
    identity.WriteGuid(kNoGuid);
    identity.WriteVarUInt(entryCount, 7);
    identity.WriteVarUInt(file.indexes.size(), 7);
    std::vector<Section> sections{{kIdentitySection, identity}};
    const auto addIds = [&](uint32_t section, const auto& ids, const auto& idOf) {
        BitWriter bits;
        for (const auto& item : ids)
            bits.WriteGuid(idOf(item));
        sections.push_back({section, bits});
    };
    if (!file.blockIds.empty()) addIds(kBlocksSection, file.blockIds, [](const GUID& id) { return id; });
    addIds(kFieldsSection, file.indexes, [](const SpatialIndex& index) { return index.field; });

    std::vector<BitWriter> entries;
    for (const SpatialIndex& index : file.indexes)
        entries.push_back(WriteEntries(index));
    const auto writePositions = [&](uint32_t offset) {
        BitWriter bits;
        for (const BitWriter& index : entries) {
            WriteOffset(bits, offset);
            offset += index.GetByteCount();
        }
        return bits;
    };
    // This section must stay the last, because `back()` is what gets the final offsets below. The
    // size measured with offsets from 0 holds only if WriteOffset takes the same room for any
    // value.
    sections.push_back({kPositionsSection, writePositions(0)});
    const auto entriesStart = static_cast<uint32_t>(WriteContainer(file.header, sections).size());
    sections.back().bits = writePositions(entriesStart);
    std::vector<std::byte> bytes = WriteContainer(file.header, sections);
    for (const BitWriter& index : entries)
        Append(bytes, index);
    return bytes;
}

std::vector<BlockExtent> BlockExtents(std::span<const Shape> shapes, std::span<const uint32_t> recordCounts) {
    std::vector<BlockExtent> extents;
    for (const uint32_t count : recordCounts) {
        Extent extent;
        // Each block takes the next `count` shapes: counts 2, 0, 1 give shapes 0 and 1, none, then
        // shape 2. The counts must not add up to more than the number of shapes.
        for (const Shape& shape : shapes.first(count))
            extent.Include(shape);
        extents.push_back({extent.IsEmpty() ? BlockExtent::Kind::none : BlockExtent::Kind::within, extent});
        shapes = shapes.subspan(count);
    }
    return extents;
}

}  // namespace writer
