/*
 * Tests records against a compiled condition, a list of comparisons linked by jumps. Follow starts
 * at the first comparison and goes where each outcome leads until it accepts or rejects; Test and
 * GetLookupKey differ only in what they do at a comparison. Fields are read when a comparison
 * first needs them and kept for the rest of that test. Parameters must be set before a test or a
 * key relies on them. The keys of parameters and of records are put together by one helper in one
 * order, so that they can be compared.
 */
#include "values/queries/query.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <compare>
#include <limits>
#include <utility>

#include "framework/text/compare.h"
#include "framework/text/letter_case.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "framework/util/truncate.h"
#include "values/records/record.h"
#include "values/types/conversion.h"
#include "values/wildcards.h"

namespace {

// No text has these units, so that a pattern can hold stars and question marks as well.
constexpr SWildcards kWildcards{.run = u'\uFFFE', .one = u'\uFFFF', .wholeCharacters = false};

// Of two texts of a record, one of them a pattern: long ones could be made to take minutes.
constexpr size_t kMaxMatchedUnits = 255;

// NaN equals nothing, itself included, so a text that is no number cannot pass as an equal number
// in Holds.
constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();

/// Two stars stand for one that is meant literally. Empty without wildcards.
std::u16string ToPattern(std::u16string_view text) {
    std::u16string pattern;
    if (text.find_first_of(u"*?") == text.npos) return pattern;
    for (size_t i = 0; i < text.size(); ++i) {
        // Of three stars the first two become one literal star and the third a wildcard; the loop
        // steps over the second star of a pair.
        const bool doubled = text.substr(i, 2) == u"**";
        const bool run = text[i] == u'*' && !doubled;
        pattern += run ? kWildcards.run : text[i] == u'?' ? kWildcards.one : text[i];
        i += doubled;
    }
    return pattern;
}

std::u16string_view TrimBlanks(std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    return text.substr(0, text.find_last_not_of(u' ') + 1);
}

/// Puts dates in order.
double DateKey(const SDate& date) {
    // A month weighs more than 31 days and a year more than 12 * 35 + 31 = 451, so the order
    // holds: 31 December 2023 gives 1011951, 1 January 2024 gives 1012036.
    return 500.0 * date.year + 35.0 * date.month + date.day;
}

bool HasWord(std::u16string_view text, std::u16string_view word) {
    for (std::u16string_view piece; NextToken(text, u" -:;,.#", piece);)
        if (StrEqualNoCase(piece, word)) return true;
    return false;
}

/// The text itself when it has no letter that could become another one, as codes mostly have not.
std::u16string_view Capitals(std::u16string_view text, std::u16string& buffer) {
    // The result points either into `text` or into `buffer`, so both have to outlive it.
    if (std::all_of(text.begin(), text.end(), [](char16_t unit) { return unit < u'a'; })) return text;
    UpperToCompare(text, buffer);
    return buffer;
}

/// The number of a value, but a computed one to six decimals, as formulas write them.
double Round(const CRDataType& value, double number) {
    constexpr double kPlaces = 1e6;
    constexpr double kFirstCoarser = 0x1p33;  // no double from here on has as many decimals
    // Only a value held as a double is rounded: 50 * 1.1 comes in as 55.00000000000001 and leaves
    // as 55.
    const bool isFine = value.Get<double>() && std::abs(number) < kFirstCoarser;
    return isFine ? std::round(number * kPlaces) / kPlaces : number;
}

/// The text that a number is compared as: of a whole one its plain digits, of others what formulas make of
/// them. None for whatever is no number.
std::optional<std::u16string> NumberText(const CRDataType& value) {
    const std::optional<double> number = ValueToDouble(value);
    if (!number) return std::nullopt;
    const double rounded = Round(value, *number);
    const auto whole = TruncateTo<int64_t>(rounded);
    if (static_cast<double>(whole) != rounded) return FormulaText(value);
    return Int64ToText(whole);
}

bool ReadWholeNumber(std::u16string_view text, double& number) {
    size_t end = 0;
    number = StrToDouble(text, end);
    return end == text.size();
}

void AppendBits(uint64_t bits, std::u16string& key) {
    for (int shift = 0; shift < 64; shift += 16)
        key += static_cast<char16_t>(bits >> shift);
}

}  // namespace

bool CQueryOperI::Bind(const CID2Pos& positions) {
    bool areAllFound = true;
    for (SField& field : fields_) {
        // Two entries can share one field under different readings, so each looks up its number by
        // `index`. The loop goes on after a missing field, so that no entry keeps an old position.
        const std::optional<uint32_t> position = positions.Find(fieldNumbers_[field.index]);
        field.position = position.value_or(CID2Pos::kNowhere);
        areAllFound &= position.has_value();
    }
    return areAllFound;
}

bool CQueryOperI::SetValue(SComparison& comparison, std::u16string_view text) const {
    switch (fields_[comparison.field].reading) {
        case Reading::number:
        case Reading::roundedNumber: return ReadWholeNumber(text, comparison.value);
        case Reading::date: {
            const std::optional<SDate> date = ParseDateValue(text);
            if (date) comparison.value = DateKey(*date);
            return date.has_value();
        }
        default: break;
    }
    UpperToCompare(TrimBlanks(text), comparison.text);
    // Kept beside the text so that "07" also equals a field holding the number 7.
    if (!TryParseDouble(comparison.text, comparison.value)) comparison.value = kNoNumber;
    if (comparison.check == Check::equal) comparison.pattern = ToPattern(comparison.text);
    return true;
}

bool CQueryOperI::SetParameter(uint32_t parameter, const CRDataType& value) {
    const auto* text = value.Get<CMyString>();
    for (SComparison& comparison : comparisons_) {
        if (comparison.parameter != parameter) continue;
        const Reading reading = fields_[comparison.field].reading;
        if (text && IsNumeric(reading)) {
            // A text for a number or date is parsed as if it were written in the query; other
            // values are read below like a field of a record.
            if (!SetValue(comparison, StrTrim(*text))) return false;
            continue;
        }
        parameter_.reading = IsNumeric(reading) ? reading : Reading::text;
        // A numeric reading leaves the text alone, so one from an earlier parameter would stay.
        parameter_.text = {};
        if (!ReadValue(value, parameter_)) return false;
        comparison.value = parameter_.value;
        // Copied, as `parameter_.text` may point into `value` or into a buffer that the next call
        // overwrites. The pattern stays empty, so stars in a parameter are plain characters.
        comparison.text = parameter_.text;
    }
    return true;
}

void CQueryOperI::AppendKey(Reading reading, double value, std::u16string_view text, std::u16string& key) {
    if (IsNumeric(reading)) {
        AppendBits(std::bit_cast<uint64_t>(value + 0.0), key);  // -0 is 0
        return;
    }
    const size_t start = key.size();
    AppendFolded(key, text);
    AppendBits(key.size() - start, key);  // else "ab", "c" would look like "a", "bc"
}

void CQueryOperI::GetParameterKey(std::u16string& key) const {
    key.clear();
    for (const SComparison& comparison : comparisons_)
        if (comparison.parameter)
            AppendKey(fields_[comparison.field].reading, comparison.value, comparison.text, key);
}

bool CQueryOperI::IsLookup() const {
    uint32_t farthest = 0;  // where comparisons so far lead to
    for (uint32_t i = 0; i < comparisons_.size(); ++i) {
        const SComparison& each = comparisons_[i];
        // A comparison has to hold when no earlier jump leads past it and its own failure rejects.
        // In `A = p AND B = q` the first leads to 1 at most, so both qualify; in `X = "1" OR A =
        // p` the first can lead to kAccept, far past 1, and the condition is no look-up.
        const bool mustHold = farthest <= i && each.ifFalse == kReject && each.ifUnread == kReject;
        if (each.parameter && !(each.check == Check::equal && mustHold)) return false;
        for (const uint32_t target : {each.ifTrue, each.ifFalse, each.ifUnread})
            if (target != kReject) farthest = std::max(farthest, target);
    }
    return true;
}

bool CQueryOperI::GetLookupKey(XJ::CSTRecordI& record, std::u16string& key) {
    key.clear();
    // A comparison with a parameter is not tested here: the record's own value goes into the key
    // and the comparison counts as met. This relies on IsLookup, by which such a comparison has to
    // hold. After false the key may be half written.
    return Follow([&](const SComparison& comparison) -> std::optional<bool> {
        if (!comparison.parameter) return Holds(comparison, record);
        const SField* field = Read(comparison.field, record);
        // NaN equals no parameter, but its bits could match in a key.
        if (!field || (IsNumeric(field->reading) && std::isnan(field->value))) return false;
        AppendKey(field->reading, field->value, field->text, key);
        return true;
    });
}

bool CQueryOperI::Test(XJ::CSTRecordI& record) {
    return Follow([&](const SComparison& comparison) { return Holds(comparison, record); });
}

template <class Compare>
bool CQueryOperI::Follow(Compare compare) {
    // A new number makes what is kept of the last record out of date without touching the fields;
    // it starts at 1, as `lastTest` begins at 0.
    ++test_;
    uint32_t next = 0;
    // kAccept and kReject are the two highest numbers, so both end the loop; targets lead only
    // forward, so one of them is reached.
    while (next < kAccept) {
        const SComparison& comparison = comparisons_[next];
        const std::optional<bool> isMet = compare(comparison);
        next = !isMet ? comparison.ifUnread : *isMet ? comparison.ifTrue : comparison.ifFalse;
    }
    return next == kAccept;
}

std::optional<bool> CQueryOperI::Holds(const SComparison& comparison, XJ::CSTRecordI& record) {
    const SField* field = Read(comparison.field, record);
    if (!field) return std::nullopt;
    const SField* other = nullptr;
    if (comparison.otherField && !(other = Read(*comparison.otherField, record))) return std::nullopt;

    const auto inOrder = [&](auto left, auto right) {
        return comparison.check == Check::equal  ? left == right
               : comparison.check == Check::less ? left < right
                                                 : left > right;
    };
    const double otherValue = other ? other->value : comparison.value;
    if (IsNumeric(field->reading)) return inOrder(field->value, otherValue);
    // A number in a field of texts equals each spelling of it.
    if (comparison.check < Check::begins && field->value == otherValue)
        return comparison.check == Check::equal;
    const std::u16string_view value = other ? other->text : comparison.text;
    const auto matches = [&](const std::u16string& pattern) {
        return !pattern.empty() && MatchWildcards(field->text, pattern, kWildcards);
    };
    if (other) {
        // Beyond 255 units on either side a star in the second field stands only for itself.
        const bool mayMatch = comparison.check == Check::equal &&
                              std::max(field->text.size(), value.size()) <= kMaxMatchedUnits;
        return inOrder(StrCollate(field->text, value), 0) || (mayMatch && matches(ToPattern(value)));
    }
    switch (comparison.check) {
        case Check::begins: return field->text.starts_with(value);
        case Check::contains: return !value.empty() && field->text.find(value) != field->text.npos;
        case Check::containsWord: return HasWord(field->text, value);
        case Check::empty: return field->text.empty();
        default: return inOrder(StrCmpNoCase(field->text, value), 0) || matches(comparison.pattern);
    }
}

const CQueryOperI::SField* CQueryOperI::Read(uint32_t index, XJ::CSTRecordI& record) {
    SField& field = fields_[index];
    // The field is marked as read before the outcome is known, so a failed reading is kept as well
    // and not tried again in this test.
    if (std::exchange(field.lastTest, test_) != test_) {
        const CRDataType* value = record.GetValue(field.position);
        field.known = value && ReadValue(*value, field);
    }
    return field.known ? &field : nullptr;
}

bool CQueryOperI::ReadValue(const CRDataType& value, SField& field) {
    switch (field.reading) {
        case Reading::number:
        case Reading::roundedNumber: {
            const std::optional<double> number = FormulaNumber(value);
            if (number) field.value = field.reading == Reading::number ? *number : Round(value, *number);
            return number.has_value();
        }
        case Reading::date: {
            const auto* date = value.Get<SDate>();
            if (date) field.value = DateKey(*date);
            return date != nullptr;
        }
        case Reading::text:
        case Reading::anyText: {
            field.value = ValueToDouble(value).value_or(kNoNumber);
            if (const auto* text = value.Get<CMyString>()) {
                field.text = Capitals(StrTrim(*text), field.capitals);
                return true;
            }
            const std::optional<std::u16string> text =
                field.reading == Reading::text ? NumberText(value) : ValueToText(value);
            if (text) UpperToCompare(*text, field.capitals);
            field.text = field.capitals;
            return text.has_value();
        }
    }
    return false;
}
