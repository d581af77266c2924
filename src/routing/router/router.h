#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "costs/turns/turn_weights.h"
#include "directions/generator/generator.h"
#include "framework/object/ui_context.h"
#include "network/source/data_source.h"
#include "routing/dataset/routing_dataset.h"
#include "routing/directions/route_network.h"
#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "routing/results/route_result.h"
#include "routing/router/router_costs.h"
#include "routing/times/leg_times.h"
#include "search/drive_time/drive_time_solver.h"
#include "search/path_solver.h"

/// Finds routes in one dataset. Belongs to one thread at a time.
class CRouterI {
public:
    /// Opens a dataset by its descriptor. `configuration` is the file with the directions settings; their
    /// phrases lie beside it in "resources.xml". Throws when the dataset cannot be used.
    CRouterI(const std::u16string& dataset, const std::u16string& configuration);
    CRouterI(const CRouterI&) = delete;
    CRouterI& operator=(const CRouterI&) = delete;

    CStreetsNetDataSourceI& GetNetwork() { return network_; }
    const CStreetsNetDataSourceI& GetNetwork() const { return network_; }
    /// The map on which points are put on streets.
    CStreetMap& GetStreets() { return streets_; }
    const std::optional<CRoutingMetaData>& GetMetaData() const { return dataset_.metaData; }
    const std::u16string& GetSpatialReference() const { return dataset_.spatialReference; }

    const SRouterSettings& GetSettings() const { return settings_; }
    /// What has to fit the network is changed by ChangeCosts.
    SRouterSettings& ChangeSettings() { return settings_; }
    const CRouterCosts& GetCosts() const { return costs_; }
    CRouterCosts& ChangeCosts() { return costs_; }

    /// The cheapest route through stops, in their order. None when there is no way; developers hear why. A
    /// stop on a crossing is left from the street by which the route came there, unless that leads nowhere.
    /// Throws kXJUnspecified for fewer than two stops and for one that lies on no street of the network, and
    /// CUserException when the host wants to stop.
    ///
    /// When the first stop has a time, the route has times too, and all other stops get the time of arrival.
    std::optional<CResultRouteI> Solve(std::span<CRtStop> stops, CUIPacketType* context = nullptr);

    /// The areas around a place that lie within limits, see CDriveTimeSolver. The place of `inputs` is filled
    /// in here. Throws kXJUnspecified for a place on no street of the network, and CUserException when the
    /// host wants to stop.
    std::optional<std::vector<CDTZoneInfoI>> SolveDriveTime(const CRtFlag& origin, CDTInputsI inputs,
                                                            CUIPacketType* context = nullptr);

    /// A short order in which to visit stops, see OptimizeStopOrder. Throws kXJUnspecified for a stop without
    /// a place.
    std::vector<uint32_t> OrderStops(std::span<const CRtStop> stops) const;

    /// Writes the directions. Callers may set their language, length unit and style, and how much they tell.
    CDirGeneratorI& GetDirectionsGenerator() { return generator_; }
    /// Tells how to drive a route through the stops for which it was found. Throws kXJMissing for a route of
    /// another dataset and without a language, CNotSupportedException for a stop without a flag, and
    /// CUserException when the host wants to stop.
    CDirectionsI BuildDirections(std::span<const CRtStop> stops, const CResultRouteI& route,
                                 CUIPacketType* context = nullptr);

    /// When the driver works. Callers may change it between routes.
    STripPlanSettings& GetTripPlanSettings() { return tripSettings_; }

    /// Drops what can be read again.
    void ReleaseCaches();

private:
    SSearchSettings MakeAreaSettings() const;  ///< what counts for routes, too
    SSearchSettings MakeRouteSettings();
    /// Forgets the solvers when hosts have changed a setting. Many set everything before each route, mostly
    /// to what it was before. Each request makes the one that it needs, since some settings allow only areas.
    void DropOutdatedSolvers();
    /// The local time at stops less UTC, in days. Where no time zone is known, the one of the stop before
    /// goes on.
    std::vector<double> GetTimeZoneShifts(std::span<const CRtStop> stops);
    /// A driver who has worked within the hours and comes to a stop after them begins the stay there with the
    /// next ones. Over a border it may be so early that the hours of the same day have not begun there; then
    /// the driver does not wait. `lastWorkingHours` are those within which the driver last worked; none when
    /// there were none yet.
    SLegTimes MakeLegTimes(const CRtStop& stop, double zoneShift,
                           const std::optional<CETACalcFactoryI>& lastWorkingHours);
    /// From where a leg may begin, best first: from the street by which the driver came to a crossing, if it
    /// is still open, where he may also turn round; then from any place of the stop. `lastDriven` is the last
    /// part of the route on which he moved; none at the first stop.
    std::vector<SStopPosition> FindStarts(const CRtStop& stop, const SStopPosition& position,
                                          const std::optional<SResultPathElement>& lastDriven,
                                          const std::optional<SLegTimes>& times);
    /// Whether the driver may use an edge at that time.
    bool IsOpen(uint32_t edge, double time);
    // Paths are empty when there is no way.
    CResultPath SolveLeg(const SStopPosition& from, const SStopPosition& to,
                         const std::optional<SLegTimes>& times, CUIPacketType& context,
                         float secondsBefore = 0);
    /// Solves a leg whose first stop has to be left straight ahead.
    CResultPath SolveStraightAheadLeg(const SStopPosition& from, double miles, const SStopPosition& to,
                                      const std::optional<SLegTimes>& times, CUIPacketType& context);
    /// Whether drivers cannot stop for a break on an edge.
    bool ForbidsBreak(uint32_t edge, uint32_t level);

    CStreetsNetDataSourceI network_;
    CTurnWeightsI turnWeights_;
    CStreetMap streets_;
    SRoutingDataset dataset_;
    SRouterSettings settings_{};
    CRouterCosts costs_;
    CDirConfigI directionsSettings_;
    CRouteDSNetwork directionsView_;
    CDirGeneratorI generator_;
    STripPlanSettings tripSettings_{};
    std::optional<CPathSolver> solver_{};
    std::optional<CDriveTimeSolver> areaSolver_{};
    SRouterSettings solverSettings_{};  ///< what both solvers were made for
};
