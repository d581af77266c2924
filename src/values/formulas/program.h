#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "values/formulas/arithmetic.h"
#include "values/formulas/evaluator.h"
#include "values/types/field_type.h"

namespace formulas {

/// A compiled formula: arithmetic over fields and over what other evaluators answer.
class CProgram final : public CFormulaEvaluatorI {
public:
    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override;
    void Reset() override;

    /// As what its values are defined.
    const CDFieldType& GetResultFieldType() const { return type_; }
    bool GivesNothing() const { return arithmetic_.GivesNothing(); }

private:
    friend class Compiler;

    struct SInput {
        uint32_t field = 0;
        std::unique_ptr<CFormulaEvaluatorI> evaluator{};  ///< in place of a field
    };

    const CRDataType* Read(uint32_t index, SFormulaInput input, CRDataType& room);

    CArithmetic arithmetic_;
    std::vector<SInput> inputs_;
    CRDataType room_;
    CDFieldType type_;
    /// Gives the value of its only input. Columns of numbers stay such whatever their definition, and so do
    /// words.
    bool passesValue_ = true;
    bool isLimit_ = false;  ///< gives nothing where all inputs are null or blank
};

}  // namespace formulas
