/*
 * Carries out the functions with a single result that formulas of index keys may call.
 * CallKeyFunction picks a plain C++ function, and Call takes the number and types of its arguments
 * from its signature, with Read checking and converting each one. The result is wrapped as a
 * number, a truth value, a part of an argument's text or a new text kept in `texts`. Soundex codes
 * are marked as bytes, the one type that hash32 and hash64 take. Arguments that do not fit end in
 * ThrowNotSupportedException.
 */
#include "blockdb/index/encoders/key_functions.h"

#include <algorithm>
#include <concepts>
#include <utility>

#include "blockdb/index/encoders/hashes.h"
#include "blockdb/index/encoders/house_numbers.h"
#include "blockdb/index/encoders/similarity.h"
#include "blockdb/index/encoders/soundex.h"
#include "blockdb/index/encoders/text_keys.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "platform/number.h"
#include "values/expressions/functions.h"

using namespace expressions;

namespace {

// C++ leaves a shift of 64 bits by 64 or more undefined, so such counts are answered with 0 here.
uint64_t ShiftLeft(uint64_t value, uint64_t count) {
    return count < 64 ? value << count : 0;
}
uint64_t ShiftRight(uint64_t value, uint64_t count) {
    return count < 64 ? value >> count : 0;
}
// The highest `count` bits, moved to the bottom. A count of 0 shifts by 64 and gives 0; counts
// above 64 give the whole value.
uint64_t MajorBits(uint64_t value, uint64_t count) {
    return ShiftRight(value, 64 - std::min<uint64_t>(count, 64));
}
// The mask is `count` ones: for 8 it is ~0 >> 56 = 0xFF, so 0x1234 becomes 0x34.
uint64_t MinorBits(uint64_t value, uint64_t count) {
    return value & MajorBits(~uint64_t{0}, count);
}

std::u16string_view StrLeft(std::u16string_view text, uint64_t count) {
    // `count` means characters, not units. It is capped before the cast, which would turn 2^32
    // into 0.
    return text.substr(0, CharsToUnits(text, static_cast<uint32_t>(std::min(count, text.size()))));
}
std::u16string_view WithoutLeft(std::u16string_view text, uint64_t count) {
    return text.substr(StrLeft(text, count).size());
}
// For two characters of "abcde" this drops 5 - 2 = 3 and keeps "de". The cap stops the subtraction
// from wrapping around.
std::u16string_view StrRight(std::u16string_view text, uint64_t count) {
    const uint64_t all = CharCount(text);
    return WithoutLeft(text, all - std::min(count, all));
}
// `start` counts from 0: a start of 1 and a count of 2 cut "bc" out of "abcde".
std::u16string_view StrMid(std::u16string_view text, uint64_t start, uint64_t count) {
    return StrLeft(WithoutLeft(text, start), count);
}
std::u16string ExcludeSpaces(std::u16string_view text) {
    std::u16string rest(text);
    std::erase_if(rest, IsWhiteSpace);
    return rest;
}

uint64_t StrToInt(std::u16string_view text) {
    // A negative number is widened with its sign, so -1 becomes the key with all 64 bits set.
    return static_cast<uint64_t>(int64_t{platform::ParseInt32(text)});
}
uint64_t CharCode(std::u16string_view text, uint64_t count) {
    return PackLowBytes(FirstUnits(StrLeft(text, count)));
}
uint64_t FixSL(uint64_t shift, uint64_t limit, std::u16string_view text) {
    return ShiftDigits(FirstUnits(text), shift, limit);
}
// Like FixSL, but the length of the text decides the shift.
uint64_t VarSL(uint64_t limit, std::u16string_view text) {
    return FixSL(GetDigitShift(CharCount(text)), limit, text);
}
/// A digit takes four bits, everything else eight.
uint64_t PostalCode(std::u16string_view text) {
    // "12345" gives 0x12345 and "K1A" gives 0x4B141. The key has 32 bits, so of five letters the
    // first is shifted out.
    uint32_t key = 0;
    for (const char16_t unit : FirstUnits(StrLeft(text, 5))) {
        const bool isDigit = unit >= u'0' && unit <= u'9';
        key = isDigit ? (key << 4) + (unit - u'0') : (key << 8) + unit;
    }
    return key;
}

uint64_t PostalCodeOfNumber(uint64_t number) {
    // A leading zero adds nothing to a key, so the number 1234 and the text "01234" both give
    // 0x1234.
    return PostalCode(Int64ToText(number & 0xFFFFFFFF));
}

std::u16string Sndx(std::u16string_view name, std::u16string_view rules) {
    std::optional<std::u16string> code = SoundexBytes(name, rules);
    if (!code) ThrowNotSupportedException();
    return *std::move(code);
}
uint64_t SndxFix(std::u16string_view name, std::u16string_view rules) {
    const std::optional<uint32_t> code = SoundexNumber(name, rules);
    if (!code) ThrowNotSupportedException();
    return *code;
}
// An empty name has an empty code, which hashes to 0 here, while Function::sndx refuses it.
uint64_t HashedSndx32(std::u16string_view name, std::u16string_view rules) {
    return Hash32(Sndx(name, rules));
}
uint64_t HashedSndx64(std::u16string_view name, std::u16string_view rules) {
    return Hash64(Sndx(name, rules));
}
// The threshold is on the scale of GetSimilarity, up to 900, and reaching it is enough.
bool IsEqualUncertain(std::u16string_view a, std::u16string_view b, uint64_t threshold) {
    return GetSimilarity(a, b) >= static_cast<float>(threshold);
}

template <class Parameter>
Parameter Read(const SOperandValue& argument) {
    // The type of the parameter picks the check. Bytes do not pass as text, so a Soundex code
    // cannot go to a function that cuts or converts texts.
    if constexpr (std::same_as<Parameter, uint64_t>) {
        if (!argument.IsNumeric()) ThrowNotSupportedException();
        return static_cast<uint64_t>(argument.AsInt64());
    } else {
        if (argument.type != ValueType::text) ThrowNotSupportedException();
        return argument.text;
    }
}

/// Calls a function whose parameters say what arguments it takes.
template <class Result, class... Parameters>
Result Call(Result (*function)(Parameters...), std::span<const SOperandValue> arguments) {
    if (arguments.size() != sizeof...(Parameters)) ThrowNotSupportedException();
    // Index runs from 0 to one less than the number of parameters and pairs each argument with the
    // parameter at its place.
    const auto call = [&]<size_t... Index>(std::index_sequence<Index...>) {
        return function(Read<Parameters>(arguments[Index])...);
    };
    return call(std::index_sequence_for<Parameters...>());
}

}  // namespace

SOperandValue CallKeyFunction(const CToken& function, std::span<const SOperandValue> arguments,
                              std::deque<std::u16string>& texts) {
    const auto number = [&](auto* calculate) {
        return SOperandValue::Integer(static_cast<int64_t>(Call(calculate, arguments)));
    };
    // The result is a view into the argument's own text, so nothing has to be stored.
    const auto part = [&](auto* cut) { return SOperandValue::Text(Call(cut, arguments)); };
    const auto newText = [&](auto* make) {
        // Operands may still view texts made earlier; adding at the end of a deque leaves its
        // other elements where they are.
        return SOperandValue::Text(texts.emplace_back(Call(make, arguments)));
    };
    const auto hash = [&](auto* calculate) {
        if (arguments.size() != 1 || arguments[0].type != ValueType::bytes) ThrowNotSupportedException();
        return SOperandValue::Integer(static_cast<int64_t>(calculate(arguments[0].text)));
    };

    switch (function.function) {
        case Function::shiftLeft: return number(ShiftLeft);
        case Function::shiftRight: return number(ShiftRight);
        case Function::minorBits: return number(MinorBits);
        case Function::majorBits: return number(MajorBits);
        case Function::strLeft: return part(StrLeft);
        case Function::strRight: return part(StrRight);
        case Function::strMid: return part(StrMid);
        case Function::trimLeadSp: return part(StrTrimLeft);
        case Function::trimTailSp: return part(StrTrimRight);
        case Function::trimAllSp: return part(StrTrim);
        case Function::upper:
        case Function::lower: return CallFunction(function, arguments, true, texts);
        case Function::excludeSpaces: return newText(ExcludeSpaces);
        case Function::strToInt: return number(StrToInt);
        case Function::charCode: return number(CharCode);
        case Function::fixSL: return number(FixSL);
        case Function::varSL: return number(VarSL);
        case Function::postalCode: {
            // Without arguments the text version is chosen, and its check of the count throws.
            const bool isNumber = !arguments.empty() && arguments[0].IsNumeric();
            return isNumber ? number(PostalCodeOfNumber) : number(PostalCode);
        }
        case Function::sndx: {
            SOperandValue code = newText(Sndx);
            if (code.text.empty()) ThrowNotSupportedException();
            code.type = ValueType::bytes;
            return code;
        }
        case Function::sndxFix: return number(SndxFix);
        case Function::hash32: return hash(Hash32);
        case Function::hash64: return hash(Hash64);
        case Function::hashedSndx32: return number(HashedSndx32);
        case Function::hashedSndx64: return number(HashedSndx64);
        case Function::isEqualUncertain: return SOperandValue::Truth(Call(IsEqualUncertain, arguments));
        case Function::house: return number(GetHouseBucket);
        // Also covers combine and houseRange, which CEncFormula::EvalFunction answers before it
        // would call this.
        default: ThrowNotSupportedException();
    }
}
