#include "routing/times/driving_schedule.h"

#include <algorithm>
#include <cmath>

#include "framework/text/date_time.h"

namespace {

/// Shorter windows do not count: with such hours alone, a drive would take years.
constexpr double kShortestWindow = kDaysPerSecond;
constexpr double kLongestDrive = 366;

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

DrivingSchedule CETACalcFactoryI::ScheduleDriving(double start, float seconds) const {
    double remaining = seconds * kDaysPerSecond;
    const SDrivingInterval inOneGo{start, start + remaining};
    if (windows_.empty() || remaining > kLongestDrive) return {inOneGo};
    const double localStart = start + timeZoneShift_;
    DrivingSchedule schedule;
    for (double day = std::trunc(localStart); remaining > kMoment && IsInCalendar(day); ++day) {
        for (const SDrivingInterval& window : windows_) {
            if (remaining <= kMoment || window.end + day <= localStart) continue;
            const double from = schedule.empty() ? localStart : window.start + day;
            FillWindow({from, window.end + day}, remaining, schedule);
        }
    }
    for (SDrivingInterval& interval : schedule) {
        interval.start -= timeZoneShift_;
        interval.end -= timeZoneShift_;
    }
    if (schedule.empty()) schedule.push_back(inOneGo);
    return schedule;
}

void CETACalcFactoryI::FillWindow(SDrivingInterval window, double& remaining,
                                  DrivingSchedule& schedule) const {
    const double rhythm = drivingSpan_ + breakLength_;
    for (double time = window.start; remaining > kMoment && window.end - time > kMoment; time += rhythm) {
        // There is no break when no more is left of the window than a span and its break.
        const double left = window.end - time;
        double length = left > rhythm + kMoment ? drivingSpan_ : left;
        if (length + finishAllowance_ > remaining + kMoment) length = remaining;
        schedule.push_back({time, time + length});
        remaining -= length;
    }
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
