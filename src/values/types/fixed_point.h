#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// A decimal number held exactly: mantissa / 10^decimals.
struct SFixedPoint {
    int64_t mantissa = 0;
    uint32_t decimals = 0;  ///< at most kMaxDecimals

    static constexpr uint32_t kMaxDecimals = 18;

    double ToDouble() const;

    friend bool operator==(const SFixedPoint&, const SFixedPoint&) = default;
};

/// 10^n, for n up to 18.
int64_t PowerOfTen64(uint32_t n);
/// a / b, halves away from zero.
int64_t RoundDivide64(int64_t a, int64_t b);

/// Rescales a number. False, and the number unchanged, when it does not fit.
bool SetFixedDecimals(SFixedPoint& number, uint32_t decimals);

/// With the decimal separator of the thread's locale.
std::u16string FixedPointToText(const SFixedPoint& number);

/// How a text may differ from the wanted count of decimals.
struct SFixedSyntax {
    bool keepFewer = false;  ///< else zeros are appended
    bool keepMore = false;   ///< else digits are cut off, without rounding
    bool lenient = false;    ///< reads up to the first character that does not fit, else refuses the text
};
/// Plain decimal notation with ".", "," or the separator of the thread's locale.
std::optional<SFixedPoint> ParseFixedDigits(std::u16string_view text, uint32_t decimals, SFixedSyntax syntax);
/// The same with an optional exponent.
std::optional<SFixedPoint> ParseFixed(std::u16string_view text, uint32_t decimals, SFixedSyntax syntax);
/// The same, rounded to exactly `decimals`, as fields hold their numbers.
std::optional<SFixedPoint> ParseFixedRounded(std::u16string_view text, uint32_t decimals,
                                             bool lenient = false);
