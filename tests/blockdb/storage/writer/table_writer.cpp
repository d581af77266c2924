/*
 * Collects the fields of a table together with the codings that write their values, and serializes
 * both into a database file. The Add methods append a field and its coding, each coding holding
 * the values of all records; nothing is encoded until WriteTable runs the codings over the blocks
 * in `recordCounts`. The columns then go to the writer of the first generation, or behind a
 * container whose directory points at them. The generation must be set before fields are added,
 * since it already decides their types, rules and formats.
 */
#include "blockdb/storage/writer/table_writer.h"

#include <algorithm>

#include "blockdb/storage/writer/first_generation_writer.h"
#include "blockdb/storage/writer/format_writer.h"
#include "blockdb/storage/writer/small_writers.h"

namespace writer {

namespace {

constexpr uint32_t kBlocksSection = 0x14;
constexpr uint32_t kCodingsSection = 0x15;
constexpr uint32_t kFieldsSection = 0x16;

// Of fields.
constexpr GUID kText = "311007F4-40B6-418C-8F8C-AB0C96795C94"_guid;
constexpr GUID kInteger = "83C74306-B871-433E-AFE0-9F904D44C555"_guid;
constexpr uint32_t kHasNull = 1 << 2;
constexpr uint32_t kDigits = 10;
constexpr uint32_t kDecimalDigits = 12;

// Made from the index alone, so that WriteFields can name a coding exactly as WriteCodings lists
// it: coding 2 has 0xC0D10002 in `data1`.
GUID CodingId(size_t coding) {
    return {.data1 = 0xC0D10000 + static_cast<uint32_t>(coding), .data4 = {1, 2, 3, 4, 5, 6, 7, 8}};
}

BitWriter WriteCodings(const Table& table) {
    BitWriter bits;
    bits.WriteVarUInt(table.codings.size(), 7);
    for (size_t i = 0; i < table.codings.size(); ++i) {
        bits.WriteGuid(CodingId(i));
        bits.WriteGuid(table.codings[i].rule);
        bits.WriteVarUInt(table.codings[i].width, 7);
    }
    return bits;
}

BitWriter WriteFields(const Table& table) {
    BitWriter bits;
    bits.WriteVarUInt(table.fields.size(), 7);
    for (size_t i = 0; i < table.fields.size(); ++i) {
        const Field& field = table.fields[i];
        // Collected apart from the field, because their length in bytes is written before them.
        BitWriter parameters;
        parameters.WriteVarUInt(field.flags, 7);
        parameters.WriteGuid(CodingId(field.coding));
        parameters.Append(field.parameters);

        bits.WriteGuid(FieldId(i));
        bits.WriteText(field.name);
        bits.WriteGuid(field.type);
        bits.WriteVarUInt(parameters.GetByteCount(), 7);
        bits.Append(parameters);
    }
    return bits;
}

/// The columns of all blocks, block after block.
std::vector<BitWriter> WriteColumns(const Table& table) {
    std::vector<BitWriter> columns;
    // Index of the block's first record among all records. With counts 3 and 2, the codings are
    // asked for records 0 to 2, then 3 and 4, so each must hold at least as many values as the
    // counts add up to.
    size_t first = 0;
    for (const uint32_t count : table.recordCounts) {
        for (const Coding& coding : table.codings)
            columns.push_back(coding.write(first, count));
        first += count;
    }
    return columns;
}

BitWriter WriteDirectory(const Table& table, const std::vector<BitWriter>& columns, uint32_t offset) {
    BitWriter bits;
    bits.WriteVarUInt(table.recordCounts.size(), 7);
    // Runs on across the blocks, because `columns` is a flat list with all codings of block 0
    // first, then those of block 1. Both loops must nest as in WriteColumns, or the offsets would
    // belong to other columns.
    size_t column = 0;
    for (size_t block = 0; block < table.recordCounts.size(); ++block) {
        bits.WriteGuid(BlockId(block));
        bits.WriteVarUInt(table.recordCounts[block], 7);
        for (size_t i = 0; i < table.codings.size(); ++i, ++column) {
            WriteOffset(bits, offset);
            bits.WriteVarUInt(0, 15);
            // The offset grows after it is written, so it tells where a column starts: columns of
            // 10, 6 and 8 bytes from 100 on get 100, 110 and 116.
            offset += columns[column].GetByteCount();
        }
    }
    return bits;
}

template <class Unsigned>
std::vector<uint64_t> ToUnsigned(const std::vector<int32_t>& values) {
    std::vector<uint64_t> numbers;
    // The cast decides how a negative value is widened: -1 becomes 0xFFFFFFFF through uint32_t,
    // but 64 set bits through uint64_t. It has to match the width given to the coding.
    for (const int32_t value : values)
        numbers.push_back(static_cast<Unsigned>(value));
    return numbers;
}

/// The length of the longest text in bytes, and so at least in characters.
uint32_t CountMostBytes(const std::vector<std::string>& texts) {
    size_t most = 0;
    for (const std::string& text : texts)
        most = std::max(most, text.size());
    return static_cast<uint32_t>(most);
}

}  // namespace

// Depends only on the position of the field, so other files can refer to it without the table.
// Field 3 has 0xF1E1D003 in `data1`; inserting a field before others changes their ids.
GUID FieldId(size_t field) {
    return {.data1 = 0xF1E1D000 + static_cast<uint32_t>(field), .data4 = {8, 7, 6, 5, 4, 3, 2, 1}};
}

GUID BlockId(size_t block) {
    return {.data1 = static_cast<uint32_t>(block), .data2 = 0xB10C};
}

std::vector<std::byte> WriteTable(const Table& table) {
    const std::vector<BitWriter> columns = WriteColumns(table);
    // The first generation shares only the encoded columns; the sections below are not built for
    // it.
    if (table.generation == Generation::first) return WriteFirstDatabase(table, columns);
    std::vector<Section> sections{{kCodingsSection, WriteCodings(table)},
                                  {kFieldsSection, WriteFields(table)},
                                  {kBlocksSection, WriteDirectory(table, columns, 0)}};
    // The directory is part of the container whose size it needs. It is first written with offsets
    // from 0 to measure that size, then replaced through `back()`, so it has to be the last
    // section and must keep its length.
    const auto columnsStart = static_cast<uint32_t>(WriteContainer(table.header, sections).size());
    sections.back().bits = WriteDirectory(table, columns, columnsStart);
    std::vector<std::byte> file = WriteContainer(table.header, sections);
    for (const BitWriter& column : columns)
        Append(file, column);
    return file;
}

void Table::SetBlocks(size_t records, uint32_t recordsPerBlock) {
    // Replaces any earlier division. 10 records in blocks of 4 give 4, 4 and 2, while 8 give 4 and
    // 4 without an empty block at the end. `recordsPerBlock` must not be 0.
    recordCounts.assign(records / recordsPerBlock, recordsPerBlock);
    if (records % recordsPerBlock != 0)
        recordCounts.push_back(static_cast<uint32_t>(records % recordsPerBlock));
}

void Table::AddField(std::string name, const GUID& type, BitWriter parameters, uint32_t flags) {
    // The number of codings so far is the index the next one will get. Callers therefore add the
    // field first and its coding right after; the other way round, the field would point one past
    // its own coding.
    fields.push_back(
        {std::move(name), type, static_cast<uint32_t>(codings.size()), flags, std::move(parameters)});
}

void Table::AddIntegers(std::string name, const std::vector<int32_t>& values, std::optional<int32_t> null) {
    // A null only affects the flag and the format. Records that have it stay in the column as
    // ordinary numbers, so the positions of records do not shift.
    AddField(std::move(name), Name(1, kInteger), WriteIntegerFormat(generation, kDigits, null),
             null ? kHasNull : 0);
    codings.push_back(CodeColumn<NumberWriter>(Name(1, "C682F4E4-5B79-421F-A3CC-1CA9632D5044"_guid), 4,
                                               ToUnsigned<uint32_t>(values),
                                               NumberRule{.generation = generation}));
}

void Table::AddWideIntegers(std::string name, const std::vector<int32_t>& values,
                            std::optional<int32_t> null) {
    // Type and rule do not go through Name, so they are those of the second generation whatever
    // the table says.
    AddField(std::move(name), kInteger, WriteIntegerFormat(generation, kDigits, null), null ? kHasNull : 0);
    codings.push_back(CodeColumn<NumberWriter>("9710052E-4565-493D-BDCB-5273C15C0C4C"_guid, 8,
                                               ToUnsigned<uint64_t>(values), NumberRule{.is64Bit = true}));
}

void Table::AddDecimals(std::string name, const std::vector<double>& values, uint32_t decimals,
                        std::optional<double> null) {
    AddField(std::move(name), Name(2, "850B72FE-5423-4BA1-8353-F36F7182AFA7"_guid),
             WriteDecimalFormat(generation, kDecimalDigits, decimals, null), null ? kHasNull : 0);
    codings.push_back(CodeColumn<FloatWriter>(
        Name(4, "0E64875A-36DB-41C6-A3C3-903230C0B589"_guid), 8, values,
        FloatRule{.generation = generation, .decimals = static_cast<int32_t>(decimals)}));
}

void Table::AddSpelledNumbers(std::string name, const std::vector<std::string>& values,
                              std::optional<uint32_t> decimals) {
    // The decimals choose only how the field is described; in both cases the values are stored as
    // words, spelled as they were given.
    if (decimals)
        AddField(std::move(name), Name(4, "61C94F03-60A1-46A5-A04E-4D2646B45185"_guid),
                 WriteDecimalFormat(generation, kDecimalDigits, *decimals, {}));
    else
        AddField(std::move(name), Name(3, "452B340D-AFE1-4FA7-AB2E-38D0D9CADE05"_guid),
                 WriteIntegerFormat(generation, kDigits, {}));
    AddWords(values);
}

void Table::AddTexts(std::string name, const std::vector<std::string>& values,
                     std::optional<uint32_t> length) {
    constexpr uint32_t kIsPadded = 0x1000;
    // Without a length, the longest value sets it and nothing is marked as padded. A given length
    // counts even if it is 0, as the optional is tested and not its value.
    AddField(std::move(name), Name(0, kText),
             WriteTextFormat(generation, {.length = length.value_or(CountMostBytes(values)),
                                          .isPadded = length.has_value()}),
             length ? kIsPadded : 0);
    AddWords(values);
}

void Table::AddNumberedTexts(std::string name, const std::vector<int32_t>& values,
                             std::optional<uint32_t> null) {
    constexpr uint32_t kIsNumber = 1 << 1;
    // Takes over the integer coding and then turns the new field into one of texts. The flags are
    // replaced as a whole, so the null has to be set here, not passed to AddIntegers.
    AddIntegers(std::move(name), values);
    Field& field = fields.back();
    field.type = Name(0, kText);
    field.flags = kIsNumber | (null ? kHasNull : 0);
    field.parameters = WriteTextFormat(generation, {.length = kDigits, .isNumber = true, .null = null});
}

void Table::AddWords(const std::vector<std::string>& values) {
    codings.push_back(CodeColumn<WordWriter>(Name(3, "DA04F9E9-58D7-451C-8227-427819ECE1DA"_guid),
                                             CountMostBytes(values), values,
                                             TextRule{.generation = generation}));
    codings.back().isVariable = true;
}

void Table::AddLines(std::string name, const std::vector<Shape>& shapes, double scale, double offsetX,
                     double offsetY) {
    constexpr uint32_t kHasKind = 1 << 4;
    // Scale and offsets go into the format only; the coding gets the shapes without them.
    AddField(std::move(name), Name(7, "846CDCA3-4144-4160-A6D3-E1C8D3C343CF"_guid),
             WriteLineFormat(generation, shapes, scale, offsetX, offsetY), kHasKind);
    codings.push_back(CodeColumn<ShapeWriter>(Name(72, "0F5BEE0B-7929-4836-AE31-688FE185842C"_guid), 36,
                                              shapes, ShapeRule{.generation = generation}));
}

}  // namespace writer
