/*
 * Builds an xBase table as one string: a header of 32 bytes, 32 more for each field, an end mark,
 * then the rows in a fixed width.
 */
#include "tables/dbf_writer.h"

std::string WriteDbf(const std::vector<DbfField>& fields, const std::vector<std::vector<std::string>>& rows) {
    std::string file;
    const auto append = [&](size_t number, size_t bytes) {
        for (size_t i = 0; i < bytes; ++i)
            file += static_cast<char>(number >> 8 * i);
    };
    // Counts the blank before a row as well, so fields of 3 and 5 bytes give records of 9.
    size_t recordLength = 1;
    for (const DbfField& field : fields)
        recordLength += field.length;
    file = "\x03\x18\x0C\x18";  // version, 24 December 2024
    append(rows.size(), 4);
    append(32 + 32 * fields.size() + 1, 2);
    append(recordLength, 2);
    file.append(20, '\0');
    for (const DbfField& field : fields) {
        std::string name = field.name;
        name.resize(11);
        file += name + field.letter + std::string(4, '\0');
        append(field.length, 1);
        append(field.decimals, 1);
        file.append(14, '\0');
    }
    file += '\x0D';
    for (const std::vector<std::string>& row : rows) {
        file += ' ';
        for (size_t i = 0; i < fields.size(); ++i) {
            std::string text = row[i];
            // Pads short texts and cuts longer ones, as readers find a field by its offset.
            text.resize(fields[i].length, ' ');
            file += text;
        }
    }
    return file + '\x1A';
}
