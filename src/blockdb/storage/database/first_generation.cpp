#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <utility>
#include <vector>

#include "blockdb/storage/database/file_generation.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"

// Files of the first generation:
//
//     a word without meaning, version, offset of the header     32 bits each
//     per block: count of records, offset of each column        32 bits each
//     ...
//     header: count of blocks, columns, fields
//
// The header is a run of bits, most of its numbers var-ints of 5 bits.

namespace {

constexpr uint32_t kHeaderOffsetPosition = 8;
constexpr uint32_t kDirectoryStart = 12;

std::vector<SFieldFormatRec> ReadCodings(CCompStream& stream) {
    constexpr uint64_t kMinCodingBits = 13;
    const uint32_t count = stream.ReadU32();
    stream.ExpectItems(count, kMinCodingBits);
    std::vector<SFieldFormatRec> codings;
    for (uint32_t i = 0; i < count; ++i) {
        SFieldFormatRec& coding = codings.emplace_back();
        coding.rule = stream.ReadVarUInt(5);
        coding.width = stream.ReadVarUInt(5);
        coding.isVariable = stream.ReadBit();
    }
    return codings;
}

SFieldDefRec ReadField(CCompStream& stream, double unit) {
    constexpr size_t kLongestName = 128;
    SFieldDefRec field;
    field.name = ReadCodePageString(CCodePageConv::Windows(1252), stream, 5).substr(0, kLongestName);
    const uint32_t type = stream.ReadVarUInt(5);
    field.coding = stream.ReadVarUInt(5);
    const uint32_t offset = stream.ReadVarUInt(5);
    field.format = ReadFieldFormat(stream, type);
    field.format.offset = offset;
    if (field.IsShape()) {
        if (!field.format.type.shapeKind) ThrowNotSupportedException();  // such shapes cannot be read
        Require(unit > 0 && std::isfinite(unit), kXJInvalidContent, {},
                u"A table of this kind needs a unit above 0, KTUnit or DatabaseUnit");
        field.format.type.grid.scale /= unit;
    }
    return field;
}

std::vector<SFieldDefRec> ReadFields(CCompStream& stream, double unit) {
    constexpr uint64_t kMinFieldBits = 24;
    const uint32_t count = stream.ReadU32();
    stream.ExpectItems(count, kMinFieldBits);
    std::vector<SFieldDefRec> fields;
    for (uint32_t i = 0; i < count; ++i)
        fields.push_back(ReadField(stream, unit));
    return fields;
}

/// The bytes of a field reach from its offset in the column's values up to the next field. A number takes as
/// many as it needs in any case.
void SetWidths(std::vector<SFieldDefRec>& fields, const std::vector<SFieldFormatRec>& codings) {
    std::set<std::pair<uint32_t, uint32_t>> starts;
    for (const SFieldDefRec& field : fields)
        starts.emplace(field.coding, field.format.offset);
    for (SFieldDefRec& field : fields) {
        if (field.coding >= codings.size()) continue;
        const auto next = starts.upper_bound({field.coding, field.format.offset});
        const bool isLast = next == starts.end() || next->first != field.coding;
        const uint32_t end = isLast ? codings[field.coding].width : next->second;
        field.valueWidth = std::max(end - std::min(end, field.format.offset), field.format.leastWidth);
    }
}

SBlockEntry ReadBlockEntry(CCompStream& stream, std::span<uint32_t> positions) {
    const uint32_t recordCount = stream.ReadU32();
    for (uint32_t& position : positions)
        position = stream.ReadU32();
    return {.recordCount = recordCount};
}

SDatabaseFront ReadFront(CCompStream& stream, std::u16string_view objectIdName, double unit) {
    stream.Seek(kHeaderOffsetPosition);
    stream.Seek(stream.ReadU32());
    SDatabaseFront front;
    front.directory = {ReadBlockEntry, kDirectoryStart, stream.ReadU32()};
    std::vector<SFieldFormatRec> codings = ReadCodings(stream);
    std::vector<SFieldDefRec> fields = ReadFields(stream, unit);
    SetWidths(fields, codings);
    front.header = CCfHeaderI(std::move(codings), std::move(fields), 0);
    front.header.AddObjectIdField(objectIdName);
    if (front.header.GetFieldCount() == 0) ThrowNotSupportedException();
    return front;
}

// The spatial file is a plain list of the blocks' extents. Some files store the greatest coordinates as upper
// sides, others one more. All are read as the former, so that no extent is too small.

CKTSpIndexI::Entry ReadEntry(CCompStream& stream) {
    return {CKTSpIndexI::State::extent, ReadExtent(stream)};
}

CSpatialFile ReadSpatialFile(CCompStream& stream, const SDatabaseFront& front, const CKtBlockInfoI& blocks) {
    std::vector<uint32_t> entryOfBlock(blocks.recordCounts.size());
    std::iota(entryOfBlock.begin(), entryOfBlock.end(), 0u);
    const auto count = static_cast<uint32_t>(entryOfBlock.size());
    CSpatialFile file(stream, std::move(entryOfBlock));
    for (uint32_t field = 0; field < front.header.GetFieldCount(); ++field)
        if (front.header.IsShapeField(field)) file.AddIndex(field, {0, count, ReadEntry});
    return file;
}

}  // namespace

const SFileGeneration kFirstGeneration{
    .version = 0,
    .readFront = ReadFront,
    .readSpatialFile = ReadSpatialFile,
    .needsSpatialFile = true,
    .idsPerBlock = 1 << 16,
};
