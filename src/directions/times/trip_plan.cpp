#include "directions/times/trip_plan.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "framework/text/date_time.h"

namespace {

constexpr double kDaysPerSecond = 1.0 / 86400;

/// Today at 9:00.
double GetDefaultStart() {
    return std::floor(CMyDateTime::GetCurrentTime().value) + 0.375;
}

/// What the router's times differ by at most when there is no pause.
constexpr double kTenthOfSecond = 0.1 * kDaysPerSecond;

/// The first moment after a time that has a time of day.
double GetNext(double timeOfDay, double time) {
    return std::floor(time - timeOfDay + kTenthOfSecond) + 1 + timeOfDay;
}

/// Where a route goes on. The driver came there at a time, and may have paused before the next one.
struct Resumption {
    double arrival;
    double time;
    double pause;   ///< in days, without the stay at a stop
    double legEnd;  ///< a time

    bool HasPause() const { return pause > kTenthOfSecond; }
};

/// Finds the days' ends among the pauses of a trip. With several windows, days end at midnight.
class STimeWindowTracker {
public:
    /// `start` is when the driver can first leave.
    STimeWindowTracker(const STripPlanSettings& settings, double start)
        : finishAllowance_(settings.finishAllowance),
          longestRest_(settings.hasBreaks ? std::max(settings.breakLength, 0.0) : 0.0) {
        if (settings.windows.size() == 1) {
            dayStart_ = GetTimeOfDay(settings.windows.front().from);
            dayEnd_ = GetTimeOfDay(settings.windows.front().to);
        }
        nextEnd_ = GetNext(dayEnd_, start);
    }

    /// Whether a day ends before a route goes on: when the hours are over or, for who was under way outside
    /// of them, begin anew in a pause that is more than a rest. Who may finish the leg after hours, but
    /// pauses all the same, stays for the night.
    bool EndsDay(const Resumption& next) {
        if (!next.HasPause() && next.legEnd - next.time <= finishAllowance_) return false;
        const bool hoursBegin = next.pause - longestRest_ > kTenthOfSecond &&
                                GetNext(dayStart_, next.arrival) - next.time <= kTenthOfSecond;
        if (next.time < nextEnd_ && !hoursBegin) return false;
        nextEnd_ = GetNext(dayEnd_, next.time);
        return true;
    }

private:
    static double GetTimeOfDay(double time) { return time - std::floor(time); }

    double finishAllowance_;
    double longestRest_;
    double dayStart_ = 0.0;
    double dayEnd_ = 0.0;
    double nextEnd_;
};

class CTripPlanner {
public:
    CTripPlanner(const CPathI& path, const CDirectionsNetworkI& network, const STripPlanSettings& settings)
        : path_(path), network_(network), settings_(settings), time_(network.FindAttribute(u"TIME")) {}

    CTripPlan Plan() {
        if (path_.stops.empty()) ThrowNotSupportedException();
        plan_.hasStartTime = path_.stops.front().fixedTime.has_value();
        clock_ = plan_.hasStartTime ? *path_.stops.front().fixedTime : GetDefaultStart();
        isTimed_ = time_ && !path_.elements.empty() &&
                   std::ranges::all_of(path_.elements,
                                       [](const CPathElementI& element) { return element.time.has_value(); });
        shift_ = isTimed_ ? path_.stops.front().utcShift.value_or(0.0) : 0.0;
        std::optional<STimeWindowTracker> window;
        if (isTimed_ && !settings_.windows.empty()) {
            window.emplace(settings_, clock_ + path_.stops.front().GetFullSeconds() * kDaysPerSecond);
            FindLegEnds();
        }

        for (uint32_t i = 0; i < path_.elements.size(); ++i) {
            const CPathElementI& element = path_.elements[i];
            PassStops(element.leg);
            const double shift = isTimed_ ? element.utcShift.value_or(shift_) : shift_;
            const double zoneChange = shift - shift_;
            clock_ += zoneChange;
            shift_ = shift;
            if (window) AddBreak(*window, i, zoneChange);
            plan_.elements.push_back({{i, 0.0}, {clock_, element.utcShift}, dwell_});
            clock_ += dwell_ + GetDays(i);
            dwell_ = 0.0;
        }
        PassStops(static_cast<uint32_t>(path_.stops.size()) - 1);
        if (path_.elements.empty())
            plan_.elements.push_back({{}, {clock_}, dwell_});
        else
            plan_.elements.push_back(
                {{path_.GetElementCount() - 1, 1.0}, {clock_, path_.elements.back().utcShift}, dwell_});
        return std::move(plan_);
    }

private:
    double GetDays(uint32_t element) const {
        return time_ ? network_.GetDouble(element, *time_) * kDaysPerSecond : 0.0;
    }

    /// The stops up to the one with a number.
    void PassStops(uint32_t last) {
        for (; nextStop_ <= last && nextStop_ < path_.stops.size(); ++nextStop_) {
            const CDirStopI& stop = path_.stops[nextStop_];
            const double minutes = (stop.utcShift.value_or(shift_) - shift_) * 1440;
            const double shift = std::floor(minutes + 0.5) / 1440;
            const double stay = stop.GetFullSeconds() * kDaysPerSecond;
            plan_.stops.push_back({{clock_ + dwell_ + shift, stop.utcShift}, stay});
            dwell_ += stay;
        }
    }

    /// A pause shows as a gap in the router's times, between the end of the element before, or the start of
    /// the trip, with the stops behind it, and the start of this one. On the clock, what rounding leaves
    /// would add up to a break.
    void AddBreak(STimeWindowTracker& window, uint32_t element, double zoneChange) {
        const CPathElementI& next = path_.elements[element];
        const double arrival =
            zoneChange + (element > 0 ? *path_.elements[element - 1].time + GetDays(element - 1)
                                      : path_.stops.front().fixedTime.value_or(*next.time - dwell_));
        const double pause = *next.time - (arrival + dwell_);
        const Resumption resumption{arrival, *next.time, pause, legEnds_[next.leg]};
        const bool isDayEnd = window.EndsDay(resumption);
        if (!isDayEnd && !resumption.HasPause()) return;
        (isDayEnd ? plan_.dayBreaks : plan_.restBreaks).push_back({element, 0.0});
        dwell_ += pause;
    }

    void FindLegEnds() {
        legEnds_.resize(path_.elements.back().leg + 1);
        for (uint32_t i = 0; i < path_.elements.size(); ++i)
            legEnds_[path_.elements[i].leg] = *path_.elements[i].time + GetDays(i);
    }

    const CPathI& path_;
    const CDirectionsNetworkI& network_;
    const STripPlanSettings& settings_;
    std::optional<uint32_t> time_;
    CTripPlan plan_{};
    bool isTimed_ = false;           ///< every element knows when it is driven
    std::vector<double> legEnds_{};  ///< times, where a driver has hours
    uint32_t nextStop_ = 0;
    double clock_ = 0.0;  ///< when the driver comes to the place that is planned
    double dwell_ = 0.0;  ///< how long the driver is there, in days
    double shift_ = 0.0;  ///< of the clock to UTC
};

/// The first element of the plan that is not before a place.
auto FindElement(const std::vector<CTripPlan::Element>& elements, SPathPosition position) {
    return std::ranges::partition_point(
        elements, [&](const CTripPlan::Element& element) { return element.position.IsBefore(position); });
}

STripTime GetDeparture(const CTripPlan::Element& element) {
    return {element.arrival.time + element.dwell, element.arrival.utcShift};
}

std::optional<STripTime> Interpolate(const std::vector<CTripPlan::Element>& elements,
                                     SPathPosition position) {
    const auto after = FindElement(elements, position);
    if (after == elements.begin() || after == elements.end()) return std::nullopt;
    const STripTime before = GetDeparture(*(after - 1));
    const auto measure = [](SPathPosition place) { return place.element + place.fraction; };
    const double length = measure(after->position) - measure((after - 1)->position);
    const double share = length > 0 ? (measure(position) - measure((after - 1)->position)) / length : 0.0;
    return STripTime{before.time + (after->arrival.time - before.time) * share, before.utcShift};
}

}  // namespace

std::optional<STripTime> CTripPlan::GetArrivalAt(SPathPosition position) const {
    const auto found = FindElement(elements, position);
    if (found == elements.end()) return std::nullopt;
    return found->position.IsSame(position) ? found->arrival : Interpolate(elements, position);
}

std::optional<STripTime> CTripPlan::GetDepartureAt(SPathPosition position) const {
    const auto found = FindElement(elements, position);
    if (found == elements.end()) return std::nullopt;
    return found->position.IsSame(position) ? GetDeparture(*found) : Interpolate(elements, position);
}

CTripPlan::Summary CTripPlan::GetTripSummary() const {
    const STripTime start = stops.front().arrival;
    const STripTime end{stops.back().arrival.time + stops.back().stay, stops.back().arrival.utcShift};
    double elapsed = end.time - start.time;
    if (start.utcShift && end.utcShift) elapsed += *start.utcShift - *end.utcShift;
    return {start, end, elapsed};
}

double CTripPlan::GetTravelTime() const {
    if (elements.empty()) return 0.0;
    const STripTime from = dayBreaks.empty()
                               ? elements.front().arrival
                               : GetDepartureAt(dayBreaks.back()).value_or(elements.front().arrival);
    const STripTime to = GetDeparture(elements.back());
    double elapsed = to.time - from.time;
    if (from.utcShift && to.utcShift) elapsed += *from.utcShift - *to.utcShift;
    return elapsed;
}

CTripPlan PlanTrip(const CPathI& path, const CDirectionsNetworkI& network,
                   const STripPlanSettings& settings) {
    return CTripPlanner(path, network, settings).Plan();
}
