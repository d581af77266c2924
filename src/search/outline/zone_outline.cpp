/*
 * Draws the outline of a zone in three stages. BuildDriveTimePolygon links the farthest points of
 * the sectors into a closed ring that keeps the points between them inside. ComputeZoneOutline
 * then goes along that ring and replaces its longer edges with dents, found through one line
 * finder that serves all edges. RemoveDegeneratePoints runs last, because the earlier stages may
 * leave repeated points. The breaker is asked between the costly steps and before each edge, and
 * it ends the work by throwing.
 */
#include "search/outline/zone_outline.h"

#include <algorithm>

#include "search/outline/dent.h"
#include "search/outline/outer_lines.h"
#include "search/outline/ring_builder.h"
#include "search/outline/ring_geometry.h"

namespace {

constexpr double kShortestDentedEdge = 0.2;  ///< of the mean length of a sector's edge

// Also applied to the halved count for dents: 72 gives 36, while 3 to 5 would give 1 or 2 and so
// become the usual 72.
uint32_t CheckSectorCount(uint32_t count) {
    return count >= 3 && count <= 1000 ? count : kUsualSectorCount;
}

/// The farthest point of each sector. Where nothing was reached, the ring comes back almost to the centre, so
/// that it always leads around it.
std::vector<SDTBearingPoint> FindCorners(const CDTRingBuilder& builder, SGeoPoint centre,
                                         double longestSegment) {
    constexpr double kNearCentre = 1e-5;  // of the farthest point's distance
    constexpr double kWidestGap = 90.0;
    const auto distanceOf = [&](const SDTBearingPoint& point) { return Distance(centre, point.place); };

    std::vector<SDTBearingPoint> corners;
    // Grows as sectors are visited. The longest segment gives a scale before the first corner is
    // known.
    double farthest = longestSegment;
    bool isLastNearCentre = false;
    for (uint32_t sector = 0; sector < builder.GetSectorCount(); ++sector) {
        const std::span<const SDTBearingPoint> points = builder.GetSector(sector);
        if (points.empty()) {
            const double bearing = (sector + 0.5) * builder.GetSectorWidth();
            // After a corner near the centre, further empty sectors add one only when the gap
            // exceeds 90 degrees. If all 72 sectors are empty, corners arise at 2.5, 97.5, 192.5
            // and 287.5, which still lead around the centre.
            if (isLastNearCentre && bearing - corners.back().bearing <= kWidestGap) continue;
            corners.push_back({PointAt(centre, bearing, farthest * kNearCentre), bearing});
            isLastNearCentre = true;
            continue;
        }
        // A point on a border belongs to both sectors, so it can become a corner twice. The
        // repetition is dealt with later.
        const SDTBearingPoint& corner = *std::ranges::max_element(points, {}, distanceOf);
        if (distanceOf(corner) < farthest * kNearCentre) continue;
        farthest = std::max(farthest, distanceOf(corner));
        corners.push_back(corner);
        isLastNearCentre = false;
    }
    return corners;
}

std::vector<SGeoPoint> BuildDriveTimePolygon(const SDTLines& streets, SGeoPoint centre, uint32_t sectorCount,
                                             double longestSegment, CGenericBrkI& breaker) {
    CDTRingBuilder builder(centre, sectorCount);
    breaker.ThrowIfStopped();
    // The answer can be ignored here: a line through the centre still gives its points, only no
    // crossings.
    builder.AddLines(FindOuterLines(streets, centre, builder));
    breaker.ThrowIfStopped();
    builder.Sort();
    const std::vector<SDTBearingPoint> corners = FindCorners(builder, centre, longestSegment);
    std::vector<SGeoPoint> ring;
    for (size_t i = 0; i < corners.size(); ++i)
        builder.WalkRingEdge(corners[i], corners[(i + 1) % corners.size()], CDTRingBuilder::Keep::inside,
                             ring);
    return ring;
}

double Perimeter(const std::vector<SGeoPoint>& ring) {
    double length = 0.0;
    for (size_t i = 0; i < ring.size(); ++i)
        length += Distance(ring[i], ring[(i + 1) % ring.size()]);
    return length;
}

/// How far from the middle of an edge to look for streets.
double DentRadius(const SRingEdge& edge, SGeoPoint start) {
    // Twice the edge's length, or four times for an edge far from the start, but no more than the
    // distance to its farther end. For a length of 10, that end at 15, 50 or 150 gives 15, 20 or
    // 40.
    const double length = Distance(edge.from, edge.to);
    const double toStart = std::max(Distance(start, edge.from), Distance(start, edge.to));
    return std::min(toStart, toStart > 10.0 * length ? 4.0 * length : 2.0 * length);
}

}  // namespace

void RemoveDegeneratePoints(std::vector<SGeoPoint>& ring) {
    constexpr double kStraightDegrees = 0.001;
    // Dropping a point changes the bends at its neighbours, so passes repeat until one drops
    // nothing. The count starts one too high to let the first pass run.
    for (size_t count = ring.size() + 1; ring.size() < count && ring.size() > 2;) {
        count = ring.size();
        // Repeated points go first: there is no direction from one to the other.
        KeepPoints(ring,
                   [](SGeoPoint, SGeoPoint point, SGeoPoint after) { return !IsSamePlace(after, point); });
        KeepPoints(ring, [](SGeoPoint before, SGeoPoint point, SGeoPoint after) {
            // A slight bend to the left appears as 359.9995 degrees, hence the smaller of both
            // turns, here 0.0005. A point where the ring turns straight back has 180 and stays.
            const double bend = ClockwiseTurn(Azimuth(before, point), Azimuth(point, after));
            return std::min(bend, 360.0 - bend) > kStraightDegrees;
        });
    }
}

std::vector<SGeoPoint> ComputeZoneOutline(const SDTLines& streets, SGeoPoint start, uint32_t sectorCount,
                                          XJ::CProgressIndI& progress, CGenericBrkI& breaker) {
    if (streets.numbers.empty()) return {};
    progress.SetText(u"Building drivetime polygon...");
    const uint32_t sectors = CheckSectorCount(sectorCount);
    const uint32_t dentSectors = CheckSectorCount(sectors / 2);
    const CDTLineFinder finder(streets);
    const std::vector<SGeoPoint> ring =
        BuildDriveTimePolygon(streets, start, sectors, finder.GetLongestSegment(), breaker);
    // With a perimeter of 7200 and 72 sectors the mean edge is 100, so edges shorter than 20 stay
    // straight.
    const double shortest = kShortestDentedEdge * Perimeter(ring) / sectors;

    std::vector<SGeoPoint> outline;
    for (size_t i = 0; i < ring.size(); ++i) {
        breaker.ThrowIfStopped();
        // Multiplies before dividing, since `i / ring.size()` alone would be 0 in whole numbers.
        progress.SetPos(progress.GetLow() +
                        static_cast<uint32_t>((progress.GetHigh() - progress.GetLow()) * i / ring.size()));
        const SRingEdge edge{ring[i], ring[(i + 1) % ring.size()]};
        outline.push_back(edge.from);
        // Equal ends need their own test: when `shortest` is 0, no length is below it.
        if (edge.from == edge.to || Distance(edge.from, edge.to) < shortest) continue;
        const std::vector<SGeoPoint> dent = BuildDent(finder, edge, DentRadius(edge, start), dentSectors);
        outline.insert(outline.end(), dent.begin(), dent.end());
    }
    RemoveDegeneratePoints(outline);
    progress.SetPos(progress.GetHigh());
    return outline;
}
