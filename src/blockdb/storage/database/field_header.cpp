/*
 * Keeps the columns and fields of an open database and answers questions about them by position,
 * id or name. The constructor counts how many fields draw on each column, and IsCodingExclusive
 * relies on these counts. The virtual object id field is appended later, so the positions of
 * stored fields stay as they were.
 */
#include "blockdb/storage/database/field_header.h"

#include <algorithm>

#include "framework/text/compare.h"

CCfHeaderI::CCfHeaderI(std::vector<SFieldFormatRec> codings, std::vector<SFieldDefRec> fields,
                       uint32_t codePage)
    : codings_(std::move(codings)), fields_(std::move(fields)), codePage_(codePage) {
    // A field whose coding is no valid position, such as kNoCoding, counts for no column.
    for (const SFieldDefRec& field : fields_)
        if (field.coding < codings_.size()) ++codings_[field.coding].useCount;
}

void CCfHeaderI::AddObjectIdField(std::u16string_view name) {
    const auto hasName = [&](const SFieldDefRec& field) { return StrEqualNoCase(field.name, name); };
    if (name.empty() || std::ranges::any_of(fields_, hasName)) return;
    // Taken before the push, the count is the position of the new field: 5 after five stored
    // fields, 0 to 4.
    objectIdField_ = GetFieldCount();
    SFieldDefRec field{.id = {}, .name = name, .valueWidth = 4, .format = {}};
    field.format.type = {.type = CDFieldType::UINT32};
    fields_.push_back(std::move(field));
}

std::optional<uint32_t> CCfHeaderI::FindField(const GUID& id) const {
    const auto field = std::ranges::find(fields_, id, &SFieldDefRec::id);
    if (field == fields_.end()) return std::nullopt;
    return static_cast<uint32_t>(field - fields_.begin());
}

std::optional<uint32_t> CCfHeaderI::FindField(std::u16string_view name) const {
    const auto field = std::ranges::find_if(
        fields_, [&](const SFieldDefRec& each) { return StrEqualNoCase(each.name, name); });
    if (field == fields_.end()) return std::nullopt;
    return static_cast<uint32_t>(field - fields_.begin());
}

bool CCfHeaderI::HasShapeField() const {
    return std::ranges::any_of(fields_, &SFieldDefRec::IsShape);
}

bool CCfHeaderI::IsCodingExclusive(uint32_t field) const {
    if (field >= fields_.size() || !fields_[field].format.isExclusiveText) return false;
    const uint32_t coding = fields_[field].coding;
    // The constructor has counted this field itself, so a column of its own has a useCount of 1.
    return coding < codings_.size() && codings_[coding].useCount < 2;
}
