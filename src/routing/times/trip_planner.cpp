/*
 * Lays a path out along a driving schedule. Time runs forward from the first interval's start, and
 * each edge is timed at the moment it is entered, since its travel time may depend on that. The
 * path is replaced only at the end, as cuts add elements.
 */
#include "routing/times/trip_planner.h"

#include <algorithm>

#include "framework/object/error.h"

CTripPlannerI::CTripPlannerI(CStreetsNetDataSourceI& network, std::u16string_view timeWeight,
                             CTripBreakFilterI filter)
    : network_(network), filter_(std::move(filter)) {
    // A level without the weight is no error until a path uses it.
    for (uint32_t level = 0; level < network_.GetLevelCount(); ++level)
        weights_.push_back(network_.GetLevel(level).GetWeights().FindWeight(timeWeight));
}

float CTripPlannerI::GetTravelTime(const SResultPathElement& element, double time) const {
    const std::optional<uint32_t> weight = weights_[element.level];
    RequireFound(weight);
    const double seconds = network_.GetLevel(element.level).GetEdgeValueAt(element.edge, *weight, time);
    if (!(seconds > 0)) return 0;  // routes by length may drive streets without a time
    return static_cast<float>((element.to - element.from) * seconds / 100.0);
}

double CTripPlannerI::PlanPath(const DrivingSchedule& schedule, CResultPath& path) const {
    CResultPath planned;
    double time = schedule.front().start;
    size_t interval = 0;
    for (SResultPathElement element : path) {
        while (true) {
            const float seconds = GetTravelTime(element, time);
            const double end = time + seconds * kDaysPerSecond;
            element.time = SDrivingTime{time, seconds};
            // The last interval has no end that counts, so this loop always finishes.
            const bool mustStop = interval + 1 < schedule.size() && end - schedule[interval].end > kMoment &&
                                  !filter_(element.edge, element.level);
            if (!mustStop) {
                planned.push_back(element);
                time = end;
                break;
            }
            if (schedule[interval].end - time > kMoment) {
                // If 100 seconds are needed for 0 to 100 percent and 25 remain, the share is 0.25:
                // the driver gets to 25, and the rest is timed anew after the break.
                const auto share = static_cast<float>((schedule[interval].end - time) / (end - time));
                SResultPathElement driven = element;
                driven.to = element.from + (element.to - element.from) * share;
                driven.time->seconds = seconds * share;
                planned.push_back(driven);
                element.from = driven.to;
            }
            // An edge unfit for breaks may have carried the driver past the next start, and time
            // must not run back.
            time = std::max(time, schedule[++interval].start);
        }
    }
    path = std::move(planned);
    return time;
}
