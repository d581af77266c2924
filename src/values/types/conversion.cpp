/*
 * Turns values into text, and text into dates and numbers, in two styles. ValueToText sends dates
 * and times through TimeToText, drops trailing zeros of fixed-point numbers and gives an empty
 * text for null values and shapes. FormulaText keeps a set number of decimals and refuses dates
 * and shapes. NumberUnlessWord tells blank text from words and leaves the number itself to
 * FormulaNumber.
 */
#include "values/types/conversion.h"

#include <algorithm>
#include <ctime>

#include <unicode/uloc.h>

#include "framework/text/date_time.h"
#include "framework/text/text_context.h"
#include "framework/text/time_text.h"

namespace {

/// False when there was nothing to replace.
bool ReplaceAll(std::u16string& text, std::u16string_view what, std::u16string_view by) {
    bool found = false;
    // The search goes on behind the inserted text, so a replacement that contains `what` is not
    // replaced again. `what` must not be empty, as that would match without end.
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += by.size()) {
        text.replace(at, what.size(), by);
        found = true;
    }
    return found;
}

/// Years before 1970 are written through a later one with the same calendar. Where the locale writes two
/// digits, theirs come without a leading zero: 1905 is "5".
std::optional<std::u16string> TimeToText(std::u16string_view format, const SDateTime& time) {
    constexpr int32_t kFirstYear = 1970;
    constexpr int32_t kLastYear = 3000;
    constexpr int32_t kCalendarPeriod = 28;
    const int32_t realYear = time.date.year;
    if (realYear > kLastYear || realYear < 0) return std::nullopt;
    // Rounds up to whole periods, so the year used falls between 1970 and 1997: 1905 is 65 years
    // short, which takes 3 periods and gives 1989. Where every fourth year is a leap year,
    // weekdays repeat after 28 years.
    const int32_t periods = (kFirstYear - realYear + kCalendarPeriod - 1) / kCalendarPeriod;
    const int32_t year = realYear < kFirstYear ? realYear + periods * kCalendarPeriod : realYear;

    std::tm fields{};
    fields.tm_year = year - 1900;
    fields.tm_mon = static_cast<int>(time.date.month);
    // SDate counts days from 0 but std::tm from 1; months start at 0 in both.
    fields.tm_mday = static_cast<int>(time.date.day) + 1;
    fields.tm_hour = static_cast<int>(time.hour);
    fields.tm_min = static_cast<int>(time.minute);
    fields.tm_sec = static_cast<int>(time.milliseconds / 1000);
    std::u16string text = FormatTimeLocale(format, fields);
    if (text.empty()) return std::nullopt;
    if (year == realYear) return text;

    const std::u16string written = Int64ToText(year);
    // The four digits go first, since replacing only the last two would turn 1989 into "195" for
    // 1905. Two digits from 70 to 97 cannot be mistaken for a day, month, hour, minute or second.
    if (ReplaceAll(text, written, Int64ToText(realYear)) ||
        ReplaceAll(text, written.substr(2), Int64ToText(realYear % 100)))
        return text;
    fields.tm_year = realYear - 1900;  // which the locale's own calendar counts differently
    return FormatTimeLocale(format, fields);
}

}  // namespace

std::optional<std::u16string> ValueToText(const CRDataType& value) {
    using Text = std::optional<std::u16string>;
    if (value.IsNull()) return u"";
    // A time whose date is the default one, with year, month and day 0, is written without its
    // date.
    return value.Visit(Overloaded{
        // 0 alone would become "0e0".
        [](double number) -> Text { return number == 0.0 ? u"0" : FormatDouble(number); },
        [](int32_t number) -> Text { return Int64ToText(number); },
        [](uint32_t number) -> Text { return Int64ToText(number); },
        [](const CMyString& text) -> Text { return std::u16string(text.View()); },
        [](const SFixedPoint& number) -> Text {
            std::u16string text = FixedPointToText(number);
            StripTrailingZeros(text);
            return text;
        },
        [](const SDate& date) { return TimeToText(u"%x", {.date = date}); },
        [](const SDateTime& time) { return TimeToText(time.date == SDate{} ? u"%X" : u"%c", time); },
        [](const auto&) -> Text { return u""; },  // shapes
    });
}

std::optional<SDate> ParseDateValue(std::u16string_view text) {
    constexpr uint32_t kUsersLocale = 0x400;
    const SThreadTextContext* context = GetThreadLocaleContext();
    // With no context, or a locale for which ICU knows no identifier, this is 0 and the user's
    // locale is taken below.
    const uint32_t locale = context ? uloc_getLCID(context->localeName.c_str()) : 0;
    CMyDateTime time;
    if (!time.ParseDateTime(text, locale != 0 ? locale : kUsersLocale)) return std::nullopt;
    const std::optional<SDateTimeFields> fields = CMyDateTime::ToBrokenDown(time.value);
    if (!fields) return std::nullopt;
    // The parsed fields count months and days from 1, SDate from 0: 1 March becomes month 2 and
    // day 0.
    return SDate{fields->year, static_cast<uint32_t>(fields->month - 1),
                 static_cast<uint32_t>(fields->day - 1)};
}

bool IsNullOrBlank(const CRDataType& value) {
    const CMyString* text = value.Get<CMyString>();
    return value.IsNull() || (text && StrTrim(*text).empty());
}

std::optional<double> NumberUnlessWord(const CRDataType& value) {
    const CMyString* text = value.Get<CMyString>();
    double number = 0.0;
    // Blank text is no word and goes on to FormulaNumber, which makes it 0. `number` serves this
    // test alone.
    const bool isWord = text && !IsNullOrBlank(value) && !TryParseDouble(StrTrim(*text), number);
    return isWord ? std::nullopt : FormulaNumber(value);
}

std::optional<std::u16string> FormulaText(const CRDataType& value) {
    using Text = std::optional<std::u16string>;
    constexpr int32_t kDecimals = 6;
    return value.Visit(Overloaded{
        [](double number) -> Text { return FormatFixed(number, kDecimals); },
        [](int32_t number) -> Text { return Int64ToText(number); },
        [](uint32_t number) -> Text { return Int64ToText(number); },
        [](const SFixedPoint& number) -> Text {
            // The lower bound of 1 gives a number without decimals a zero after the separator.
            return FormatFixed(number.ToDouble(), std::max(static_cast<int32_t>(number.decimals), 1));
        },
        [](const CMyString& text) -> Text { return std::u16string(text.View()); },
        [](const auto&) -> Text { return std::nullopt; },
    });
}
