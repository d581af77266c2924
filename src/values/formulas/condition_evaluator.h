#pragma once

#include <vector>

#include "values/formulas/program.h"
#include "values/queries/query.h"

namespace formulas {

/// 1 for the records that meet a condition and 0 for the others, or the reverse.
class CBoolEvaluator final : public CFormulaEvaluatorI {
public:
    /// The condition knows the words by their positions.
    CBoolEvaluator(bool truth, CQueryOperI condition, std::vector<CProgram> words)
        : truth_(truth), condition_(std::move(condition)), words_(std::move(words)), room_(words_.size()) {}

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override;
    void Reset() override;

private:
    class Words;

    bool truth_;
    CQueryOperI condition_;
    std::vector<CProgram> words_;
    std::vector<CRDataType> room_;
};

}  // namespace formulas
