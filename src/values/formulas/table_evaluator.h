#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "values/formulas/hash_index.h"
#include "values/formulas/program.h"
#include "values/queries/query.h"
#include "values/records/record_reader.h"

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
    using Answers = std::unordered_map<std::u16string, CRDataType>;  ///< by the keys of the parameters

    /// Finds the record by the key of the parameters.
    Answer LookUp();
    /// Tests record after record.
    Answer Search();
    Answers::iterator Remember(CRDataType answer);

    bool IndexBlock();
    /// Calls `visit` with the records of a block in their order, until it answers true. False when the block
    /// cannot be read.
    template <class Visit>
    bool VisitRecords(uint32_t block, Visit visit);
    Answer Read(XJ::CSTRecordI& record) const;

    /// Look-ups come in any order, and the columns of a block would be decoded each time.
    static constexpr size_t kMostBlocks = 8192;

    CQueryOperI condition_;
    std::vector<CProgram> parameters_;
    CRouteDSTable records_;  ///< with the fields of the condition, then the one asked for
    uint32_t field_;         ///< the position of the latter

    CRDataType room_;
    std::u16string key_;  ///< of the parameters
    Answers answers_;     ///< the last ones
    size_t answerBytes_ = 0;

    // The first blocks of the table, as many as look-ups have needed so far.
    CHashIndex index_;  ///< the positions of their records, by the keys that meet the condition
    uint32_t indexedBlocks_ = 0;
    uint32_t indexedRecords_ = 0;
};

}  // namespace formulas
