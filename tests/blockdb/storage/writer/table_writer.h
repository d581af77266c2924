#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "blockdb/storage/writer/container_writer.h"
#include "blockdb/storage/writer/shape_writer.h"

namespace writer {

// Rules and types of the first generation are numbers. They stand in the first part of the ids here.

/// How the values of a column are compressed.
struct Coding {
    GUID rule;
    uint32_t width;  ///< bytes of a value; of a text, the most
    /// Writes the column of one block, from its first record on.
    std::function<BitWriter(size_t first, size_t count)> write;
    bool isVariable = false;  ///< said by files of the first generation only
};

/// A field and the parameters of its format, without the id of its coding.
struct Field {
    std::string name;
    GUID type;
    uint32_t coding = 0;
    uint32_t flags = 0;  ///< of the second generation
    BitWriter parameters{};
    uint32_t offset = 0;  ///< of the first generation
};

/// A table of a street database. Fields may share a coding.
struct Table {
    ContainerHeader header{};
    std::vector<uint32_t> recordCounts{};  ///< of each block
    std::vector<Coding> codings{};
    std::vector<Field> fields{};
    Generation generation = Generation::second;

    /// Full blocks, and what remains in the last one.
    void SetBlocks(size_t records, uint32_t recordsPerBlock);

    // Fields with a column of their own, of which they get the values of all records.
    /// Records with the value `null` have none.
    void AddIntegers(std::string name, const std::vector<int32_t>& values, std::optional<int32_t> null = {});
    /// Stored in 64 bits, in the second generation only.
    void AddWideIntegers(std::string name, const std::vector<int32_t>& values,
                         std::optional<int32_t> null = {});
    void AddDecimals(std::string name, const std::vector<double>& values, uint32_t decimals,
                     std::optional<double> null = {});
    /// Numbers that are stored as texts, with so many decimals or as integers.
    void AddSpelledNumbers(std::string name, const std::vector<std::string>& values,
                           std::optional<uint32_t> decimals = {});
    /// With a length, blanks fill them up to it.
    void AddTexts(std::string name, const std::vector<std::string>& values,
                  std::optional<uint32_t> length = {});
    /// Texts that are stored as integers.
    void AddNumberedTexts(std::string name, const std::vector<int32_t>& values,
                          std::optional<uint32_t> null = {});
    /// With the coordinates in units of `scale` from the offsets, which only the second generation has.
    void AddLines(std::string name, const std::vector<Shape>& shapes, double scale, double offsetX = 0,
                  double offsetY = 0);

private:
    /// What a type or a rule is called in the table's generation.
    GUID Name(uint32_t first, const GUID& second) const {
        return generation == Generation::first ? GUID{.data1 = first} : second;
    }
    /// The next coding to be added is the field's.
    void AddField(std::string name, const GUID& type, BitWriter parameters, uint32_t flags = 0);
    /// The coding of a field of texts.
    void AddWords(const std::vector<std::string>& values);
};

std::vector<std::byte> WriteTable(const Table& table);

// What other files know fields and blocks by.
GUID FieldId(size_t field);
GUID BlockId(size_t block);

/// The coding of a column whose blocks are written by a `Writer` of their values.
template <class Writer, class Value, class... Rule>
Coding CodeColumn(const GUID& rule, uint32_t width, std::vector<Value> values, Rule... how) {
    return {rule, width, [values = std::move(values), how...](size_t first, size_t count) {
                const auto begin = values.begin() + static_cast<std::ptrdiff_t>(first);
                Writer column(std::vector<Value>(begin, begin + static_cast<std::ptrdiff_t>(count)), how...);
                BitWriter bits;
                WriteColumn(bits, column, count);
                return bits;
            }};
}

}  // namespace writer
