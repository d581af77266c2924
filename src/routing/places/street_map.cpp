/*
 * Gives access to the lines and lengths of the streets in a network level, by record or by
 * directed edge. Lines are read a block of records at a time into a CStreetLineBlock and kept in a
 * cache of limited size. GetPlace finds the block and the place on its line, turning percent and
 * segment round for edges against the street; MakeFlag builds on that to describe a driver there.
 */
#include "routing/places/street_map.h"

#include <algorithm>
#include <limits>
#include <numbers>

#include "framework/object/error.h"
#include "values/shapes/geometry.h"

namespace {

/// Enough for the streets of a large town.
constexpr size_t kCacheBytes = size_t{64} << 20;

void RequireLines(const auto& lines) {
    Require(static_cast<bool>(lines), kXJMissing, {}, u"The lines of the streets cannot be read");
}

}  // namespace

CStreetLineBlock::CStreetLineBlock(CCommonDatabaseBlockI& records, double worldWidth) {
    for (uint32_t index = 0; index < records.GetRecordCount(); ++index) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records.GetRecord(index);
        RequireFound(record);
        const CRDataType* value = record->GetValue(0);
        RequireLines(value);
        const auto* shape = value->Get<CMyUnkPtr<CShapeF64I>>();
        // All streets of a block share one vector of segments.
        const size_t start = segments_.size();
        // A record without a shape adds no segments but still gets its entry below, so that record
        // indexes and street indexes stay the same.
        if (shape && *shape) AppendLine(**shape, worldWidth, segments_);
        SGeoExtent extent;
        for (const SStreetSegment& segment : StreetLine(segments_).subspan(start))
            if (segment.HasLength()) ExtendBounds(extent, std::array{segment.from, segment.to});
        // Stores where the segments of the street end. Lines of 3, 0 and 2 segments give 3, 3 and
        // 5.
        streets_.push_back({extent, static_cast<uint32_t>(segments_.size())});
    }
}

// A network without a weight for length fails here, at `value()`.
CStreetMap::CStreetMap(CNetworkLevelI& level, const SNetworkDataset& dataset)
    : level_(level),
      distance_(dataset.distance),
      lineMeasure_(dataset.lineMeasure),
      unit_(dataset.unit),
      shapeField_(level.GetLevelTable().GetShapeField()),
      length_(level.GetWeights().FindWeight(weight_name::kLength).value()),
      cache_(kCacheBytes),
      blocks_(cache_, level.GetLevelTable().GetBlockCount()) {}

double CStreetMap::GetWorldWidth() const {
    const bool isGlobe = unit_.kind == SCSUnitInfo::angular;
    // The factor leads to radians, so a full circle in degrees is 360. Flat maps have no seam, and
    // an infinite width keeps AppendLine from cutting their lines.
    return isGlobe ? 2 * std::numbers::pi / unit_.factor : std::numeric_limits<double>::infinity();
}

double CStreetMap::GetLength(uint32_t edge) {
    const double length = level_.GetEdgeValue(edge, length_);
    // Also refuses NaN. With a negative length, the miles left in FollowRoad would grow instead of
    // shrink.
    RequireFound(length >= 0);
    return length;
}

std::shared_ptr<const CStreetLineBlock> CStreetMap::GetBlock(uint32_t block) {
    return blocks_.Get(block, [&] {
        // Only the shape field is asked for, which is why CStreetLineBlock reads value 0.
        const CMyUnkPtr<CCommonDatabaseBlockI> records =
            level_.GetLevelTable().GetBlock(block, {&shapeField_, 1});
        RequireLines(records);
        return CStreetLineBlock(*records, GetWorldWidth());
    });
}

SLinePlace CStreetMap::GetPlace(uint32_t record, double percent) {
    const std::optional<SRecordPlace> place = level_.GetLevelTable().CrackRecordID(record);
    RequireFound(place);
    // The line used below is a view into this block, so the pointer must be held until the place
    // is found.
    const std::shared_ptr<const CStreetLineBlock> block = GetBlock(place->block);
    RequireLines(place->index < block->GetStreetCount());
    const std::optional<SLinePlace> found =
        PointAtFraction(block->GetLine(place->index), lineMeasure_, std::clamp(percent, 0.0, 100.0) / 100);
    // Fails for a street with an empty line and for a percent that is NaN, which the clamp does
    // not stop.
    RequireLines(found);
    return *found;
}

SLinePlace CStreetMap::GetPlace(SEdgePosition place) {
    const uint32_t record = level_.GetEdgeRecord(place.edge);
    if (!level_.IsAgainstStreet(place.edge)) return GetPlace(record, place.percent);
    SLinePlace found = GetPlace(record, 100 - place.percent);
    // The segment must point the way the edge is driven, as MakeFlag takes the heading from it.
    std::swap(found.segment.from, found.segment.to);
    return found;
}

CRtFlag CStreetMap::MakeFlag(SEdgePosition place) {
    const auto [point, segment] = GetPlace(place);
    const bool isAgainst = level_.IsAgainstStreet(place.edge);
    // Percent goes back to the direction of the street: 75 on an edge against it is stored as 25
    // with side left, from which StepFlag gets the same edge and 75 again.
    CRtFlag flag{.record = level_.GetEdgeRecord(place.edge),
                 .percent = isAgainst ? 100 - place.percent : place.percent,
                 .point = point,
                 .side = isAgainst ? StreetSide::left : StreetSide::right};
    // A segment whose ends coincide has no direction, so the heading stays empty.
    if (segment.HasLength()) flag.heading = GetHeading(segment, unit_);
    return flag;
}
