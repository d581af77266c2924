/*
 * Lets hosts read and change the road preference and the speeds of road groups. Changes go through
 * the router's Use and then take the settings lock. Reads of the preference and of speeds take the
 * same lock but look at the router's View, so they do not meet a change halfway. Names and queries
 * are read without it.
 */
#include "com/settings/speeds.h"

#include "framework/util/truncate.h"

namespace com {

namespace {

// The preference is a property with an index, but there is one value, and other indexes are
// refused.
constexpr int32_t kOnlyIndex = 1;

}  // namespace

HRESULT RoadPreferences::get_Preference(int32_t index, int16_t* percent) {
    if (!percent) return E_POINTER;
    *percent = 0;
    if (index != kOnlyIndex) return E_FAIL;
    const auto lock = router_->LockSettings();
    *percent = TruncateTo<int16_t>(router_->View().GetSettings().roadPreference);
    return S_OK;
}

HRESULT RoadPreferences::put_Preference(int32_t index, int16_t percent) {
    if (index != kOnlyIndex) return E_FAIL;
    return router_->Use(*this, [&](CRouterI& router) {
        const auto lock = router_->LockSettings();
        router.ChangeSettings().roadPreference = percent;
        return S_OK;
    });
}

HRESULT SpeedGroup::get_Speed(float* value) {
    if (!value) return E_POINTER;
    const auto lock = router_->LockSettings();
    const std::optional<float> speed = router_->View().GetNetwork().GetRoadGroups()->GetSpeed(group_);
    // A group without a speed answers E_FAIL.
    return speed ? Give(*speed, value) : E_FAIL;
}

HRESULT SpeedGroup::put_Speed(float value) {
    return router_->Use(*this, [&](CRouterI& router) {
        const auto lock = router_->LockSettings();
        return router.ChangeCosts().SetSpeed(group_, value) ? S_OK : E_FAIL;
    });
}

HRESULT SpeedGroup::get_Name(BSTR* name) {
    return GiveText(router_->View().GetNetwork().GetRoadGroups()->GetName(group_), name);
}

HRESULT SpeedGroup::get_Query(BSTR* query) {
    if (!query) return E_POINTER;
    *query = nullptr;
    const auto text = router_->View().GetNetwork().GetRoadGroups()->GetQuery(group_);
    // A group without a query is no failure: the answer is S_OK and the text stays null.
    return text ? GiveText(*text, query) : S_OK;
}

ComPtr<IKTSpeedGroups> ListSpeedGroups(const std::shared_ptr<SharedRouter>& router) {
    std::vector<ComPtr<IKTSpeedGroup>> groups;
    const CRoadGroupsInfoI* const roads = router->View().GetNetwork().GetRoadGroups();
    // Without road groups the pointer is null and the list comes out empty.
    for (uint32_t group = 0; roads && group < roads->GetGroupCount(); ++group)
        groups.emplace_back(Make<SpeedGroup>(router, group));
    return Make<SpeedGroups>(std::move(groups));
}

}  // namespace com
