#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "blockdb/index/index.h"
#include "values/expressions/expression.h"

class CKTIndexesI;
class CKTLLDatabaseXI;

/// Answers a condition on the fields of a database from its indexes, without reading records. Every
/// comparison of a field with constants gives what an index finds, and logical operators combine that. Where
/// no index can tell, all blocks are candidates: what a condition means is up to the test of records, see
/// rec_test.h, and indexes only spare it work.
class CQueryCalculator : private expressions::CExpression {
public:
    /// Throws when the blocks of the database cannot be read.
    CQueryCalculator(CKTLLDatabaseXI& database, const CKTIndexesI& indexes, bool caseSensitive);

    /// Can be called once. None when the text is no condition on fields of the database.
    std::optional<SIndexHits> Run(std::u16string_view condition);

private:
    using CToken = expressions::CToken;
    using SOperandValue = expressions::SOperandValue;

    // An operand is a constant, a result by its position in `hits_`, or has no value, as fields have none
    // while no record is read.
    SOperandValue EvalArithmetic(const CToken& token, Operands operands) override;
    SOperandValue EvalUnary(const CToken& token, Operands operands) override;
    SOperandValue EvalLogical(const CToken& token, Operands operands) override;
    SOperandValue EvalNot(const CToken& token, Operands operands) override;
    SOperandValue EvalCompare(const CToken& token, Operands operands) override;
    SOperandValue EvalFunction(const CToken& token, Operands operands) override;
    SOperandValue EvalIn(const CToken& token, Operands operands);

    SIndexHits Search(const SOperandValue& field, ClauseKind clause, Operands constants);
    /// None when the field cannot be compared with the constant through an index.
    std::optional<CRDataType> ToFieldValue(uint32_t field, const SOperandValue& constant) const;
    SIndexHits Candidates() const { return {.blocks = allBlocks_, .isExact = false}; }
    SIndexHits AllOrNone(bool all) const;
    SIndexHits Negate(const SIndexHits& hits) const;

    SOperandValue Keep(SIndexHits hits);
    SIndexHits Take(const SOperandValue& condition);

    CKTLLDatabaseXI& database_;
    const CKTIndexesI& indexes_;
    bool caseSensitive_;
    CKTBrowsedBlocks allBlocks_;
    std::vector<uint32_t> fieldNumbers_;
    std::vector<SIndexHits> hits_;
};
