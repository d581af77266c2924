#include "directions/times/trip_plan.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "framework/text/date_time.h"

namespace {

/// The time that a driver spends between two elements without driving.
struct Halt {
    double end;     ///< when the halt ends
    double pause;   ///< how long the driver neither drives nor stays at a stop, in days
    double legEnd;  ///< when the leg ends
};

/// Finds the days' ends among the halts of a trip.
class STimeWindowTracker {
public:
    STimeWindowTracker(const STripPlanSettings& settings, double start) : settings_(settings) {
        // With several windows, days end at midnight.
        if (settings.windows.size() == 1) {
            const auto [from, to] = settings.windows.front();
            night_ = from - to - std::floor(from - to);
            dayChange_ = to + night_ / 2;
        }
        if (settings.hasBreaks && settings.drivingSpan > 0.0) rest_ = std::max(settings.breakLength, 0.0);
        // Who sets out at night works on the next day.
        day_ = GetDay(start + night_ / 2);
    }

    /// Whether nights are at least as long as rests. Around the clock, there are none.
    bool HasNights() const { return night_ > 0.0 && rest_ - night_ <= kMoment; }

    /// How many days of the driver end during a halt.
    int32_t CountDayEnds(const Halt& halt) {
        const double passed = GetDay(halt.end) - day_;
        if (!(HasNights() ? IsNight(halt, passed > 0) : passed > 0 && IsNewDay(halt))) return 0;
        day_ += passed;
        constexpr double kMaxDays = 1e5;
        return static_cast<int32_t>(std::max(1.0, std::min(passed, kMaxDays)));
    }
    /// Whether a night ends while the driver is at a place, or a day around the clock.
    bool HasNightEnd(double arrival, double dwell) const {
        return GetDay(arrival - night_ / 2) < GetDay(arrival + dwell - night_ / 2);
    }
    /// Whether a pause is a rest. Days may end in one where nights are shorter. With several windows, only
    /// the length tells a rest from the night.
    bool IsRest(double pause, int32_t dayEnds) const {
        const double awake = pause - dayEnds * night_;
        return dayEnds == 0 || (!HasNights() && awake > kMoment && awake - rest_ <= kMoment);
    }

private:
    /// The number of a driver's day, which changes in the middle of the night.
    double GetDay(double time) const { return std::floor(time - dayChange_ + kMoment); }

    /// For a driver without nights, a day also changes without a pause, but not while the rest of the leg
    /// is short enough to be finished on the same day.
    bool IsNewDay(const Halt& halt) const {
        return halt.pause > kMoment || halt.legEnd - halt.end > settings_.finishAllowance;
    }
    /// A pause that is longer than a rest is a wait for the working hours to begin. On the first day, these
    /// may be the hours of that day itself. In another time zone days change at another time, so a wait of
    /// half a night counts in any case.
    bool IsNight(const Halt& halt, bool isNewDay) const {
        const double wait = halt.pause - rest_;
        return wait > night_ / 2 || (isNewDay && (wait > kMoment || halt.pause > night_ / 2));
    }

    const STripPlanSettings& settings_;
    double night_ = 0.0;  ///< how long nobody works; 0 around the clock
    double rest_ = 0.0;
    double dayChange_ = 0.0;
    double day_;
};

/// Finds the clock times, nights and rests of a trip by the times that the router gives its streets.
class CTripPlanner {
public:
    CTripPlanner(const CPathI& path, const CDirectionsNetworkI& network, const STripPlanSettings& settings)
        : path_(path), network_(network), settings_(settings), time_(network.FindAttribute(u"TIME")) {}

    CTripPlan Plan() {
        if (path_.stops.empty()) ThrowNotSupportedException();
        // Without travel times, the driver would arrive when he sets out.
        plan_.hasStartTime = time_ && path_.stops.front().fixedTime;
        clock_ = plan_.hasStartTime ? *path_.stops.front().fixedTime : GetUsualStart();
        isTimed_ = time_ && !path_.elements.empty() &&
                   std::ranges::all_of(path_.elements,
                                       [](const CPathElementI& element) { return element.time.has_value(); });
        shift_ = isTimed_ ? path_.stops.front().utcShift.value_or(0.0) : 0.0;
        const double utcStart = clock_ - shift_;
        std::optional<STimeWindowTracker> window;
        if (isTimed_ && !settings_.windows.empty()) {
            window.emplace(settings_, clock_);
            plan_.hasNights = window->HasNights();
            plan_.isToldInDays = plan_.hasNights;
            FindLegEnds();
        }

        for (uint32_t i = 0; i < path_.elements.size(); ++i) {
            const CPathElementI& element = path_.elements[i];
            PassStops(element.leg);
            const double shift = isTimed_ ? element.utcShift.value_or(shift_) : shift_;
            const double zoneChange = shift - shift_;
            clock_ += zoneChange;
            shift_ = shift;
            if (window) {
                AddBreak(*window, i, zoneChange);
                if (window->HasNightEnd(clock_, dwell_)) plan_.isToldInDays = true;
            }
            plan_.elements.push_back({{clock_, element.utcShift}, dwell_});
            clock_ += dwell_ + GetDays(i);
            dwell_ = 0.0;
        }
        if (clock_ - shift_ - utcStart >= 1.0 - kMoment) plan_.isToldInDays = true;
        PassStops(static_cast<uint32_t>(path_.stops.size()) - 1);
        const auto lastShift = path_.elements.empty() ? std::nullopt : path_.elements.back().utcShift;
        plan_.elements.push_back({{clock_, lastShift}, dwell_});
        return std::move(plan_);
    }

private:
    double GetDays(uint32_t element) const {
        return time_ ? network_.GetDouble(element, *time_) * kDaysPerSecond : 0.0;
    }

    /// Plans the stops up to the one with a number.
    void PassStops(uint32_t last) {
        for (; nextStop_ <= last && nextStop_ < path_.stops.size(); ++nextStop_) {
            const CDirStopI& stop = path_.stops[nextStop_];
            const double minutes = (stop.utcShift.value_or(shift_) - shift_) * kMinutesPerDay;
            const double shift = std::floor(minutes + 0.5) / kMinutesPerDay;
            const double stay = stop.GetFullSeconds() * kDaysPerSecond;
            plan_.stops.push_back({{clock_ + dwell_ + shift, stop.utcShift}, stay});
            dwell_ += stay;
        }
    }

    /// A pause is a gap in the router's times: between the end of the element before (or the start of the
    /// trip) with the stays that follow, and the start of this element. `clock_` cannot tell it, as its
    /// rounding errors add up.
    void AddBreak(STimeWindowTracker& window, uint32_t element, double zoneChange) {
        const CPathElementI& next = path_.elements[element];
        const double arrival =
            zoneChange + (element > 0 ? *path_.elements[element - 1].time + GetDays(element - 1)
                                      : path_.stops.front().fixedTime.value_or(*next.time - dwell_));
        const double pause = *next.time - (arrival + dwell_);
        const int32_t dayEnds = window.CountDayEnds({*next.time, pause, legEnds_[next.leg]});
        if (dayEnds == 0 && pause <= kMoment) return;
        plan_.dayBreaks.insert(plan_.dayBreaks.end(), dayEnds, {element, 0.0});
        if (window.IsRest(pause, dayEnds)) plan_.restBreaks.push_back({element, 0.0});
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
    bool isTimed_ = false;           ///< whether the router tells for every element when it is driven
    std::vector<double> legEnds_{};  ///< times, where a driver has hours
    uint32_t nextStop_ = 0;
    double clock_ = 0.0;  ///< when the driver comes to the place that is planned
    double dwell_ = 0.0;  ///< how long the driver is there, in days
    double shift_ = 0.0;  ///< of the clock to UTC
};

}  // namespace

STripTime CTripPlan::GetArrivalAt(SPathPosition position) const {
    const auto [element, fraction] = position.AsStart();
    return fraction == 0.0 ? elements[element].arrival : GetDepartureAt(position);
}

STripTime CTripPlan::GetDepartureAt(SPathPosition position) const {
    const auto [element, fraction] = position.AsStart();
    STripTime departure = elements[element].GetDeparture();
    if (fraction != 0.0)
        departure.time = std::lerp(departure.time, elements[element + 1].arrival.time, fraction);
    return departure;
}

bool CTripPlan::HasRestAt(SPathPosition position) const {
    return std::ranges::find(restBreaks, position) != restBreaks.end();
}

CTripPlan::Summary CTripPlan::GetTripSummary() const {
    const STripTime start = stops.front().arrival;
    const STripTime end{stops.back().arrival.time + stops.back().stay, stops.back().arrival.utcShift};
    double elapsed = end.time - start.time;
    if (start.utcShift && end.utcShift) elapsed += *start.utcShift - *end.utcShift;
    return {start, end, elapsed};
}

double CTripPlan::GetTravelTime() const {
    const double nights = hasNights ? static_cast<double>(dayBreaks.size()) : 0.0;
    const STripTime from = nights > 0.0 ? GetDepartureAt(dayBreaks.back()) : elements.front().arrival;
    const STripTime to = elements.back().GetDeparture();
    double elapsed = to.time - from.time;
    if (from.utcShift && to.utcShift) elapsed += *from.utcShift - *to.utcShift;
    return nights + elapsed;
}

double GetUsualStart() {
    return std::floor(CMyDateTime::GetCurrentTime().value) + 9.0 / 24;
}

CTripPlan PlanTrip(const CPathI& path, const CDirectionsNetworkI& network,
                   const STripPlanSettings& settings) {
    return CTripPlanner(path, network, settings).Plan();
}
