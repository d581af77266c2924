#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "values/types/field_type.h"

class CCommonDatabaseI;

/// How a field is compared.
enum class QueryKind : uint32_t { number, text, date, other };

/// A field that a query text may name.
struct SQueryField {
    std::u16string name;
    uint32_t number = 0;  ///< by which its table knows it; of a parameter, its position
    QueryKind kind = QueryKind::other;
};

QueryKind GetQueryKind(const CDFieldType& type);

/// The fields of a table, each named with a prefix such as "Streets." or with none.
std::vector<SQueryField> GetQueryFields(const CCommonDatabaseI& table, std::u16string_view prefix = {});
