#pragma once

#include <span>
#include <variant>

#include "projections/geo_functions.h"
#include "projections/map_projections.h"
#include "projections/unit.h"

// What turns geographic coordinates (degrees from Greenwich) into those of a coordinate system and back:
// plain values with all derived constants inside, free to copy and to share between threads.
//
// Each kernel has two steps. Project and Unproject do the real work, on points and on extents, and the way
// back can fail. ToSystem and FromSystem know only the system's unit and origin, and always work.

/// From one unit into another; leaves coordinates alone without any.
class UnitKernel {
public:
    UnitKernel() = default;
    UnitKernel(const SUnitInfo& from, const SUnitInfo& to) : from_(from.factor), to_(to.factor) {}

    template <class Coordinates>
    void Project(Coordinates&) const {}
    template <class Coordinates>
    bool Unproject(Coordinates&) const {
        return true;
    }
    SGeoPoint ToSystem(const SGeoPoint& point) const {
        return {from_ * point.x / to_, from_ * point.y / to_};
    }
    SGeoPoint FromSystem(const SGeoPoint& point) const {
        return {to_ * point.x / from_, to_ * point.y / from_};
    }

private:
    double from_ = 1.0;
    double to_ = 1.0;
};

/// Longitudes from a prime meridian, in an angular unit.
class GeographicKernel {
public:
    GeographicKernel(double primeMeridian, const SUnitInfo& unit)
        : primeMeridian_(primeMeridian), unit_(unit) {}

    void Project(SGeoPoint& point) const;
    void Project(SGeoExtent& extent) const;
    bool Unproject(SGeoPoint& point) const;
    bool Unproject(SGeoExtent& extent) const;
    SGeoPoint ToSystem(const SGeoPoint& point) const;
    SGeoPoint FromSystem(const SGeoPoint& point) const;

private:
    double primeMeridian_;
    SUnitInfo unit_;
};

/// Where a map lies: what every projected system has around its projection.
class MapFrame {
public:
    /// The false origin is in metres, whatever the unit.
    MapFrame(double centralMeridian, double falseEasting, double falseNorthing, const SUnitInfo& unit);

    SGeoPoint ToSystem(const SGeoPoint& miles) const;
    SGeoPoint FromSystem(const SGeoPoint& point) const;

protected:
    double centralMeridian_;

private:
    SGeoPoint falseOrigin_;  ///< miles
    SUnitInfo unit_;
};

/// A map projection in its frame.
template <class Projection>
class ProjectedKernel : public MapFrame {
public:
    ProjectedKernel(const MapFrame& frame, const Projection& projection)
        : MapFrame(frame), projection_(projection) {}

    void Project(SGeoPoint& point) const {
        point.x = WrapLongitude(point.x - centralMeridian_);
        projection_.Forward(point);
    }
    void Project(SGeoExtent& extent) const {
        extent.left -= centralMeridian_;
        extent.right -= centralMeridian_;
        WrapExtentLongitudes(extent);
        projection_.ForwardBox(extent);
    }
    bool Unproject(SGeoPoint& point) const {
        if (!projection_.Inverse(point)) return false;
        point.x += centralMeridian_;
        NormalizeGeoPoint(point);
        return true;
    }
    bool Unproject(SGeoExtent& extent) const {
        if (!projection_.InverseBox(extent)) return false;
        extent.left += centralMeridian_;
        extent.right += centralMeridian_;
        NormalizeExtentLongitudes(extent);
        return IsGeoExtentInRange(extent);
    }

private:
    Projection projection_;
};

/// The kernel of any coordinate system. Its operations convert in place and answer false when a result would
/// be no number; the way back also for coordinates outside the projection's range.
class TransformKernel {
public:
    TransformKernel() = default;
    template <class Kernel>
    explicit TransformKernel(const Kernel& kernel) : kernel_(kernel) {}

    bool ForwardPoints(std::span<SGeoPoint> points) const;
    /// After the first point that fails, the others are only taken out of the system's unit and origin.
    bool InversePoints(std::span<SGeoPoint> points) const;
    /// An empty extent stays as it is, one without width and height is converted as a point.
    bool ForwardExtent(SGeoExtent& extent) const;
    bool InverseExtent(SGeoExtent& extent) const;

private:
    std::variant<UnitKernel, GeographicKernel, ProjectedKernel<EquidistantCylindrical>,
                 ProjectedKernel<AlbersEqualArea>, ProjectedKernel<Robinson>>
        kernel_;
};
