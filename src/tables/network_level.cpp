#include "tables/network_level.h"

CNetLevelCommonDB::CNetLevelCommonDB(CMyUnkPtr<CKTBlockSetI> blocks, CFormulaFieldFactory formulas)
    : CCommonDbKTBaseImp(std::move(blocks)), formulas_(std::move(formulas)) {
    formulas_.fields = GetDatabase().GetFields();
}

bool CNetLevelCommonDB::AddFormulaField(std::u16string_view name, FormulaKind kind,
                                        std::u16string_view formula) {
    std::optional<CFormulaFieldI> value = formulas_.Compile(kind, formula);
    if (!value) return false;
    AddField(name, std::move(*value));
    return true;
}
