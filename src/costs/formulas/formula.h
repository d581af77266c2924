#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/formulas/arithmetic.h"

/// A formula such as "Length / Speed * 60".
struct SCompiledFormula {
    static constexpr size_t kMaxNames = 64;  // far above any real formula

    /// `values` has one for each name.
    double Run(std::span<const double> values) const {
        return *arithmetic.Run([&](uint32_t name) { return std::optional(values[name]); });
    }

    std::vector<std::u16string> names;  ///< each once, in order of appearance
    formulas::CArithmetic arithmetic;   ///< whose inputs are the names
};

/// None when the text is no formula. One has numbers like "60" and "2.5", names of letters and digits, "+",
/// "-", "*", "/" and parentheses, but no signs before numbers.
std::optional<SCompiledFormula> ParseFormula(std::u16string_view text);
