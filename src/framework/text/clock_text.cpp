#include "framework/text/clock_text.h"

#include <unicode/udat.h>

#include "framework/text/date_time.h"
#include "framework/text/text_context.h"
#include "platform/icu_text.h"

namespace {

/// Opening formats takes much longer than using them, so a thread keeps those of its locale.
struct Formats {
    explicit Formats(const std::string& localeName)
        : locale(localeName), time(Open(UDAT_SHORT, UDAT_NONE)), date(Open(UDAT_NONE, UDAT_SHORT)) {}

    icu::LocalUDateFormatPointer Open(UDateFormatStyle timeStyle, UDateFormatStyle dateStyle) const {
        constexpr char16_t kZone[] = u"UTC";
        UErrorCode status = U_ZERO_ERROR;
        return icu::LocalUDateFormatPointer(
            udat_open(timeStyle, dateStyle, locale.c_str(), kZone, -1, nullptr, 0, &status));
    }

    std::string locale;
    icu::LocalUDateFormatPointer time;
    icu::LocalUDateFormatPointer date;
};

std::u16string Write(double days, icu::LocalUDateFormatPointer Formats::*format) {
    constexpr double kFirstOfJanuary1970 = 25569;
    constexpr double kMillisecondsPerDay = 86'400'000;
    const SThreadTextContext* context = GetThreadLocaleContext();
    if (!context || !CMyDateTime::ToSeconds(days)) return {};
    thread_local std::optional<Formats> formats;
    if (!formats || formats->locale != context->localeName) formats.emplace(context->localeName);
    const UDateFormat* writer = (*formats.*format).getAlias();
    if (!writer) return {};
    return platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* status) {
        return udat_format(writer, (days - kFirstOfJanuary1970) * kMillisecondsPerDay, text, room, nullptr,
                           status);
    });
}

}  // namespace

std::u16string WriteShortTime(double days) {
    return Write(days, &Formats::time);
}

std::u16string WriteShortDate(double days) {
    return Write(days, &Formats::date);
}
