/*
 * Presents one engine router to hosts through four interfaces, for solving, metadata, setup and
 * drive times. U-turn policy, length unit and trip plan settings wait in this object and reach the
 * engine when Solve runs, while restrictions and the impedance go to it at once. SolveDriveTime
 * applies none of the three that wait. Helper objects other than the trip plan settings are made
 * on first request and then kept.
 */
#pragma once

#include <atomic>
#include <memory>

#include "com/directions/driving_directions.h"
#include "com/places/flag_creator.h"
#include "com/router/shared_router.h"
#include "com/router/trip_plan_settings.h"
#include "com/settings/attributes.h"
#include "com/settings/barriers.h"
#include "com/settings/speeds.h"

namespace com {

class Router final
    : public ComObject<ktclass::Router, E_FAIL, IKTRouter, IKTRoutingMetaData, IKTRouterSetup2, IKTDTRouter> {
public:
    // The router must not be null, as the methods use it unchecked. Several helper objects get a
    // copy of this pointer, and the engine's router lives until the last copy is gone.
    explicit Router(std::shared_ptr<SharedRouter> router) : router_(std::move(router)) {}

    HRESULT get_NetBarriers(IKTNetBarriersCollection** barriers) override;
    HRESULT get_NetAttributes(IKTNetAttributesCollection** attributes) override;
    HRESULT get_RoadPreferences(IKTRoadPreferences** preferences) override;
    HRESULT get_SpeedGroups(IKTSpeedGroups** groups) override;
    HRESULT get_TripPlanSettings(IKTTripPlanSettings** settings) override;
    HRESULT get_Impedance(BSTR* name) override;
    HRESULT put_Impedance(const char16_t* name) override;
    HRESULT OptimizeStops(IKTStopsCollection* stops, IKTStopsCollection** ordered) override;
    HRESULT Solve(IKTStopsCollection* stops, IKTProgressSink* sink, IKTDirections** directions) override;
    HRESULT get_NetAttributesAccess(IKTNetAttributesAccess** access) override;
    // Takes no lock, as the spatial reference is no setting and stays the same while the network
    // is open.
    HRESULT get_SpatialReference(BSTR* text) override {
        return GiveText(router_->View().GetSpatialReference(), text);
    }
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

    HRESULT AddRestriction(IKTRestriction* restriction) override;
    HRESULT ClearRestrictions() override;
    HRESULT get_UTurnPolicy(int32_t* value) override { return Give(uTurnPolicy_, value); }
    // Takes any number, even during a search, as Solve reads it once before it begins.
    // get_UTurnPolicy returns the number as it was put, even one that solves ignore.
    HRESULT put_UTurnPolicy(int32_t value) override { return Take(value, uTurnPolicy_); }
    HRESULT get_DirectionsLengthUnits(int32_t* value) override { return Give(lengthUnit_, value); }
    HRESULT put_DirectionsLengthUnits(int32_t value) override {
        // Goes through Use because a solve may itself write lengthUnit_, when the dataset does not
        // know the unit, and the two must not cross. A host that calls this from its progress sink
        // gets E_FAIL.
        return router_->Use(*this, [&](CRouterI&) { return Take(value, lengthUnit_); });
    }
    HRESULT get_RestrictionCount(int32_t* count) override;
    HRESULT get_Restriction(int32_t index, IKTRestriction** restriction) override;
    HRESULT RemoveRestriction(int32_t index) override;

    HRESULT SolveDriveTime(IKTDTInput* input, IKTProgressSink* sink, IKTDTOutput** output) override;

private:
    void ApplyModes(CRouterI& router);
    HRESULT GiveMetaData(std::u16string CRoutingMetaData::*field, BSTR* text) const;

    // Objects that the host keeps outlive this one; they hold the engine's router themselves.
    std::shared_ptr<SharedRouter> router_;
    // Held by its class and not by its interface, as Solve needs ApplyTo and GetStart, which hosts
    // do not see.
    ComPtr<TripPlanSettings> tripPlanSettings_ = Make<TripPlanSettings>();
    // Hosts may set any number; a solve only uses those that mean something.
    std::atomic<int32_t> uTurnPolicy_ = ktUTurnsAlways;
    // Atomic, since get_DirectionsLengthUnits reads it without Use, perhaps while a solve on
    // another thread corrects it.
    std::atomic<int32_t> lengthUnit_ = ktMiles;
    // Made when they are first asked for.
    KeptObject<IKTFlagCreator> flagCreator_{};
    // get_Restriction needs this one as well, so it may exist before a host asks for it.
    KeptObject<IKTNetAttributesCollection> attributes_{};
    KeptObject<IKTNetAttributesAccess> attributesAccess_{};
    KeptObject<IKTNetBarriersCollection> barriers_{};
    KeptObject<IKTRoadPreferences> roadPreferences_{};
    KeptObject<IKTSpeedGroups> speedGroups_{};
};

}  // namespace com
