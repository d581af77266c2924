#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A formula such as "Length / Speed * 60", as steps that need neither its text nor memory.
struct SCompiledFormula {
    // Far above any real formula. They bound what stands on the stack while one is computed.
    static constexpr size_t kMostNames = 64;
    static constexpr size_t kMostWaiting = 64;

    enum class Op : uint8_t { number, name, add, subtract, multiply, divide };
    /// Puts a value aside, or joins the two put aside last.
    struct Step {
        Op op;
        uint32_t name = 0;
        double number = 0.0;
    };

    /// `values` has one for each name.
    double Run(std::span<const double> values) const;

    std::vector<std::u16string> names;  ///< each once, in order of appearance
    std::vector<Step> steps;
};

/// None when the text is no formula. One has numbers like "60" and "2.5", names of letters and digits, "+",
/// "-",
/// "*", "/" and parentheses, but no signs before numbers.
std::optional<SCompiledFormula> ParseFormula(std::u16string_view text);
