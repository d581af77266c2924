#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// The road groups of a dataset, numbered from 0, and how fast one drives on each. Nobody has to know how
/// many groups there are before asking for one.
class CRoadGroupsInfoI {
public:
    virtual ~CRoadGroupsInfoI() = default;

    virtual uint32_t GetGroupCount() const = 0;
    virtual std::optional<float> GetSpeed(uint32_t group) const = 0;
    /// Empty where a group has none.
    virtual std::u16string_view GetName(uint32_t group) const = 0;
    /// The condition that streets of the group meet, see rec_test.h; none where groups have no conditions.
    virtual std::optional<std::u16string_view> GetQuery(uint32_t group) const = 0;
    /// False when there is no such group.
    virtual bool SetSpeed(uint32_t group, float speed) = 0;
};
