#include "tables/network_level.h"

#include <algorithm>

CNetLevelCommonDB::CNetLevelCommonDB(CMyUnkPtr<CKTBlockSetI> blocks, CFormulaFieldFactory formulas)
    : CCommonDbKTBaseImp(std::move(blocks)), formulas_(std::move(formulas)) {
    formulas_.fields = GetDatabase().GetFields();
}

std::optional<uint32_t> CNetLevelCommonDB::AddFormulaField(std::u16string_view name, FormulaKind kind,
                                                           std::u16string_view formula) {
    std::optional<CFormulaFieldI> value;
    if (kind == FormulaKind::geometry && formula.empty()) {
        const auto shapes = std::ranges::find_if(formulas_.fields,
                                                 [](const CAttField& field) { return field.type.IsShape(); });
        if (shapes != formulas_.fields.end()) value = ShowField(*shapes);
    } else {
        value = formulas_.Compile(kind, formula);
    }
    if (!value) return std::nullopt;
    AddField(name, std::move(*value));
    return GetFieldCount() - 1;
}
