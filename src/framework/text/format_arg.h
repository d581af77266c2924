#pragma once

#include <concepts>
#include <cstdint>
#include <string_view>
#include <variant>

/// One argument of formatted output. The format says how it is written; a format that does not fit the
/// arguments it was given can never read anything else.
class FormatArg {
public:
    template <std::integral Integer>
    FormatArg(Integer value) : value_(static_cast<int64_t>(value)) {}
    FormatArg(double value) : value_(value) {}
    FormatArg(std::u16string_view text) : value_(text) {}
    FormatArg(const char16_t* text) : value_(text ? std::u16string_view(text) : std::u16string_view()) {}
    /// In the thread's code page.
    FormatArg(const char* text) : value_(text ? std::string_view(text) : std::string_view()) {}

    const int64_t* AsInteger() const { return std::get_if<int64_t>(&value_); }
    const double* AsDouble() const { return std::get_if<double>(&value_); }
    /// A view without data stands for a null text.
    const std::u16string_view* AsWide() const { return std::get_if<std::u16string_view>(&value_); }
    const std::string_view* AsNarrow() const { return std::get_if<std::string_view>(&value_); }

private:
    std::variant<int64_t, double, std::u16string_view, std::string_view> value_;
};
