/*
 * Lays out a table as three words, a directory of blocks, the column data and, last, the header
 * with codings and fields. The directory is built first, because adding up the column sizes also
 * yields the position of the header. The spatial file is a bare array of extents.
 */
#include "blockdb/storage/writer/first_generation_writer.h"

namespace writer {

namespace {

BitWriter WriteHeader(const Table& table) {
    BitWriter bits;
    bits.WriteU32(static_cast<uint32_t>(table.recordCounts.size()));
    bits.WriteU32(static_cast<uint32_t>(table.codings.size()));
    for (const Coding& coding : table.codings) {
        // Groups of 5 bits take 6 with their continuation bit, so from here on values no longer
        // keep to byte borders.
        bits.WriteVarUInt(coding.rule.data1, 5);
        bits.WriteVarUInt(coding.width, 5);
        bits.WriteBit(coding.isVariable);
    }
    bits.WriteU32(static_cast<uint32_t>(table.fields.size()));
    for (const Field& field : table.fields) {
        bits.WriteVarUInt(field.name.size(), 5);
        bits.WriteBytes(field.name);
        for (const uint32_t number : {field.type.data1, field.coding, field.offset})
            bits.WriteVarUInt(number, 5);
        bits.Append(field.parameters);
    }
    return bits;
}

}  // namespace

// `columns` needs one entry for each coding of each block, in the order of the codings within a
// block; the directory loop steps through it without checking for its end.
std::vector<std::byte> WriteFirstDatabase(const Table& table, std::span<const BitWriter> columns) {
    constexpr uint32_t kWordBytes = 4;
    const size_t directoryWords = table.recordCounts.size() * (1 + table.codings.size());
    // Two blocks with three codings have 2 * (1 + 3) = 8 directory words, so the first column
    // begins at (3 + 8) * 4 = 44.
    uint32_t offset = static_cast<uint32_t>(3 + directoryWords) * kWordBytes;
    BitWriter directory;
    auto column = columns.begin();
    for (const uint32_t count : table.recordCounts) {
        directory.WriteU32(count);
        for (size_t i = 0; i < table.codings.size(); ++i, ++column) {
            directory.WriteU32(offset);
            offset += column->GetByteCount();
        }
    }

    BitWriter front;
    front.WriteU32(0);
    front.WriteU32(0);  // version
    // By now the offset has passed all columns and points to the header.
    front.WriteU32(offset);
    front.Append(directory);
    std::vector<std::byte> file = front.GetBytes();
    for (const BitWriter& bits : columns)
        Append(file, bits);
    Append(file, WriteHeader(table));
    return file;
}

// Each block takes 16 bytes and carries no number, so its place in the file is what identifies it.
std::vector<std::byte> WriteFirstSpatialFile(std::span<const BlockExtent> blocks) {
    BitWriter bits;
    for (const BlockExtent& block : blocks) {
        const auto& [least, most] = block.extent;
        for (const int32_t side : {least.x, least.y, most.x, most.y})
            bits.WriteU32(static_cast<uint32_t>(side));
    }
    return bits.GetBytes();
}

}  // namespace writer
