#include "tables/road_groups.h"

#include <cmath>

std::optional<float> CRoadGroupsInfoI::GetSpeed(uint32_t group) const {
    return group < speeds_.size() ? std::optional(speeds_[group]) : std::nullopt;
}

bool CRoadGroupsInfoI::SetSpeed(uint32_t group, float speed) {
    if (group >= speeds_.size() || !std::isfinite(speed)) return false;
    speeds_[group] = speed;
    return true;
}
