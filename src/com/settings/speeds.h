/*
 * Declares the host's view of speeds: one object for the road preference and one for each road
 * group. They hold no settings of their own but share the router, so a change made through one
 * object shows in the others. Each also keeps the router alive as long as a host holds it.
 */
#pragma once

#include <memory>

#include "com/places/object_list.h"
#include "com/router/shared_router.h"

namespace com {

class RoadPreferences final : public ComObject<ktclass::RoadPreferences, E_FAIL, IKTRoadPreferences> {
public:
    explicit RoadPreferences(std::shared_ptr<SharedRouter> router) : router_(std::move(router)) {}

    HRESULT get_Preference(int32_t index, int16_t* percent) override;
    HRESULT put_Preference(int32_t index, int16_t percent) override;

private:
    std::shared_ptr<SharedRouter> router_;
};

class SpeedGroup final : public ComObject<ktclass::SpeedGroup, S_FALSE, IKTSpeedGroup2> {
public:
    SpeedGroup(std::shared_ptr<SharedRouter> router, uint32_t group)
        : router_(std::move(router)), group_(group) {}

    HRESULT get_Speed(float* value) override;
    HRESULT put_Speed(float value) override;
    HRESULT get_Name(BSTR* name) override;
    /// Null for a group without a condition.
    HRESULT get_Query(BSTR* query) override;

private:
    std::shared_ptr<SharedRouter> router_;
    // Counts from zero and serves as the key for the group's speed, name and query. It is fixed
    // when the list is made.
    uint32_t group_;
};

using SpeedGroups = FixedList<ktclass::SpeedGroups, S_FALSE, IKTSpeedGroups, IKTSpeedGroup>;
ComPtr<IKTSpeedGroups> ListSpeedGroups(const std::shared_ptr<SharedRouter>& router);

}  // namespace com
