#pragma once

#include <cstdint>
#include <memory>
#include <optional>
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

    /// Of the values it computes.
    const CDFieldType& GetResultFieldType() const { return type_; }

private:
    friend class Compiler;

    struct SInput {
        uint32_t field = 0;
        std::unique_ptr<CFormulaEvaluatorI> evaluator{};  ///< in place of a field
    };

    const CRDataType* Read(uint32_t index, SFormulaInput input, CRDataType& room);

    CArithmetic arithmetic_;
    std::vector<SInput> inputs_;
    std::optional<CDFieldType> column_{};  ///< of which the last input gives the values as they are
    CRDataType room_;
    CDFieldType type_;
    bool passesValue_ = true;  ///< of the only input, which need not be a number
};

}  // namespace formulas
