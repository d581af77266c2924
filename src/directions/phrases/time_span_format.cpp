/*
 * Writes a duration in seconds by a format of the style, with numbers such as hours and minutes
 * and the words for their units. One table ties each number to its unit and to the function that
 * counts it, and the keywords of the format language are derived from that table at compile time.
 * A format is compiled once; each call of Write then sets up a fresh STimeSpan, which answers the
 * number and unit words while the chosen format is written. Rounding can fill a larger unit, so
 * the span can also move its duration up to the next hour or day.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"

namespace {

/// A duration in seconds, and how many units of each kind it fills.
struct SDuration {
    // Each count is computed from the one before it, so the fields must stay declared in this
    // order. 3725.5 seconds give 3725 seconds, 62 minutes and 1 hour: fractions are cut off, and
    // the counts are totals, not remainders.
    explicit SDuration(double duration = 0.0)
        : exact(duration),
          seconds(static_cast<int64_t>(duration)),
          minutes(seconds / 60),
          hours(minutes / 60) {}

    // These add what is left over of a minute or of an hour as a fraction. Halves round up.
    double AddSeconds(int64_t toMinutes) const {
        return static_cast<double>(toMinutes) + (static_cast<double>(seconds % 60) / 60 + kHalvesUp);
    }
    // With 5400 seconds and `toHours` 1, 30 of the 90 minutes are left over, which gives 1.5 and a
    // trace more.
    double AddMinutes(int64_t toHours) const {
        return static_cast<double>(toHours) + (static_cast<double>(minutes % 60) / 60 +
                                               static_cast<double>(seconds % 60) / 3600 + kHalvesUp);
    }

    // Lifts a fraction that lies a hair below one half over it, yet is far too small to show in
    // the number itself.
    static constexpr double kHalvesUp = 1.1920928955078125e-07;

    double exact;
    int64_t seconds;
    int64_t minutes;
    int64_t hours;
};

/// A number that phrases can write of a duration, and the word for its unit.
struct SNumberWord {
    std::u16string_view name;
    std::u16string_view unitName;  ///< empty where there is none
    TimeUnit unit;
    double (*count)(const SDuration& duration);
};
// Counts that divide or take a remainder work on whole units, so 47 hours are 1 day and 23 hours
// of the day. "Hours" is not limited to a day, unlike "HoursOfDay", and "TotalSeconds" alone keeps
// the fraction of a second. A new unit name needs no change elsewhere, as the sizes below follow
// from the table.
constexpr SNumberWord kNumbers[] = {
    {u"Days", u"DaysUnits", TimeUnit::day, [](const SDuration& d) -> double { return d.hours / 24; }},
    {u"HoursOfDay", u"HoursOfDayUnits", TimeUnit::hour,
     [](const SDuration& d) -> double { return d.hours % 24; }},
    {u"MinutesOfHour", u"MinutesOfHourUnits", TimeUnit::minute,
     [](const SDuration& d) -> double { return d.minutes % 60; }},
    {u"Minutes", u"", TimeUnit::minute, [](const SDuration& d) -> double { return d.minutes % 60; }},
    {u"SecondsOfMinute", u"SecondsOfMinuteUnits", TimeUnit::second,
     [](const SDuration& d) -> double { return d.seconds % 60; }},
    {u"Seconds", u"", TimeUnit::second, [](const SDuration& d) -> double { return d.seconds % 60; }},
    {u"RoundedHoursOfDay", u"RoundedHoursOfDayUnits", TimeUnit::hour,
     [](const SDuration& d) -> double { return d.AddMinutes(d.hours % 24); }},
    {u"RoundedMinutesOfHour", u"RoundedMinutesOfHourUnits", TimeUnit::minute,
     [](const SDuration& d) -> double { return d.AddSeconds(d.minutes % 60); }},
    {u"TotalHours", u"TotalHoursUnits", TimeUnit::hour, [](const SDuration& d) -> double { return d.hours; }},
    {u"Hours", u"", TimeUnit::hour, [](const SDuration& d) -> double { return d.hours; }},
    {u"TotalMinutes", u"TotalMinutesUnits", TimeUnit::minute,
     [](const SDuration& d) -> double { return d.minutes; }},
    {u"TotalSeconds", u"TotalSecondsUnits", TimeUnit::second,
     [](const SDuration& d) -> double { return d.exact; }},
    {u"RoundedTotalHours", u"RoundedTotalHoursUnits", TimeUnit::hour,
     [](const SDuration& d) -> double { return d.AddMinutes(d.hours); }},
    {u"RoundedTotalMinutes", u"RoundedTotalMinutesUnits", TimeUnit::minute,
     [](const SDuration& d) -> double { return d.AddSeconds(d.minutes); }},
};
constexpr size_t kNumberCount = std::size(kNumbers);

constexpr size_t kUnitCount =
    std::ranges::count_if(kNumbers, [](const SNumberWord& number) { return !number.unitName.empty(); });

/// The numbers first, then their units.
constexpr auto kWords = [] {
    // The array must have exactly one place for each number and each unit name, as the pointer
    // below fills it without a check.
    std::array<STokenKeyword, kNumberCount + kUnitCount> words{};
    auto* word = words.data();
    for (const SNumberWord& number : kNumbers)
        *word++ = {number.name, MakeNumberWord};
    for (const SNumberWord& number : kNumbers)
        if (!number.unitName.empty()) *word++ = {number.unitName, MakeUnitWord};
    return words;
}();

struct SUnitWords {
    CLngTokenPtr singular;
    CLngTokenPtr plural;
};
using UnitWords = std::map<TimeUnit, SUnitWords>;

struct STimeSpan final : SMeasure {
    std::u16string WriteNumber(std::u16string_view word, uint32_t decimals) override {
        return WriteMeasureNumber(Count(word), decimals);
    }
    // Expects a unit name from kNumbers, as the result of the search is used unchecked. The unit
    // follows the number as rounded for the format: 100 seconds as RoundedTotalMinutes are 1.7
    // with one decimal, which takes the singular, but 2 without decimals, which takes the plural.
    // Zero gets no unit.
    void WriteUnit(std::u16string_view word, const STokenRequest& request, std::u16string& text) override {
        const SNumberWord& number = *std::ranges::find(kNumbers, word, &SNumberWord::unitName);
        const auto words = units->find(number.unit);
        const double written = RoundMeasure(number.count(duration), GetDecimals(number.name));
        if (written == 0.0 || words == units->end()) return;
        (std::trunc(written) == 1.0 ? words->second.singular : words->second.plural)->Evaluate(request, text);
    }

    double Count(std::u16string_view word) const {
        return std::ranges::find(kNumbers, word, &SNumberWord::name)->count(duration);
    }
    /// How many decimals a number has in the same format.
    uint32_t GetDecimals(std::u16string_view word) const {
        const auto number = std::ranges::find(numbers, word, &Number::word);
        return number == numbers.end() ? 0 : number->decimals;
    }
    /// Where the format would write 60 minutes behind its hours, it is the next hour, and 24 hours behind its
    /// days are the next day.
    bool Carry() override {
        // The hour is carried first, because that can change the duration from which the hours of
        // the day are then counted. Keeping its result in a variable makes sure that both steps
        // run.
        const bool isNextHour = CarryInto(u"Hours", u"RoundedMinutesOfHour", 60, 60);
        return CarryInto(u"Days", u"RoundedHoursOfDay", 24, 3600) || isNextHour;
    }
    /// Rounds the duration up where as many of a smaller unit as fill a larger one would stand behind that.
    bool CarryInto(std::u16string_view larger, std::u16string_view smaller, int smallerInLarger,
                   int secondsInSmaller) {
        const auto number = std::ranges::find(numbers, smaller, &Number::word);
        const auto isLarger = [&](const Number& other) {
            return other.word.find(larger) != std::u16string_view::npos;
        };
        // Only a larger unit that stands earlier in the format can take the carry. 7180 seconds
        // have 59.67 minutes of the hour, which round to 60; the duration then becomes 120 full
        // minutes, or 7200 seconds, and reads as 2 hours and 0 minutes.
        if (number == numbers.end() || std::find_if(numbers.begin(), number, isLarger) == number ||
            RoundMeasure(Count(smaller), number->decimals) < smallerInLarger)
            return false;
        duration = SDuration(std::ceil(duration.exact / secondsInSmaller) * secondsInSmaller);
        return true;
    }

    const UnitWords* units = nullptr;
    SDuration duration;
};

class CTimeSpanFormatToken {
public:
    explicit CTimeSpanFormatToken(const STokenCreateArgs& args) : format_(args, kWords) {
        for (const auto& [unit, configured] : args.setup.style.formatting.timeUnits) {
            // No number in kNumbers is counted in a larger unit than the day.
            if (unit > TimeUnit::day) continue;
            const auto compile = [&args, name = GetWord(unit), &phrases = configured.phrases](UnitForm form) {
                return CompileUnitForm(args.factory, name, phrases, form);
            };
            units_[unit] = {compile(UnitForm::singular), compile(UnitForm::plural)};
        }
    }

    void Write(double seconds, const STokenRequest& request, std::u16string& text) const {
        STimeSpan span;
        // The sign stays in `value` alone, where "#Sign" reads it. The format is chosen and the
        // numbers are counted by the absolute duration.
        span.value = seconds;
        span.units = &units_;
        // Times come from differences of days, so whole seconds are not quite whole.
        const double duration = std::round(std::abs(seconds) * 1000) / 1000;
        span.duration = SDuration(duration);
        WriteMeasure(format_.Choose(duration, format_.threshold), span, request, text);
    }

private:
    SThresholdFormat format_;
    UnitWords units_{};
};

}  // namespace

TokenKeywords GetTimeSpanFormatWords() {
    return kWords;
}

MeasureWriter MakeTimeSpanFormat(const STokenCreateArgs& args) {
    // Copies of the writer share one compiled format.
    return [format = std::make_shared<const CTimeSpanFormatToken>(args)](
               double seconds, const STokenRequest& request, std::u16string& text) {
        format->Write(seconds, request, text);
    };
}
