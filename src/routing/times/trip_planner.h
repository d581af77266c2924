#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "network/source/data_source.h"
#include "routing/times/driving_schedule.h"
#include "search/result_path.h"

/// Tells when each part of a route is driven. Times are universal.
class CTripPlannerI {
public:
    /// Whether an edge of a level is no place for a break.
    using CTripBreakFilterI = std::function<bool(uint32_t edge, uint32_t level)>;

    /// `timeWeight` has the travel times of edges, in seconds. The network must outlive this.
    CTripPlannerI(CStreetsNetDataSourceI& network, std::u16string_view timeWeight, CTripBreakFilterI filter);

    /// Times the parts of a path, and cuts those on which the driver has to stop for a while. Answers when
    /// the route ends. Edges without a travel time take none.
    double PlanPath(const DrivingSchedule& schedule, CResultPath& path) const;

private:
    /// The seconds for a part of an edge that is entered at a certain time.
    float GetTravelTime(const SResultPathElement& element, double time) const;

    CStreetsNetDataSourceI& network_;
    CTripBreakFilterI filter_;
    std::vector<std::optional<uint32_t>> weights_;  ///< the number of the time weight on each level
};
