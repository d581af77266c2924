#pragma once

#include <optional>
#include <span>
#include <vector>

#include "projections/distance.h"
#include "projections/unit.h"
#include "routing/places/stop.h"
#include "values/shapes/shape.h"

/// A straight piece of a street, as its record stores it. Only a street without length has one whose ends are
/// the same.
struct SStreetSegment {
    SGeoPoint from;
    SGeoPoint to;

    bool HasLength() const { return from != to; }
    friend bool operator==(const SStreetSegment&, const SStreetSegment&) = default;
};

/// How a street is drawn. Gaps between the parts of its shape count for nothing.
using StreetLine = std::span<const SStreetSegment>;

/// Adds the segments of a shape; none when it is no line or cannot be read. Where the map begins again after
/// the width of its world, a line goes the short way: over the seam, in two pieces.
void AppendLine(const CShapeF64I& shape, double worldWidth, std::vector<SStreetSegment>& segments);

// Places on lines are told by fractions of the length, from 0 to 1. Lengths are those of `lineMeasure`.

struct SNearestPlace {
    SGeoPoint point;
    SStreetSegment segment;
    double fraction;
    double distance;
    StreetSide side;  ///< where the point lies, seen along the line; right when it is on it
};
/// The place on a line that is nearest to a point, the first one of several. None unless it is nearer than
/// `limit`. Maps may show lengths as they are not, so how near it is counts by `distance`.
std::optional<SNearestPlace> ProjectPointOnShape(SGeoPoint point, StreetLine line,
                                                 const CPrjDistance& lineMeasure,
                                                 const CPrjDistance& distance, double limit);

struct SLinePlace {
    SGeoPoint point;
    SStreetSegment segment;  ///< the one that ends there, where two meet
};
/// None for a fraction out of range and for an empty line.
std::optional<SLinePlace> PointAtFraction(StreetLine line, const CPrjDistance& lineMeasure, double fraction);

// Headings are in degrees clockwise from north, below 360.

/// The direction along a segment as a compass shows it. `unit` is that of the coordinates: in degrees, the
/// angle on the map is another one, as a degree of longitude is shorter than one of latitude.
double GetHeading(const SStreetSegment& segment, const SCSUnitInfo& unit);

/// The direction in which a driver goes, give or take the tolerance.
struct SBearing {
    double heading;
    double tolerance;

    /// Whether the tolerance leaves any directions out.
    bool IsLimited() const { return tolerance < 179.99995708465576; }
};
struct SDriving {
    double heading;
    bool isAlong;  ///< along the segment, or against it
};
/// How a driver with this bearing goes on a segment; along it if both directions fit. None when neither does.
std::optional<SDriving> MatchBearing(const SStreetSegment& segment, const SCSUnitInfo& unit,
                                     const SBearing& bearing);
