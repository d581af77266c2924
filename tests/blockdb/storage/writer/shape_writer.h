#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "blockdb/storage/writer/number_writer.h"

namespace writer {

struct Point {
    int32_t x = 0;
    int32_t y = 0;

    friend bool operator==(const Point&, const Point&) = default;
};
/// The parts of a shape; none: the record has no shape.
using Shape = std::vector<std::vector<Point>>;

struct Extent {
    Point least{INT32_MAX, INT32_MAX};
    Point most{INT32_MIN, INT32_MIN};

    bool IsEmpty() const { return most.x < least.x; }
    void Include(const Shape& shape);
};

struct ShapeRule {
    Generation generation = Generation::second;
    bool isBoundary = false;  ///< a rule of the first generation
    bool isChained = false;   ///< a shape counts from the end of the one before
    Point start{};
};

/// Points. Shapes of the first generation are never missing.
class PointWriter final : public ColumnWriter {
public:
    PointWriter(const std::vector<std::optional<Point>>& points, ShapeRule rule = {});

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    ShapeRule rule_;
    std::vector<bool> isNull_;
    std::optional<NumberWriter> steps_;
    size_t next_ = 0;
};

/// Polylines and polygons. Several parts are coded only where a shape has them.
class ShapeWriter final : public ColumnWriter {
public:
    ShapeWriter(std::vector<Shape> shapes, ShapeRule rule = {});

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    struct Totals {
        size_t all = 0;
        size_t most = 0;
        void Add(size_t count);
    };

    std::vector<Shape> shapes_;
    ShapeRule rule_;
    Totals points_;
    Totals parts_;
    std::vector<bool> startsAtLast_;
    std::optional<NumberWriter> steps_;
    std::optional<NumberWriter> partCounts_;
    std::optional<NumberWriter> pointCounts_;
    size_t next_ = 0;
};

/// A column with an index, so that any record can be decoded on its own: it must not be chained, nor repeat
/// values. Begins and ends on a whole byte. With `shapes`, the index also holds their extents.
void WriteSeparated(BitWriter& bits, ColumnWriter& column, size_t records, Generation generation,
                    std::span<const Shape> shapes = {});

}  // namespace writer
