#pragma once

#include <string>

#include "tables/street_table.h"

/// A level of a network as a table. It has no fields of its own: its users add those they need, as formulas
/// over the level's street database.
class CNetLevelCommonDB : public CCommonDbKTBaseImp {
public:
    /// `formulas` says under which name formulas know the street database, and what else they may name.
    /// `descriptor` is the file that has them, for messages.
    CNetLevelCommonDB(CMyUnkPtr<CKTBlockSetI> blocks, CFormulaFieldFactory formulas,
                      std::u16string descriptor = {});

    /// Without a formula, a geometry gives the shapes of the database.
    std::optional<uint32_t> AddFormulaField(std::u16string_view name, FormulaKind kind,
                                            std::u16string_view formula) override;

protected:
    ~CNetLevelCommonDB() = default;

private:
    CFormulaFieldFactory formulas_;
    std::u16string descriptor_;
};
