/*
 * Reads, writes and rescales decimal numbers kept as a 64-bit mantissa and a count of decimals, so
 * that 12.34 is 1234 with 2. ParseFixedRounded drives the reading: ReadPlain collects the digits,
 * ApplyExponent moves the decimal point, and SetFixedDecimals brings the result to the requested
 * decimals. Scaling up goes through Multiply, which refuses overflow, and scaling down through
 * RoundDivide64.
 */
#include "values/types/fixed_point.h"

#include <array>
#include <limits>

#include <unicode/uchar.h>

#include "framework/text/number_text.h"
#include "platform/number.h"

namespace {

// Built at compile time, where an overflow would be an error, so kMaxDecimals cannot exceed 18.
constexpr auto kPowersOfTen = [] {
    std::array<int64_t, SFixedPoint::kMaxDecimals + 1> powers{1};
    for (size_t n = 1; n < powers.size(); ++n)
        powers[n] = 10 * powers[n - 1];
    return powers;
}();

constexpr uint64_t Magnitude(int64_t value) {
    // Negates in unsigned arithmetic, since the smallest int64_t has no positive counterpart.
    return value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
}

bool Multiply(int64_t& value, int64_t factor) {
    constexpr uint64_t kLargest = std::numeric_limits<int64_t>::max();
    // Compares by division before it multiplies, so nothing overflows and the value stays as it
    // was on failure. The factor must be positive.
    if (Magnitude(value) > kLargest / static_cast<uint64_t>(factor)) return false;
    value *= factor;
    return true;
}

/// Plain decimal notation with ".", "," or the separator of the thread's locale. None when the number exceeds
/// 64 bits or has too many decimals.
std::optional<SFixedPoint> ReadPlain(std::u16string_view text, bool lenient) {
    const SNumberSymbols* symbols = GetDecimalSeparator();
    const char16_t localeSeparator = symbols && symbols->decimal.size() == 1 ? symbols->decimal[0] : u'.';
    const bool isNegative = text.starts_with(u'-');
    if (isNegative || text.starts_with(u'+')) text.remove_prefix(1);
    SFixedPoint number;
    bool inFraction = false;
    for (const char16_t unit : text) {
        const bool isSeparator = unit == u'.' || unit == u',' || unit == localeSeparator;
        if (const int32_t digit = u_charDigitValue(unit); digit >= 0) {
            // Digits of a negative number are subtracted one by one rather than negated at the
            // end, so that -9223372036854775808 can be read too.
            const int32_t step = isNegative ? -digit : digit;
            if (!Multiply(number.mantissa, 10) ||
                __builtin_add_overflow(number.mantissa, step, &number.mantissa))
                return std::nullopt;
            number.decimals += inFraction;
        } else if (isSeparator && !inFraction) {
            inFraction = true;
        } else if (lenient) {
            // Keeps what was read up to here: "12.5 km" gives 12.5.
            break;
        } else {
            return std::nullopt;
        }
    }
    return number.decimals <= SFixedPoint::kMaxDecimals ? std::optional(number) : std::nullopt;
}

/// Moves the decimal point by an exponent, exactly where 64 bits allow it, else rounded.
bool ApplyExponent(SFixedPoint& number, int32_t exponent) {
    constexpr uint32_t kMax = SFixedPoint::kMaxDecimals;
    if (exponent >= 0) {
        const auto up = static_cast<uint32_t>(exponent);
        // 1.25e1 only gives up a decimal and stays 125, now with 1; 1.5e3 uses up its one decimal
        // and multiplies 15 by 100.
        if (number.decimals > up) {
            number.decimals -= up;
            return true;
        }
        const uint32_t rest = up - number.decimals;
        number.decimals = 0;
        return rest <= kMax && Multiply(number.mantissa, PowerOfTen64(rest));
    }
    const auto down = static_cast<uint32_t>(-exponent);
    // The table of powers ends at kMax, so a larger shift cannot be divided out and gives 0.
    if (down > kMax) {
        number.mantissa = 0;
        return true;
    }
    // Shifts by adding decimals as far as there is room, which is exact, and leaves only the rest
    // to the rounding division.
    const uint32_t moved = number.decimals < kMax ? std::min(down, kMax - number.decimals) : 0;
    number.decimals += moved;
    number.mantissa = RoundDivide64(number.mantissa, PowerOfTen64(down - moved));
    return true;
}

}  // namespace

double SFixedPoint::ToDouble() const {
    return decimals == 0 ? static_cast<double>(mantissa)
                         : static_cast<double>(mantissa) / static_cast<double>(PowerOfTen64(decimals));
}

int64_t PowerOfTen64(uint32_t n) {
    // The index is not checked: n must be at most kMaxDecimals.
    return kPowersOfTen[n];
}

int64_t RoundDivide64(int64_t a, int64_t b) {
    const uint64_t dividend = Magnitude(a);
    const uint64_t divisor = Magnitude(b);
    uint64_t quotient = dividend / divisor;
    const uint64_t rest = dividend % divisor;
    // Asks whether twice the rest reaches the divisor, without doubling it, which could overflow.
    // Halves go away from zero: 25 / 10 gives 3 and -25 / 10 gives -3.
    if (rest >= divisor - rest) ++quotient;
    return static_cast<int64_t>((a < 0) != (b < 0) ? 0 - quotient : quotient);
}

bool SetFixedDecimals(SFixedPoint& number, uint32_t decimals) {
    if (decimals > SFixedPoint::kMaxDecimals) return false;
    // 12.345 at 2 decimals becomes 1235, that is 12.35. When more decimals would overflow, the
    // number is left unchanged.
    if (decimals < number.decimals)
        number.mantissa = RoundDivide64(number.mantissa, PowerOfTen64(number.decimals - decimals));
    else if (decimals > number.decimals &&
             !Multiply(number.mantissa, PowerOfTen64(decimals - number.decimals)))
        return false;
    number.decimals = decimals;
    return true;
}

std::u16string FixedPointToText(const SFixedPoint& number) {
    std::u16string digits = Int64ToText(Magnitude(number.mantissa));
    if (number.decimals > 0) {
        // Ensures a digit before the separator: 5 with 2 decimals is padded to "005" and becomes
        // "0.05".
        if (digits.size() <= number.decimals) digits.insert(0, number.decimals + 1 - digits.size(), u'0');
        const SNumberSymbols* symbols = GetDecimalSeparator();
        digits.insert(digits.size() - number.decimals, symbols ? symbols->decimal : u".");
    }
    return number.mantissa < 0 ? u"-" + digits : digits;
}

std::optional<SFixedPoint> ParseFixedRounded(std::u16string_view text, uint32_t decimals, bool lenient) {
    constexpr int32_t kMinExponent = -307;
    constexpr int32_t kMaxExponent = 308;

    size_t letter = text.find(u'E');
    if (letter == text.npos) letter = text.find(u'e');
    std::optional<SFixedPoint> number = ReadPlain(text.substr(0, letter), lenient);
    if (!number) return std::nullopt;
    if (letter != text.npos) {
        const std::u16string_view rest = text.substr(letter + 1);
        size_t end = 0;
        const int32_t exponent = platform::ParseInt32(rest, &end);
        // Unless reading is lenient, the exponent must reach the end of the text. Its range is
        // checked before ApplyExponent negates it.
        if ((end < rest.size() && !lenient) || exponent < kMinExponent || exponent > kMaxExponent ||
            !ApplyExponent(*number, exponent))
            return std::nullopt;
    }
    return SetFixedDecimals(*number, decimals) ? number : std::nullopt;
}
