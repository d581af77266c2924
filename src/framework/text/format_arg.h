#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <variant>

/// One argument of formatted output. The format says how it is written; a format that does not fit its
/// arguments writes nothing for them and can never read anything else.
class FormatArg {
public:
    /// The same bits for the signed and the unsigned conversions.
    struct Integer {
        int64_t asSigned;
        uint64_t asUnsigned;
    };
    /// nullptr is a missing text.
    using Value = std::variant<Integer, double, std::u16string_view, std::string_view, std::nullptr_t>;

    template <class Number>
    requires(std::is_integral_v<Number> || std::is_enum_v<Number>) FormatArg(Number number) {
        using Signed = std::conditional_t<(sizeof(Number) > sizeof(int32_t)), int64_t, int32_t>;
        value_ = Integer{static_cast<Signed>(number), static_cast<std::make_unsigned_t<Signed>>(number)};
    }
    FormatArg(double number) : value_(number) {}
    FormatArg(std::u16string_view text) : value_(text) {}
    FormatArg(const char16_t* text) {
        if (text) value_ = std::u16string_view(text);
    }
    /// In the thread's code page.
    FormatArg(const char* text) {
        if (text) value_ = std::string_view(text);
    }
    explicit FormatArg(const void* address) : FormatArg(reinterpret_cast<uintptr_t>(address)) {}

    const Value& Get() const { return value_; }

private:
    Value value_ = nullptr;
};
