#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "directions/path/path.h"
#include "values/records/record_reader.h"

/// A stretch of a street, as tables about streets name it.
struct SStreetStretch {
    bool IsOn(const SDirNetElement& element) const {
        return element.kind == SDirNetElement::Kind::street && level == element.level &&
               street == element.number;
    }

    uint32_t level;
    uint32_t street;
    // In fractions of the street's length as its record stores it. The row holds for the direction from
    // `from` to `to`.
    double from;
    double to;
};

/// Reads a table about streets, and finds its rows by integers such as the number of a street.
class CStreetRows {
public:
    /// The other functions name fields by their places in this list. kXJMissing for a table that lacks one of
    /// them.
    CStreetRows(CMyUnkPtr<CCommonDatabaseI> table, std::span<const char16_t* const> fields);

    /// Whether the table has an index for a field.
    bool HasIndex(uint32_t field) const;
    /// The rows whose field has one of the values, in the order of the table. kXJMissing for a field without
    /// integers.
    std::vector<uint32_t> Find(uint32_t field, std::vector<uint32_t> values);
    /// The rows about the streets of a path, by the field with their numbers. As streets of all levels have
    /// the same numbers, there may be rows about others among them.
    std::vector<uint32_t> FindAlong(uint32_t streetField, const CPathI& path);

    // kXJMissing for a value that cannot be read, or as no number where one is wanted.
    int32_t ReadInt32Field(uint32_t row, uint32_t field);
    double ReadDoubleField(uint32_t row, uint32_t field);
    /// Without white space around it, and with one blank for several.
    std::u16string ReadTextField(uint32_t row, uint32_t field);
    /// From four fields: level, street, and the places where the stretch begins and ends.
    SStreetStretch ReadStretch(uint32_t row, uint32_t firstField);

    /// Releases what was read of the table.
    void Reset();

private:
    struct Entry {
        friend auto operator<=>(const Entry&, const Entry&) = default;

        int32_t value;
        uint32_t row;
    };
    struct Field {
        uint32_t number;    ///< in the table
        uint32_t position;  ///< in what is read of a row
        // Set by the first search in the field: the table's index, or else a list of all rows by their
        // values.
        CMyUnkPtr<CCommonDBFieldIndexI> index{};
        std::optional<std::vector<Entry>> rows{};
    };

    /// False when the field's index cannot be read.
    bool AddIndexedRows(uint32_t field, std::span<const uint32_t> values, std::vector<uint32_t>& rows);
    std::vector<Entry> ListRows(uint32_t field);

    const CRDataType& ReadField(uint32_t row, uint32_t field);
    /// However the table stores it.
    int32_t ReadInteger(const CRDataType& value, uint32_t field) const;
    /// Throws kXJMissing with the name of the field when the value is null.
    template <class Value>
    const Value& Require(const Value* value, uint32_t field) const;

    CRouteDSTable records_;
    std::vector<Field> fields_{};
};
