/*
 * Reads numbers from text without regard to the process's locale. Both whole number functions
 * share one reader, which collects sign and magnitude and caps the magnitude just above 32 bits;
 * each then fits the result to its own range. Decimals go through from_chars, with strtod_l
 * settling those out of range.
 */
#include "platform/number.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <limits>
#include <string>

#include <locale.h>

namespace platform {
inline namespace kt {
namespace {

struct WholeNumber {
    uint64_t magnitude = 0;  ///< at most kBeyond
    bool negative = false;
};

constexpr uint64_t kBeyond = uint64_t{1} << 32;  // more than any 32-bit number

constexpr bool IsBlank(char16_t unit) {
    return unit == u' ' || (unit >= u'\t' && unit <= u'\r');
}

WholeNumber ReadWholeNumber(std::u16string_view text, size_t* end) {
    WholeNumber number;
    size_t at = 0;
    while (at < text.size() && IsBlank(text[at]))
        ++at;
    if (at < text.size() && (text[at] == u'-' || text[at] == u'+')) number.negative = text[at++] == u'-';

    const size_t firstDigit = at;
    // Capping at each digit keeps the product far below 64 bits however long the text is, while
    // the loop still moves past the remaining digits for `end`.
    for (; at < text.size() && text[at] >= u'0' && text[at] <= u'9'; ++at)
        number.magnitude = std::min(number.magnitude * 10 + (text[at] - u'0'), kBeyond);
    // Blanks or a sign alone do not count as a number, so "  -" reports 0 and not 3.
    if (end) *end = at > firstDigit ? at : 0;
    return number;
}

}  // namespace

int32_t ParseInt32(std::u16string_view text, size_t* end) {
    const WholeNumber number = ReadWholeNumber(text, end);
    const auto magnitude = static_cast<int64_t>(number.magnitude);
    using Limits = std::numeric_limits<int32_t>;
    // The sign is applied in 64 bits, where -2147483648 has a positive counterpart; "-3000000000"
    // is then clamped to -2147483648.
    return static_cast<int32_t>(
        std::clamp<int64_t>(number.negative ? -magnitude : magnitude, Limits::min(), Limits::max()));
}

uint32_t ParseUInt32(std::u16string_view text, size_t* end) {
    const WholeNumber number = ReadWholeNumber(text, end);
    // Tested before the sign, so "-4294967296" gives the maximum as well.
    if (number.magnitude == kBeyond) return std::numeric_limits<uint32_t>::max();
    const auto magnitude = static_cast<uint32_t>(number.magnitude);
    // Unsigned subtraction wraps: "-2" gives 4294967294.
    return number.negative ? 0 - magnitude : magnitude;
}

double ParseDecimal(std::string_view number) {
    double value = 0.0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    // Text that is no number leaves the value at 0.
    if (error != std::errc::result_out_of_range) return value;
    // from_chars does not say on which side the number lies.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    // strtod_l needs a terminated string, which a view does not promise. It turns "1e999" into
    // infinity and "1e-999" into 0.
    return strtod_l(std::string(number).c_str(), nullptr, plain);
}

}  // namespace kt
}  // namespace platform
