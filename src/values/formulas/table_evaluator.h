#pragma once

#include <string>
#include <vector>

#include "values/formulas/program.h"
#include "values/formulas/value_index.h"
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
    using Answer = CValueIndex::Value;

    const Answer& Find();
    Answer Search();
    bool IndexBlock(uint32_t block);
    /// Calls `visit` with the records of these blocks in their order, until it answers true. False when a
    /// block cannot be read.
    template <class Visit>
    bool VisitRecords(uint32_t firstBlock, uint32_t endBlock, Visit visit);
    Answer Read(XJ::CSTRecordI* record) const;

    static constexpr size_t kMaxIndexBytes = 128'000'000;
    static constexpr size_t kMaxSearches = 4096;  // whose answers are remembered

    CMyUnkPtr<CCommonDatabaseI> table_;
    CQueryOperI condition_;
    std::vector<CProgram> parameters_;
    std::vector<uint32_t> fields_;  ///< read of the table: those of the condition, then the one asked for

    CRDataType room_;
    std::u16string key_;  ///< of the parameters
    /// Answers a condition that only compares a field with a parameter, for the first blocks of the table: as
    /// many as look-ups have needed so far, and as there is room for.
    CValueIndex index_;
    uint32_t indexedBlocks_ = 0;
    Answer last_;           ///< of the last record in these blocks
    CValueIndex searched_;  ///< the answers of all other conditions and blocks
};

}  // namespace formulas
