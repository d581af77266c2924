#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "search/outline/shape_store.h"

struct SDTBearingPoint {
    SGeoPoint place;
    double bearing;  ///< from the centre
};

/// What can be seen around a centre: points of streets in the order of their bearings, and sectors of equal
/// width, the first one beginning in the north. Rings around the centre run clockwise through such points.
class CDTRingBuilder {
public:
    CDTRingBuilder(SGeoPoint centre, uint32_t sectorCount)
        : centre_(centre), sectorCount_(sectorCount), sectorWidth_(360.0 / sectorCount) {}

    /// Takes the points of lines, and the places where the lines pass from one sector into the next. False
    /// when a line leads through the centre; all the others are taken.
    bool AddLines(std::span<const SDTLinePoint> points);
    void Clear() { points_.clear(); }
    /// Drops the points for which `sees` answers false.
    template <class Sees>
    void Restrict(Sees sees) {
        std::erase_if(points_, [&](const SDTBearingPoint& point) { return !sees(point); });
    }
    /// Must be called after the last line and before points are asked for.
    void Sort();

    uint32_t GetSectorCount() const { return sectorCount_; }
    double GetSectorWidth() const { return sectorWidth_; }
    uint32_t GetSectorOf(double bearing) const;
    /// The points of a sector. One on the border between two sectors belongs to both.
    std::span<const SDTBearingPoint> GetSector(uint32_t sector) const {
        return FindBearingRange(sector * sectorWidth_, (sector + 1) * sectorWidth_);
    }

    /// On which side of a ring the points have to be.
    enum class Keep { inside, outside };
    /// Leads a ring clockwise from one point to another, as straight as the points between them allow. Adds
    /// `from` and the points at which the ring bends.
    void WalkRingEdge(const SDTBearingPoint& from, const SDTBearingPoint& to, Keep keep,
                      std::vector<SGeoPoint>& ring) const;

private:
    void AddPoint(SGeoPoint place);
    void AddSectorCrossings(SGeoPoint a, SGeoPoint b);
    void AddCrossing(SGeoPoint a, SGeoPoint b, double bearing);
    /// Both ends are included.
    std::span<const SDTBearingPoint> FindBearingRange(double first, double last) const;
    void WalkBearingRange(double first, double end, SGeoPoint target, Keep keep,
                          std::vector<SGeoPoint>& ring) const;

    SGeoPoint centre_;
    uint32_t sectorCount_;
    double sectorWidth_;
    std::vector<SDTBearingPoint> points_;
};
