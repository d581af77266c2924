#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "values/formulas/program.h"
#include "values/queries/query.h"
#include "values/records/common_database.h"

namespace formulas {

/// The value of a field in the first record of another table that meets a condition, or in its last record
/// when none does. The condition's parameters are computed from the formula's own record.
class CSecTableEvaluator final : public CFormulaEvaluatorI {
public:
    /// The condition knows the table's fields by their positions in the table.
    CSecTableEvaluator(CMyUnkPtr<CCommonDatabaseI> table, uint32_t field, CQueryOperI condition,
                       std::vector<CProgram> parameters);

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override;
    void Reset() override;

private:
    /// None when the record or its value cannot be read.
    using Answer = std::optional<CRDataType>;

    const Answer& Find();
    Answer Search();
    void BuildIndex();
    /// Calls `visit` with the records of the table in their order, until it answers true. False when a block
    /// cannot be read.
    template <class Visit>
    bool VisitRecords(Visit visit);
    Answer Read(XJ::CSTRecordI* record) const;

    static constexpr size_t kMostAnswers = 4096;  // kept of searches

    CMyUnkPtr<CCommonDatabaseI> table_;
    CQueryOperI condition_;
    std::vector<CProgram> parameters_;
    std::vector<uint32_t> fields_;  ///< read of the table: those of the condition, then the one asked for

    CRDataType room_;
    std::u16string key_;  ///< of the parameters
    /// By the keys of the parameters. A condition that only compares a field with a parameter is answered for
    /// all records at once; for others, searches are remembered.
    std::unordered_map<std::u16string, Answer> answers_;
    bool isIndexed_ = false;
    Answer otherwise_;  ///< for parameters that no record of the index meets; else of the last search
};

}  // namespace formulas
