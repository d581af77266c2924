#include "framework/text/clock_text.h"

#include <algorithm>
#include <optional>

#include <unicode/udat.h>

#include "framework/text/date_time.h"
#include "framework/text/text_context.h"
#include "platform/icu_text.h"

namespace {

/// Opening formats takes much longer than using them, so a thread keeps those of its locale.
struct Formats {
    explicit Formats(const std::string& localeName)
        : locale(localeName), time(Open(UDAT_SHORT, UDAT_NONE)), date(Open(UDAT_NONE, UDAT_SHORT)) {
        if (date.isValid()) WidenYear(date.getAlias());
    }

    icu::LocalUDateFormatPointer Open(UDateFormatStyle timeStyle, UDateFormatStyle dateStyle) const {
        constexpr char16_t kZone[] = u"UTC";
        UErrorCode status = U_ZERO_ERROR;
        return icu::LocalUDateFormatPointer(
            udat_open(timeStyle, dateStyle, WithLatinDigits(locale).c_str(), kZone, -1, nullptr, 0, &status));
    }

    /// Many locales have two digits for the year in short dates.
    static void WidenYear(UDateFormat* format) {
        auto pattern = platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
            return udat_toPattern(format, false, text, room, status);
        });
        const size_t year = pattern.find(u"yy");
        if (year == pattern.npos || pattern.substr(year).starts_with(u"yyyy")) return;
        pattern.insert(year, u"yy");
        udat_applyPattern(format, false, pattern.data(), static_cast<int32_t>(pattern.size()));
    }

    std::string locale;
    icu::LocalUDateFormatPointer time;
    icu::LocalUDateFormatPointer date;
};

std::u16string Write(double days, icu::LocalUDateFormatPointer Formats::*format) {
    const SThreadTextContext* context = GetThreadLocaleContext();
    const auto seconds = CMyDateTime::ToSeconds(days);
    if (!context || !seconds) return {};
    thread_local std::optional<Formats> formats;
    if (!formats || formats->locale != context->localeName) formats.emplace(context->localeName);
    const UDateFormat* writer = (*formats.*format).getAlias();
    if (!writer) return {};
    const auto milliseconds = static_cast<UDate>(seconds->time_since_epoch().count()) * 1000;
    auto written = platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
        return udat_format(writer, milliseconds, text, room, nullptr, status);
    });
    constexpr char16_t kNoBreakSpace = u'\u00A0';
    constexpr char16_t kNarrowNoBreakSpace = u'\u202F';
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
