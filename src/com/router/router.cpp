#include "com/router/router.h"

#include "com/places/stop.h"
#include "com/router/router_context.h"

namespace com {

HRESULT Router::get_TripPlanSettings(IKTTripPlanSettings** settings) {
    return Give(ComPtr<IKTTripPlanSettings>(tripPlanSettings_.Get()), settings);
}

HRESULT Router::get_Impedance(BSTR* name) {
    return GiveText(router_->GetCosts().GetImpedance(), name);
}

HRESULT Router::put_Impedance(const char16_t* name) {
    return ComGuard([&] { return router_->ChangeCosts().SetImpedance(GetText(name)) ? S_OK : E_FAIL; });
}

HRESULT Router::get_FlagCreator(IKTFlagCreator** creator) {
    if (!creator) return E_POINTER;
    return ComGuard([&] {
        if (!flagCreator_) flagCreator_ = Make<FlagCreator>(router_).Get();
        return Give(flagCreator_, creator);
    });
}

HRESULT Router::GiveMetaData(std::u16string CRoutingMetaData::*field, BSTR* text) const {
    if (!text) return E_POINTER;
    const std::optional<CRoutingMetaData>& metaData = router_->GetMetaData();
    return metaData ? GiveText((*metaData).*field, text) : E_FAIL;
}

// Whatever keeps these two from an answer, the host sees that there is none.

HRESULT Router::OptimizeStops(IKTStopsCollection* stops, IKTStopsCollection** ordered) {
    if (!ordered) return E_POINTER;
    *ordered = nullptr;
    if (!stops) return E_POINTER;
    return ComGuard(
        [&] {
            const std::vector<CRtStop> places = ReadStops(*stops);
            const ComPtr<StopsCollection> result = Make<StopsCollection>();
            for (const uint32_t index : router_->OrderStops(places))
                if (result->Add(Make<Stop>(places[index]).Get()) != S_OK) return S_OK;
            *ordered = ComPtr<IKTStopsCollection>(result.Get()).Detach();
            return S_OK;
        },
        S_OK);
}

HRESULT Router::Solve(IKTStopsCollection* stops, IKTProgressSink* sink, IKTDirections** directions) {
    if (!directions) return E_POINTER;
    *directions = nullptr;
    if (!stops) return E_POINTER;
    return ComGuard(
        [&] {
            std::vector<CRtStop> places = ReadStops(*stops);
            if (places.size() < 2) return S_OK;
            tripPlanSettings_->ApplyTo(router_->GetTripPlanSettings());
            places.front().time = tripPlanSettings_->GetStart();
            CRouterUICntx context(sink);
            const std::optional<CResultRouteI> route = router_->Solve(places, &context);
            if (route) *directions = Make<DrivingDirections>(SumUp(*route, places), ktMiles).Detach();
            return S_OK;
        },
        S_OK);
}

SRouteTotals Router::SumUp(const CResultRouteI& route, std::span<const CRtStop> stops) {
    SRouteTotals totals;
    CStreetsNetDataSourceI& network = router_->GetNetwork();
    for (const CResultSegmentI& segment : route.segments) {
        CNetworkLevelI& level = network.GetLevel(segment.level);
        const uint32_t edge = level.GetRecordEdge(segment.record, !segment.isReversed);
        const double share = (segment.to - segment.from) / 100;
        const auto add = [&](std::u16string_view name, double& total) {
            const std::optional<uint32_t> weight = level.GetWeights().FindWeight(name);
            if (weight) total += level.GetEdgeValue(edge, *weight) * share;
        };
        add(u"Length", totals.miles);
        add(router_->GetCosts().GetTimeAttribute(), totals.driveSeconds);
    }
    if (const std::optional<SDrivingTime>& last = route.segments.back().time; last && stops.front().time) {
        constexpr double kSecondsPerDay = 86400;
        totals.tripSeconds =
            (last->start - *stops.front().time) * kSecondsPerDay + last->seconds + stops.back().secondsThere;
        return totals;
    }
    totals.tripSeconds = totals.driveSeconds;
    for (const CRtStop& stop : stops)
        totals.tripSeconds += stop.secondsThere;
    return totals;
}

}  // namespace com
