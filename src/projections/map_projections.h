#pragma once

#include <optional>

#include "framework/util/geo_extent.h"

// The arithmetic of the three map projections: small values that hold every derived constant. Longitudes are
// relative to the central meridian, within -180 to 180; map coordinates are in miles from the projection's
// own origin. A whole extent goes in and comes out as the box around it.

inline constexpr double kRadiansPerDegree = 0.017453292519943295;

struct SSpheroidRow;

/// A plain grid of longitudes and latitudes, on a sphere of the spheroid's larger radius.
class EquidistantCylindrical {
public:
    EquidistantCylindrical(const SSpheroidRow& spheroid, double standardParallel);

    void Forward(SGeoPoint& point) const {
        point.x *= milesPerLongitude_;
        point.y *= milesPerLatitude_;
    }
    bool Inverse(SGeoPoint& point) const;
    void ForwardBox(SGeoExtent& extent) const;
    bool InverseBox(SGeoExtent& extent) const;

    double MilesPerLongitude() const { return milesPerLongitude_; }
    double MilesPerLatitude() const { return milesPerLatitude_; }

private:
    double milesPerLongitude_;
    double milesPerLatitude_;
};

/// Equal areas on a cone that cuts the ellipsoid at two parallels. Parallels become arcs around the cone's
/// apex, meridians rays from it.
class AlbersEqualArea {
public:
    struct Parameters {
        double latitudeOfOrigin;
        double parallel1;
        double parallel2;
        double scaleFactor;
    };

    AlbersEqualArea(const SSpheroidRow& spheroid, const Parameters& parameters);

    void Forward(SGeoPoint& point) const;
    /// False for a cone that is as good as a cylinder, which opposite standard parallels give.
    bool Inverse(SGeoPoint& point) const;
    void ForwardBox(SGeoExtent& extent) const;
    bool InverseBox(SGeoExtent& extent) const;

private:
    double LogTerm(double sine) const;
    double AuthalicQ(double latitude) const;
    double RadiusAt(double latitude) const;
    /// Both in radians, the latitude from the squared distance to the apex.
    std::optional<double> LatitudeAt(double squaredRadius) const;
    double AngleAt(double x, double toApex) const;

    double eccentricity_;
    double halfInverseEccentricity_;  ///< 0 on a sphere
    double oneMinusE2_;
    double poleQ_;
    double coneConstant_;
    double c_;
    double radiusByCone_;  ///< semi-major axis in miles over the cone constant
    double originRadius_;
    double scaleFactor_;
};

/// The world map that is defined by a table of the parallels' lengths and distances.
class Robinson {
public:
    explicit Robinson(const SSpheroidRow& spheroid);

    void Forward(SGeoPoint& point) const;
    /// False above the poles' lines and far beside the map.
    bool Inverse(SGeoPoint& point) const;
    void ForwardBox(SGeoExtent& extent) const;
    bool InverseBox(SGeoExtent& extent) const;

private:
    double milesPerLongitude_;  ///< at the equator
    double poleDistance_;       ///< from the equator
};
