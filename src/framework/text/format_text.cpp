/*
 * Writes printf-like formats from a list of typed arguments. Formatter walks the format once,
 * copies plain text and, at each percent sign, reads a Conversion, takes the next argument and
 * hands both to Write. Write checks that the argument's type fits the letter and passes it on to
 * the writer for texts, characters, decimals or other bases. Decimal and floating output, and
 * narrow text, go through helpers that follow the thread's locale, so nothing is formatted without
 * a thread context.
 */
#include "framework/text/format_text.h"

#include <algorithm>
#include <charconv>

#include "framework/text/code_page.h"
#include "framework/text/letter_case.h"
#include "framework/text/my_string.h"
#include "framework/text/number_field.h"
#include "framework/text/text_context.h"
#include "framework/text/utf16.h"
#include "platform/number.h"

namespace {

struct Conversion : NumberField {
    char16_t prefix = u'\0';  ///< h: a narrow character, l: a wide one
};

std::u16string WriteDecimal(FormatArg::Integer number, const Conversion& conversion) {
    if (conversion.letter == u'u') return FormatIntegerLocale(number.asUnsigned, false, conversion);
    // The magnitude is negated as an unsigned number, which wraps instead of overflowing: the
    // smallest int64_t works too. For -5 the cast gives 2^64 - 5, and 0 minus that is 5.
    const bool negative = number.asSigned < 0;
    const auto magnitude = static_cast<uint64_t>(number.asSigned);
    return FormatIntegerLocale(negative ? 0 - magnitude : magnitude, negative, conversion);
}

std::u16string WriteInBase(int base, uint64_t number, const Conversion& conversion) {
    constexpr int32_t kAddressDigits = 2 * sizeof(void*);
    const bool address = conversion.letter == u'p';
    // A given precision switches the flag 0 off; a negative precision means that none was given.
    const bool fillWithZeros = conversion.zeros && conversion.precision < 0;
    const int32_t leastDigits = address         ? kAddressDigits
                                : fillWithZeros ? conversion.width
                                                : conversion.precision;

    // 64 bits need at most 22 octal digits, so to_chars cannot run out of room.
    std::array<char, 24> ascii;
    char* end = std::to_chars(ascii.data(), ascii.data() + ascii.size(), number, base).ptr;
    std::u16string digits(ascii.data(), end);
    if (address || conversion.letter == u'X') digits = UpperInvariant(digits);
    // Zeros go in before blanks, so the blanks end up in front: 255 as %8.4x grows from "ff" to
    // "00ff" and then to four blanks and "00ff". A count that is negative or already reached adds
    // nothing.
    for (const auto& [least, fill] : {std::pair(leastDigits, u'0'), std::pair(conversion.width, u' ')})
        if (const auto size = static_cast<int32_t>(digits.size()); least > size)
            digits.insert(0, static_cast<size_t>(least - size), fill);
    return digits;
}

std::u16string WriteCharacter(uint64_t character, const Conversion& conversion) {
    const bool wideLetter = conversion.letter == u'C';
    // Without a prefix c is narrow and C is wide; l and h override that. The width is not applied
    // to characters.
    if (conversion.prefix == u'l' || (wideLetter && conversion.prefix != u'h'))
        return std::u16string(1, static_cast<char16_t>(character));
    // Keeps the low byte, which is then read in the thread's code page: 0x141 is converted as
    // 0x41.
    const char byte = static_cast<char>(character);
    return CStlocConv().ToUnicode({&byte, 1});
}

std::u16string WriteNumber(FormatArg::Integer number, const Conversion& conversion) {
    switch (conversion.letter) {
        case u'c':
        case u'C': return WriteCharacter(number.asUnsigned, conversion);
        case u'o': return WriteInBase(8, number.asUnsigned, conversion);
        case u'x':
        case u'X':
        case u'p': return WriteInBase(16, number.asUnsigned, conversion);
        default: return WriteDecimal(number, conversion);
    }
}

std::u16string WriteText(std::u16string_view text, const Conversion& conversion) {
    // A precision of 0 does not cut, so %.0s writes the whole text.
    if (conversion.precision > 0) text = WholeChars(text, static_cast<size_t>(conversion.precision));
    const auto width = static_cast<size_t>(std::max(conversion.width, 0));
    // The subtraction cannot go below zero: width 5 with "abc" gives two blanks, width 3 with five
    // units none. The width counts UTF-16 units.
    return std::u16string(width - std::min(width, text.size()), u' ').append(text);
}

// An argument of another type than the letter needs gives an empty text, with no conversion
// between them: the integer 3 under %f writes nothing. The letter n also lands there, so its
// argument is used up without output.
std::u16string Write(const FormatArg::Value& value, const Conversion& conversion) {
    const auto isOneOf = [&](std::u16string_view letters) {
        return letters.find(conversion.letter) != letters.npos;
    };
    if (isOneOf(u"sS")) {
        if (std::holds_alternative<std::nullptr_t>(value)) return WriteText(u"(null)", conversion);
        if (const auto* text = std::get_if<std::u16string_view>(&value)) return WriteText(*text, conversion);
        if (const auto* text = std::get_if<std::string_view>(&value))
            return WriteText(CStlocConv().ToUnicode(*text), conversion);
    } else if (isOneOf(u"eEfgG")) {
        if (const auto* number = std::get_if<double>(&value)) return FormatDoubleLocale(*number, conversion);
    } else if (!isOneOf(u"n")) {
        if (const auto* number = std::get_if<FormatArg::Integer>(&value))
            return WriteNumber(*number, conversion);
    }
    return {};
}

/// Reads a format and its arguments side by side.
class Formatter {
public:
    // Keeps views of the format and the arguments, which must both outlive this object.
    Formatter(std::u16string_view format, std::span<const FormatArg> args) : rest_(format), args_(args) {}

    std::u16string Run() {
        std::u16string text;
        while (!rest_.empty()) {
            // Each round takes at least one unit, so the loop ends for any format. WriteNext
            // starts right behind the percent sign.
            if (!Skip(u"%"))
                text += TakeUnit();
            else if (Skip(u"%"))
                text += u'%';
            else
                WriteNext(text);
        }
        return text;
    }

private:
    bool Skip(std::u16string_view expected) {
        if (!rest_.starts_with(expected)) return false;
        rest_.remove_prefix(expected.size());
        return true;
    }

    char16_t TakeUnit() {
        // The 0 returned at the end of the format is no conversion letter, so a format that breaks
        // off after "%" writes nothing for it.
        const char16_t unit = rest_.empty() ? u'\0' : rest_.front();
        rest_.remove_prefix(std::min<size_t>(1, rest_.size()));
        return unit;
    }

    char16_t TakeOneOf(std::u16string_view set) {
        return !rest_.empty() && set.find(rest_.front()) != set.npos ? TakeUnit() : u'\0';
    }

    int32_t TakeDigits() {
        std::u16string digits;
        while (const char16_t digit = TakeOneOf(u"0123456789"))
            digits += digit;
        return platform::ParseInt32(digits);
    }

    // Null once the arguments are used up. Counts given by "*" are taken from the same row, ahead
    // of the value they belong to.
    const FormatArg::Value* TakeArgument() { return used_ < args_.size() ? &args_[used_++].Get() : nullptr; }

    /// A width or a precision.
    int32_t TakeCount(bool fromArguments) {
        constexpr int64_t kLargest = 0xFFFF;
        if (!fromArguments) return static_cast<int32_t>(std::min<int64_t>(TakeDigits(), kLargest));
        // get_if accepts the null of a missing argument. That, or an argument that is no integer,
        // gives 0.
        const auto* count = std::get_if<FormatArg::Integer>(TakeArgument());
        // All negative counts become -1, which stands for no precision and adds no padding.
        return count ? static_cast<int32_t>(std::clamp<int64_t>(count->asSigned, -1, kLargest)) : 0;
    }

    Conversion ReadConversion() {
        Conversion conversion;
        // A zero is a flag just here, before other digits: %08x has the flag and the width 8, %10d
        // the width 10. The flags - + # and blank are passed over without effect.
        while (const char16_t flag = TakeOneOf(u"*0-+ #")) {
            if (flag == u'*') conversion.width = TakeCount(true);
            if (flag == u'0') conversion.zeros = true;
        }
        if (conversion.width == 0) conversion.width = TakeCount(false);
        if (Skip(u".")) conversion.precision = TakeCount(Skip(u"*"));
        // Has to go before the letter is read, or "I" would be taken for an unknown conversion and
        // "64d" be copied as text.
        Skip(u"I64");
        // The last prefix stays. F, L and N are stored too, but change no output.
        while (const char16_t prefix = TakeOneOf(u"FLNhl"))
            conversion.prefix = prefix;
        conversion.letter = TakeUnit();
        return conversion;
    }

    void WriteNext(std::u16string& text) {
        constexpr std::u16string_view kConversions = u"diuxXopcCeEfgGsSn";
        const Conversion conversion = ReadConversion();
        // An unknown letter vanishes from the output and leaves the next argument for the next
        // conversion.
        if (kConversions.find(conversion.letter) == kConversions.npos) return;
        if (const FormatArg::Value* value = TakeArgument()) text += Write(*value, conversion);
    }

    std::u16string_view rest_;
    std::span<const FormatArg> args_;
    size_t used_ = 0;
};

}  // namespace

std::optional<std::u16string> FormatLocaleV(std::u16string_view format, std::span<const FormatArg> args) {
    if (!GetThreadLocaleContext()) return std::nullopt;
    return Formatter(format, args).Run();
}

void CMyString::FormatArgs(std::u16string_view format, std::span<const FormatArg> args) {
    // The output is complete before the string changes, so arguments may be views of this same
    // string. Passing a pointer ends the text at its first U+0000. Without a context the old text
    // stays.
    if (const auto text = FormatLocaleV(format, args)) Assign(text->c_str());
}
