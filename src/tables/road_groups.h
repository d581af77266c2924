#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The road groups of a dataset, numbered from 0, and how fast one drives on each. Callers may ask for any
/// number: a group that does not exist has no speed, name or condition.
class CRoadGroupsInfoI {
public:
    uint32_t GetGroupCount() const { return static_cast<uint32_t>(speeds_.size()); }
    std::optional<float> GetSpeed(uint32_t group) const;
    /// Empty where it has none.
    virtual std::u16string GetName(uint32_t group) const = 0;
    /// The condition that streets of the group meet, see query.h; none where groups have no conditions.
    virtual std::optional<std::u16string> GetQuery(uint32_t) const { return std::nullopt; }
    /// False when there is no such group, or the speed is no number.
    bool SetSpeed(uint32_t group, float speed);

protected:
    ~CRoadGroupsInfoI() = default;

    std::vector<float> speeds_;
};
