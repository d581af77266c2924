#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "values/formulas/evaluator.h"
#include "values/types/field_type.h"

namespace QFormulaParser {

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

/// Measures a line in the unit that the dataset wants; none when it cannot.
using LineLength = std::function<std::optional<double>(std::span<const SGeoPoint>)>;

/// `field` is a field of shapes of the given type.
std::unique_ptr<CFormulaEvaluatorI> MakeShapeEvaluator(ShapeFunction function, uint32_t field,
                                                       const CDFieldType& type, const LineLength& length);

/// Gives the shapes of a field in double coordinates; `type` becomes their type.
std::unique_ptr<CFormulaEvaluatorI> MakeGeometryEvaluator(uint32_t field, CDFieldType& type);

}  // namespace QFormulaParser
