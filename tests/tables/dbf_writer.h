#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct DbfField {
    std::string name;
    char letter = 'C';
    uint8_t length = 1;
    uint8_t decimals = 0;
};

/// An xBase table with its rows as they are written, filled up with blanks on the right.
std::string WriteDbf(const std::vector<DbfField>& fields, const std::vector<std::vector<std::string>>& rows);
