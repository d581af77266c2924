#pragma once

#include <memory>

#include "com/places/flag_creator.h"
#include "com/router/directions.h"
#include "com/router/trip_plan_settings.h"
#include "routing/router/router.h"

namespace com {

class Router final : public ComObject<ktclass::Router, E_FAIL, IKTRouter, IKTRoutingMetaData> {
public:
    /// `projection` is the text that tells the coordinate system of the network.
    Router(std::shared_ptr<CRouterI> router, std::u16string projection)
        : router_(std::move(router)), projection_(std::move(projection)) {}

    HRESULT get_NetBarriers(IKTNetBarriersCollection** barriers) override { return Refuse(barriers); }
    HRESULT get_NetAttributes(IKTNetAttributesCollection** attributes) override { return Refuse(attributes); }
    HRESULT get_RoadPreferences(IKTRoadPreferences** preferences) override { return Refuse(preferences); }
    HRESULT get_SpeedGroups(IKTSpeedGroups** groups) override { return Refuse(groups); }
    HRESULT get_TripPlanSettings(IKTTripPlanSettings** settings) override;
    HRESULT get_Impedance(BSTR* name) override;
    HRESULT put_Impedance(const char16_t* name) override;
    HRESULT OptimizeStops(IKTStopsCollection* stops, IKTStopsCollection** ordered) override;
    HRESULT Solve(IKTStopsCollection* stops, IKTProgressSink* sink, IKTDirections** directions) override;
    HRESULT get_NetAttributesAccess(IKTNetAttributesAccess** access) override { return Refuse(access); }
    HRESULT get_SpatialReference(BSTR* text) override { return GiveText(projection_, text); }
    HRESULT get_FlagCreator(IKTFlagCreator** creator) override;

    HRESULT get_Vendor(BSTR* text) override { return GiveMetaData(&CRoutingMetaData::vendor, text); }
    HRESULT get_ProductName(BSTR* text) override {
        return GiveMetaData(&CRoutingMetaData::productName, text);
    }
    HRESULT get_ProductVersion(BSTR* text) override {
        return GiveMetaData(&CRoutingMetaData::productVersion, text);
    }
    HRESULT get_Geography(BSTR* text) override { return GiveMetaData(&CRoutingMetaData::geography, text); }
    HRESULT get_Description(BSTR* text) override {
        return GiveMetaData(&CRoutingMetaData::description, text);
    }
    HRESULT get_Time(BSTR* text) override { return GiveMetaData(&CRoutingMetaData::time, text); }

private:
    HRESULT GiveMetaData(std::u16string CRoutingMetaData::*field, BSTR* text) const;
    SRouteTotals SumUp(const CResultRouteI& route, std::span<const CRtStop> stops);

    // Objects that the host keeps outlive this one; they hold the engine's router themselves.
    std::shared_ptr<CRouterI> router_;
    std::u16string projection_;
    ComPtr<TripPlanSettings> tripPlanSettings_ = Make<TripPlanSettings>();
    ComPtr<IKTFlagCreator> flagCreator_{};
};

}  // namespace com
