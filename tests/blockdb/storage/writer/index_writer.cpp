/*
 * Writes attribute index files and the XML descriptor that lists them. Sorted keys are cut into
 * index blocks, each of which is built with offsets relative to itself, so that it can be placed
 * anywhere and shared. WriteAttributeIndex then puts the blocks behind their numbers and records
 * their file positions in a last section. IndexForm decides at each step how keys, counts, offsets
 * and lists are coded, and FlagsOf records most of these choices in the description.
 */
#include "blockdb/storage/writer/index_writer.h"

#include <cstdio>
#include <stdexcept>

#include "blockdb/storage/writer/number_writer.h"
#include "blockdb/storage/writer/table_writer.h"

namespace writer {

namespace {

using Numbers = std::vector<uint64_t>;
using Lists = std::vector<std::vector<uint32_t>>;

void WriteCoded(BitWriter& bits, const IndexForm& form, const Numbers& numbers) {
    // Without numbers not even the head of a column is written.
    if (numbers.empty()) return;
    NumberWriter column(numbers, {.is64Bit = form.hasWideKeys, .base = {}});  // most keys ascend evenly
    WriteColumn(bits, column, numbers.size());
}

// Plain keys keep just their low `keyBits` bits.
void WriteKeys(BitWriter& bits, const IndexForm& form, const Numbers& keys) {
    if (form.isCoded) return WriteCoded(bits, form, keys);
    for (const uint64_t key : keys)
        bits.WriteBits(key, form.keyBits);
}

void WriteNumbers(BitWriter& bits, const IndexForm& form, const Numbers& numbers) {
    if (form.isCoded) return WriteCoded(bits, form, numbers);
    for (const uint64_t number : numbers)
        bits.WriteBits(number, 32);
}

// After the shared first record, each further one is a run of zeros for the records skipped and a
// set bit. A list of 5, 7 and 8 gives 5, then the bits 0, 1, 1. Lists must not be empty and must
// rise strictly, or the unsigned gap wraps round to a huge count. Nothing marks the end of a list;
// the counts section tells how many records it has.
void WriteBitLists(BitWriter& bits, const Lists& lists) {
    const uint32_t first = lists[0][0];
    bits.WriteVarUInt(first, 7);
    for (const std::vector<uint32_t>& list : lists) {
        if (list[0] != first) throw std::runtime_error("lists of bits must begin alike");
        for (size_t i = 1; i < list.size(); ++i) {
            bits.WriteBits(0, list[i] - list[i - 1] - 1);
            bits.WriteBit(true);
        }
    }
}

void WriteLists(BitWriter& bits, const IndexForm& form, const Lists& lists) {
    if (form.lists != ListCoding::asNumbers) bits.WriteVarUInt(static_cast<uint32_t>(form.lists), 7);
    if (form.lists == ListCoding::bits) return WriteBitLists(bits, lists);
    Numbers all;
    for (const std::vector<uint32_t>& list : lists)
        all.insert(all.end(), list.begin(), list.end());
    // A coding named for the lists overrides the general one, but just for them, hence the copy.
    IndexForm listForm = form;
    if (form.lists != ListCoding::asNumbers) listForm.isCoded = form.lists == ListCoding::coded;
    WriteNumbers(bits, listForm, all);
}

/// Its offsets count from the start of the block.
BitWriter WriteIndexBlock(const IndexForm& form, const Numbers& subKeys, const Lists& lists) {
    constexpr uint32_t kLists = 70;
    constexpr uint32_t kSubKeys = 71;
    constexpr uint32_t kCounts = 72;
    constexpr uint32_t kListOffsets = 73;
    constexpr uint32_t kOffsetBytes = 6;
    BitWriter block;
    block.WriteVarUInt(form.claimedKeys.value_or(subKeys.size()), 7);
    // With fewer than 128 keys the count takes one byte, so the first section begins at 7.
    const uint32_t start = block.GetByteCount() + kOffsetBytes;
    BitWriter sections;
    // Pads before measuring, so that whatever is written next begins on the byte that the offset
    // names.
    const auto nextOffset = [&] {
        sections.PadToByte();
        return start + sections.GetByteCount();
    };
    BitWriter directory;
    // Must be called right before the content of its section is written, as it notes the current
    // end.
    const auto begin = [&](uint32_t tag) {
        directory.WriteVarUInt(tag, 7);
        WriteOffset(directory, nextOffset());
    };

    begin(kSubKeys);
    WriteKeys(sections, form, subKeys);
    begin(kCounts);
    Numbers counts;
    for (const std::vector<uint32_t>& list : lists)
        counts.push_back(list.size());
    WriteNumbers(sections, form, counts);
    begin(kLists);
    // With offsets, each list is written on its own: it begins on a whole byte, repeats the number
    // of its coding and, as bits, may begin with any record. The offsets follow the lists, since
    // they are known only then.
    if (form.hasListOffsets) {
        Numbers offsets;
        for (const std::vector<uint32_t>& list : lists) {
            offsets.push_back(nextOffset());
            WriteLists(sections, form, {list});
        }
        begin(kListOffsets);
        WriteNumbers(sections, form, offsets);
    } else {
        WriteLists(sections, form, lists);
    }

    // This also pads the sections, and so must come before they are appended, or the directory
    // would miss its offset.
    WriteOffset(block, nextOffset());
    block.Append(sections);
    // Has to match the number of calls to begin() above.
    block.WriteVarUInt(form.hasListOffsets ? 4 : 3, 7);
    block.Append(directory);
    return block;
}

uint32_t FlagsOf(const IndexForm& form) {
    // Bits 2 and 3 hold the key width: 0 for 16 bits, 1 for 32 and 2 for 64. The default form
    // gives 1 + 2 + 4 = 7.
    uint32_t flags = form.keyBits == 64 ? 2 << 2 : form.keyBits == 32 ? 1 << 2 : 0;
    const auto set = [&](uint32_t bit, bool value) { flags |= uint32_t{value} << bit; };
    set(0, form.namesRecords);
    set(1, form.isExact);
    set(5, form.hasWideKeys);
    set(8, form.isCoded);
    set(9, form.hasListOffsets);
    set(10, form.lists != ListCoding::asNumbers);
    return flags;
}

BitWriter WriteDescription(const AttributeIndex& index, size_t blockCount) {
    BitWriter blockSize;
    blockSize.WriteVarUInt(index.blockSize, 15);
    BitWriter bits;
    bits.WriteGuid(index.tableId);
    bits.WriteGuid(kNoGuid);
    bits.WriteGuid(index.encoder);
    // The parameters must fill whole bytes: the length is rounded up, while Append copies just the
    // used bits.
    bits.WriteVarUInt(index.encoderParameters.GetByteCount(), 7);
    bits.Append(index.encoderParameters);
    bits.WriteGuid(kNoGuid);
    // The block size goes through a writer of its own because its length in bytes stands before
    // it.
    bits.WriteVarUInt(blockSize.GetByteCount(), 7);
    bits.Append(blockSize);
    bits.WriteVarUInt(FlagsOf(index.form), 7);
    bits.WriteVarUInt(index.form.claimedBlocks.value_or(blockCount), 7);
    return bits;
}

// These three characters cannot stand as they are in a double-quoted XML attribute. Going through
// the source text character by character keeps the inserted ampersands from being replaced again.
std::string Quote(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"')
            quoted += "&quot;";
        else if (c == '&')
            quoted += "&amp;";
        else if (c == '<')
            quoted += "&lt;";
        else
            quoted += c;
    }
    return quoted + '"';
}

std::string ToText(const GUID& id) {
    // The template has exactly the length of the result; the extra byte passed to snprintf is for
    // the terminating zero.
    std::string text = "{00000000-0000-0000-0000-000000000000}";
    const std::array<uint8_t, 8>& rest = id.data4;
    std::snprintf(text.data(), text.size() + 1, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}",
                  id.data1, id.data2, id.data3, rest[0], rest[1], rest[2], rest[3], rest[4], rest[5], rest[6],
                  rest[7]);
    return text;
}

}  // namespace

std::vector<std::byte> WriteAttributeIndex(const AttributeIndex& index) {
    constexpr uint32_t kDescription = 0x41;
    constexpr uint32_t kBlockNumbers = 0x44;
    constexpr uint32_t kBlockOffsets = 0x45;
    Numbers blockNumbers;
    std::vector<BitWriter> blocks;
    // The map is sorted, so all keys of a block are neighbours. With a block size of 256, keys 3
    // and 255 go to block 0, and 256 to block 1 as sub-key 0.
    for (auto list = index.lists.begin(); list != index.lists.end();) {
        const uint64_t number = list->first / index.blockSize;
        Numbers subKeys;
        Lists lists;
        for (; list != index.lists.end() && list->first / index.blockSize == number; ++list) {
            subKeys.push_back(list->first % index.blockSize);
            lists.push_back(list->second);
        }
        blockNumbers.push_back(number);
        blocks.push_back(WriteIndexBlock(index.form, subKeys, lists));
    }

    std::vector<Section> sections{
        {kDescription, WriteDescription(index, blocks.size())}, {kBlockNumbers, {}}, {kBlockOffsets, {}}};
    // The blocks lie behind their numbers, where nothing moves them any more.
    BitWriter& numbersAndBlocks = sections[1].bits;
    WriteKeys(numbersAndBlocks, index.form, blockNumbers);
    numbersAndBlocks.PadToByte();
    // A trial container gives the position of the first block. The offsets section is still empty
    // and adds no more than its directory entry, so the size is exactly where the numbers end.
    size_t offset = WriteContainer(index.header, sections).size();
    std::map<std::vector<std::byte>, size_t> places;  // equal ones share theirs
    Numbers offsets;
    for (const BitWriter& block : blocks) {
        const auto [place, isNew] = places.try_emplace(block.GetBytes(), offset);
        offsets.push_back(place->second);
        // A repeated block just reuses the earlier position, and the offset stays where it is.
        if (!isNew) continue;
        offset += block.GetByteCount();
        numbersAndBlocks.Append(block);
    }
    WriteNumbers(sections[2].bits, index.form, offsets);
    return WriteContainer(index.header, sections);
}

// A record's number is its place in `values`: 7, 9, 7 files records 0 and 2 under key 7. Negative
// values become large unsigned keys of the chosen width, so -1 is 4294967295 with 32 bits and
// sign-extended otherwise.
AttributeIndex IndexNumbers(size_t field, const std::vector<int32_t>& values, uint32_t keyBits) {
    AttributeIndex index{.encoder = "DCEBB60F-F55B-45E9-BA63-98C26B57F996"_guid,
                         .form = {.keyBits = keyBits}};
    index.encoderParameters.WriteGuid(FieldId(field));
    uint32_t record = 0;
    for (const int32_t value : values)
        index.lists[keyBits == 32 ? static_cast<uint32_t>(value) : static_cast<uint64_t>(int64_t{value})]
            .push_back(record++);
    return index;
}

// Paths, formulas and ids all pass through Quote, which also adds the quotation marks. Without
// queries their element is still written, but empty.
std::string WriteIndexDescriptor(std::span<const std::string> indexPaths,
                                 std::span<const StoredQuery> queries) {
    std::string text = "<TGXINDEXDESCRIPTORFILE>\n<ATTRIBUTEINDEXES>\n";
    for (const std::string& path : indexPaths)
        text += "<ATTRIBUTEINDEX path=" + Quote(path) + "/>\n";
    text += "</ATTRIBUTEINDEXES>\n<QUERIES>\n";
    for (const StoredQuery& query : queries)
        text += "<QUERY><FORMULA VALUE=" + Quote(query.formula) +
                "/><INDEX GUID=" + Quote(ToText(query.index)) + "/></QUERY>\n";
    return text + "</QUERIES>\n</TGXINDEXDESCRIPTORFILE>\n";
}

}  // namespace writer
