#include "costs/calendar/simple_interval_set.h"

#include <algorithm>

namespace {

constexpr unsigned Kinds(std::initializer_list<PatternKind> kinds) {
    unsigned mask = 0;
    for (const PatternKind kind : kinds)
        mask |= 1u << static_cast<unsigned>(kind);
    return mask;
}
constexpr unsigned kAnyKind = ~0u;

/// A field bounds the row's times when the start pattern is of one of these kinds and either pattern names
/// the field. The other pattern then has the first or the last value.
struct FieldRule {
    int16_t STimeDomainPattern::*field;
    unsigned kinds;
    int16_t first;
    int16_t last;
    Cycle cycle;
};

using enum PatternKind;
constexpr FieldRule kFieldRules[] = {
    {&STimeDomainPattern::dayOfWeek, Kinds({weekday, weekdayOfYear}), 1, 7, Cycle::week},
    {&STimeDomainPattern::dayOfMonth, Kinds({dayOfMonth}), 1, 31, Cycle::month},
    {&STimeDomainPattern::weekOfYear, kAnyKind, 1, 54, Cycle::year},
    {&STimeDomainPattern::month, Kinds({dayOfMonth, weekdayOfMonth, weekdayFromMonthEnd, weekday}), 1, 12,
     Cycle::year},
    {&STimeDomainPattern::year, kAnyKind, 1900, 2100, Cycle::once},
};

/// Makes the spans that bound a row's times.
class SpanBuilder {
public:
    SpanBuilder(const STimeDomainPattern& start, const STimeDomainPattern& stop)
        : start_(start), stop_(stop) {}

    /// The coarsest field first, which leaves the longest gaps. None when a field is out of its range.
    std::optional<std::vector<RecurringSpan>> Build() {
        AddTimeOfDay();
        for (const FieldRule& rule : kFieldRules)
            if (!AddField(rule)) return std::nullopt;
        if (!AddNthWeekday()) return std::nullopt;
        std::ranges::reverse(spans_);
        return std::move(spans_);
    }

private:
    /// The flag of the start asks for each field by itself: Monday to Friday, 7:00 to 9:00 on each of these
    /// days. Without it there is one span, from Monday 7:00 to Friday 9:00, and its coarsest field tells how
    /// often it comes back.
    RecurringSpan& SpanOf(Cycle cycle, bool stopsInNextCycle) {
        if (start_.flag || spans_.empty()) spans_.emplace_back();
        RecurringSpan& span = spans_.back();
        if (cycle >= span.cycle) {
            span.cycle = cycle;
            span.stopsInNextCycle = stopsInNextCycle;
        }
        return span;
    }

    void AddTimeOfDay() {
        if (!start_.minuteOfDay && !stop_.minuteOfDay) return;
        constexpr int16_t kMidnight = 24 * 60;
        const int16_t first = start_.minuteOfDay.value_or(0);
        int16_t last = stop_.minuteOfDay.value_or(kMidnight);
        if (last == 0) last = kMidnight;
        RecurringSpan& span = SpanOf(Cycle::day, first >= last);
        span.start.minuteOfDay = first;
        span.stop.minuteOfDay = last;
    }

    bool AddField(const FieldRule& rule) {
        int16_t first = start_.*rule.field;
        int16_t last = stop_.*rule.field;
        if (!(rule.kinds & Kinds({start_.kind})) || (first == 0 && last == 0)) return true;
        if (first == 0) first = rule.first;
        if (last == 0) last = rule.last;
        if (first > rule.last || last > rule.last) return false;
        if (rule.cycle == Cycle::once && first > last) return false;
        RecurringSpan& span = SpanOf(rule.cycle, first > last);
        span.start.*rule.field = first;
        span.stop.*rule.field = last;
        return true;
    }

    /// Within a month the stop counts from the start: second Tuesday to second Thursday are always three
    /// days, although the second Thursday of some months is the earlier one.
    bool AddNthWeekday() {
        if (start_.kind != weekdayOfMonth && start_.kind != weekdayFromMonthEnd) return true;
        if (stop_.kind != start_.kind) return false;
        for (const STimeDomainPattern& pattern : {start_, stop_})
            if (pattern.weekOfMonth == 0 || pattern.dayOfWeek == 0) return false;

        RecurringSpan& span = SpanOf(Cycle::month, false);
        const bool isWithinMonth =
            span.cycle == Cycle::month || (span.start.month != 0 && span.start.month == span.stop.month &&
                                           span.start.year == span.stop.year);
        CopyNthWeekday(start_, span.start);
        CopyNthWeekday(isWithinMonth ? start_ : stop_, span.stop);
        if (!isWithinMonth) return true;
        const int weeks = stop_.weekOfMonth - start_.weekOfMonth;
        span.daysAfterStop = static_cast<int16_t>((start_.kind == weekdayOfMonth ? weeks : -weeks) * 7 +
                                                  stop_.dayOfWeek - start_.dayOfWeek);
        return span.daysAfterStop >= -1;
    }

    static void CopyNthWeekday(const STimeDomainPattern& from, STimeDomainPattern& to) {
        to.kind = from.kind;
        to.weekOfMonth = from.weekOfMonth;
        to.dayOfWeek = from.dayOfWeek;
    }

    const STimeDomainPattern& start_;
    const STimeDomainPattern& stop_;
    std::vector<RecurringSpan> spans_;
};

}  // namespace

std::optional<CTDSimpleIntervalSet> CTDSimpleIntervalSet::Build(STimeDomainCode start, STimeDomainCode stop) {
    const std::optional<STimeDomainPattern> startPattern = DecodeTimeDomainCode(start);
    const std::optional<STimeDomainPattern> stopPattern = DecodeTimeDomainCode(stop);
    if (!startPattern || !stopPattern) return std::nullopt;
    auto spans = SpanBuilder(*startPattern, *stopPattern).Build();
    if (!spans) return std::nullopt;
    return CTDSimpleIntervalSet(std::move(*spans), stopPattern->flag);
}

/// Patterns that name nothing are never in force.
CTDSimpleIntervalSet::CTDSimpleIntervalSet(std::vector<RecurringSpan> spans, bool isExclusion)
    : spans_(std::move(spans)), isExclusion_(isExclusion) {
    if (spans_.empty()) lastAnswer_.range = kAllTime;
}

InForce CTDSimpleIntervalSet::Find(std::chrono::local_seconds time) const {
    InForce answer = TestSpans(time);
    if (answer.holds) return answer;
    // The next span may begin without the others, and the gap goes on: Saturday 7:00 is no workday morning.
    // Some patterns never meet, therefore the search ends somewhere; what it has found by then is true.
    constexpr int kMaxSteps = 100;
    for (int i = 0; i < kMaxSteps && answer.range.to != kAllTime.to; ++i) {
        const InForce next = TestSpans(answer.range.to);
        if (next.holds) break;
        answer.range.to = next.range.to;
    }
    for (int i = 0; i < kMaxSteps && answer.range.from != kAllTime.from; ++i) {
        const InForce previous = TestSpans(answer.range.from - std::chrono::seconds(1));
        if (previous.holds) break;
        answer.range.from = previous.range.from;
    }
    return answer;
}

InForce CTDSimpleIntervalSet::TestSpans(std::chrono::local_seconds time) const {
    InForce common{true, kAllTime};
    for (const RecurringSpan& span : spans_) {
        const InForce answer = span.TestAt(time);
        if (!answer.holds) return answer;
        common.range = Intersect(common.range, answer.range);
    }
    return common;
}
