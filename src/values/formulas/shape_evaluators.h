#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "values/formulas/evaluator.h"
#include "values/records/convertors.h"

namespace formulas {

/// What formulas can ask of the first part of a record's shape.
enum class ShapeFunction {
    length,
    firstX,
    firstY,
    lastX,
    lastY,
    fromAzimuth,  ///< the direction in which a line leaves its first point, in degrees clockwise from north
    toAzimuth,    ///< in which it reaches its last point
};

std::optional<ShapeFunction> FindShapeFunction(std::u16string_view name);

/// `field` is a field of shapes of the given type.
std::unique_ptr<CFormulaEvaluatorI> MakeShapeEvaluator(ShapeFunction function, uint32_t field,
                                                       const CDFieldType& type, const LineLength& length);

/// Gives the converted values of a field.
std::unique_ptr<CFormulaEvaluatorI> MakeFieldEvaluator(uint32_t field,
                                                       std::unique_ptr<CRDataTypeConvertorI> convertor);

}  // namespace formulas
