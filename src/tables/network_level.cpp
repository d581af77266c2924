/*
 * Lets users of a level add computed fields to it: a formula is compiled against the street
 * database, and the result joins the table as its last field.
 */
#include "tables/network_level.h"

#include <algorithm>

#include "framework/util/error_report.h"

CNetLevelCommonDB::CNetLevelCommonDB(CMyUnkPtr<CKTBlockSetI> blocks, CFormulaFieldFactory formulas,
                                     std::u16string descriptor)
    : CCommonDbKTBaseImp(std::move(blocks)),
      formulas_(std::move(formulas)),
      descriptor_(std::move(descriptor)) {
    // The fields come from the database that the base class was given, so they can be filled in
    // only once it is constructed.
    formulas_.fields = GetDatabase().GetFields();
}

std::optional<uint32_t> CNetLevelCommonDB::AddFormulaField(std::u16string_view name, FormulaKind kind,
                                                           std::u16string_view formula) {
    std::optional<CFormulaFieldI> value;
    if (kind == FormulaKind::geometry && formula.empty()) {
        // Of several fields with the same best rating, the first one is taken. A rating of 0 means
        // no shapes.
        const auto shapes = std::ranges::max_element(formulas_.fields, {}, RateShapes);
        if (shapes != formulas_.fields.end() && RateShapes(*shapes) > 0) value = ShowField(*shapes);
    } else {
        value = formulas_.Compile(kind, formula);
    }
    if (!value) return std::nullopt;
    // Such a field is still added, so the caller gets a position and only the message tells of the
    // trouble.
    if (value->GivesNothing())
        ReportError(descriptor_, std::u16string(u"The formula \"")
                                     .append(formula)
                                     .append(u"\" of ")
                                     .append(name)
                                     .append(u" gives nothing. Operators need a value on both sides. Behind "
                                             u"WHERE, fields need the names of their tables, and values need "
                                             u"quotes"));
    AddField(name, std::move(*value));
    return GetFieldCount() - 1;
}
