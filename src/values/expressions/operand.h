#pragma once

#include <cstdint>
#include <string_view>

namespace expressions {

struct CToken;

enum class ValueType : uint8_t {
    text,
    integer,
    truth,
    bytes,
    none,
    derived,  ///< an integer that only a derived evaluator understands
    real,
    date,
    list,  ///< an integer: its position among the lists of the expression
};

/// The value of one operand while an expression runs. It owns nothing: texts belong to the program, to the
/// names of the expression or to the evaluation that computed them.
struct SOperandValue {
    static SOperandValue Integer(int64_t value) { return {.type = ValueType::integer, .integer = value}; }
    static SOperandValue Real(double value) { return {.type = ValueType::real, .real = value}; }
    static SOperandValue Truth(bool value) { return {.type = ValueType::truth, .integer = value}; }
    static SOperandValue Text(std::u16string_view value) { return {.type = ValueType::text, .text = value}; }

    bool IsNumeric() const { return type == ValueType::integer || type == ValueType::real; }
    /// Toward zero; 0 for texts and bytes.
    int64_t AsInt64() const;
    double AsDouble() const;
    // These refuse what does not fit with CNotSupportedException.
    int32_t AsInt32() const;
    uint32_t AsUInt32() const;

    ValueType type = ValueType::none;
    bool null = false;
    int64_t integer = 0;  ///< also a truth (0 or 1) and a date (seconds since 1970 on the local clock)
    double real = 0.0;
    std::u16string_view text{};      ///< also bytes, one in each unit
    const CToken* source = nullptr;  ///< the name or constant that this is the value of; null once computed
};

}  // namespace expressions
