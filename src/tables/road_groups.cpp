/*
 * Stores the speeds, names and conditions of road groups under a common number, the order in which
 * AddGroup got them. Speeds can be replaced later, while texts are appended to one long string and
 * found again by start and length.
 */
#include "tables/road_groups.h"

#include <cmath>

#include "framework/object/error.h"

std::optional<float> CRoadGroupsInfoI::GetSpeed(uint32_t group) const {
    return group < speeds_.size() ? std::optional(speeds_[group]) : std::nullopt;
}

bool CRoadGroupsInfoI::SetSpeed(uint32_t group, float speed) {
    if (group >= speeds_.size() || !std::isfinite(speed)) return false;
    speeds_[group] = speed;
    return true;
}

void CRoadGroupsInfoI::AddGroup(float speed, std::u16string_view name,
                                std::optional<std::u16string_view> query) {
    speeds_.push_back(speed);
    names_->Add(name);
    if (query) queries_->Add(*query);
}

void CRoadGroupsInfoI::Texts::Add(std::u16string_view text) {
    constexpr size_t kMostUnits = 100'000'000;  // 200 MB, for five million texts of 20 characters
    const auto count = static_cast<uint32_t>(places_.size());
    // Adding "A", "A", "B" stores "AB" with the places {0,1}, {0,1}, {1,1}.
    if (count > 0 && Find(count - 1) == text) return places_.push_back(places_.back());
    // all_ stays within kMostUnits, so the subtraction cannot wrap and starts and lengths fit 32
    // bits.
    Require(text.size() <= kMostUnits - all_.size(), kXJInvalidContent, {},
            u"The names or conditions of its road groups are too long");
    places_.push_back({static_cast<uint32_t>(all_.size()), static_cast<uint32_t>(text.size())});
    all_ += text;
}

std::optional<std::u16string_view> CRoadGroupsInfoI::Texts::Find(uint32_t group) const {
    if (group >= places_.size()) return std::nullopt;
    return std::u16string_view(all_).substr(places_[group].start, places_[group].length);
}
