#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/text/compare.h"

// The rows of constant tables; null when there is none.

template <class Row>
constexpr const Row* FindByCode(std::span<const Row> rows, uint32_t code) {
    for (const Row& row : rows)
        if (row.code == code) return &row;
    return nullptr;
}

/// By either name, in any letter case. Rows may lack names.
template <class Row>
const Row* FindByName(std::span<const Row> rows, std::u16string_view name) {
    for (const Row& row : rows)
        if (!name.empty() && (StrEqualNoCase(row.wktName, name) || StrEqualNoCase(row.epsgName, name)))
            return &row;
    return nullptr;
}
