/*
 * Writes the time or the date of a day count in the short form of the thread's locale, with ICU.
 * Both functions go through Write, which picks the format by a member pointer and keeps a pair of
 * formats per thread and locale name, so that a change of locale finds its own. Without a locale
 * context, a convertible time or an open format, the text is empty.
 */
#include "framework/text/clock_text.h"

#include <algorithm>
#include <map>
#include <string>

#include <unicode/udat.h>

#include "framework/text/date_time.h"
#include "framework/text/text_context.h"
#include "framework/text/time_text.h"
#include "framework/util/per_thread.h"
#include "platform/icu_text.h"

namespace {

/// Many locales have two digits for the year in short dates.
void WidenYear(UDateFormat* format) {
    auto pattern = platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
        return udat_toPattern(format, false, text, room, status);
    });
    const size_t year = pattern.find(u"yy");
    // "M/d/yy" becomes "M/d/yyyy". A pattern that has four already, or a single "y", stays as it
    // is.
    if (year == pattern.npos || pattern.substr(year).starts_with(u"yyyy")) return;
    pattern.insert(year, u"yy");
    udat_applyPattern(format, false, pattern.data(), static_cast<int32_t>(pattern.size()));
}

struct Formats {
    // Members are initialised before this body runs, so the date format is there to be widened.
    Formats() {
        if (date.isValid()) WidenYear(date.getAlias());
    }

    icu::LocalUDateFormatPointer time = OpenDateFormat(UDAT_SHORT, UDAT_NONE);
    icu::LocalUDateFormatPointer date = OpenDateFormat(UDAT_NONE, UDAT_SHORT);
};

std::u16string Write(double days, icu::LocalUDateFormatPointer Formats::*format) {
    const auto seconds = CMyDateTime::ToSeconds(days);
    const SThreadTextContext* context = GetThreadLocaleContext();
    if (!context || !seconds) return {};
    auto& formats = PerThread([] { return std::map<std::string, Formats>(); });
    const UDateFormat* writer = (formats[context->localeName].*format).getAlias();
    if (!writer) return {};
    // UDate counts milliseconds in a double, and the cast before the product keeps it clear of
    // integer overflow.
    const auto milliseconds = static_cast<UDate>(seconds->time_since_epoch().count()) * 1000;
    auto written = platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
        return udat_format(writer, milliseconds, text, room, nullptr, status);
    });
    constexpr char16_t kNoBreakSpace = u'\u00A0';
    constexpr char16_t kNarrowNoBreakSpace = u'\u202F';
    // Locale data may put such a space before "PM"; callers get a plain one instead.
    std::ranges::replace_if(
        written, [](char16_t unit) { return unit == kNoBreakSpace || unit == kNarrowNoBreakSpace; }, u' ');
    return written;
}

}  // namespace

std::u16string WriteShortTime(double days) {
    return Write(days, &Formats::time);
}

std::u16string WriteShortDate(double days) {
    return Write(days, &Formats::date);
}
