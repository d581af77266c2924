#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "values/shapes/shape.h"

/// A shape of integer coordinates that owns its points.
class CShape32Im1 : public CShape32I {
public:
    /// The parts follow one another in `points`, which holds at least one.
    CShape32Im1(ShapeKind kind, std::span<const uint32_t> partSizes, std::span<const SPoint32> points);
    /// A copy of any shape.
    explicit CShape32Im1(const CShape32I& shape);

    ShapeKind GetKind() const override { return kind_; }
    bool GetExtent(SExtent32& extent) const override;
    uint32_t GetPartCount() const override { return static_cast<uint32_t>(partEnds_.size()); }
    std::span<const SPoint32> GetPart(uint32_t part) const override;

private:
    void AddPart(std::span<const SPoint32> points);

    ShapeKind kind_;
    std::vector<SPoint32> points_;
    std::vector<uint32_t> partEnds_;
};

/// A shape of double coordinates that owns its points. A new one is a line without points and parts.
class CStShpF64Im : public CShapeF64I {
public:
    ShapeKind GetKind() const override { return kind_; }
    bool GetExtent(SGeoExtent& extent) const override;
    bool GetLabelPoint(SGeoPoint& point) const override;
    uint32_t GetPartCount() const override { return static_cast<uint32_t>(partSizes_.size()); }
    bool GetPartSize(uint32_t part, uint32_t& points) const override;
    uint32_t GetPointCount() const override { return static_cast<uint32_t>(points_.size()); }
    uint32_t ReadPoints(uint32_t start, std::span<SGeoPoint> points) const override;

    void SetKind(ShapeKind kind);
    void AddPart(std::span<const SGeoPoint> points);

private:
    std::optional<SGeoPoint> FindLabelPoint() const;
    void Changed();

    ShapeKind kind_ = ShapeKind::line;
    std::vector<SGeoPoint> points_;
    std::vector<uint32_t> partSizes_;
    mutable std::optional<SGeoExtent> extent_;     ///< computed when it is first asked for
    mutable std::optional<SGeoPoint> labelPoint_;  ///< likewise
};

/// The points of a shape, read at once.
struct SShapePoints {
    std::vector<SGeoPoint> points;
    std::vector<uint32_t> partSizes;

    std::vector<std::span<const SGeoPoint>> GetParts() const;
};
/// None when the shape cannot be read or has no points.
std::optional<SShapePoints> ReadShape(const CShapeF64I& shape);

/// Shows a shape of integer coordinates as one of double coordinates, without copying its points.
class CShape32I2ShapeF64I : public CShapeF64I {
public:
    explicit CShape32I2ShapeF64I(const SShapeGrid& grid) : grid_(grid) {}

    /// One view serves shape after shape.
    void SetSource(CMyUnkPtr<CShape32I> source) { source_ = std::move(source); }

    ShapeKind GetKind() const override { return source_ ? source_->GetKind() : ShapeKind::line; }
    bool GetExtent(SGeoExtent& extent) const override;
    bool GetLabelPoint(SGeoPoint& point) const override;
    uint32_t GetPartCount() const override { return source_ ? source_->GetPartCount() : 0; }
    bool GetPartSize(uint32_t part, uint32_t& points) const override;
    uint32_t GetPointCount() const override;
    uint32_t ReadPoints(uint32_t start, std::span<SGeoPoint> points) const override;

private:
    CMyUnkPtr<CShape32I> source_;
    SShapeGrid grid_;
};
