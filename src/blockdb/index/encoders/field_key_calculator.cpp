/*
 * Makes the keys under which the values of a field are filed. The constructor picks the way from
 * text to key once, by the encoder's number, and `AddKeys` applies it to a whole text or to each
 * of its words. Numbers skip the text and are converted directly, where the encoder allows it.
 * Keys are appended to the caller's list, and a value without a key leaves it as it was.
 */
#include "blockdb/index/encoders/field_key_calculator.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "blockdb/index/encoders/soundex.h"
#include "blockdb/index/encoders/text_keys.h"
#include "framework/object/error.h"
#include "framework/text/letter_case.h"
#include "framework/text/utf16.h"
#include "platform/number.h"
#include "values/types/conversion.h"

namespace {

enum Encoder : uint32_t {
    kInteger = 0,
    kIntegerToo = 1,
    kCharCode = 2,
    // The numbers 20 to 34 stand for the rows of `kShiftRows` in their order, so 23 means a limit
    // of 25,000 and a shift of 2. Moving a row would change the keys of existing encoder numbers.
    kFirstShiftDigits = 20,
    kPostcode = 41,
    kSoundex16 = 44,
    kSoundex32 = 45,
};

struct ShiftRow {
    uint64_t limit;
    uint64_t shift = 0;  ///< 0: the length of the text decides
};
constexpr ShiftRow kShiftRows[]{
    {100'000, 1}, {10'000, 1}, {100'000, 2}, {25'000, 2}, {10'000, 2}, {100'000, 3}, {25'000, 3}, {15'000, 3},
    {100'000, 4}, {25'000, 4}, {100'000},    {50'000},    {25'000},    {15'000},     {10'000},
};

/// Searches may give whole numbers in any type. 3,000,000,000 has the key of the negative number with the
/// same bits.
std::optional<uint64_t> EncodeNumber(const CRDataType& value) {
    const std::optional<double> number = ValueToDouble(value);
    // NaN fails the comparisons, too.
    const bool fits = number && *number >= -0x1p31 && *number < 0x1p32 && *number == std::trunc(*number);
    if (!fits) return std::nullopt;
    // Goes through 64 bits because converting a double beyond the range of `int32_t` is undefined.
    // The sign is then extended, as for texts: -1 has the key 0xFFFFFFFFFFFFFFFF.
    return static_cast<uint64_t>(static_cast<int32_t>(static_cast<int64_t>(*number)));
}

/// The first units of a text, as many as it has characters.
std::u16string_view CountedUnits(std::u16string_view text) {
    // A character of two units shortens the result: one of them followed by "12" has four units
    // but three characters, so the "2" is lost.
    return text.substr(0, CharCount(text));
}

std::optional<uint64_t> EncodePostcode(std::u16string_view text) {
    constexpr size_t kMaxUnits = 5;
    if (text.empty()) return std::nullopt;
    std::u16string code = UpperCase(WholeChars(text, kMaxUnits));
    code.resize(std::min(text.size(), kMaxUnits));  // capitals may be longer: "ß" becomes "SS"

    const auto isDigit = [](char16_t unit) { return unit >= u'0' && unit <= u'9'; };
    const bool isNumeric = isDigit(code.front());
    // The first unit decides for all: "1234A" gives 0x12340 and "AB1" gives 0x414231. Of five
    // letters the first is shifted out of the 32 bits, so "ABCDE" gives 0x42434445.
    uint32_t key = 0;
    for (const char16_t unit : code)
        key = isNumeric ? key << 4 | (isDigit(unit) ? unit - u'0' : 0) : (key << 8) + unit;
    return key;
}

IndexEncoder CreateIndexEncoder(uint32_t number) {
    using Text = std::u16string_view;
    switch (number) {
        case kInteger:
        case kIntegerToo:
            return [](Text text) { return static_cast<uint64_t>(int64_t{platform::ParseInt32(text)}); };
        case kCharCode: return [](Text text) { return PackLowBytes(CountedUnits(text)); };
        case kPostcode: return EncodePostcode;
        case kSoundex16: return [](Text text) { return SoundexNumber(text, u"CENSUS-EUR-16"); };
        case kSoundex32: return [](Text text) { return SoundexNumber(text, u"CENSUS-EUR-32"); };
        default: break;
    }
    // Numbers below 20 wrap around to huge rows, so one comparison refuses both ends.
    const uint32_t row = number - kFirstShiftDigits;
    if (row >= std::size(kShiftRows)) ThrowXJException(kXJUnexpected);
    return [shift = kShiftRows[row].shift, limit = kShiftRows[row].limit](Text text) {
        const Text units = CountedUnits(text);
        return ShiftDigits(units, shift ? shift : GetDigitShift(units.size()), limit);
    };
}

}  // namespace

CKTFieldKeyCalcIm::CKTFieldKeyCalcIm(uint32_t field, uint32_t encoder, bool isSeparated)
    : field_(field),
      isSeparated_(isSeparated),
      takesNumbers_(encoder <= kIntegerToo && !isSeparated),
      encode_(CreateIndexEncoder(encoder)) {}

bool CKTFieldKeyCalcIm::AddKeys(const CRDataType& value, std::vector<uint64_t>& keys) const {
    const auto add = [&](std::optional<uint64_t> key) {
        if (key) keys.push_back(*key);
        return key.has_value();
    };
    if (value.IsNull()) return false;
    const CMyString* text = value.Get<CMyString>();
    if (!text) return takesNumbers_ && add(EncodeNumber(value));
    if (!isSeparated_) return add(encode_(*text));

    bool hasKeys = false;
    std::u16string_view rest = *text;
    // "red-blue car" yields three keys, and a repeated word yields its key again. The |= encodes
    // each word, where || would stop after the first key.
    for (std::u16string_view word; NextToken(rest, u" -.,", word);)
        hasKeys |= add(encode_(word));
    return hasKeys;
}
