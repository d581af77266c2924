#include "tables/road_groups.h"

#include <cmath>

std::optional<float> CRoadGroupsInfoI::GetSpeed(uint32_t group) const {
    if (group >= groups_.size()) return std::nullopt;
    return groups_[group].speed;
}

std::u16string_view CRoadGroupsInfoI::GetName(uint32_t group) const {
    return group < groups_.size() ? std::u16string_view(groups_[group].name) : std::u16string_view();
}

std::optional<std::u16string_view> CRoadGroupsInfoI::GetQuery(uint32_t group) const {
    if (group >= groups_.size()) return std::nullopt;
    return groups_[group].query;
}

bool CRoadGroupsInfoI::SetSpeed(uint32_t group, float speed) {
    if (group >= groups_.size() || !std::isfinite(speed)) return false;
    groups_[group].speed = speed;
    return true;
}
