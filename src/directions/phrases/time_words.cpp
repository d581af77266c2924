/*
 * Supplies the words of phrases that write times of day, dates and durations, along with a few
 * related ones such as the number of the day. Most entries of the table at the end pair a getter,
 * which reads an optional value from the context, with a maker that turns it into a token. The
 * makers do their work on the style once, when a phrase is compiled; the getters run each time the
 * token writes. Context times are in days and duration writers take seconds, so differences of
 * times are multiplied by kSecondsPerDay on the way. Since these tokens come from MakeToken, one
 * that writes nothing counts as an empty value and can make its group vanish.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"
#include "framework/text/clock_text.h"
#include "framework/text/date_time.h"
#include "framework/text/number_text.h"

namespace {

// In days, as the times are. It moves a time into the minute nearest to it: 10:29:40 becomes
// 10:30:10.
constexpr double kHalfMinute = 30 / kSecondsPerDay;

// Most words write a time or a duration of the context: `get` is a member or a function of it. Where there is
// none, they write nothing.

// Clock times.

std::optional<double> GetTripStart(const STextGenContext& context) {
    return context.plan.stops.empty() ? std::nullopt : std::optional(context.plan.stops.front().arrival.time);
}
std::optional<double> GetTripEnd(const STextGenContext& context) {
    if (context.plan.stops.empty()) return std::nullopt;
    return context.plan.stops.back().arrival.time + context.plan.stops.back().stay;
}

/// A style may give a format after the manner of strftime: the first part of what a phrase writes.
std::u16string WriteTimeFormat(const CLngTokenI& phrase, STokenRequest request) {
    std::u16string format;
    request.endsParts = true;
    phrase.Evaluate(request, format);
    return format.substr(0, format.find(kPartEnd));
}

template <auto get>
CLngTokenPtr MakeClockTime(const STokenCreateArgs& args) {
    const std::u16string* id =
        args.configured ? args.configured->FindPhrase(TokenResourceKey::single) : nullptr;
    return MakeToken(
        [word = std::u16string(args.name), phrase = id ? args.factory.GetOptionalString(*id) : nullptr](
            const STokenRequest& request, std::u16string& text) {
            const STextGenContext& context = request.context;
            if (!context.plan.hasStartTime) return;
            // The format is fixed at the first use of the word, even if this item has no time to
            // write, and later uses take it from the map. An entry is also made without a phrase;
            // it stays empty, which selects the usual way below.
            const auto [format, isNew] = context.timeFormats.try_emplace(word);
            if (isNew && phrase) format->second = WriteTimeFormat(*phrase, request);
            const std::optional<double> time = std::invoke(get, context);
            // A format of the style gets the time as it is. Only the usual way adds the half
            // minute.
            if (time && !format->second.empty())
                text += CMyDateTime::FromDaysPassed(*time).Format(format->second);
            else if (time)
                text += WriteShortTime(*time + kHalfMinute);
        });
}

// Dates with times.

std::optional<double> GetWindowStart(const STextGenContext& context) {
    return context.stop && context.stop->window ? std::optional(context.stop->window->from) : std::nullopt;
}
std::optional<double> GetWindowEnd(const STextGenContext& context) {
    return context.stop && context.stop->window ? std::optional(context.stop->window->to) : std::nullopt;
}

template <auto get>
CLngTokenPtr MakeDateTime(const STokenCreateArgs&) {
    return MakeToken([](const STokenRequest& request, std::u16string& text) {
        // Without a start time of the trip even a time window of the stop is not written.
        const std::optional<double> given =
            request.context.plan.hasStartTime ? std::invoke(get, request.context) : std::nullopt;
        if (!given) return;
        const auto fields = CMyDateTime::ToBrokenDown(CMyDateTime::FromDaysPassed(*given).value);
        if (!fields) return;
        // Exactly 30 seconds stay in their minute here, while a clock time above moves on to the
        // next one. Date and time are both written from the moved value, so 23:59:40 becomes
        // 0:00:10 with the date of the following day.
        const double time = fields->second > 30 ? *given + kHalfMinute : *given;
        // A time of day without a date lies at the end of 1899.
        constexpr int32_t kFirstYear = 1901;
        if (fields->year >= kFirstYear) text += WriteShortDate(time) + u' ';
        text += WriteShortTime(time);
    });
}

// Durations.

template <auto get>
CLngTokenPtr MakeDuration(const STokenCreateArgs& args) {
    return MakeToken([write = MakeTimeSpanFormat(args)](const STokenRequest& request, std::u16string& text) {
        // This asks whether there is a value, not whether it is above zero: a stay of 0 seconds
        // still reaches the writer. Getters that should leave out zero use IfPositive.
        if (const std::optional<double> seconds = std::invoke(get, request.context))
            write(*seconds, request, text);
    });
}

// Turns zero and less into no value, so that a total of nothing writes nothing and its group can
// vanish.
std::optional<double> IfPositive(double seconds) {
    return seconds > 0 ? std::optional(seconds) : std::nullopt;
}
std::optional<double> GetTotalTime(const STextGenContext& context) {
    return IfPositive(context.totalSeconds);
}
std::optional<double> GetItemTime(const STextGenContext& context) {
    return IfPositive(context.seconds.value_or(0));
}
std::optional<double> GetTravelTime(const STextGenContext& context) {
    return context.plan.GetTravelTime() * kSecondsPerDay;
}
/// A rest lasts as long as its item says: several rests at a stop are told as one, and a rest on a ferry is
/// shorter.
std::optional<double> GetRest(const STextGenContext& context) {
    // GetItem comes first in the condition, so this fails on a route without items. An item that
    // is no rest, or lacks one of its times, gets the break length of the trip settings.
    if (context.GetItem().kind == ItemKind::restBreak && context.startTime && context.endTime)
        return (*context.endTime - *context.startTime) * kSecondsPerDay;
    return context.tripSettings.breakLength * kSecondsPerDay;
}

// `get` is a member of a stop here.
template <auto get>
std::optional<double> OfStop(const STextGenContext& context) {
    return context.stop ? std::optional(std::invoke(get, *context.stop)) : std::nullopt;
}
template <auto get>
std::optional<double> OfAllStops(const STextGenContext& context) {
    // Sums over the stops of the whole path, whatever item is being written.
    double sum = 0.0;
    for (const CDirStopI& stop : context.path.stops)
        sum += std::invoke(get, stop);
    return IfPositive(sum);
}

/// Writes its first parameter when the driver is early at the stop, and its second one when the driver is
/// late.
CLngTokenPtr MakeStopArrival(const STokenCreateArgs& args) {
    if (args.parameters.size() != 2) args.FailParameters();
    return MakeToken([early = args.parameters[0], late = args.parameters[1]](const STokenRequest& request,
                                                                             std::u16string& text) {
        const CDirStopI* stop = request.context.stop;
        // Being late goes first, so a stop that has both a violation and a wait gets the second
        // parameter. With neither, or away from a stop, nothing is written.
        if (stop && stop->violationSeconds > 0)
            late->Evaluate(request, text);
        else if (stop && stop->waitSeconds > 0)
            early->Evaluate(request, text);
    });
}

/// A duration that has to do with driving. Nothing without TIME.
template <auto get>
CLngTokenPtr MakeDriveTime(const STokenCreateArgs& args) {
    // Made before the attribute is looked up, so the style's format is compiled, and can fail,
    // even where the word will write nothing.
    const CLngTokenPtr duration = MakeDuration<get>(args);
    if (args.factory.FindAttribute(u"TIME")) return duration;
    return MakeToken([](const STokenRequest&, std::u16string&) {});
}

/// "+" or "-", for the format of a duration that may be below zero, as of "#TZChange".
CLngTokenPtr MakeSign(const STokenCreateArgs&) {
    return MakeToken([](const STokenRequest& request, std::u16string& text) {
        // Outside the format of a measure there is no value and so no sign. The format's numbers
        // are counted without the sign, which is why it needs a word of its own.
        const double value = request.measure ? request.measure->value : 0.0;
        if (value != 0.0) text += value < 0 ? u'-' : u'+';
    });
}

/// By how much the clock changes where an item begins.
CLngTokenPtr MakeTimeZoneChange(const STokenCreateArgs& args) {
    // The token keeps a reference to the network, which therefore has to outlive it.
    return MakeToken([write = MakeTimeSpanFormat(args), &network = args.setup.network,
                      attribute = args.setup.network.FindAttribute(u"UTC_SHIFT")](
                         const STokenRequest& request, std::u16string& text) {
        const STextGenContext& context = request.context;
        // Without the attribute nothing is written, even if the item's data holds a shift. The
        // first item has nothing before it to differ from.
        if (!attribute || context.item == 0 || !context.plan.hasStartTime) return;
        const CRouteItemI& item = context.GetItem();
        const uint32_t element = item.position.element;
        double shift = 0.0;
        // A shift known from the item's data wins, even one of zero. Otherwise the element is
        // compared with the one before it, which element 0 does not have. A shift of 1/24 day is
        // written as 3600 seconds.
        if (const auto known = item.data.GetDouble(DataKey::timeZoneShift))
            shift = *known;
        else if (element > 0)
            shift = network.GetDouble(element, *attribute) - network.GetDouble(element - 1, *attribute);
        if (shift != 0.0) write(shift * kSecondsPerDay, request, text);
    });
}

CLngTokenPtr MakeDayNumber(const STokenCreateArgs&) {
    return MakeToken([](const STokenRequest& request, std::u16string& text) {
        const SPathPosition position = request.context.GetItem().position;
        // A day break at the item's own position already counts, so that item belongs to the new
        // day. Two breaks up to here make it day 3.
        const auto ended = std::ranges::count_if(
            request.context.plan.dayBreaks, [&](SPathPosition dayBreak) { return dayBreak <= position; });
        text += Int64ToText(static_cast<uint64_t>(ended) + 1);
    });
}

// TotalETAStart and TotalTimeStart read the same time but write it differently: the first can
// follow a format of the style, the second puts the date in front. The same holds for the two
// words of the trip's end.
constexpr STokenKeyword kWords[] = {
    {u"TotalTimeSpan", MakeDriveTime<GetTotalTime>},
    {u"ItemTime", MakeDriveTime<GetItemTime>},
    {u"TravelTime", MakeDriveTime<GetTravelTime>},
    {u"StopStayTime", MakeDuration<OfStop<&CDirStopI::staySeconds>>},
    {u"StopWaitTime", MakeDuration<OfStop<&CDirStopI::waitSeconds>>},
    {u"StopViolationTime", MakeDuration<OfStop<&CDirStopI::violationSeconds>>},
    {u"StopFullTime", MakeDuration<OfStop<&CDirStopI::GetFullSeconds>>},
    {u"TotalStopStayTime", MakeDuration<OfAllStops<&CDirStopI::staySeconds>>},
    {u"TotalStopWaitTime", MakeDuration<OfAllStops<&CDirStopI::waitSeconds>>},
    {u"TotalStopViolationTime", MakeDuration<OfAllStops<&CDirStopI::violationSeconds>>},
    {u"TotalStopFullTime", MakeDuration<OfAllStops<&CDirStopI::GetFullSeconds>>},
    {u"ArriveTime", MakeClockTime<&STextGenContext::startTime>},
    {u"DepartTime", MakeClockTime<&STextGenContext::endTime>},
    {u"StopTimeWindowStart", MakeDateTime<GetWindowStart>},
    {u"StopTimeWindowEnd", MakeDateTime<GetWindowEnd>},
    {u"StopArrival", MakeStopArrival},
    {u"TotalETAStart", MakeClockTime<GetTripStart>},
    {u"TotalETAEnd", MakeClockTime<GetTripEnd>},
    {u"TotalTimeStart", MakeDateTime<GetTripStart>},
    {u"TotalTimeEnd", MakeDateTime<GetTripEnd>},
    {u"DayNumber", MakeDayNumber},
    {u"RestDuration", MakeDuration<GetRest>},
    {u"TZChange", MakeTimeZoneChange},
    {u"Sign", MakeSign},
};

}  // namespace

TokenKeywords GetTimeWords() {
    return kWords;
}
