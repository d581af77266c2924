/*
 * Holds the parts of the table interface that work the same for any storage, built on its virtual
 * methods for fields, blocks and records. Lookups by name or shape walk the field descriptions,
 * and the variants for required fields turn a missing result into an exception. Reading numbers
 * goes from block to record to value.
 */
#include "values/records/common_database.h"

#include <algorithm>
#include <limits>

#include "framework/text/compare.h"
#include "values/types/conversion.h"

std::vector<std::span<const SGeoPoint>> SBlockLines::GetParts(uint32_t index) const {
    std::span<const SGeoPoint> rest = GetLine(index);
    auto start = static_cast<uint32_t>(rest.data() - points.data());
    std::vector<std::span<const SGeoPoint>> parts;
    // The search starts behind the line's first point, since a gap there would cut off an empty
    // part. For a line of points 4 to 9 with gaps at 4 and 7, the parts are 4 to 6 and 7 to 9. A
    // record without a line gives one empty part.
    for (auto gap = std::ranges::upper_bound(gaps, start); gap != gaps.end() && *gap < ends[index]; ++gap) {
        parts.push_back(rest.first(*gap - start));
        rest = rest.subspan(*gap - start);
        start = *gap;
    }
    parts.push_back(rest);
    return parts;
}

std::optional<uint32_t> CCommonDatabaseI::FindField(std::u16string_view name) const {
    for (uint32_t field = 0; field < GetFieldCount(); ++field)
        if (StrEqualNoCase(GetFieldInfo(field)->name, name)) return field;
    return std::nullopt;
}

std::optional<uint32_t> CCommonDatabaseI::FindLastField(std::u16string_view name) const {
    // Tests before it decrements, so the unsigned index also ends properly at 0 and for a table
    // without fields.
    for (uint32_t field = GetFieldCount(); field-- > 0;)
        if (StrEqualNoCase(GetFieldInfo(field)->name, name)) return field;
    return std::nullopt;
}

uint32_t CCommonDatabaseI::GetLastField(std::u16string_view name) const {
    const std::optional<uint32_t> field = FindLastField(name);
    Require(field.has_value(), kXJMissing, {}, u"This table has no field " + std::u16string(name));
    return *field;
}

uint32_t RateShapes(const CAttField& field) {
    if (!field.type.IsShape()) return 0;
    if (field.type.shapeKind != ShapeKind::line) return 1;
    return StrEqualNoCase(field.name, u"SHAPE") ? 3 : 2;
}

std::optional<uint32_t> CCommonDatabaseI::FindShapeField() const {
    // Only a strictly higher rating replaces the best, so the first of equals wins and fields
    // rated 0 are never chosen.
    std::optional<uint32_t> best;
    uint32_t highest = 0;
    for (uint32_t field = 0; field < GetFieldCount(); ++field)
        if (const uint32_t rating = RateShapes(*GetFieldInfo(field)); rating > highest) {
            best = field;
            highest = rating;
        }
    return best;
}

uint32_t CCommonDatabaseI::GetShapeField() const {
    const std::optional<uint32_t> field = FindShapeField();
    Require(field.has_value(), kXJMissing, {}, u"The streets have no shapes");
    return *field;
}

void CCommonDatabaseI::ThrowUnreadable(uint32_t field) const {
    ThrowXJException(
        kXJMissing, {},
        u"The field " + std::u16string(GetFieldInfo(field)->name) + u" has values that cannot be read");
}

bool CCommonDatabaseI::AreAllBlocksValid() const {
    for (uint32_t block = 0; block < GetBlockCount(); ++block)
        if (!IsBlockValid(block)) return false;
    return true;
}

SBlockNumbers CCommonDatabaseI::ReadNumbers(uint32_t block, uint32_t field) {
    constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();
    SBlockNumbers read;
    const CMyUnkPtr<CCommonDatabaseBlockI> records = GetBlock(block, {&field, 1});
    // An unreadable block leaves the numbers empty. A record that cannot be read still adds NaN,
    // which keeps each number at its record's index.
    for (uint32_t index = 0; records && index < records->GetRecordCount(); ++index) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records->GetRecord(index);
        const CRDataType* value = record ? record->GetValue(0) : nullptr;
        const double number = value ? FormulaNumber(*value).value_or(kNoNumber) : kNoNumber;
        read.numbers.push_back(number);
        // The value is not null here, because without one the number is NaN, which never equals 0.
        const CMyString* text = number == 0.0 && read.word.empty() ? value->Get<CMyString>() : nullptr;
        if (text && !NumberUnlessWord(*value)) read.word = text->View();
    }
    return read;
}

std::optional<SRecordPlace> CCommonDatabaseI::FindRecord(uint32_t position) const {
    const std::optional<uint32_t> id = PositionToRecordID(position);
    return id ? CrackRecordID(*id) : std::nullopt;
}
