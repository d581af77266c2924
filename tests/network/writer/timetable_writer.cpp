/*
 * Turns rows into columns of 32-bit integers and writes three files under one name: the table, an
 * index of its elements and a descriptor that lists the index. Rows keep the order in which they
 * are given. The index comes from the same vector as the EID column, so its positions agree with
 * the rows.
 */
#include "network/writer/timetable_writer.h"

#include <fstream>
#include <span>

#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"

namespace writer {

// Stands for a row without a number, so no real number may equal it.
constexpr int32_t kNoNumber = -999;

void WriteTimetable(const std::filesystem::path& folder, const std::string& name,
                    const std::vector<TimetableRow>& rows, const std::string& field, uint32_t rowsPerBlock) {
    const auto column = [&](auto valueOf) {
        std::vector<int32_t> values;
        for (const TimetableRow& row : rows)
            values.push_back(static_cast<int32_t>(valueOf(row)));
        return values;
    };
    const std::vector<int32_t> elements = column([](const TimetableRow& row) { return row.element; });
    Table table;
    table.SetBlocks(rows.size(), rowsPerBlock);
    table.AddIntegers("EID", elements);
    table.AddIntegers("Level", column([](const TimetableRow& row) { return row.level; }));
    table.AddIntegers("Start", column([](const TimetableRow& row) { return row.start; }));
    table.AddIntegers("Stop", column([](const TimetableRow& row) { return row.stop; }));
    table.AddIntegers(field, column([](const TimetableRow& row) { return row.number.value_or(kNoNumber); }),
                      kNoNumber);

    // The stream is a temporary, so each file is closed before the next one is written.
    const auto write = [&](const std::string& extension, std::span<const std::byte> bytes) {
        std::ofstream(folder / (name + extension), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    };
    write(".rdc", WriteTable(table));
    write(".idx", WriteAttributeIndex(IndexNumbers(0, elements)));
    // Listed by name alone, without the folder.
    const std::string indexes[] = {name + ".idx"};
    const std::string descriptor = WriteIndexDescriptor(indexes);
    write(".idi", std::as_bytes(std::span(descriptor)));
}

}  // namespace writer
