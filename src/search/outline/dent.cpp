#include "search/outline/dent.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "search/outline/ring_builder.h"
#include "search/outline/ring_geometry.h"

namespace {

/// The view from the middle of an edge into the zone, clockwise from the edge's end to its start. It is a
/// little wider than half a circle: streets that touch the edge must be seen whatever the rounding.
class View {
public:
    explicit View(const SRingEdge& edge)
        : centre_(Middle(edge.from, edge.to)),
          first_{edge.to, TurnBy(Azimuth(centre_, edge.to), -kMargin)},
          last_{edge.from, TurnBy(Azimuth(centre_, edge.from), kMargin)},
          width_(ClockwiseTurn(first_.bearing, last_.bearing)) {}

    SGeoPoint GetCentre() const { return centre_; }
    const SDTBearingPoint& GetFirst() const { return first_; }
    const SDTBearingPoint& GetLast() const { return last_; }

    /// What lies straight on beyond the ends of the edge is not seen.
    bool Contains(const SDTBearingPoint& point) const {
        if (IsEnd(point.place)) return true;
        const double turn = ClockwiseTurn(first_.bearing, point.bearing);
        if (turn > width_) return false;
        const bool isStraightOn = turn < 2 * kMargin || turn > width_ - 2 * kMargin;
        return !isStraightOn || Distance(centre_, point.place) <= Distance(centre_, first_.place);
    }
    bool IsEnd(SGeoPoint place) const { return place == first_.place || place == last_.place; }

    /// The sectors that the view covers at least in part. Those that only its margins touch do not count.
    std::vector<uint32_t> GetSectors(const CDTRingBuilder& builder) const {
        const uint32_t last = builder.GetSectorOf(TurnBy(last_.bearing, -2 * kMargin));
        std::vector<uint32_t> sectors{builder.GetSectorOf(TurnBy(first_.bearing, 2 * kMargin))};
        while (sectors.back() != last)
            sectors.push_back((sectors.back() + 1) % builder.GetSectorCount());
        return sectors;
    }

private:
    static constexpr double kMargin = 1e-6;  ///< in degrees

    SGeoPoint centre_;
    SDTBearingPoint first_;
    SDTBearingPoint last_;
    double width_;
};

/// The nearest point of each sector that has points.
std::vector<SDTBearingPoint> FindNearestPoints(const CDTRingBuilder& builder, const View& view,
                                               const std::vector<uint32_t>& sectors) {
    std::vector<SDTBearingPoint> nearest;
    for (const uint32_t sector : sectors) {
        const SDTBearingPoint* choice = nullptr;
        double leastDistance = std::numeric_limits<double>::infinity();
        for (const SDTBearingPoint& point : builder.GetSector(sector)) {
            const double distance = Distance(view.GetCentre(), point.place);
            if (distance > leastDistance) continue;
            choice = &point;
            leastDistance = distance;
        }
        if (choice) nearest.push_back(*choice);
    }
    return nearest;
}

/// Takes the streets within a radius that are seen, and answers the nearest point of each sector that has
/// any. None where a street leads through the centre, and so along the edge.
std::optional<std::vector<SDTBearingPoint>> LookForStreets(const CDTLineFinder& streets, const View& view,
                                                           double radius, CDTRingBuilder& builder) {
    const SGeoPoint centre = view.GetCentre();
    const std::vector<uint32_t> sectors = view.GetSectors(builder);
    // Streets that pass within the radius have both ends of a segment within this distance.
    const double reach = radius + streets.GetLongestSegment();
    constexpr double kJustBeyondEnds = 0.51;  // of the edge's length, seen from its middle
    const double edgeLength = Distance(view.GetFirst().place, view.GetLast().place);
    // What lies farther than the ends of the edge and the nearest points of all sectors does not matter, and
    // mostly these points are not far.
    for (double seen = kJustBeyondEnds * edgeLength;; seen *= 2) {
        builder.Clear();
        if (!builder.AddLines(streets.FindNear(centre, std::min(seen, reach), reach))) return std::nullopt;
        builder.Restrict([&](const SDTBearingPoint& point) { return view.Contains(point); });
        builder.Sort();
        std::vector<SDTBearingPoint> nearest = FindNearestPoints(builder, view, sectors);
        const auto isSeen = [&](const SDTBearingPoint& point) {
            return Distance(centre, point.place) <= seen;
        };
        if (seen >= reach || (nearest.size() == sectors.size() && std::ranges::all_of(nearest, isSeen)))
            return nearest;
    }
}

/// Leaves out points that stand far out between their neighbours, where the line runs almost straight away
/// from the centre or back to it. One pass; a point left out can turn its neighbour into a spike.
std::vector<SGeoPoint> RemoveSpikes(const View& view, const std::vector<SGeoPoint>& points) {
    constexpr double kSteepDegrees = 30.0;
    const SGeoPoint centre = view.GetCentre();
    std::vector<SGeoPoint> kept;
    SGeoPoint last = view.GetFirst().place;
    for (size_t i = 0; i < points.size(); ++i) {
        const SGeoPoint point = points[i];
        const SGeoPoint middle = Middle(point, last);
        if (IsSamePlace(centre, point) || IsSamePlace(centre, middle)) continue;

        const double turn = ClockwiseTurn(Azimuth(centre, middle), Azimuth(last, point));
        const bool runsOutwards = turn <= kSteepDegrees;
        const bool runsInwards = turn >= 180.0 - kSteepDegrees;
        if (runsOutwards) {
            const SGeoPoint next = i + 1 < points.size() ? points[i + 1] : view.GetLast().place;
            if (ClockwiseTurn(Azimuth(point, last), Azimuth(point, next)) >= 180.0) continue;
        }
        if (runsInwards && kept.size() >= 2 &&
            ClockwiseTurn(Azimuth(last, kept[kept.size() - 2]), Azimuth(last, point)) > 180.0)
            kept.pop_back();
        kept.push_back(point);
        last = point;
    }
    return kept;
}

}  // namespace

std::vector<SGeoPoint> BuildDent(const CDTLineFinder& streets, const SRingEdge& edge, double radius,
                                 uint32_t sectorCount) {
    const View view(edge);
    CDTRingBuilder builder(view.GetCentre(), sectorCount);
    const auto nearest = LookForStreets(streets, view, radius, builder);
    if (!nearest) return {};

    std::vector<SGeoPoint> dent;
    SDTBearingPoint last = view.GetFirst();
    for (const SDTBearingPoint& point : *nearest) {
        builder.WalkRingEdge(last, point, CDTRingBuilder::Keep::outside, dent);
        last = point;
    }
    builder.WalkRingEdge(last, view.GetLast(), CDTRingBuilder::Keep::outside, dent);
    std::erase_if(dent, [&](SGeoPoint point) { return view.IsEnd(point) || point == view.GetCentre(); });

    for (size_t count = dent.size() + 1; dent.size() < count;) {
        count = dent.size();
        dent = RemoveSpikes(view, dent);
    }

    // Leave some room between the outline and the streets.
    constexpr double kRoom = 0.15;
    for (SGeoPoint& point : dent) {
        point.x += (view.GetCentre().x - point.x) * kRoom;
        point.y += (view.GetCentre().y - point.y) * kRoom;
    }
    std::ranges::reverse(dent);
    return dent;
}
