#include <algorithm>
#include <numeric>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <variant>
#include <vector>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/database/container.h"
#include "blockdb/storage/database/file_generation.h"
#include "blockdb/storage/database/number_format.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"

// Files of the second generation and the spatial files beside them are containers, see container.h. Most of
// their numbers are var-ints of 7 bits, so that all begin on whole bytes.

namespace {

// Sections of a database file.
constexpr uint32_t kBlocksSection = 0x14;
constexpr uint32_t kCodingsSection = 0x15;
constexpr uint32_t kFieldsSection = 0x16;

// Sections of a spatial file.
constexpr uint32_t kIdentitySection = 0x31;
constexpr uint32_t kIndexedBlocksSection = 0x34;
constexpr uint32_t kIndexedFieldsSection = 0x35;
constexpr uint32_t kPositionsSection = 0x36;

std::vector<SFieldFormatRec> ReadCodings(CCompStream& stream, const CKtTagAddressIm& tags) {
    constexpr uint64_t kMinCodingBits = 33 * 8;
    std::vector<SFieldFormatRec> codings;
    if (!tags.Seek(stream, kCodingsSection)) return codings;
    const uint32_t count = stream.ReadVarUInt(7);
    stream.ExpectItems(count, kMinCodingBits);
    for (uint32_t i = 0; i < count; ++i) {
        const GUID id = stream.ReadGuid();
        const GUID rule = stream.ReadGuid();
        codings.push_back({id, rule, stream.ReadVarUInt(7), GetValueKind(rule) == ValueKind::variable});
    }
    return codings;
}

SFieldDefRec ReadField(CCompStream& stream, const std::vector<SFieldFormatRec>& codings, uint32_t codePage) {
    SFieldDefRec field;
    field.id = stream.ReadGuid();
    field.name = ReadCodePageString(codePage, stream);
    const GUID type = stream.ReadGuid();
    field.format = ReadParameters(stream, [&] { return ReadFieldFormat(stream, type, codePage); });

    const auto coding = std::ranges::find(codings, field.format.codingId, &SFieldFormatRec::id);
    if (coding == codings.end()) ThrowNotSupportedException();
    field.coding = static_cast<uint32_t>(coding - codings.begin());
    field.valueWidth = coding->width;
    if (type == field_types::kInteger) {
        const bool isWide = GetValueKind(std::get<GUID>(coding->rule)) == ValueKind::number64;
        if (isWide) WidenIntegerFormat(field.format);
        field.valueWidth = isWide ? 8 : 4;
    }
    return field;
}

std::vector<SFieldDefRec> ReadFields(CCompStream& stream, const SContainerHeader& container,
                                     const std::vector<SFieldFormatRec>& codings) {
    constexpr uint64_t kMinFieldBits = 34 * 8;
    std::vector<SFieldDefRec> fields;
    if (!container.tags.Seek(stream, kFieldsSection)) return fields;
    const uint32_t count = stream.ReadVarUInt(7);
    stream.ExpectItems(count, kMinFieldBits);
    for (uint32_t i = 0; i < count; ++i)
        fields.push_back(ReadField(stream, codings, container.codePage));
    return fields;
}

/// An entry of the directory:
///
///     id of the block     16 bytes
///     count of records    var-int
///     per column: position, and a number that readers do not need    var-ints
SBlockEntry ReadBlockEntry(CCompStream& stream, std::span<uint32_t> positions) {
    const GUID id = stream.ReadGuid();
    const uint32_t recordCount = stream.ReadVarUInt(7);
    for (uint32_t& position : positions) {
        position = stream.ReadVarUInt(15);
        stream.ReadVarUInt(15);
    }
    return {id, recordCount};
}

SDatabaseFront ReadFront(CCompStream& stream, std::u16string_view objectIdName, double) {
    const SContainerHeader container = SContainerHeader::Read(stream, SContainerHeader::kDatabaseMagic);
    std::vector<SFieldFormatRec> codings = ReadCodings(stream, container.tags);
    std::vector<SFieldDefRec> fields = ReadFields(stream, container, codings);
    // Where there are no fields, or one without a name, there are no object ids either.
    const bool hasObjectIds =
        !fields.empty() && std::ranges::none_of(fields, &CMyString::IsEmpty, &SFieldDefRec::name);

    SDatabaseFront front{container.id, {std::move(codings), std::move(fields), container.codePage}};
    if (hasObjectIds) front.header.AddObjectIdField(objectIdName);
    if (container.tags.Seek(stream, kBlocksSection))
        front.directory = {ReadBlockEntry, static_cast<uint32_t>(stream.GetBytePosition())};
    return front;
}

struct GuidHash {
    size_t operator()(const GUID& id) const {
        static_assert(std::has_unique_object_representations_v<GUID>);
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(&id), sizeof id});
    }
};

/// Finds the entry of the spatial indexes that describes each block. Entries are in the order of the blocks,
/// unless the file lists the blocks that they belong to. Entries of blocks that the database does not have
/// are passed over.
std::vector<uint32_t> MapBlocks(CCompStream& stream, const CKtTagAddressIm& tags, uint32_t entryCount,
                                std::span<const GUID> blockIds) {
    const auto blockCount = static_cast<uint32_t>(blockIds.size());
    std::vector<uint32_t> entryOfBlock(blockCount);
    if (!tags.Seek(stream, kIndexedBlocksSection)) {
        if (entryCount != blockCount) ThrowNotSupportedException();
        std::iota(entryOfBlock.begin(), entryOfBlock.end(), 0u);
        return entryOfBlock;
    }

    // Blocks that share an id take the entries of that id in their order.
    std::unordered_map<GUID, std::vector<uint32_t>, GuidHash> blocks;
    for (uint32_t block = blockCount; block-- > 0;)
        blocks[blockIds[block]].push_back(block);
    uint32_t mapped = 0;
    stream.ExpectItems(entryCount, 128);
    for (uint32_t entry = 0; entry < entryCount; ++entry) {
        const auto named = blocks.find(stream.ReadGuid());
        if (named == blocks.end()) continue;
        if (named->second.empty()) ThrowNotSupportedException();
        entryOfBlock[named->second.back()] = entry;
        named->second.pop_back();
        ++mapped;
    }
    if (mapped != blockCount) ThrowNotSupportedException();
    return entryOfBlock;
}

/// An entry is a state and, where there is one, the extent of the block's shapes.
CKTSpIndexI::Entry ReadEntry(CCompStream& stream) {
    using State = CKTSpIndexI::State;
    const uint32_t kind = stream.ReadVarUInt(7);
    const State state = kind > 2 ? State::full : static_cast<State>(kind);
    return {state, state == State::extent ? ReadExtent(stream) : SExtent32()};
}

CSpatialFile ReadSpatialFile(CCompStream& stream, const SDatabaseFront& front, const CKtBlockInfoI& blocks) {
    constexpr uint32_t kUnusedBytes = 24;  // before the entries of an index
    const SContainerHeader container = SContainerHeader::Read(stream, SContainerHeader::kSpatialMagic);
    container.tags.Require(stream, kIdentitySection);
    ExpectDatabase(stream, front.id);
    const uint32_t entryCount = stream.ReadVarUInt(7);
    const uint32_t indexCount = stream.ReadVarUInt(7);
    std::vector<uint32_t> entryOfBlock;
    if (!blocks.blockIds.empty())
        entryOfBlock = MapBlocks(stream, container.tags, entryCount, blocks.blockIds);
    CSpatialFile file(stream, std::move(entryOfBlock));
    if (indexCount == 0) return file;

    std::vector<std::optional<uint32_t>> fields;
    container.tags.Require(stream, kIndexedFieldsSection);
    stream.ExpectItems(indexCount, 128);
    for (uint32_t i = 0; i < indexCount; ++i)
        fields.push_back(front.header.FindField(stream.ReadGuid()));

    container.tags.Require(stream, kPositionsSection);
    for (const std::optional<uint32_t> field : fields) {
        const uint32_t offset = stream.ReadVarUInt(15);
        if (field) file.AddIndex(*field, {offset + kUnusedBytes, entryCount, ReadEntry});
    }
    return file;
}

}  // namespace

const SFileGeneration kSecondGeneration{
    .version = SContainerHeader::kVersion,
    .readFront = ReadFront,
    .readSpatialFile = ReadSpatialFile,
    .needsSpatialFile = false,
    .idsPerBlock = 0,
};
