#pragma once

#include <cstdint>
#include <string_view>

#include "blockdb/index/filtered_browser.h"
#include "blockdb/index/index.h"
#include "values/expressions/expression.h"

class CKTIndexesI;
class CKTLLDatabaseXI;

/// Answers which records of a database meet a condition on their fields, see rec_test.h. Indexes make it
/// faster; the answer is the same without them.
class CKTQueryProcessorI {
public:
    using ParameterSource = expressions::CExpression::ParameterSource;

    /// The database and its indexes must outlive the processor.
    CKTQueryProcessorI(CKTLLDatabaseXI& database, const CKTIndexesI& indexes)
        : database_(database), indexes_(indexes) {}

    /// Whether letter case counts where texts are compared. It does by default.
    void SetCaseSensitive(bool caseSensitive) { caseSensitive_ = caseSensitive; }

    /// Selects among all records or those of `within`, and reads them through `blocks`, which must be of this
    /// database. Throws when the text is no condition that its records can meet.
    CKTFltrBlockIDBrowser Query(std::u16string_view condition, CMyUnkPtr<CKTBlockSetI> blocks,
                                const CKTBrowsedBlocks* within = nullptr) const;
    /// The same for a condition that the index descriptor has stored, see indexes.h, with values for its
    /// parameters.
    CKTFltrBlockIDBrowser RunStoredQuery(uint32_t id, const ParameterSource& parameters,
                                         CMyUnkPtr<CKTBlockSetI> blocks,
                                         const CKTBrowsedBlocks* within = nullptr) const;

private:
    CKTFltrBlockIDBrowser Select(std::optional<SIndexHits> hits, std::u16string_view condition,
                                 const ParameterSource& parameters, CMyUnkPtr<CKTBlockSetI> blocks,
                                 const CKTBrowsedBlocks* within) const;

    CKTLLDatabaseXI& database_;
    const CKTIndexesI& indexes_;
    bool caseSensitive_ = true;
};
