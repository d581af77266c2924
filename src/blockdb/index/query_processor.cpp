/*
 * Joins the two halves of a query: indexes narrow down the records, and a record test settles what
 * they leave open. Query computes the hits from the text, RunStoredQuery gets them from the index
 * of a stored condition, and both pass them to Select. Select builds the test only for hits that
 * are not exact.
 */
#include "blockdb/index/query_processor.h"

#include <utility>

#include "blockdb/index/attribute_index.h"
#include "blockdb/index/indexes.h"
#include "blockdb/index/query_calculator.h"
#include "blockdb/storage/database/block_set.h"
#include "framework/object/error.h"
#include "values/expressions/rec_test.h"

CKTFltrBlockIDBrowser CKTQueryProcessorI::Query(std::u16string_view condition, CMyUnkPtr<CKTBlockSetI> blocks,
                                                const CKTBrowsedBlocks* within) const {
    // Calculator and test both hold every constant of a long list, so the calculator goes before the test
    // comes.
    std::optional<SIndexHits> hits = CQueryCalculator(database_, indexes_, caseSensitive_).Run(condition);
    return Select(std::move(hits), condition, {}, std::move(blocks), within);
}

CKTFltrBlockIDBrowser CKTQueryProcessorI::RunStoredQuery(uint32_t id, const ParameterSource& parameters,
                                                         CMyUnkPtr<CKTBlockSetI> blocks,
                                                         const CKTBrowsedBlocks* within) const {
    // Ids are positions in the list of stored queries, so the bound is checked before the access.
    if (id >= indexes_.GetStoredQueries().size()) ThrowNotSupportedException();
    const CKTStoredQueryI& query = indexes_.GetStoredQueries()[id];
    return Select(query.index->Evaluate(parameters), query.formula, parameters, std::move(blocks), within);
}

CKTFltrBlockIDBrowser CKTQueryProcessorI::Select(std::optional<SIndexHits> hits,
                                                 std::u16string_view condition,
                                                 const ParameterSource& parameters,
                                                 CMyUnkPtr<CKTBlockSetI> blocks,
                                                 const CKTBrowsedBlocks* within) const {
    if (!hits) ThrowNotSupportedException();
    // An exact answer stays exact when cut down to `within`, so this can precede the choice below.
    if (within) hits->blocks = Intersect(hits->blocks, *within);
    // No record has to be read to decide exact hits, so `blocks` is not handed on and the
    // condition is not prepared.
    if (hits->isExact) return CKTFltrBlockIDBrowser(std::move(hits->blocks));

    auto test = std::make_unique<CRecTest>();
    // The test must use the same letter case rule and parameters as the lookup.
    if (!test->Prepare(condition, caseSensitive_, parameters)) ThrowNotSupportedException();
    return CKTFltrBlockIDBrowser(std::move(hits->blocks), std::move(test), std::move(blocks));
}
