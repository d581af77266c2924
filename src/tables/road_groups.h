#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SRoadGroup {
    float speed = 0.0F;
    std::u16string name{};                  ///< empty where it has none
    std::optional<std::u16string> query{};  ///< that its streets meet, see rec_test.h
};

/// The road groups of a dataset, numbered from 0, and how fast one drives on each. Callers may ask for any
/// number: a group that does not exist has no speed, name or condition.
class CRoadGroupsInfoI {
public:
    uint32_t GetGroupCount() const { return static_cast<uint32_t>(groups_.size()); }
    std::optional<float> GetSpeed(uint32_t group) const;
    std::u16string_view GetName(uint32_t group) const;
    /// The condition that streets of the group meet; none where groups have no conditions.
    std::optional<std::u16string_view> GetQuery(uint32_t group) const;
    /// False when there is no such group, or the speed is no number.
    bool SetSpeed(uint32_t group, float speed);

protected:
    std::vector<SRoadGroup> groups_;
};
