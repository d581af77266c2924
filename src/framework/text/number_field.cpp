/*
 * Lays out one number as UTF-16 text, in the manner of printf's f, e and g conversions, with the
 * symbols of the thread's locale. A double loses its sign first, then becomes decimal digits with
 * a point, is rounded on those digits and written with or without an exponent. Fill joins the sign
 * again and widens the result. The writers take their Decimal by value, so rounding changes a
 * copy.
 */
#include "framework/text/number_field.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <string_view>

#include "framework/text/number_text.h"

namespace {

constexpr int32_t kDefaultPrecision = 6;

/// A magnitude in its shortest decimal digits: 0.digits × 10^point.
class Decimal {
public:
    // Takes finite values only, as the text of an infinity or NaN has no exponent to find. 150 is
    // written as 1.5e+02 and gives the digits "15" and the point 3.
    explicit Decimal(double magnitude) {
        std::array<char, 32> text;
        const char* end =
            std::to_chars(text.data(), text.data() + text.size(), magnitude, std::chars_format::scientific)
                .ptr;
        const std::string_view written(text.data(), static_cast<size_t>(end - text.data()));
        const size_t exponent = written.find('e');
        digits_ = written[0];
        // A single digit is written without a point, as in 1e+20, and then has no further digits
        // to add.
        if (exponent > 1) digits_ += written.substr(2, exponent - 2);
        // std::from_chars accepts a minus but no plus, so the plus is stepped over.
        const size_t signedPart = exponent + (written[exponent + 1] == '+' ? 2 : 1);
        std::from_chars(written.data() + signedPart, end, point_);
        // Scientific notation has one digit before the point, 0.digits has none.
        ++point_;
    }

    int32_t Point() const { return point_; }

    /// Rounds to so many digits; halves go to the even neighbour.
    void Keep(int32_t count) {
        if (count >= static_cast<int32_t>(digits_.size())) return;
        // A negative count cuts above the first digit's place, where the dropped part starts with
        // a zero and so rounds down.
        const std::string dropped = count < 0 ? "0" : digits_.substr(static_cast<size_t>(count));
        digits_.resize(static_cast<size_t>(std::max(count, 0)));
        const bool odd = !digits_.empty() && (digits_.back() - '0') % 2 != 0;
        // Compared as text: "49" is below "5", while "51" is above it and rounds up.
        if (dropped < "5" || (dropped == "5" && !odd)) return;
        const size_t grows = digits_.find_last_not_of('9');
        // Only nines are left, or nothing: 9.96 kept to two digits turns "99" into "1" and moves
        // the point from 1 to 2, giving 10.0.
        if (grows == std::string::npos) {
            digits_ = '1';
            ++point_;
        } else {
            digits_.resize(grows + 1);
            ++digits_[grows];
        }
    }

    /// The digits of the places from `first` to before `last`, zeros where there are none.
    std::u16string Digits(int32_t first, int32_t last) const {
        std::u16string text;
        for (int32_t place = first; place < last; ++place)
            text += place >= 0 && place < static_cast<int32_t>(digits_.size())
                        ? static_cast<char16_t>(digits_[static_cast<size_t>(place)])
                        : u'0';
        return text;
    }

private:
    std::string digits_;
    int32_t point_ = 0;
};

std::u16string WriteFixed(Decimal number, int32_t mostDecimals, int32_t leastDecimals,
                          const SNumberSymbols& symbols) {
    number.Keep(number.Point() + mostDecimals);
    // Read after Keep, which may have moved the point.
    const int32_t point = number.Point();
    std::u16string decimals = number.Digits(point, point + mostDecimals);
    while (static_cast<int32_t>(decimals.size()) > leastDecimals && decimals.back() == u'0')
        decimals.pop_back();
    // Below 1 there are no whole digits, so the range is shifted to cover one place before the
    // first digit, which gives "0".
    const std::u16string whole = number.Digits(std::min(point - 1, 0), point);
    return decimals.empty() ? whole : whole + symbols.decimal + decimals;
}

std::u16string WriteScientific(Decimal number, int32_t decimals, char16_t exponentLetter,
                               const SNumberSymbols& symbols) {
    number.Keep(1 + decimals);
    // Also read after rounding: 9.96 with one decimal becomes 1.0e1.
    const int32_t exponent = number.Point() - 1;
    std::u16string text = number.Digits(0, 1);
    if (decimals > 0) text += symbols.decimal + number.Digits(1, 1 + decimals);
    text += exponentLetter;
    if (exponent < 0) text += symbols.minus;
    return text + Int64ToText(std::abs(exponent));
}

/// Widens the number: with zeros after the sign, or with blanks before it.
std::u16string Fill(const std::u16string& sign, const std::u16string& number, int32_t width, bool zeros) {
    // A number that is already wide enough is not cut. With width 3, a negative 5 becomes "-005"
    // or "  -5".
    const auto missing = std::max(width - static_cast<int32_t>(number.size()), 0);
    const std::u16string fill(static_cast<size_t>(missing), zeros ? u'0' : u' ');
    return zeros ? sign + fill + number : fill + sign + number;
}

/// Whether the general conversions write a number without an exponent.
bool IsReadable(double value, int32_t precision) {
    const double magnitude = std::abs(value);
    // Both limits are exclusive: with precision 6, 0.0001 and 1000000 get an exponent.
    return magnitude == 0 || (magnitude > 0.0001 && magnitude < PowInt(precision, 10.0));
}

}  // namespace

std::u16string FormatDoubleLocale(double value, const NumberField& field) {
    const SNumberSymbols* symbols = GetDecimalSeparator();
    if (!symbols) return {};
    // signbit also sees the sign of -0.0, which a comparison with 0 would miss.
    const std::u16string sign = std::signbit(value) ? symbols->minus : u"";
    const int32_t widthWithoutSign = field.width - (sign.empty() ? 0 : 1);
    // NaN and infinity must leave before Decimal is built; they are filled with blanks even when
    // zeros are asked for.
    if (std::isnan(value)) return Fill(sign, symbols->notANumber, widthWithoutSign, false);
    if (std::isinf(value)) return Fill(sign, symbols->infinity, widthWithoutSign, false);

    const Decimal magnitude(std::abs(value));
    const int32_t precision = field.precision < 0 ? kDefaultPrecision : field.precision;
    const bool capital = field.letter == u'E' || field.letter == u'G';
    const bool general = field.letter == u'g' || field.letter == u'G';
    if (field.letter != u'f' && !(general && IsReadable(value, precision))) {
        const auto number = WriteScientific(magnitude, precision, capital ? u'E' : u'e', *symbols);
        return Fill(sign, number, widthWithoutSign, false);
    }
    const auto number = WriteFixed(magnitude, precision, general ? 0 : precision, *symbols);
    // Without decimals the sign does not count towards the width, as in FormatIntegerLocale;
    // otherwise it takes one place of it.
    return Fill(sign, number, precision == 0 ? field.width : widthWithoutSign, field.zeros);
}

// The sign comes apart from the magnitude, so the lowest int64_t can be written too. Letter and
// precision play no part.
std::u16string FormatIntegerLocale(uint64_t magnitude, bool negative, const NumberField& field) {
    const SNumberSymbols* symbols = GetDecimalSeparator();
    if (!symbols) return {};
    return Fill(negative ? symbols->minus : u"", Int64ToText(magnitude), field.width, field.zeros);
}
