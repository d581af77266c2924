/*
 * Holds the points of shapes and shows integer coordinates as map coordinates. Integer shapes keep
 * all parts in one array and note where each ends; shapes of doubles note part sizes instead, and
 * remember extent and label point until the next change. The view owns no points: it reads its
 * source on demand and places the points through the grid, and without a source it has no parts.
 * ReadShape fetches a whole shape and checks its sizes, on which GetParts then relies.
 */
#include "values/shapes/stored_shape.h"

#include <algorithm>

#include "framework/object/error.h"
#include "values/shapes/geometry.h"

// Starts from the first point, so the span must not be empty; CShape32Im1::GetExtent checks that
// before it calls.
SExtent32 ExtentOf(std::span<const SPoint32> points) {
    SPoint32 least = points[0];
    SPoint32 most = points[0];
    for (const SPoint32 point : points) {
        least = {std::min(least.x, point.x), std::min(least.y, point.y)};
        most = {std::max(most.x, point.x), std::max(most.y, point.y)};
    }
    // Points with x from 10 to 20 give minX 10 and endX 21. The 1 is added in 64 bits because it
    // would overflow a coordinate of 2147483647.
    return {least.x, least.y, int64_t{most.x} + 1, int64_t{most.y} + 1};
}

SGeoExtent SShapeGrid::Place(const SExtent32& extent) const {
    const SGeoPoint least = Place(static_cast<double>(extent.minX), static_cast<double>(extent.minY));
    // The ends lie one past the last coordinate, so 1 comes off before scaling: minX 10 and endX
    // 21 at scale 0.5 and origin 0 span 5 to 10.
    const SGeoPoint most = Place(static_cast<double>(extent.endX - 1), static_cast<double>(extent.endY - 1));
    return {least.x, most.y, most.x, least.y};
}

bool CShape32I::GetLabelPoint(SPoint32& point) const {
    if (GetKind() == ShapeKind::point) {
        const std::span<const SPoint32> points = GetPart(0);
        if (points.empty()) return false;
        point = points[0];
        return true;
    }
    SExtent32 extent;
    if (!GetExtent(extent)) return false;
    // The sum is taken in 64 bits, where two large coordinates cannot overflow: 10 and 21 give 15.
    point = {static_cast<int32_t>((extent.minX + extent.endX) / 2),
             static_cast<int32_t>((extent.minY + extent.endY) / 2)};
    return true;
}

CShape32Im1::CShape32Im1(ShapeKind kind, std::span<const uint32_t> partSizes,
                         std::span<const SPoint32> points)
    : kind_(kind) {
    for (const uint32_t size : partSizes) {
        // first() is undefined for a size beyond the points that remain. Points left over after
        // the last part are not stored.
        if (size > points.size()) ThrowNotSupportedException();
        AddPart(points.first(size));
        points = points.subspan(size);
    }
}

CShape32Im1::CShape32Im1(const CShape32I& shape) : kind_(shape.GetKind()) {
    for (uint32_t part = 0; part < shape.GetPartCount(); ++part)
        AddPart(shape.GetPart(part));
}

void CShape32Im1::AddPart(std::span<const SPoint32> points) {
    points_.insert(points_.end(), points.begin(), points.end());
    // Ends are running totals: sizes 3 and 2 give 3 and 5, so GetPart(1) starts at 3 and takes 2
    // points.
    partEnds_.push_back(static_cast<uint32_t>(points_.size()));
}

bool CShape32Im1::GetExtent(SExtent32& extent) const {
    if (points_.empty()) return false;
    extent = ExtentOf(points_);
    return true;
}

std::span<const SPoint32> CShape32Im1::GetPart(uint32_t part) const {
    if (part >= partEnds_.size()) return {};
    const uint32_t start = part == 0 ? 0 : partEnds_[part - 1];
    return std::span(points_).subspan(start, partEnds_[part] - start);
}

// SetKind needs this as well as AddPart, since the kind decides how the label point is found.
void CStShpF64Im::Changed() {
    extent_.reset();
    labelPoint_.reset();
}

void CStShpF64Im::SetKind(ShapeKind kind) {
    kind_ = kind;
    Changed();
}

void CStShpF64Im::AddPart(std::span<const SGeoPoint> points) {
    points_.insert(points_.end(), points.begin(), points.end());
    partSizes_.push_back(static_cast<uint32_t>(points.size()));
    Changed();
}

bool CStShpF64Im::GetExtent(SGeoExtent& extent) const {
    if (!extent_) ExtendBounds(extent_.emplace(), points_);
    extent = *extent_;
    return true;
}

bool CStShpF64Im::GetLabelPoint(SGeoPoint& point) const {
    // Only a point that was found is remembered; a shape without one is searched again at the next
    // call.
    if (!labelPoint_) labelPoint_ = FindLabelPoint();
    if (labelPoint_) point = *labelPoint_;
    return labelPoint_.has_value();
}

std::optional<SGeoPoint> CStShpF64Im::FindLabelPoint() const {
    if (kind_ == ShapeKind::area) return FindInteriorPoint(*this);
    if (kind_ != ShapeKind::line) {
        SGeoExtent extent;
        GetExtent(extent);
        return SGeoPoint{(extent.left + extent.right) * 0.5, (extent.top + extent.bottom) * 0.5};
    }
    // The middle of the middle part.
    const size_t part = partSizes_.size() / 2;
    size_t start = 0;
    for (size_t i = 0; i < part; ++i)
        start += partSizes_[i];
    const size_t size = part < partSizes_.size() ? partSizes_[part] : 0;
    if (size == 0) return std::nullopt;
    // The middle is counted in points, not in length: of 5 points it is index 2, of 4 it lies
    // halfway between indices 1 and 2.
    const SGeoPoint after = points_[start + size / 2];
    if (size % 2 == 1) return after;
    const SGeoPoint before = points_[start + size / 2 - 1];
    return SGeoPoint{(before.x + after.x) * 0.5, (before.y + after.y) * 0.5};
}

bool CStShpF64Im::GetPartSize(uint32_t part, uint32_t& points) const {
    if (part >= partSizes_.size()) return false;
    points = partSizes_[part];
    return true;
}

uint32_t CStShpF64Im::ReadPoints(uint32_t start, std::span<SGeoPoint> points) const {
    // Without this check the subtraction below would wrap for a start past the end.
    if (start >= points_.size()) return 0;
    const size_t count = std::min(points.size(), points_.size() - start);
    std::copy_n(points_.begin() + start, count, points.begin());
    return static_cast<uint32_t>(count);
}

// The spans look into `points` and go stale when it changes or is destroyed. The sizes must not
// add up to more than the points there are.
std::vector<std::span<const SGeoPoint>> SShapePoints::GetParts() const {
    std::vector<std::span<const SGeoPoint>> parts;
    std::span<const SGeoPoint> rest = points;
    for (const uint32_t size : partSizes) {
        parts.push_back(rest.first(size));
        rest = rest.subspan(size);
    }
    return parts;
}

std::optional<SShapePoints> ReadShape(const CShapeF64I& shape) {
    SShapePoints read;
    read.points.resize(shape.GetPointCount());
    if (read.points.empty() || shape.ReadPoints(0, read.points) != read.points.size()) return std::nullopt;
    read.partSizes.resize(shape.GetPartCount());
    size_t total = 0;
    for (uint32_t part = 0; part < read.partSizes.size(); ++part) {
        if (!shape.GetPartSize(part, read.partSizes[part])) return std::nullopt;
        total += read.partSizes[part];
    }
    return total <= read.points.size() ? std::optional(std::move(read)) : std::nullopt;
}

uint32_t CShape32I2ShapeF64I::GetPointCount() const {
    size_t points = 0;
    // Without a source GetPartCount answers 0, so `source_` is not touched.
    for (uint32_t part = 0; part < GetPartCount(); ++part)
        points += source_->GetPart(part).size();
    return static_cast<uint32_t>(points);
}

bool CShape32I2ShapeF64I::GetExtent(SGeoExtent& extent) const {
    if (GetKind() == ShapeKind::point) {
        SGeoPoint point;
        if (!GetLabelPoint(point)) return false;
        extent = {point.x, point.y, point.x, point.y};
        return true;
    }
    SExtent32 source;
    if (!source_ || !source_->GetExtent(source)) return false;
    extent = grid_.Place(source);
    return true;
}

bool CShape32I2ShapeF64I::GetLabelPoint(SGeoPoint& point) const {
    SPoint32 source;
    // The middle is found in whole units and only then placed: x from 10 to 13 gives 12, not 11.5,
    // before the grid applies.
    if (!source_ || !source_->GetLabelPoint(source)) return false;
    point = grid_.Place(source.x, source.y);
    return true;
}

bool CShape32I2ShapeF64I::GetPartSize(uint32_t part, uint32_t& points) const {
    if (part >= GetPartCount()) return false;
    points = static_cast<uint32_t>(source_->GetPart(part).size());
    return true;
}

uint32_t CShape32I2ShapeF64I::ReadPoints(uint32_t start, std::span<SGeoPoint> points) const {
    size_t read = 0;
    size_t skip = start;
    for (uint32_t part = 0; part < GetPartCount() && read < points.size(); ++part) {
        std::span<const SPoint32> source = source_->GetPart(part);
        // `skip` is used up part by part: with parts of 3 and 4 points and a start of 5, the first
        // part takes off 3, the second 2, and copying begins at the second part's third point.
        const size_t skipped = std::min(skip, source.size());
        skip -= skipped;
        source = source.subspan(skipped);
        source = source.first(std::min(source.size(), points.size() - read));
        for (const SPoint32 point : source)
            points[read++] = grid_.Place(point.x, point.y);
    }
    return static_cast<uint32_t>(read);
}
