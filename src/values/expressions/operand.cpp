/*
 * Converts operand values to the number type that a caller needs; the 32-bit conversions go
 * through AsInt64 and throw when the result does not fit.
 */
#include "values/expressions/operand.h"

#include <utility>

#include "framework/object/error.h"
#include "framework/util/truncate.h"

namespace expressions {

int64_t SOperandValue::AsInt64() const {
    return type == ValueType::real ? TruncateTo<int64_t>(real) : integer;
}

double SOperandValue::AsDouble() const {
    return type == ValueType::real ? real : static_cast<double>(integer);
}

int32_t SOperandValue::AsInt32() const {
    const int64_t value = AsInt64();
    if (!std::in_range<int32_t>(value)) ThrowNotSupportedException();
    return static_cast<int32_t>(value);
}

uint32_t SOperandValue::AsUInt32() const {
    // The decimals go before the range is checked, so -0.9 becomes 0 and fits.
    const int64_t value = AsInt64();
    if (!std::in_range<uint32_t>(value)) ThrowNotSupportedException();
    return static_cast<uint32_t>(value);
}

}  // namespace expressions
