#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "values/formulas/evaluator.h"
#include "values/types/field_type.h"

namespace formulas {

/// a / b; by zero the largest number of single precision with the sign of a, and 0 for 0 / 0.
double Divide(double a, double b);

/// A compiled formula: steps that compute with numbers.
class CProgram final : public CFormulaEvaluatorI {
public:
    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override;
    void Reset() override;

    /// Of the values it computes.
    const CDFieldType& GetResultFieldType() const { return type_; }

private:
    friend class Compiler;

    enum class Source : uint8_t { number, field, evaluator, computed };
    enum class Op : uint8_t { load, add, subtract, multiply, divide };
    /// Joins a value to the one computed last, or puts that aside and loads another. Most operators take
    /// their right side from where it stands; one that was computed is joined to the value put aside last.
    struct SStep {
        Op op{};
        Source source{};
        uint32_t index = 0;  ///< of the field or evaluator
        double number = 0.0;
    };

    bool Run(SFormulaInput input, double& number);
    const CRDataType* Read(const SStep& step, SFormulaInput input, CRDataType& room);

    static constexpr size_t kMostWaiting = 64;  // values put aside

    std::vector<SStep> steps_;
    std::vector<std::unique_ptr<CFormulaEvaluatorI>> evaluators_;
    CRDataType room_;
    CDFieldType type_;
    bool canRun_ = true;       ///< else the formula gives nothing, whatever the record
    bool passesValue_ = true;  ///< that the only step reads, which need not be a number
};

}  // namespace formulas
