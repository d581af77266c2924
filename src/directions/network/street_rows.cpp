/*
 * Finds the rows of a table by integers and reads their fields as integers, numbers, texts or
 * stretches. A search uses the table's index for the field where one can be read, and else a
 * sorted list of all rows that is made on first need and kept in the field. Values pass through
 * Require, so one that cannot be read ends in an exception that names the field.
 */
#include "directions/network/street_rows.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/truncate.h"
#include "values/types/conversion.h"

CStreetRows::CStreetRows(CMyUnkPtr<CCommonDatabaseI> table, std::span<const char16_t* const> fields)
    : records_(std::move(table)) {
    // The place of a name in this list becomes its place in fields_, so the order must not change
    // here. The table has been moved into records_ and is reached through it.
    for (const std::u16string_view name : fields) {
        const std::optional<uint32_t> number = records_.GetTable().FindField(name);
        if (!number) ThrowXJException(kXJMissing, {}, u"This table lacks the field " + std::u16string(name));
        fields_.push_back({.number = *number, .position = records_.AddField(*number)});
    }
}

bool CStreetRows::HasIndex(uint32_t field) const {
    return static_cast<bool>(records_.GetTable().GetFieldIndex(fields_[field].number));
}

std::vector<uint32_t> CStreetRows::Find(uint32_t field, std::vector<uint32_t> values) {
    std::ranges::sort(values);
    // Without this, a value given twice would list its rows twice.
    values.erase(std::unique(values.begin(), values.end()), values.end());
    Field& place = fields_[field];
    // After an index has failed, the list of rows is set, so the index is not asked for again.
    if (!place.index && !place.rows) place.index = records_.GetTable().GetFieldIndex(place.number);
    std::vector<uint32_t> rows;
    if (!place.index || !AddIndexedRows(field, values, rows)) {
        place.index = {};
        if (!place.rows) place.rows = ListRows(field);
        // The index may have failed after some values had already added their rows.
        rows.clear();
        for (const uint32_t number : values) {
            const auto value = static_cast<int32_t>(number);
            // With the entries (3, 7), (5, 1) and (5, 4), the value 5 starts at (5, 1) and gives
            // the rows 1 and 4.
            auto entry = std::ranges::lower_bound(*place.rows, value, {}, &Entry::value);
            for (; entry != place.rows->end() && entry->value == value; ++entry)
                rows.push_back(entry->row);
        }
    }
    // Rows come in by value until here: 3 and 5 above give 7, 1, 4, which becomes 1, 4, 7.
    std::ranges::sort(rows);
    return rows;
}

std::vector<uint32_t> CStreetRows::FindAlong(uint32_t streetField, const CPathI& path) {
    std::vector<uint32_t> streets;
    for (const CPathElementI& element : path.elements)
        streets.push_back(element.street.number);
    // Levels are not compared, so callers have to check them, as with SStreetStretch::IsOn.
    return Find(streetField, std::move(streets));
}

bool CStreetRows::AddIndexedRows(uint32_t field, std::span<const uint32_t> values,
                                 std::vector<uint32_t>& rows) {
    for (const uint32_t value : values) {
        const auto places = fields_[field].index->FindRecords(static_cast<int32_t>(value));
        // Rows of earlier values stay in the list; the caller has to drop them.
        if (!places) return false;
        for (const SRecordPlace place : *places)
            if (const std::optional<uint32_t> row = records_.GetTable().MakeRecordID(place))
                rows.push_back(*row);
    }
    return true;
}

std::vector<CStreetRows::Entry> CStreetRows::ListRows(uint32_t field) {
    const CCommonDatabaseI& table = records_.GetTable();
    std::vector<Entry> rows;
    records_.GetTable().VisitRecords({{fields_[field].number}},
                                     [&](SRecordPlace place, XJ::CSTRecordI& record) {
                                         const CRDataType& value = Require(record.GetValue(0), field);
                                         const std::optional<uint32_t> row = table.MakeRecordID(place);
                                         if (row && !value.IsNull())
                                             rows.push_back({ReadInteger(value, field), *row});
                                     });
    // Entries compare by value first and then by row, as their members are ordered. The binary
    // search in Find depends on it.
    std::ranges::sort(rows);
    return rows;
}

template <class Value>
const Value& CStreetRows::Require(const Value* value, uint32_t field) const {
    if (value) return *value;
    // This call must not return, as there is nothing to refer to after it.
    records_.GetTable().ThrowUnreadable(fields_[field].number);
}

const CRDataType& CStreetRows::ReadField(uint32_t row, uint32_t field) {
    return Require(records_.GetValue(row, fields_[field].position), field);
}

int32_t CStreetRows::ReadInteger(const CRDataType& value, uint32_t field) const {
    if (const auto* integer = value.Get<int32_t>()) return *integer;
    const std::optional<double> number = NumberUnlessWord(value);
    const auto integer = TruncateTo<int32_t>(number.value_or(0.0));
    // 12.0 gives 12 and passes, while 12.5 is cut to 12, differs and throws. A value that is no
    // number throws too: the empty optional does not equal the 0 put in for it.
    return Require(number == integer ? &integer : nullptr, field);
}

int32_t CStreetRows::ReadInt32Field(uint32_t row, uint32_t field) {
    return ReadInteger(ReadField(row, field), field);
}

double CStreetRows::ReadDoubleField(uint32_t row, uint32_t field) {
    const std::optional<double> number = NumberUnlessWord(ReadField(row, field));
    return Require(number ? &*number : nullptr, field);
}

std::u16string CStreetRows::ReadTextField(uint32_t row, uint32_t field) {
    const std::optional<std::u16string> text = ValueToText(ReadField(row, field));
    return StrSqueeze(Require(text ? &*text : nullptr, field));
}

SStreetStretch CStreetRows::ReadStretch(uint32_t row, uint32_t firstField) {
    // The four fields must follow each other in the list given to the constructor.
    return {.level = static_cast<uint32_t>(ReadInt32Field(row, firstField)),
            .street = static_cast<uint32_t>(ReadInt32Field(row, firstField + 1)),
            .from = ReadDoubleField(row, firstField + 2),
            .to = ReadDoubleField(row, firstField + 3)};
}

void CStreetRows::Reset() {
    for (const Field& field : fields_)
        if (field.index) field.index->ReleaseCaches();
    records_.Reset();
    records_.GetTable().ReleaseCaches();
}
