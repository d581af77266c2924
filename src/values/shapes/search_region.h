#pragma once

#include <span>
#include <vector>

#include "framework/util/geo_extent.h"
#include "values/shapes/shape.h"

/// The place that a query asks for. Callers first discard blocks and records by their extents, then test the
/// shapes that remain. What cannot be read lies outside.
class CSearchRegionI {
public:
    virtual ~CSearchRegionI() = default;

    const SGeoExtent& GetExtent() const { return extent_; }

    /// Whether a shape touches the region.
    bool IntersectsShape(const CShapeF64I& shape) const;
    /// Whether the whole of it lies in the region.
    bool ContainsShape(const CShapeF64I& shape) const;

    virtual bool IntersectsExtent(const SGeoExtent& extent) const = 0;
    virtual bool ContainsExtent(const SGeoExtent& extent) const = 0;
    /// The region's boundary counts.
    virtual bool ContainsPoint(SGeoPoint point) const = 0;
    virtual bool IntersectsSegment(SGeoPoint a, SGeoPoint b) const = 0;

protected:
    explicit CSearchRegionI(const SGeoExtent& extent) : extent_(extent) {}

    /// The test of points for whole shapes, in which a boundary may not count.
    virtual bool IsPointInside(SGeoPoint point) const { return ContainsPoint(point); }
    virtual bool ContainsSegment(SGeoPoint a, SGeoPoint b) const = 0;
    /// A point of the region's boundary.
    virtual SGeoPoint GetFirstPoint() const = 0;

    SGeoExtent extent_;

private:
    bool IntersectsArea(const CShapeF64I& shape) const;
    bool IntersectsRing(std::span<const SGeoPoint> ring) const;
    bool ContainsAny(std::span<const SGeoPoint> points) const;
};

class CRectangleSearchRegion final : public CSearchRegionI {
public:
    explicit CRectangleSearchRegion(const SGeoExtent& rectangle) : CSearchRegionI(rectangle) {}

    bool IntersectsExtent(const SGeoExtent& extent) const override;
    bool ContainsExtent(const SGeoExtent& extent) const override;
    bool ContainsPoint(SGeoPoint point) const override;
    bool IntersectsSegment(SGeoPoint a, SGeoPoint b) const override;

private:
    bool ContainsSegment(SGeoPoint a, SGeoPoint b) const override {
        return ContainsPoint(a) && ContainsPoint(b);
    }
    SGeoPoint GetFirstPoint() const override { return {extent_.left, extent_.top}; }
};

class CPolygonSearchRegion final : public CSearchRegionI {
public:
    explicit CPolygonSearchRegion(std::span<const SGeoPoint> ring);

    bool IntersectsExtent(const SGeoExtent& extent) const override;
    bool ContainsExtent(const SGeoExtent& extent) const override;
    bool ContainsPoint(SGeoPoint point) const override;
    bool IntersectsSegment(SGeoPoint a, SGeoPoint b) const override;

private:
    bool IsPointInside(SGeoPoint point) const override;
    bool ContainsSegment(SGeoPoint a, SGeoPoint b) const override;
    SGeoPoint GetFirstPoint() const override { return ring_.empty() ? SGeoPoint() : ring_[0]; }

    std::vector<SGeoPoint> ring_;
};

/// A line has no inside: it contains points that lie on it and nothing else.
class CLineSearchRegion final : public CSearchRegionI {
public:
    explicit CLineSearchRegion(std::span<const SGeoPoint> line);

    bool IntersectsExtent(const SGeoExtent& extent) const override;
    bool ContainsExtent(const SGeoExtent&) const override { return false; }
    bool ContainsPoint(SGeoPoint point) const override;
    bool IntersectsSegment(SGeoPoint a, SGeoPoint b) const override;

private:
    bool ContainsSegment(SGeoPoint, SGeoPoint) const override { return false; }
    SGeoPoint GetFirstPoint() const override { return line_.empty() ? SGeoPoint() : line_[0]; }

    std::vector<SGeoPoint> line_;
};
