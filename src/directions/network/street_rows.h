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
    // In fractions of the street's length as its record stores it. The row is for who drives from one to the
    // other.
    double from;
    double to;
};

/// Reads a table whose rows tell something of streets, and finds them by integers.
class CStreetRows {
public:
    /// The fields are known by their places in the list. kXJMissing for a table that lacks one of them.
    CStreetRows(CMyUnkPtr<CCommonDatabaseI> table, std::span<const char16_t* const> fields);

    /// Whether the table has an index for a field.
    bool HasIndex(uint32_t field) const;
    /// The rows that have one of some values in a field, in the order of the table. kXJMissing for a field
    /// without integers.
    std::vector<uint32_t> Find(uint32_t field, std::vector<uint32_t> values);
    /// The same for the streets of a path. Streets of other levels have the same numbers.
    std::vector<uint32_t> FindAlong(uint32_t streetField, const CPathI& path);

    // kXJMissing for a value that cannot be read or is of another type.
    int32_t ReadInt32Field(uint32_t row, uint32_t field);
    double ReadDoubleField(uint32_t row, uint32_t field);
    /// Without white space around it.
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
        // Once somebody looks for a value: the table's index, or else a list of all rows by their values.
        CMyUnkPtr<CCommonDBFieldIndexI> index{};
        std::optional<std::vector<Entry>> rows{};
    };

    /// False when the field's index cannot tell.
    bool AddIndexedRows(uint32_t field, std::span<const uint32_t> values, std::vector<uint32_t>& rows);
    std::vector<Entry> ListRows(uint32_t field);

    const CRDataType& ReadField(uint32_t row, uint32_t field);
    /// Names the field in kXJMissing.
    template <class Value>
    const Value& Require(const Value* value, uint32_t field) const;

    CRouteDSTable records_;
    std::vector<Field> fields_{};
};
