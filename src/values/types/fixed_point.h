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

/// Reads a number with ".", "," or the separator of the thread's locale and maybe an exponent, rounded to
/// exactly `decimals`, as fields hold their numbers. A lenient reader stops at the first character that does
/// not fit, others refuse the text.
std::optional<SFixedPoint> ParseFixedRounded(std::u16string_view text, uint32_t decimals,
                                             bool lenient = false);
