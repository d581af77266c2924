#include "directions/network/street_rows.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"
#include "values/types/conversion.h"

bool TryReadTable(std::u16string_view path, const std::function<void()>& read) {
    CXJExceptionImpl error;
    if (TryRun(&error, read)) return true;
    ReportError(path, error.message.empty() ? u"This table cannot be read" : error.message);
    return false;
}

CStreetRows::CStreetRows(CMyUnkPtr<CCommonDatabaseI> table, std::span<const char16_t* const> fields)
    : records_(std::move(table)) {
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
    values.erase(std::unique(values.begin(), values.end()), values.end());
    Field& place = fields_[field];
    if (!place.index && !place.rows) place.index = records_.GetTable().GetFieldIndex(place.number);
    if (!place.index && !place.rows) ListRows(place);
    std::vector<uint32_t> rows;
    for (const uint32_t number : values) {
        const auto value = static_cast<int32_t>(number);
        if (place.index) {
            AddIndexedRows(field, value, rows);
            continue;
        }
        auto entry = std::ranges::lower_bound(*place.rows, value, {}, &Entry::value);
        for (; entry != place.rows->end() && entry->value == value; ++entry)
            rows.push_back(entry->row);
    }
    std::ranges::sort(rows);
    return rows;
}

std::vector<uint32_t> CStreetRows::FindAlong(uint32_t streetField, const CPathI& path) {
    std::vector<uint32_t> streets;
    for (const CPathElementI& element : path.elements)
        streets.push_back(element.street.number);
    return Find(streetField, std::move(streets));
}

void CStreetRows::AddIndexedRows(uint32_t field, int32_t value, std::vector<uint32_t>& rows) {
    const auto hits = fields_[field].index->FindRecords(value);
    if (!hits) return;
    for (const SRecordPlace place : hits->records) {
        const std::optional<uint32_t> row = records_.GetTable().MakeRecordID(place);
        if (row && (hits->isExact || ReadInt32Field(*row, field) == value)) rows.push_back(*row);
    }
}

void CStreetRows::ListRows(Field& field) {
    const CCommonDatabaseI& table = records_.GetTable();
    std::vector<Entry> rows;
    records_.GetTable().VisitRecords({{field.number}}, [&](SRecordPlace place, XJ::CSTRecordI& record) {
        const CRDataType* value = record.GetValue(0);
        const int32_t* number = value ? value->Get<int32_t>() : nullptr;
        const std::optional<uint32_t> row = table.MakeRecordID(place);
        if (number && row) rows.push_back({*number, *row});
    });
    std::ranges::sort(rows);
    field.rows = std::move(rows);
}

const CRDataType& CStreetRows::ReadField(uint32_t row, uint32_t field) {
    const CRDataType* value = records_.GetValue(row, fields_[field].position);
    ThrowIfNull(value);
    return *value;
}

int32_t CStreetRows::ReadInt32Field(uint32_t row, uint32_t field) {
    const int32_t* number = ReadField(row, field).Get<int32_t>();
    ThrowIfNull(number);
    return *number;
}

double CStreetRows::ReadDoubleField(uint32_t row, uint32_t field) {
    const std::optional<double> number = ValueToDouble(ReadField(row, field));
    ThrowIfFalse(number.has_value(), kXJMissing);
    return *number;
}

std::u16string CStreetRows::ReadTextField(uint32_t row, uint32_t field) {
    const CMyString* text = ReadField(row, field).Get<CMyString>();
    ThrowIfNull(text);
    return std::u16string(StrTrim(*text));
}

SStreetStretch CStreetRows::ReadStretch(uint32_t row, uint32_t firstField) {
    return {.level = static_cast<uint32_t>(ReadInt32Field(row, firstField)),
            .street = static_cast<uint32_t>(ReadInt32Field(row, firstField + 1)),
            .from = ReadDoubleField(row, firstField + 2),
            .to = ReadDoubleField(row, firstField + 3)};
}

void CStreetRows::Reset() {
    records_.Reset();
    records_.GetTable().ReleaseCaches();
}
