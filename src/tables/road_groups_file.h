#pragma once

#include <string>
#include <vector>

#include "tables/road_groups.h"

/// Road groups on their own, without conditions.
class CRoadGroupsInfoImpl final : public CRoadGroupsInfoI {
public:
    /// Reads a file of road groups. Throws kXJFileNotFound with the path when there is none, kXJNotSupported
    /// for a file of another kind, kXJDataEnded for one that ends too early, and kXJInvalidContent for a
    /// speed that nobody can drive. At 0, streets are closed.
    explicit CRoadGroupsInfoImpl(const std::u16string& path);

    uint32_t GetGroupCount() const override { return static_cast<uint32_t>(groups_.size()); }
    std::optional<float> GetSpeed(uint32_t group) const override;
    std::u16string_view GetName(uint32_t group) const override;
    std::optional<std::u16string_view> GetQuery(uint32_t) const override { return std::nullopt; }
    bool SetSpeed(uint32_t group, float speed) override;

private:
    struct Group {
        float speed;
        std::u16string name;
    };
    std::vector<Group> groups_;
};
