/*
 * Turns street lines into points ordered by bearing and pulls rings tight around them. AddLines
 * stores the points together with extra ones at the sector borders. Sort must follow, because the
 * ranges are found by binary search. WalkRingEdge then takes one edge of a ring at a time, and
 * each edge continues from the last point in the ring.
 */
#include "search/outline/ring_builder.h"

#include <algorithm>

#include "search/outline/ring_geometry.h"

namespace {

// Compares the way from a to b by the centre with the direct one. For ends 100 apart, a centre
// beside the middle counts as on the line up to about 0.22 away. The ends must differ, or this
// divides by zero.
bool LeadsThrough(SGeoPoint a, SGeoPoint b, SGeoPoint centre) {
    constexpr double kMinDetour = 1e-5;
    return (Distance(a, centre) + Distance(b, centre)) / Distance(a, b) - 1.0 < kMinDetour;
}

}  // namespace

bool CDTRingBuilder::AddLines(std::span<const SDTLinePoint> points) {
    bool isCentreFree = true;
    for (size_t i = 0; i < points.size(); ++i) {
        const SGeoPoint place = points[i].place;
        AddPoint(place);
        // The first point must not be connected, since a connected one reads its predecessor.
        if (!points[i].isConnected || points[i - 1].place == place) continue;
        if (LeadsThrough(points[i - 1].place, place, centre_))
            isCentreFree = false;
        else
            AddSectorCrossings(points[i - 1].place, place);
    }
    return isCentreFree;
}

void CDTRingBuilder::AddPoint(SGeoPoint place) {
    points_.push_back({place, Azimuth(centre_, place)});
}

// The limit keeps a bearing just below 360 in the last sector, even if the division rounds up.
uint32_t CDTRingBuilder::GetSectorOf(double bearing) const {
    return std::min(static_cast<uint32_t>(bearing / sectorWidth_), sectorCount_ - 1);
}

/// Adds the places just before and just behind each border between sectors, so that both sectors know of the
/// line.
void CDTRingBuilder::AddSectorCrossings(SGeoPoint a, SGeoPoint b) {
    constexpr double kBesideBorder = 0.001;
    double first = Azimuth(centre_, a);
    double last = Azimuth(centre_, b);
    // Puts the ends in clockwise order along the shorter way. With sectors of 5 degrees, a line
    // from 358 to 7 passes sectors 71, 0 and 1 and is cut on both sides of 0 and of 5.
    if (ClockwiseTurn(first, last) > 180.0) std::swap(first, last);

    const uint32_t lastSector = GetSectorOf(last);
    for (uint32_t sector = GetSectorOf(first); sector != lastSector;) {
        sector = (sector + 1) % sectorCount_;
        AddCrossing(a, b, sector * sectorWidth_ - kBesideBorder);
        AddCrossing(a, b, sector * sectorWidth_ + kBesideBorder);
    }
}

/// Adds the place where a segment crosses a bearing, if it does.
void CDTRingBuilder::AddCrossing(SGeoPoint a, SGeoPoint b, double bearing) {
    const SGeoPoint ray = PointAt(centre_, bearing, 1.0);
    const double beforeA = RightOfWay(centre_, ray, a);
    const double beforeB = RightOfWay(centre_, ray, b);
    // A segment parallel to the ray has no single crossing, and the division below would be by
    // zero. With values of -2 and 6, the crossing lies at a fraction of 0.25.
    if (beforeA == beforeB) return;
    const double fraction = beforeA / (beforeA - beforeB);
    if (fraction < 0.0 || fraction > 1.0) return;
    AddPoint({a.x + (b.x - a.x) * fraction, a.y + (b.y - a.y) * fraction});
}

void CDTRingBuilder::Sort() {
    std::ranges::sort(points_, {}, &SDTBearingPoint::bearing);
}

std::span<const SDTBearingPoint> CDTRingBuilder::FindBearingRange(double first, double last) const {
    const auto begin = std::ranges::lower_bound(points_, first, {}, &SDTBearingPoint::bearing);
    return {begin, std::ranges::upper_bound(begin, points_.end(), last, {}, &SDTBearingPoint::bearing)};
}

void CDTRingBuilder::WalkRingEdge(const SDTBearingPoint& from, const SDTBearingPoint& to, Keep keep,
                                  std::vector<SGeoPoint>& ring) const {
    // `to` is left to the next edge, which begins with it, so edges in sequence don't repeat a
    // corner.
    ring.push_back(from.place);
    if (to.bearing >= from.bearing) {
        WalkBearingRange(from.bearing, to.bearing, to.place, keep, ring);
    } else {
        // An edge from 350 to 10 degrees passes north, so it is walked as 350 to 360 and then 0 to
        // 10.
        WalkBearingRange(from.bearing, 360.0, to.place, keep, ring);
        WalkBearingRange(0.0, to.bearing, to.place, keep, ring);
    }
}

/// Continues the ring from its last point, like a string that is pulled tight around the points.
void CDTRingBuilder::WalkBearingRange(double first, double end, SGeoPoint target, Keep keep,
                                      std::vector<SGeoPoint>& ring) const {
    // Streets that lie on top of each other give points that differ by rounding only. From one to the other
    // there is no direction to compare.
    constexpr double kSamePlace = 1e-9;
    const double side = keep == Keep::inside ? -1.0 : 1.0;
    std::span<const SDTBearingPoint> ahead = FindBearingRange(first, end);
    while (!ahead.empty()) {
        const SGeoPoint current = ring.back();
        const double leastStep = kSamePlace * Distance(centre_, current);
        const SDTBearingPoint* next = nullptr;
        // Each hit turns the line of sight further towards the side to be cleared, so `next` ends
        // as the outermost point seen from `current`. Keeping points inside, with the centre at
        // (0, 0), an edge from (0, 10) to (10, 0) bends at (8, 8) but ignores (3, 3).
        for (const SDTBearingPoint& point : ahead) {
            if (point.bearing >= end) break;
            if (RightOfWay(current, next ? next->place : target, point.place) * side > 0.0 &&
                Distance(current, point.place) > leastStep)
                next = &point;
        }
        if (!next) return;
        ring.push_back(next->place);
        // Only points behind the new corner remain, so bearings never run backwards and the loop
        // ends.
        ahead = ahead.subspan(static_cast<size_t>(next - ahead.data()) + 1);
    }
}
