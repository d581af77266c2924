/*
 * Expands strftime-like formats from a std::tm, either with the names and patterns of the thread's
 * locale or with fixed English ones. WriteTime walks over the format and hands each directive to
 * Write, which writes numbers itself and asks a TimeNotation for names and whole dates.
 * LocaleNotation gets these from ICU formatters cached by locale and style, while PlainNotation
 * runs its own patterns through WriteTime again. LocaleNotation needs a thread context, so
 * FormatTimeLocale checks for one first.
 */
#include "framework/text/time_text.h"

#include <array>
#include <map>
#include <span>
#include <utility>

#include <unicode/ucal.h>

#include "framework/text/code_page.h"
#include "framework/text/number_text.h"
#include "framework/text/text_context.h"
#include "framework/util/per_thread.h"
#include "platform/icu_text.h"
#include "platform/local_time.h"

namespace {

// Used by the calendar in LocaleNotation::Whole and by the formatters of OpenDateFormat. The two
// must agree, or the written clock time would shift.
constexpr const char16_t* kGmt = u"GMT";

/// What differs between the two notations.
class TimeNotation {
public:
    // Weekdays count from Sunday as 0 and months from January as 0, as in std::tm.
    virtual std::u16string Weekday(int weekday, bool full) const = 0;
    virtual std::u16string Month(int month, bool full) const = 0;
    virtual std::u16string HalfOfDay(bool afternoon) const = 0;
    /// %c, %x or %X.
    virtual std::u16string Whole(char16_t directive, bool longForm, const std::tm& time) const = 0;

protected:
    // Protected and not virtual: a notation cannot be deleted through this base.
    ~TimeNotation() = default;
};

std::u16string Number(int value, size_t digits) {
    const std::u16string text = Int64ToText(value);
    // The minimum keeps the unsigned subtraction from wrapping when the text is longer than asked:
    // 5 with two digits gives "05", 2024 stays "2024".
    return std::u16string(digits - std::min(digits, text.size()), u'0') + text;
}

/// The week of the year; the days before its first full week are week 0.
int WeekOfYear(const std::tm& time, int daysSinceWeekBegan) {
    // If January 1 is a Wednesday and weeks begin on Sunday, Saturday the 4th gives (3 + 7 - 6) /
    // 7 = 0 and Sunday the 5th gives (4 + 7 - 0) / 7 = 1.
    return (time.tm_yday + 7 - daysSinceWeekBegan) / 7;
}

/// Appends one directive; false when there is none of this letter.
bool Write(std::u16string& text, char16_t directive, bool alternate, const std::tm& time,
           const TimeNotation& notation) {
    const auto number = [&](int value, size_t digits = 2) {
        // The "#" flag drops the leading zeros: "%#d" writes "5" where "%d" writes "05".
        text += Number(value, alternate ? 1 : digits);
        return true;
    };
    const auto words = [&](const std::u16string& part) {
        text += part;
        return true;
    };
    switch (directive) {
        case u'a':
        case u'A': return words(notation.Weekday(time.tm_wday, directive == u'A'));
        case u'b':
        case u'B': return words(notation.Month(time.tm_mon, directive == u'B'));
        case u'c':
        case u'x':
        // For these three the flag asks for the long form instead.
        case u'X': return words(notation.Whole(directive, alternate, time));
        case u'd': return number(time.tm_mday);
        case u'H': return number(time.tm_hour);
        // Maps 0 to 12, 12 to 12 and 13 to 1.
        case u'I': return number((time.tm_hour + 11) % 12 + 1);
        case u'j': return number(time.tm_yday + 1, 3);
        case u'm': return number(time.tm_mon + 1);
        case u'M': return number(time.tm_min);
        case u'p': return words(notation.HalfOfDay(time.tm_hour > 11));
        case u'S': return number(time.tm_sec);
        case u'U': return number(WeekOfYear(time, time.tm_wday));
        // Shifts the weekday so that Monday is 0 and Sunday 6, as these weeks begin on Monday.
        case u'W': return number(WeekOfYear(time, (time.tm_wday + 6) % 7));
        case u'w': return number(time.tm_wday, 1);
        // tm_year counts from 1900: 124 is 2024 and gives "24".
        case u'y': return number((1900 + time.tm_year) % 100);
        case u'Y': return number(1900 + time.tm_year, 4);
        case u'z':
        // A negative tm_isdst, which means unknown, is treated like standard time.
        case u'Z': return words(CStlocConv().ToUnicode(platform::TimeZoneName(time.tm_isdst > 0)));
        case u'%': return words(u"%");
        default: return false;
    }
}

/// False when the format has an unknown directive; the text holds the others.
bool WriteTime(std::u16string& text, std::u16string_view format, const std::tm& time,
               const TimeNotation& notation) {
    bool allKnown = true;
    for (size_t i = 0; i < format.size(); ++i) {
        if (format[i] != u'%') {
            text += format[i];
            continue;
        }
        const bool alternate = format.substr(i + 1).starts_with(u'#');
        // Moves on to the letter itself; the loop then steps past it.
        i += alternate ? 2 : 1;
        // A "%" at the very end is passed on as a null letter, which counts as unknown. Write must
        // run even after an unknown directive, and &= does not skip it as && would.
        allKnown &= Write(text, i < format.size() ? format[i] : u'\0', alternate, time, notation);
    }
    return allKnown;
}

class LocaleNotation final : public TimeNotation {
public:
    std::u16string Weekday(int weekday, bool full) const override {
        // ICU's weekday lists keep entry 0 empty and begin with Sunday at 1; its month lists begin
        // at 0.
        return Symbol(full ? UDAT_WEEKDAYS : UDAT_SHORT_WEEKDAYS, weekday + 1);
    }
    std::u16string Month(int month, bool full) const override {
        return Symbol(full ? UDAT_MONTHS : UDAT_SHORT_MONTHS, month);
    }
    // The flag serves as the index: 0 is the morning, 1 the afternoon.
    std::u16string HalfOfDay(bool afternoon) const override { return Symbol(UDAT_AM_PMS, afternoon); }

    std::u16string Whole(char16_t directive, bool longForm, const std::tm& time) const override {
        const auto timeStyle = directive == u'x' ? UDAT_NONE : UDAT_MEDIUM;
        // The long form changes the date alone, so "%#X" gives the same as "%X".
        const auto dateStyle = directive == u'X' ? UDAT_NONE : longForm ? UDAT_FULL : UDAT_SHORT;
        // GMT on both sides: a local time that daylight saving skips would come out an hour later.
        UErrorCode status = U_ZERO_ERROR;
        const icu::LocalUCalendarPointer calendar(ucal_open(kGmt, -1, nullptr, UCAL_GREGORIAN, &status));
        ucal_setDateTime(calendar.getAlias(), time.tm_year + 1900, time.tm_mon, time.tm_mday, time.tm_hour,
                         time.tm_min, time.tm_sec, &status);
        const UDate instant = ucal_getMillis(calendar.getAlias(), &status);
        // One check is enough for all three calls, as ICU functions do nothing when they are given
        // a status that has already failed.
        if (U_FAILURE(status)) return {};
        const UDateFormat* format = Format(timeStyle, dateStyle);
        if (!format) return {};
        return platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* error) {
            return udat_format(format, instant, text, room, nullptr, error);
        });
    }

private:
    static std::u16string Symbol(UDateFormatSymbolType type, int32_t index) {
        // All names come from the one formatter with medium styles, whichever directive asks.
        const UDateFormat* format = Format(UDAT_MEDIUM, UDAT_MEDIUM);
        if (!format) return {};
        return platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* error) {
            return udat_getSymbols(format, type, index, text, room, error);
        });
    }

    /// Null where memory for it is refused.
    static const UDateFormat* Format(UDateFormatStyle timeStyle, UDateFormatStyle dateStyle) {
        using Styles = std::pair<UDateFormatStyle, UDateFormatStyle>;
        using Formats = std::map<Styles, icu::LocalUDateFormatPointer>;
        auto& formats = PerThread([] { return std::map<std::string, Formats>(); });
        // The locale's name is part of the key because a CThreadContextSwap can change the
        // thread's locale between two calls. The context is used unchecked here, so one must
        // exist.
        auto& format = formats[GetThreadLocaleContext()->localeName][{timeStyle, dateStyle}];
        // A formatter that could not be opened leaves a null entry, so the next call tries again.
        if (format.isNull()) format = OpenDateFormat(timeStyle, dateStyle);
        return format.getAlias();
    }
};

// Takes its names and patterns from constants, so they are the same in every locale.
class PlainNotation final : public TimeNotation {
public:
    std::u16string Weekday(int weekday, bool full) const override {
        constexpr std::array<std::u16string_view, 7> kNames{u"Sunday",   u"Monday", u"Tuesday", u"Wednesday",
                                                            u"Thursday", u"Friday", u"Saturday"};
        return Name(kNames, weekday, full);
    }
    std::u16string Month(int month, bool full) const override {
        constexpr std::array<std::u16string_view, 12> kNames{
            u"January", u"February", u"March",     u"April",   u"May",      u"June",
            u"July",    u"August",   u"September", u"October", u"November", u"December"};
        return Name(kNames, month, full);
    }
    std::u16string HalfOfDay(bool afternoon) const override { return afternoon ? u"PM" : u"AM"; }

    std::u16string Whole(char16_t directive, bool longForm, const std::tm& time) const override {
        const std::u16string date = longForm ? u"%A, %B %d, %Y" : u"%m/%d/%y";
        const std::u16string clock = u"%H:%M:%S";
        std::u16string text;
        // The recursion ends here, as none of the patterns contains %c, %x or %X. Tuesday, March
        // 5, 2024 at 14:07:09 gives "03/05/24 14:07:09" for %c and "Tuesday, March 05, 2024,
        // 14:07:09" for its long form. The result can be ignored because the patterns hold known
        // directives only.
        WriteTime(text,
                  directive == u'x'   ? date
                  : directive == u'X' ? clock
                                      : date + (longForm ? u", " : u" ") + clock,
                  time, *this);
        return text;
    }

private:
    static std::u16string Name(std::span<const std::u16string_view> names, int index, bool full) {
        constexpr size_t kShort = 3;
        const auto at = static_cast<size_t>(index);
        // A negative index has become a huge one by the cast, so this comparison covers both ends.
        if (at >= names.size()) return {};
        return std::u16string(full ? names[at] : names[at].substr(0, kShort));
    }
};

}  // namespace

icu::LocalUDateFormatPointer OpenDateFormat(UDateFormatStyle timeStyle, UDateFormatStyle dateStyle) {
    UErrorCode status = U_ZERO_ERROR;
    // The thread must have a context here. Asking for Latin digits keeps locales with digits of
    // their own from writing those in dates.
    const std::string locale = WithLatinDigits(GetThreadLocaleContext()->localeName);
    return icu::LocalUDateFormatPointer(
        udat_open(timeStyle, dateStyle, locale.c_str(), kGmt, -1, nullptr, 0, &status));
}

std::u16string FormatTimeLocale(std::u16string_view format, const std::tm& time) {
    std::u16string text;
    // The result of WriteTime is ignored: unknown directives are left out and the rest of the text
    // stays.
    if (GetThreadLocaleContext()) WriteTime(text, format, time, LocaleNotation());
    return text;
}

std::u16string FormatTimePlain(std::u16string_view format, const std::tm& time) {
    std::u16string text;
    // Stricter than FormatTimeLocale: a single unknown directive discards everything written so
    // far.
    return WriteTime(text, format, time, PlainNotation()) ? text : u"";
}
