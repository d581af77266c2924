#include "routing/times/driving_schedule.h"

#include <algorithm>
#include <cmath>

#include "framework/text/date_time.h"

namespace {

/// Shorter windows do not count: with such hours alone, a drive would take years.
constexpr double kShortestWindow = kDaysPerSecond;
constexpr double kLongestLeg = 366;

bool IsInCalendar(double time) {
    return CMyDateTime::ToSeconds(time).has_value();
}

double TimeOfDay(double time) {
    return time - std::max(std::trunc(time), 0.0);
}

/// The windows of one day, which may begin on the day before, cut so that none begins before another ends.
std::vector<SDrivingInterval> BuildWindows(const std::vector<STimeWindow>& settings) {
    std::vector<SDrivingInterval> windows;
    for (const STimeWindow& window : settings) {
        const double from = TimeOfDay(window.from);
        const double to = TimeOfDay(window.to);
        if (from == to)
            windows.push_back({from, from + 1});
        else
            windows.push_back({from > to ? from - 1 : from, to});
    }
    if (windows.empty()) return windows;
    std::ranges::sort(windows, {},
                      [](const SDrivingInterval& window) { return std::pair(window.start, window.end); });
    // The last window of the day before may reach into this one.
    double end = std::ranges::max(windows, {}, &SDrivingInterval::end).end - 1;
    for (SDrivingInterval& window : windows) {
        window.start = std::max(window.start, end);
        end = std::max(end, window.end);
    }
    std::erase_if(windows,
                  [](const SDrivingInterval& window) { return window.end - window.start < kShortestWindow; });
    return windows;
}

}  // namespace

CETACalcFactoryI::CETACalcFactoryI(const STripPlanSettings& settings, double timeZoneShift)
    : windows_(BuildWindows(settings.windows)),
      timeZoneShift_(timeZoneShift),
      finishAllowance_(std::max(settings.finishAllowance, 0.0)) {
    if (!settings.hasBreaks || settings.drivingSpan < kShortestWindow) return;
    breakLength_ = std::max(settings.breakLength, 0.0);
    drivingSpan_ = settings.drivingSpan;
}

/// A leg that is being planned.
struct CETACalcFactoryI::Leg {
    double time;       ///< up to which it is planned, by the local clock
    double stay;       ///< what is left of it, in days
    double drive;      ///< the same
    double untilRest;  ///< how much work is left before the next rest, in days
    DrivingSchedule schedule{};

    bool IsPlanned() const { return !schedule.empty() && drive <= kMoment; }
};

DrivingSchedule CETACalcFactoryI::ScheduleDriving(double arrival, float secondsThere, float seconds) const {
    Leg leg{.time = arrival + timeZoneShift_,
            .stay = secondsThere * kDaysPerSecond,
            .drive = seconds * kDaysPerSecond,
            .untilRest = drivingSpan_};
    const double departure = arrival + leg.stay;
    const SDrivingInterval inOneGo{departure, departure + leg.drive};
    if (windows_.empty() || !(leg.stay + leg.drive <= kLongestLeg)) return {inOneGo};
    bool hasBegun = false;
    // The hours of the day before may not be over yet.
    for (double day = std::floor(leg.time) - 1; !leg.IsPlanned() && IsInCalendar(day); ++day) {
        for (const SDrivingInterval& window : windows_) {
            if (window.end + day - leg.time <= kMoment) continue;
            if (hasBegun) leg.time = std::max(leg.time, window.start + day);
            FillWindow(window.end + day, leg);
            hasBegun = true;
        }
    }
    for (SDrivingInterval& interval : leg.schedule) {
        interval.start -= timeZoneShift_;
        interval.end -= timeZoneShift_;
    }
    if (leg.schedule.empty()) leg.schedule.push_back(inOneGo);
    return std::move(leg.schedule);
}

void CETACalcFactoryI::FillWindow(double end, Leg& leg) const {
    const double evening = end - timeZoneShift_;
    const bool isNightRest = FindWorkingTime(evening) - evening - breakLength_ >= -kMoment;
    while (!leg.IsPlanned() && end - leg.time > kMoment) {
        // There is no rest in a stay or right after it. So a whole span follows a long one.
        if (leg.untilRest - leg.stay <= kMoment) leg.untilRest = leg.stay + drivingSpan_;
        // Nor is there one that would last until a night that takes its place.
        const double left = end - leg.time;
        const bool endsInRest = left - leg.untilRest > (isNightRest ? breakLength_ + kMoment : -kMoment);
        double length = endsInRest ? leg.untilRest : left;
        const bool isLast = length + finishAllowance_ > leg.stay + leg.drive + kMoment;
        if (isLast) length = leg.stay + leg.drive;
        if (isLast || length - leg.stay > kMoment) {
            leg.schedule.push_back({leg.time + leg.stay, leg.time + length});
            leg.drive -= length - leg.stay;
            leg.stay = 0;
        } else {
            leg.stay = std::max(leg.stay - length, 0.0);
        }
        leg.time += length + (endsInRest ? breakLength_ : 0);
        leg.untilRest = endsInRest ? drivingSpan_ : leg.untilRest - length;
    }
    if (isNightRest) leg.untilRest = drivingSpan_;
}

double CETACalcFactoryI::FindWorkingTime(double time) const {
    const double local = time + timeZoneShift_;
    if (!IsInCalendar(local)) return time;
    // The hours of the day before may not be over yet.
    const double today = std::floor(local);
    for (double day = today - 1; day <= today + 2; ++day)
        for (const SDrivingInterval& window : windows_)
            if (window.end + day - local > kMoment)
                return std::max(time, window.start + day - timeZoneShift_);
    return time;
}

CETACalculatorI::CETACalculatorI(const DrivingSchedule& schedule, Direction direction)
    : daysPerSecond_(direction == Direction::fromStart ? kDaysPerSecond : -kDaysPerSecond) {
    const bool isForward = direction == Direction::fromStart;
    for (const SDrivingInterval& interval : schedule)
        stretches_.push_back({isForward ? interval.start : interval.end,
                              static_cast<float>((interval.end - interval.start) / kDaysPerSecond)});
    if (!isForward) std::ranges::reverse(stretches_);
}

double CETACalculatorI::TimeAt(float seconds) const {
    size_t stretch = 0;
    for (; stretch + 1 < stretches_.size() && stretches_[stretch].length < seconds; ++stretch)
        seconds -= stretches_[stretch].length;
    return stretches_[stretch].time + seconds * daysPerSecond_;
}
