#include "routing/places/flag_creator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "framework/util/missing_data.h"
#include "routing/places/flag_stepper.h"
#include "values/shapes/geometry.h"

namespace {

/// Streets that meet are all as near to their junction, but for rounding: the first one this near will do.
constexpr double kRounding = kOneMetre / 10;

struct SNearBlock {
    uint32_t number;
    std::optional<SGeoExtent> extent;
};

std::vector<uint32_t> BrowseBlocks(CStreetMap& map, const SGeoExtent& rectangle) {
    const std::optional<std::vector<uint32_t>> numbers =
        map.GetLevel().GetLevelTable().BrowseBlocksInRect(map.GetShapeField(), rectangle);
    Require(numbers.has_value(), kXJUnspecified, {}, u"No streets can lie there");
    return *numbers;
}

/// The blocks that can have streets in a square around a point, the most promising one first. Blocks without
/// a known extent come last.
std::vector<SNearBlock> FindBlocks(CStreetMap& map, SGeoPoint point, const SGeoExtent& square) {
    std::vector<uint32_t> numbers = BrowseBlocks(map, square);
    const double halfWorld = map.GetWorldWidth() / 2;
    if (std::isfinite(halfWorld)) {
        // A block with streets over the seam of the map reaches around the world to their points on the other
        // side, but not to the seam. So it is found opposite the point.
        const double opposite = point.x - std::copysign(halfWorld, point.x);
        const std::vector<uint32_t> near = std::exchange(numbers, {});
        std::ranges::set_union(near, BrowseBlocks(map, {opposite, square.top, opposite, square.bottom}),
                               std::back_inserter(numbers));
    }
    std::vector<SNearBlock> blocks;
    for (const uint32_t number : numbers) {
        std::optional<SGeoExtent> extent =
            map.GetLevel().GetLevelTable().GetBlockExtent(number, map.GetShapeField());
        if (extent && extent->right - extent->left > halfWorld) extent.reset();
        blocks.push_back({number, extent});
    }
    std::ranges::stable_sort(blocks, {}, [point](const SNearBlock& block) {
        if (!block.extent) return std::numeric_limits<double>::infinity();
        const auto [left, top, right, bottom] = *block.extent;
        return std::abs(left - point.x) + std::abs(right - point.x) + std::abs(top - point.y) +
               std::abs(bottom - point.y);
    });
    return blocks;
}

}  // namespace

CWeightEvaluator MakeFlagRestrictions(CNetworkLevelI& level,
                                      std::span<const CRouterRestrictionI> restrictions) {
    SSearchSettings settings{.impedance = weight_name::kLength};
    std::ranges::copy_if(restrictions, std::back_inserter(settings.restrictions),
                         [](const CRouterRestrictionI& restriction) {
                             return restriction.kind == CRouterRestrictionI::Kind::prohibit;
                         });
    return {level, settings};
}

std::optional<CRtFlag> CRtFlagCreatorI::CreateFlag(const CRtFlagCreatorContextI& context) {
    try {
        const std::optional<SFoundStreet> street = FindStreet(context);
        if (!street) return std::nullopt;
        const CRtFlag flag = MakeFlag(*street);
        return context.milesAhead != 0 ? StepFlag(flag, context.milesAhead, map_) : flag;
    } catch (const std::exception& caught) {
        ReportError(caught);
        CMissingData::Note(caught);
        return std::nullopt;
    }
}

std::optional<CRtFlagCreatorI::SFoundStreet> CRtFlagCreatorI::FindStreet(
    const CRtFlagCreatorContextI& context) {
    const auto [x, y] = context.point;
    std::optional<SFoundStreet> found;
    for (const SGeoExtent& place : map_.GetDistance().Repeat({x, y, x, y}))
        FindStreet(context, {place.left, y}, found);
    return found;
}

// Every street that is found narrows the search to what is nearer.
void CRtFlagCreatorI::FindStreet(const CRtFlagCreatorContextI& context, SGeoPoint point,
                                 std::optional<SFoundStreet>& found) {
    CCommonDatabaseI& streets = map_.GetLevel().GetLevelTable();
    const CPrjDistance& distance = map_.GetDistance();
    double reach = found ? found->place.distance : context.searchMiles;
    SGeoExtent square = distance.Around(point, reach);
    for (const auto& [number, extent] : FindBlocks(map_, point, square)) {
        if (extent && !ExtentsOverlap(*extent, square)) continue;
        const std::shared_ptr<const CStreetLineBlock> block = map_.GetBlock(number);
        for (uint32_t index = 0; index < block->GetStreetCount(); ++index) {
            if (!ExtentsOverlap(block->GetExtent(index), square)) continue;
            const std::optional<SNearestPlace> place =
                ProjectPointOnShape(point, block->GetLine(index), map_.GetLineMeasure(), distance, reach);
            if (!place) continue;
            SFoundStreet street{streets.MakeRecordID({number, index}).value(), *place, {}};
            if (!Admits(context, street)) continue;
            found = street;
            if (place->distance < kRounding) return;
            reach = place->distance;
            square = distance.Around(point, reach);
        }
    }
}

/// Whether a driver can be on a street: at least one direction must be open, and agree with the bearing.
bool CRtFlagCreatorI::Admits(const CRtFlagCreatorContextI& context, SFoundStreet& street) {
    if (context.bearing && context.bearing->IsLimited()) {
        street.driving = MatchBearing(street.place.segment, map_.GetUnit(), *context.bearing);
        if (!street.driving) return false;
    }
    CNetworkLevelI& level = map_.GetLevel();
    // Behind the streets, their table may have other lines, such as footpaths.
    if (level.GetLevelTable().RecordIDToPosition(street.record) >= level.GetEdgeCount() / 2) return false;
    return std::ranges::any_of(std::array{true, false}, [&](bool isAlong) {
        if (street.driving && street.driving->isAlong != isAlong) return false;
        return !context.restrictions ||
               std::isfinite(context.restrictions->GetEdgeCost(level.GetRecordEdge(street.record, isAlong)));
    });
}

CRtFlag CRtFlagCreatorI::MakeFlag(const SFoundStreet& street) {
    CRtFlag flag{.record = street.record,
                 .percent = SnapToJunction(street.record, static_cast<float>(street.place.fraction) * 100),
                 .side = street.place.side};
    flag.point = map_.GetPlace(flag.record, flag.percent).point;
    if (street.driving) {
        flag.side = street.driving->isAlong ? StreetSide::right : StreetSide::left;
        flag.heading = street.driving->heading;
    }
    return flag;
}

/// A place within a metre of a junction where roads branch moves to the junction, if one may drive there.
float CRtFlagCreatorI::SnapToJunction(uint32_t record, float percent) {
    CNetworkLevelI& level = map_.GetLevel();
    for (const bool isAlong : {true, false}) {
        const uint32_t edge = level.GetRecordEdge(record, isAlong);
        const bool isAtEnd = map_.IsAtEnd({edge, isAlong ? percent : 100 - percent});
        if (isAtEnd && level.IsOpen(edge) && IsBranchJunction(edge)) return isAlong ? 100 : 0;
    }
    return percent;
}

/// Whether two more roads leave the junction to which an edge leads, or arrive there. Those that go back to
/// where the edge began do not count.
bool CRtFlagCreatorI::IsBranchJunction(uint32_t edge) {
    CNetworkLevelI& level = map_.GetLevel();
    const auto [from, to, isOpen] = level.GetEdgeJunctions(edge);
    for (const Travel travel : {Travel::backward, Travel::forward}) {
        const CStarCursorI star = level.GetTopology().OpenStar(to, travel, edge);
        uint32_t roads = 0;
        for (const uint32_t slot : star.GetSlots()) {
            const uint32_t other = star.GetOtherJunction(slot);
            if (star.IsOpen(slot) && other != from && other != to) ++roads;
        }
        if (roads >= 2) return true;
    }
    return false;
}
