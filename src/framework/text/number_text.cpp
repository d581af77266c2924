/*
 * Converts between numbers and text with the symbols of the thread's locale. For reading,
 * NumberReader copies the accepted parts into plain ASCII, which platform::ParseDecimal turns into
 * a double; the public readers differ in whether a comma may be the separator and whether the
 * whole text must be used. Writing doubles goes through FormatDoubleLocale. Without a text
 * context, doubles are read as 0.0 and written as empty text, while StrToInt64 works without one.
 */
#include "framework/text/number_text.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include <unicode/uchar.h>

#include "framework/text/number_field.h"
#include "platform/number.h"

namespace {

constexpr int32_t kMaxDecimals = 13;

/// Walks over a text and collects the number it finds there in plain ASCII.
class NumberReader {
public:
    explicit NumberReader(std::u16string_view text) : text_(text) {}

    /// False when the text does not go on with a number.
    bool Read(const SNumberSymbols& symbols, bool commaToo) {
        // Blanks in front count as used, those behind are left: " 1" passes as a whole text, "1 "
        // does not.
        while (at_ < text_.size() && u_isWhitespace(text_[at_]))
            ++at_;
        TakeSign(symbols);
        size_t digits = TakeDigits();
        // Whichever separator matches, the collected number gets a point.
        if (TakeOneOf({symbols.decimal, u".", commaToo ? u"," : u"."})) {
            number_ += '.';
            digits += TakeDigits();
        }
        // Digits on either side are enough: ".5" and "5." are numbers, "." is not.
        if (digits == 0) return false;
        TakeExponent(symbols);
        return true;
    }

    size_t Position() const { return at_; }
    const std::string& Number() const { return number_; }

private:
    bool TakeOneOf(std::initializer_list<std::u16string_view> symbols) {
        for (std::u16string_view symbol : symbols) {
            // An empty symbol would match anywhere and keep the later candidates from being tried.
            if (symbol.empty() || !text_.substr(at_).starts_with(symbol)) continue;
            at_ += symbol.size();
            return true;
        }
        return false;
    }

    void TakeSign(const SNumberSymbols& symbols) {
        if (TakeOneOf({symbols.minus, u"-"}))
            number_ += '-';
        else
            TakeOneOf({symbols.plus, u"+"});
    }

    size_t TakeDigits() {
        const size_t first = at_;
        for (; at_ < text_.size() && text_[at_] >= u'0' && text_[at_] <= u'9'; ++at_)
            number_ += static_cast<char>(text_[at_]);
        return at_ - first;
    }

    // An exponent without digits belongs to what follows the number.
    void TakeExponent(const SNumberSymbols& symbols) {
        // The copy holds the position and the collected text, and both must go back together:
        // "5em" ends after the 5, with no "e" left in the number.
        const NumberReader before = *this;
        if (!TakeOneOf({symbols.exponent, u"e", u"E"})) return;
        number_ += 'e';
        TakeSign(symbols);
        if (TakeDigits() == 0) *this = before;
    }

    std::u16string_view text_;
    size_t at_ = 0;
    std::string number_;
};

double ReadNumber(std::u16string_view text, size_t& end, bool commaToo) {
    // An end of 0 tells a text without a number from one that holds the number 0.
    end = 0;
    const SNumberSymbols* symbols = GetDecimalSeparator();
    NumberReader reader(text);
    if (!symbols || !reader.Read(*symbols, commaToo)) return 0.0;
    end = reader.Position();
    return platform::ParseDecimal(reader.Number());
}

double ReadWhole(std::u16string_view text, bool commaToo) {
    size_t end = 0;
    const double value = ReadNumber(text, end, commaToo);
    return end == text.size() ? value : 0.0;
}

}  // namespace

const SNumberSymbols* GetDecimalSeparator() {
    const SThreadTextContext* context = GetThreadLocaleContext();
    return context ? &context->numbers : nullptr;
}

std::u16string FormatDouble(double value) {
    const bool readable = std::abs(value) >= 0.001 && std::abs(value) < 1e10;
    // 2.5 is first written with all 13 decimals and then cut to "2.5"; 2.5e10 becomes "2.5e10" the
    // same way.
    std::u16string text =
        FormatDoubleLocale(value, {.letter = readable ? u'f' : u'e', .precision = kMaxDecimals});
    StripTrailingZeros(text);
    return text;
}

std::u16string FormatFixed(double value, int32_t decimals) {
    constexpr int32_t kSensible = 30;  // the count comes from configurations
    // The lower limit also matters because a negative precision would mean "not given" and write
    // six decimals.
    return FormatDoubleLocale(value, {.precision = std::clamp(decimals, 0, kSensible)});
}

void StripTrailingZeros(std::u16string& text) {
    // Zeros are removed before the exponent only, so that "1.50e10" keeps its 10.
    const size_t end = std::min(text.find_first_of(u"eE"), text.size());
    if (end == 0) return;
    const SNumberSymbols* symbols = GetDecimalSeparator();
    const size_t last = text.find_last_not_of(u'0', end - 1);
    if (last == text.npos) {
        // A mantissa of zeros alone keeps its first one: "000" becomes "0".
        text.erase(1, end - 1);
        return;
    }
    const size_t separator = symbols ? text.rfind(symbols->decimal, last) : text.npos;
    // Without a separator the zeros belong to a whole number: "100" must stay.
    if (separator == text.npos) return;
    // In "2.000" the last unit that is not a zero is the separator itself, so the cut starts there
    // and leaves "2"; "2.500" is cut behind the 5.
    const bool nothingLeft = separator + symbols->decimal.size() > last;
    const size_t kept = nothingLeft ? separator : last + 1;
    text.erase(kept, end - kept);
}

double StrToDouble(std::u16string_view text, size_t& end) {
    return ReadNumber(text, end, false);
}

double ParseDoubleDot(std::u16string_view text) {
    return ReadWhole(text, false);
}

double ParseDoubleAnySeparator(std::u16string_view text) {
    return ReadWhole(text, true);
}

double ParseDoubleWithSeparator(std::u16string_view text, char16_t localeSeparator, char16_t textSeparator) {
    std::u16string replaced(text);
    const size_t at = replaced.find(textSeparator);
    // Only the first separator is exchanged. With a comma to be replaced by a point, "1.234,5"
    // becomes "1.234.5", which is no whole number and gives 0.0.
    if (at != replaced.npos) replaced[at] = localeSeparator;
    return ReadWhole(replaced, false);
}

bool TryParseDouble(std::u16string_view text, double& value) {
    constexpr size_t kLongest = 2047;
    size_t end = 0;
    const double number = text.size() <= kLongest ? ReadNumber(text, end, true) : 0.0;
    // The test for 0 is needed for an empty text, whose size equals an end of 0. Texts that are
    // too long stay unread and fail here as well.
    if (end == 0 || end != text.size()) return false;
    value = number;
    return true;
}

int64_t StrToInt64(std::u16string_view text) {
    size_t at = 0;
    while (at < text.size() && u_isspace(text[at]))
        ++at;
    const bool negative = at < text.size() && text[at] == u'-';
    if (negative || (at < text.size() && text[at] == u'+')) ++at;
    // Unsigned, so that too many digits wrap around instead of overflowing a signed type, and the
    // lowest int64_t can be read.
    uint64_t value = 0;
    for (; at < text.size(); ++at) {
        const int32_t digit = u_charDigitValue(text[at]);
        if (digit < 0) break;
        value = value * 10 + static_cast<uint64_t>(digit);
    }
    return static_cast<int64_t>(negative ? 0 - value : value);
}

double RoundHalfAway(double x) {
    // Each side rounds away from zero: 2.5 gives 3 and -2.5 gives -3, where floor(x + 0.5) alone
    // would give -2.
    return x >= 0 ? std::floor(x + 0.5) : std::ceil(x - 0.5);
}
