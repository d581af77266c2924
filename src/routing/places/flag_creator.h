#pragma once

#include <optional>
#include <span>

#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "search/level/weight_evaluator.h"

/// Closes streets to a driver whose router has restrictions; what the router only avoids stays open.
/// kXJMissing for a weight that is no restriction, and for one with a limit that comes without it.
CWeightEvaluator MakeFlagRestrictions(CNetworkLevelI& level,
                                      std::span<const CRouterRestrictionI> restrictions);

/// Where a flag is wanted, and for which driver.
struct CRtFlagCreatorContextI {
    static constexpr double kUsualMiles = 0.15534414942864422;  ///< 250 m

    SGeoPoint point;
    double searchMiles = kUsualMiles;                ///< the street must be nearer than this
    std::optional<CWeightEvaluator> restrictions{};  ///< see MakeFlagRestrictions; none: all streets are open
    std::optional<SBearing> bearing{};               ///< of a driver who was at the point
    double milesAhead = 0;                           ///< how far the driver has gone since
};

/// Puts points on the nearest street. Belongs to one thread, as its map does.
class CRtFlagCreatorI {
public:
    /// The map must outlive the creator.
    explicit CRtFlagCreatorI(CStreetMap& map) : map_(map) {}

    /// None when no street will do, or the streets there cannot be read.
    std::optional<CRtFlag> CreateFlag(const CRtFlagCreatorContextI& context);

private:
    struct SFoundStreet {
        uint32_t record;
        SNearestPlace place;
        std::optional<SDriving> driving;  ///< of a driver with a bearing
    };
    std::optional<SFoundStreet> FindStreet(const CRtFlagCreatorContextI& context);
    /// Looks for a street that is nearer than the one found so far. `point` is that of the context, or where
    /// it lies again on the other side of the map's seam.
    void FindStreet(const CRtFlagCreatorContextI& context, SGeoPoint point,
                    std::optional<SFoundStreet>& found);
    bool Admits(const CRtFlagCreatorContextI& context, SFoundStreet& street);
    CRtFlag MakeFlag(const SFoundStreet& street);
    float SnapToJunction(uint32_t record, float percent);
    bool IsBranchJunction(uint32_t edge);

    CStreetMap& map_;
};
