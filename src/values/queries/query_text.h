#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/queries/query_fields.h"

/// The keywords of query texts.
enum class QueryOp : uint8_t {
    equal,
    notEqual,
    greater,
    greaterOrEqual,
    less,
    lessOrEqual,
    begins,
    contains,
    containsWord,
    containsNot,
    empty,
    notEmpty,
    inRange,
    outOfRange,
    oneOf,
    // Until here they compare.
    logicalAnd,
    logicalOr,
    andNot,
    orNot,
    logicalNot,
    openParenthesis,
    closeParenthesis,
};

/// What a field is compared with: a value written in the text, or a parameter.
struct SQueryValue {
    std::u16string text{};
    std::optional<uint32_t> parameter{};
};

/// One comparison, with two bounds for a range and any number of elements for a list, or a logical keyword.
struct SQueryItem {
    QueryOp op{};
    const SQueryField* field = nullptr;
    const SQueryField* otherField = nullptr;  ///< instead of values
    std::vector<SQueryValue> values;
};

struct SQueryNames {
    std::span<const SQueryField> fields;
    std::span<const SQueryField> parameters;
    bool inFormula = false;  ///< names are whole words, and values may stand in single quotes too
};

/// Reads a query text item by item; whether they make a condition is the compiler's business. A text that
/// cannot be read throws CException.
std::vector<SQueryItem> ParseQueryText(std::u16string_view text, const SQueryNames& names);
