#pragma once

#include <cstdint>
#include <span>

#include "framework/object/counted.h"
#include "framework/util/geo_extent.h"

// The geometry of a record: a point, a polyline or a polygon, made of parts. Each part is a run of points.
// Shapes of the street database have integer coordinates; all that computes with geometry works on shapes of
// double coordinates, which may be views of the former.

/// Other values are carried and get no special treatment.
enum class ShapeKind : uint32_t { point = 0, line = 1, area = 2, points = 3 };

struct SPoint32 {
    int32_t x = 0;
    int32_t y = 0;

    friend bool operator==(const SPoint32&, const SPoint32&) = default;
};

/// A rectangle of integer points whose upper sides lie just outside.
struct SExtent32 {
    int64_t minX = 0;
    int64_t minY = 0;
    int64_t endX = 0;
    int64_t endY = 0;

    friend bool operator==(const SExtent32&, const SExtent32&) = default;
};
/// Of one point or more.
SExtent32 ExtentOf(std::span<const SPoint32> points);

/// Where integer coordinates lie on the map.
struct SShapeGrid {
    double scale = 1.0;
    SGeoPoint origin{};

    SGeoPoint Place(double x, double y) const { return {x * scale + origin.x, y * scale + origin.y}; }
    SGeoExtent Place(const SExtent32& extent) const;

    friend bool operator==(const SShapeGrid&, const SShapeGrid&) = default;
};

/// A shape of integer coordinates. Operations that read it answer false, or no points, where it cannot be
/// read.
class CShape32I {
public:
    virtual CMyUnknownI* GetUnknown() = 0;
    virtual ShapeKind GetKind() const = 0;
    virtual bool GetExtent(SExtent32& extent) const = 0;
    virtual uint32_t GetPartCount() const = 0;
    /// The points of a part, none past the last one. They stay valid while the shape is held.
    virtual std::span<const SPoint32> GetPart(uint32_t part) const = 0;

    /// A place that stands for the shape: the point itself, else the middle of the extent.
    bool GetLabelPoint(SPoint32& point) const;

protected:
    ~CShape32I() = default;
};

/// A shape of double coordinates.
class CShapeF64I {
public:
    virtual CMyUnknownI* GetUnknown() = 0;
    virtual ShapeKind GetKind() const = 0;
    virtual bool GetExtent(SGeoExtent& extent) const = 0;
    /// A place that stands for the shape, such as the middle of a line or a point inside an area.
    virtual bool GetLabelPoint(SGeoPoint& point) const = 0;
    virtual uint32_t GetPartCount() const = 0;
    /// The number of points of one part.
    virtual bool GetPartSize(uint32_t part, uint32_t& points) const = 0;
    virtual uint32_t GetPointCount() const = 0;
    /// Copies points, counted over the whole shape, into the buffer as far as it reaches. Answers the points
    /// copied, 0 when there are none at `start` or they cannot be read.
    virtual uint32_t ReadPoints(uint32_t start, std::span<SGeoPoint> points) const = 0;

protected:
    ~CShapeF64I() = default;
};
