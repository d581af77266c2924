#include <algorithm>
#include <cmath>
#include <map>

#include "directions/phrases/measure_format.h"
#include "framework/object/error.h"

namespace {

constexpr STokenKeyword kWords[] = {
    {u"Days", MakeMeasureWord},
    {u"HoursOfDay", MakeMeasureWord},
    {u"MinutesOfHour", MakeMeasureWord},
    {u"Minutes", MakeMeasureWord},
    {u"SecondsOfMinute", MakeMeasureWord},
    {u"Seconds", MakeMeasureWord},
    {u"RoundedHoursOfDay", MakeMeasureWord},
    {u"RoundedMinutesOfHour", MakeMeasureWord},
    {u"TotalHours", MakeMeasureWord},
    {u"Hours", MakeMeasureWord},
    {u"TotalMinutes", MakeMeasureWord},
    {u"TotalSeconds", MakeMeasureWord},
    {u"RoundedTotalHours", MakeMeasureWord},
    {u"RoundedTotalMinutes", MakeMeasureWord},
    // Units have the names of the numbers before them.
    {u"DaysUnits", MakeMeasureWord},
    {u"HoursOfDayUnits", MakeMeasureWord},
    {u"MinutesOfHourUnits", MakeMeasureWord},
    {u"SecondsOfMinuteUnits", MakeMeasureWord},
    {u"RoundedHoursOfDayUnits", MakeMeasureWord},
    {u"RoundedMinutesOfHourUnits", MakeMeasureWord},
    {u"TotalHoursUnits", MakeMeasureWord},
    {u"TotalMinutesUnits", MakeMeasureWord},
    {u"TotalSecondsUnits", MakeMeasureWord},
    {u"RoundedTotalHoursUnits", MakeMeasureWord},
    {u"RoundedTotalMinutesUnits", MakeMeasureWord},
};
constexpr size_t kNumberCount = 14;

struct SNumber {
    double value;
    TimeUnit unit;
};

/// What a word counts of a duration in seconds.
SNumber Count(std::u16string_view word, double duration) {
    constexpr double kHalvesUp = 1.1920928955078125e-07;
    const auto seconds = static_cast<int64_t>(duration);
    const int64_t minutes = seconds / 60;
    const int64_t hours = minutes / 60;
    const auto number = [](int64_t value, TimeUnit unit) {
        return SNumber{static_cast<double>(value), unit};
    };
    const double minutePart = static_cast<double>(seconds % 60) / 60 + kHalvesUp;
    const double hourPart =
        static_cast<double>(minutes % 60) / 60 + static_cast<double>(seconds % 60) / 3600 + kHalvesUp;
    if (word == u"Days") return number(hours / 24, TimeUnit::day);
    if (word == u"HoursOfDay") return number(hours % 24, TimeUnit::hour);
    if (word == u"MinutesOfHour" || word == u"Minutes") return number(minutes % 60, TimeUnit::minute);
    if (word == u"SecondsOfMinute" || word == u"Seconds") return number(seconds % 60, TimeUnit::second);
    if (word == u"TotalHours" || word == u"Hours") return number(hours, TimeUnit::hour);
    if (word == u"TotalMinutes") return number(minutes, TimeUnit::minute);
    if (word == u"RoundedHoursOfDay") return {static_cast<double>(hours % 24) + hourPart, TimeUnit::hour};
    if (word == u"RoundedMinutesOfHour")
        return {static_cast<double>(minutes % 60) + minutePart, TimeUnit::minute};
    if (word == u"RoundedTotalHours") return {static_cast<double>(hours) + hourPart, TimeUnit::hour};
    if (word == u"RoundedTotalMinutes") return {static_cast<double>(minutes) + minutePart, TimeUnit::minute};
    return {duration, TimeUnit::second};
}

struct SUnitWords {
    CLngTokenPtr singular;
    CLngTokenPtr plural;
};
using UnitWords = std::map<TimeUnit, SUnitWords>;

struct STimeSpan final : SMeasure {
    void WriteWord(std::u16string_view word, uint32_t decimals, const STokenRequest& request,
                   std::u16string& text) const override {
        constexpr std::u16string_view kUnits = u"Units";
        if (!word.ends_with(kUnits)) {
            text += WriteMeasureNumber(Count(word, duration).value, decimals);
            return;
        }
        word.remove_suffix(kUnits.size());
        const SNumber number = Count(word, duration);
        const auto words = units->find(number.unit);
        const double written = RoundMeasure(number.value, GetDecimals(word));
        if (written == 0.0 || words == units->end()) return;
        (std::trunc(written) == 1.0 ? words->second.singular : words->second.plural)->Evaluate(request, text);
    }

    /// With how many a number is written in the same format.
    uint32_t GetDecimals(std::u16string_view word) const {
        const auto number = std::ranges::find(format->numbers, word, &SMeasureFormat::Number::word);
        return number == format->numbers.end() ? 0 : number->decimals;
    }

    const SMeasureFormat* format = nullptr;
    const UnitWords* units = nullptr;
    double duration = 0.0;  ///< in seconds
};

/// Sixty minutes are an hour where the hours stand before them.
double CarryMinutes(const SMeasureFormat& format, double duration) {
    const auto minutes = std::ranges::find(format.numbers, std::u16string_view(u"RoundedMinutesOfHour"),
                                           &SMeasureFormat::Number::word);
    const auto isHour = [](const SMeasureFormat::Number& number) {
        return number.word.find(u"Hours") != std::u16string_view::npos;
    };
    if (minutes == format.numbers.end() || std::find_if(format.numbers.begin(), minutes, isHour) == minutes)
        return duration;
    const bool isFull = RoundMeasure(Count(minutes->word, duration).value, minutes->decimals) >= 60;
    return isFull ? std::ceil(duration / 60) * 60 : duration;
}

class CTimeSpanFormatToken {
public:
    explicit CTimeSpanFormatToken(const STokenCreateArgs& args) : format_(args, kWords, kNumberCount) {
        for (const auto& [unit, configured] : args.setup.style.formatting.timeUnits) {
            if (unit > TimeUnit::day) continue;
            const CLngTokenPtr singular = CompileUnitForm(args, configured.phrases, UnitForm::singular);
            units_[unit] = {singular, CompileUnitForm(args, configured.phrases, UnitForm::plural)};
        }
    }

    void Write(double seconds, const STokenRequest& request, std::u16string& text) const {
        STimeSpan span;
        span.value = seconds;
        span.units = &units_;
        // Times come from differences of days, so whole seconds are not quite whole.
        const double duration = std::round(std::abs(seconds) * 1000) / 1000;
        span.format = &format_.Choose(duration, format_.threshold);
        span.duration = CarryMinutes(*span.format, duration);
        span.format->phrase->Evaluate({.context = request.context, .measure = &span}, text);
    }

private:
    SThresholdFormat format_;
    UnitWords units_{};
};

}  // namespace

MeasureWriter MakeTimeSpanFormat(const STokenCreateArgs& args) {
    return [format = std::make_shared<const CTimeSpanFormatToken>(args)](
               double seconds, const STokenRequest& request, std::u16string& text) {
        format->Write(seconds, request, text);
    };
}
