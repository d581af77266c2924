/*
 * Turns a typed date and time into a std::tm, by the words and field order of a locale. Notation
 * collects both from ICU; Split uses its phrases to cut the text into tokens and drops the filler
 * words. TakeTime then removes the time of day from the tokens, which has to come first, because
 * ReadDate accepts only numbers and one month name. ReadDate hands what is left to Arrange in one
 * field order after another and keeps the first that gives a date.
 */
#include "platform/date_text.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>
#include <vector>

#include <unicode/uchar.h>
#include <unicode/udat.h>
#include <unicode/ustring.h>

#include "platform/icu_text.h"
#include "platform/local_time.h"

namespace platform {
inline namespace kt {
namespace {

enum class Kind { number, colon, month, morning, afternoon, filler };

struct Token {
    Kind kind;
    int32_t value = 0;
    // Leading zeros count, which makes 0099 the year 99 and not 1999.
    int32_t digits = 0;

    /// Too long or too large for a day or a month.
    bool IsClearlyYear() const { return digits > 2 || value > 31; }
};

struct Phrase {
    std::u16string text;
    Kind kind;
    int32_t value;
};

/// The words and the order that a locale uses in its dates.
class Notation {
public:
    // If ICU fails to open either format, phrases and order stay empty, and plain numbers are
    // still read in the fixed orders of ReadDate.
    explicit Notation(const std::string& locale) {
        // Months are numbered and years counted in the Gregorian way below, whatever calendar the
        // locale prefers.
        const std::string name =
            locale + (locale.find('@') == locale.npos ? "@" : ";") + "calendar=gregorian";
        const icu::LocalUDateFormatPointer shortForm = Open(name, UDAT_SHORT);
        const icu::LocalUDateFormatPointer fullForm = Open(name, UDAT_FULL);
        if (shortForm.isNull() || fullForm.isNull()) return;

        for (auto type :
             {UDAT_MONTHS, UDAT_SHORT_MONTHS, UDAT_STANDALONE_MONTHS, UDAT_STANDALONE_SHORT_MONTHS})
            for (int32_t month = 0; month < 12; ++month)
                AddPhrase(Symbol(fullForm, type, month), Kind::month, month + 1);
        AddPhrase(Symbol(fullForm, UDAT_AM_PMS, 0), Kind::morning);
        AddPhrase(Symbol(fullForm, UDAT_AM_PMS, 1), Kind::afternoon);
        for (auto type : {UDAT_WEEKDAYS, UDAT_SHORT_WEEKDAYS})
            for (int32_t weekday = 1; weekday <= 7; ++weekday)
                AddPhrase(Symbol(fullForm, type, weekday), Kind::filler);
        AddFillersOf(Pattern(fullForm));

        for (char16_t letter : Pattern(shortForm)) {
            const auto field = letter == u'M' ? 'm' : static_cast<char>(letter);
            if ((field == 'd' || field == 'm' || field == 'y') && order_.find(field) == order_.npos)
                order_ += field;
        }
    }

    /// "dmy", "mdy" or "ymd".
    const std::string& Order() const { return order_; }

    /// The longest phrase with which the text goes on.
    const Phrase* Find(std::u16string_view text) const {
        // A shorter match would leave a rest that Split refuses, as "Mar" leaves the "ch" of
        // "March". Of equally long phrases the first added stays, so that a month wins over a
        // weekday spelt alike.
        const Phrase* longest = nullptr;
        for (const Phrase& phrase : phrases_)
            if (StartsWith(text, phrase.text) && (!longest || longest->text.size() < phrase.text.size()))
                longest = &phrase;
        return longest;
    }

private:
    static icu::LocalUDateFormatPointer Open(const std::string& locale, UDateFormatStyle style) {
        UErrorCode status = U_ZERO_ERROR;
        return icu::LocalUDateFormatPointer(
            udat_open(UDAT_NONE, style, locale.c_str(), nullptr, 0, nullptr, 0, &status));
    }

    static std::u16string Symbol(const icu::LocalUDateFormatPointer& format, UDateFormatSymbolType type,
                                 int32_t index) {
        return WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
            return udat_getSymbols(format.getAlias(), type, index, text, room, status);
        });
    }

    static std::u16string Pattern(const icu::LocalUDateFormatPointer& format) {
        return WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
            return udat_toPattern(format.getAlias(), false, text, room, status);
        });
    }

    static bool StartsWith(std::u16string_view text, std::u16string_view phrase) {
        if (text.size() < phrase.size()) return false;
        const auto length = static_cast<int32_t>(phrase.size());
        UErrorCode status = U_ZERO_ERROR;
        return u_strCaseCompare(text.data(), length, phrase.data(), length, 0, &status) == 0;
    }

    /// Abbreviations may be typed without their point, which then counts as a separator.
    void AddPhrase(std::u16string text, Kind kind, int32_t value = 0) {
        while (!text.empty() && text.back() == u'.')
            text.pop_back();
        // An empty phrase would match anywhere and take nothing off the text, so that Split might
        // never end.
        if (!text.empty()) phrases_.push_back({std::move(text), kind, value});
    }

    /// What the pattern writes between its fields, such as the "de" of "5 de marzo de 2015".
    void AddFillersOf(std::u16string_view pattern) {
        std::u16string filler;
        bool quoted = false;
        for (char16_t unit : pattern) {
            // Pattern letters are ASCII. Other letters are text even without quotes, as the "年" in
            // "y年M月d日".
            const bool field = !quoted && u_isalpha(unit) && unit < 0x80;
            if (unit == u'\'') {
                quoted = !quoted;
            } else if (field || u_isUWhiteSpace(unit)) {
                AddPhrase(std::exchange(filler, {}), Kind::filler);
            } else {
                filler += unit;
            }
        }
        AddPhrase(filler, Kind::filler);
    }

    std::vector<Phrase> phrases_;
    std::string order_;
};

bool IsSeparator(char16_t unit) {
    return u_isUWhiteSpace(unit) || u_charType(unit) == U_FORMAT_CHAR ||
           std::u16string_view(u".,/-").find(unit) != std::u16string_view::npos;
}

Token TakeNumber(std::u16string_view& text) {
    // Ten times this still fits in 32 bits, so no run of digits overflows the value, and it stays
    // beyond the last year, 9999.
    constexpr int32_t kTooLarge = 100'000;
    Token number{Kind::number};
    for (; !text.empty() && u_charDigitValue(text.front()) >= 0; text.remove_prefix(1), ++number.digits)
        number.value = std::min(number.value * 10 + u_charDigitValue(text.front()), kTooLarge);
    return number;
}

/// None when the text holds something that belongs to no date.
std::optional<std::vector<Token>> Split(std::u16string_view text, const Notation& notation) {
    std::vector<Token> tokens;
    while (!text.empty()) {
        // Phrases go before digits, because a month's name may begin with one, as "12月" does in
        // Japanese.
        if (const Phrase* phrase = notation.Find(text)) {
            if (phrase->kind != Kind::filler) tokens.push_back({phrase->kind, phrase->value});
            text.remove_prefix(phrase->text.size());
        } else if (u_charDigitValue(text.front()) >= 0) {
            tokens.push_back(TakeNumber(text));
        } else if (text.front() == u':') {
            tokens.push_back({Kind::colon});
            text.remove_prefix(1);
        } else if (IsSeparator(text.front())) {
            text.remove_prefix(1);
        } else {
            return std::nullopt;
        }
    }
    return tokens;
}

bool IsNumber(const std::vector<Token>& tokens, size_t at) {
    return at < tokens.size() && tokens[at].kind == Kind::number;
}

/// Takes the time of day out of the tokens, if there is one. False when it is none.
bool TakeTime(std::vector<Token>& tokens, std::tm& result) {
    std::optional<Kind> halfOfDay;
    std::optional<size_t> hourAt;
    const auto half = std::ranges::find_if(
        tokens, [](const Token& t) { return t.kind == Kind::morning || t.kind == Kind::afternoon; });
    if (half != tokens.end()) {
        halfOfDay = half->kind;
        const auto at = static_cast<size_t>(half - tokens.begin());
        // The hour stands before the mark in "3 pm". In "pm 3" it moves to the place of the mark
        // when that is erased. With the mark in front, at - 1 wraps round to a huge index, which
        // IsNumber refuses.
        hourAt = IsNumber(tokens, at - 1) ? at - 1 : at;
        tokens.erase(half);
    }
    const auto colon = std::ranges::find(tokens, Kind::colon, &Token::kind);
    // A colon is the better sign: in "5/3/15 PM 3:20" the number before the mark is the year. A
    // colon in front wraps round as above and is refused below.
    if (colon != tokens.end()) hourAt = static_cast<size_t>(colon - tokens.begin()) - 1;
    if (!hourAt) return true;
    if (!IsNumber(tokens, *hourAt)) return false;

    std::vector<int32_t> clock{tokens[*hourAt].value};
    size_t end = *hourAt + 1;
    // Each round takes a colon and the number after it, so "9:05" moves end from 1 to 3. A fourth
    // part would stay behind with its colon, on which ReadDate gives up.
    for (; clock.size() < 3 && end < tokens.size() && tokens[end].kind == Kind::colon; end += 2) {
        if (!IsNumber(tokens, end + 1)) return false;
        clock.push_back(tokens[end + 1].value);
    }
    clock.resize(3);
    tokens.erase(tokens.begin() + static_cast<ptrdiff_t>(*hourAt),
                 tokens.begin() + static_cast<ptrdiff_t>(end));

    if (halfOfDay) {
        if (clock[0] < 1 || clock[0] > 12) return false;
        // 12 am becomes 0, 12 pm stays 12 and 3 pm becomes 15.
        clock[0] = clock[0] % 12 + (*halfOfDay == Kind::afternoon ? 12 : 0);
    }
    result.tm_hour = clock[0];
    result.tm_min = clock[1];
    result.tm_sec = clock[2];
    return clock[0] < 24 && clock[1] < 60 && clock[2] < 60;
}

int32_t FullYear(const Token& year) {
    constexpr int32_t kFirstOfLastCentury = 30;
    if (year.digits > 2) return year.value;
    // 29 becomes 2029 and 30 becomes 1930.
    return year.value + (year.value < kFirstOfLastCentury ? 2000 : 1900);
}

int32_t ThisYear() {
    const auto now = SecondsToLocal(std::time(nullptr));
    return now ? now->tm_year + 1900 : 1970;
}

/// Takes the numbers for day, month and year in the given order; "Y" is a year that cannot be anything else.
DateReading Arrange(const std::vector<Token>& numbers, std::string_view order, int32_t namedMonth,
                    std::tm& result) {
    if (numbers.size() != order.size()) return DateReading::notADate;
    std::optional<int32_t> year;
    int32_t month = namedMonth;
    int32_t day = 1;
    for (size_t i = 0; i < order.size(); ++i) {
        const Token& number = numbers[i];
        const bool isYear = order[i] == 'y' || order[i] == 'Y';
        // 'y' takes any number, 'Y' only one such as 45 or 2015. Days and months have two digits
        // at most, which keeps them within what std::chrono can hold.
        if (isYear ? order[i] == 'Y' && !number.IsClearlyYear() : number.digits > 2)
            return DateReading::notADate;
        if (isYear) year = FullYear(number);
        if (order[i] == 'm') month = number.value;
        if (order[i] == 'd') day = number.value;
    }
    // With no year given, 29 February is a date only while the current year is a leap year.
    if (!year) year = ThisYear();
    // A year such as 100,000 does not fit std::chrono::year. The leap year 2000 takes its place,
    // so that day and month are still checked and a good date comes out as outOfRange, not as
    // notADate.
    const bool inRange = *year >= 100 && *year <= 9999;
    const std::chrono::year_month_day date(std::chrono::year(inRange ? *year : 2000),
                                           std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day)));
    if (!date.ok()) return DateReading::notADate;
    result.tm_year = *year - 1900;
    result.tm_mon = month - 1;
    result.tm_mday = day;
    return inRange ? DateReading::done : DateReading::outOfRange;
}

DateReading ReadDate(std::vector<Token> tokens, const std::string& localOrder, std::tm& result) {
    int32_t namedMonth = 0;
    const auto name = std::ranges::find(tokens, Kind::month, &Token::kind);
    if (name != tokens.end()) {
        namedMonth = name->value;
        tokens.erase(name);
    }
    // A second month name or a colon left over from the time is refused here.
    if (std::ranges::any_of(tokens, [](const Token& t) { return t.kind != Kind::number; }))
        return DateReading::notADate;

    std::string withoutYear = localOrder;
    std::erase(withoutYear, 'y');
    const std::vector<std::string> orders =
        namedMonth
            ? std::vector<std::string>{"dy", "Yd", "d", "Y"}
            : std::vector<std::string>{localOrder, "dmy", "mdy", "Ymd", withoutYear, "dm", "md", "mY", "Ym"};
    // Only orders as long as the list of numbers can fit. Where the local order is "mdy", 3/4/15
    // is 4 March, while 25/12/15 has no month 25 and goes on to "dmy". "March 45" fails as a day
    // and becomes March 1945.
    for (const std::string& order : orders) {
        const DateReading reading = Arrange(tokens, order, namedMonth, result);
        if (reading != DateReading::notADate) return reading;
    }
    return DateReading::notADate;
}

}  // namespace

DateReading ReadDateText(std::u16string_view text, const std::string& locale, std::tm& result) {
    const Notation notation(locale);
    auto tokens = Split(text, notation);
    if (!tokens || tokens->empty()) return DateReading::notADate;
    // tm_wday, tm_yday and tm_isdst stay 0, whatever the date.
    result = {};
    if (!TakeTime(*tokens, result)) return DateReading::notADate;
    if (!tokens->empty()) return ReadDate(*tokens, notation.Order(), result);
    // A time alone falls on 30 December 1899, the day from which DATE in platform/com.h counts, so
    // that as a DATE it is a mere fraction of a day.
    result.tm_year = -1;
    result.tm_mon = 11;
    result.tm_mday = 30;
    return DateReading::done;
}

}  // namespace kt
}  // namespace platform
