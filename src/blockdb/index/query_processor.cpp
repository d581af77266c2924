#include "blockdb/index/query_processor.h"

#include <utility>

#include "blockdb/index/query_calculator.h"
#include "blockdb/storage/database/block_set.h"
#include "framework/object/error.h"
#include "values/expressions/rec_test.h"

CKTFltrBlockIDBrowser CKTQueryProcessorI::Query(std::u16string_view condition, CMyUnkPtr<CKTBlockSetI> blocks,
                                                const CKTBrowsedBlocks* within) const {
    std::optional<SIndexHits> hits = CQueryCalculator(database_, caseSensitive_).Run(condition);
    if (!hits) ThrowNotSupportedException();
    if (within) hits->blocks = Intersect(hits->blocks, *within);
    if (hits->isExact) return CKTFltrBlockIDBrowser(std::move(hits->blocks));

    auto test = std::make_unique<CRecTest>();
    if (!test->Prepare(condition, caseSensitive_)) ThrowNotSupportedException();
    return CKTFltrBlockIDBrowser(std::move(hits->blocks), std::move(test), std::move(blocks));
}
