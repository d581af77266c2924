#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/formulas/program.h"
#include "values/records/common_database.h"
#include "values/records/convertors.h"

// Fields of a table that are computed for each record by a formula:
//
//     Streets.Length / Streets.Speed * 60
//     Cost * (1 + 0.5)                                          Cost being another formula of the table
//     ShapeLen(Streets.Shape)                                   or the coordinates and directions of its ends
//     Speeds.Value WHERE (Speeds.Class = Streets.Class)         from the first such record of another table
//     True WHERE Streets.Class = '2' AND Streets.Speed > '50'   1 or 0
//
// Letter case does not matter. Within conditions the rules of query texts hold, see query.h.

/// A formula that others can use by its name.
struct SNetAttribute {
    std::u16string name;
    FormulaKind kind = FormulaKind::number;
    std::u16string formula;
};

struct SNamedTable {
    std::u16string name;
    CMyUnkPtr<CCommonDatabaseI> table;
};

/// A compiled formula. It belongs to one thread at a time.
class CFormulaFieldI {
public:
    /// As what the values are defined. Behind a definition as texts, a column of numbers still gives numbers.
    const CDFieldType& GetFieldType() const { return program_.GetResultFieldType(); }

    /// Whether a fault keeps the formula from giving any value.
    bool GivesNothing() const { return program_.GivesNothing(); }

    /// The numbers of the table's fields that the formula reads, each once.
    const std::vector<uint32_t>& GetFields() const { return fields_; }
    /// For a record that has these fields at the given positions. The value is one of the record's own or
    /// lies in `room`. Null when it cannot be computed.
    const CRDataType* Evaluate(XJ::CSTRecordI& record, std::span<const uint32_t> positions,
                               CRDataType& room) {
        return program_.Evaluate({record, positions.data()}, room);
    }
    /// Forgets what is remembered of other tables, which may have changed.
    void Reset() { program_.Reset(); }

private:
    friend struct CFormulaFieldFactory;

    CFormulaFieldI(formulas::CProgram program, std::vector<uint32_t> fields)
        : program_(std::move(program)), fields_(std::move(fields)) {}

    formulas::CProgram program_;
    std::vector<uint32_t> fields_;
};

/// Compiles the formulas of one table, from what they may name.
struct CFormulaFieldFactory {
    std::u16string tableName;
    std::vector<CAttField> fields;
    std::vector<SNetAttribute> attributes;
    std::vector<SNamedTable> otherTables;
    LineLength lineLength;  ///< behind ShapeLen
    size_t unitsRead = 0;   ///< by Compile, in the texts of formulas and of the attributes that they use

    /// None when the text has an unknown name, or when its parentheses do not match. Any other faulty formula
    /// compiles but gives nothing, so that a dataset opens in spite of it. For a geometry, the text can only
    /// be the name of a field of shapes.
    std::optional<CFormulaFieldI> Compile(FormulaKind kind, std::u16string_view formula);
    /// Gives the values of one field, through a convertor if there is one.
    static CFormulaFieldI Convert(const CAttField& field, std::unique_ptr<CRDataTypeConvertorI> convertor);
};
