/*
 * Codes points, lines and areas as steps between coordinates, and can put an index before a
 * column. The constructors walk through all records to gather the steps and counts, because a
 * NumberWriter needs its values at once. WriteNext then draws them again in the same order, so it
 * must ask for exactly as many numbers a record as the constructor put in. WriteSeparated works
 * with any ColumnWriter and drives its head and records itself.
 */
#include "blockdb/storage/writer/shape_writer.h"

#include <algorithm>

namespace writer {

namespace {

// Unsigned subtraction wraps where signed coordinates could overflow. A step from 5 to 3 is stored
// as 4294967294, which NumberWriter in its 32-bit form takes as -2.
void AddStep(std::vector<uint64_t>& steps, Point from, Point to) {
    steps.push_back(static_cast<uint32_t>(to.x) - static_cast<uint32_t>(from.x));
    steps.push_back(static_cast<uint32_t>(to.y) - static_cast<uint32_t>(from.y));
}

void WritePoint(BitWriter& bits, Point point) {
    bits.WriteU32(static_cast<uint32_t>(point.x));
    bits.WriteU32(static_cast<uint32_t>(point.y));
}

}  // namespace

// A shape without points leaves the extent as it was, so a fresh one stays empty, with `least`
// above `most`.
void Extent::Include(const Shape& shape) {
    for (const std::vector<Point>& part : shape)
        for (const Point point : part) {
            least = {std::min(least.x, point.x), std::min(least.y, point.y)};
            most = {std::max(most.x, point.x), std::max(most.y, point.y)};
        }
}

// Points

PointWriter::PointWriter(const std::vector<std::optional<Point>>& points, ShapeRule rule) : rule_(rule) {
    std::vector<uint64_t> steps;
    Point from = rule.start;
    for (const std::optional<Point>& point : points) {
        isNull_.push_back(!point);
        // Missing points take no steps and leave `from` alone, so a chained point counts from the
        // last one present.
        if (!point) continue;
        AddStep(steps, from, *point);
        if (rule.isChained) from = *point;
    }
    steps_.emplace(std::move(steps), NumberRule{.generation = rule.generation});
}

void PointWriter::WriteHead(BitWriter& bits) {
    if (rule_.generation == Generation::second) {
        // This also holds for a column without any records. The head then ends after two bits,
        // with neither a start nor steps.
        const bool isAllNull = std::ranges::count(isNull_, false) == 0;
        bits.WriteBit(true);
        bits.WriteBit(isAllNull);
        if (isAllNull) return;
    }
    bits.WriteBit(!rule_.isChained);
    WritePoint(bits, rule_.start);
    steps_->WriteHead(bits);
}

void PointWriter::WriteNext(BitWriter& bits) {
    const bool isNull = isNull_.at(next_++);
    if (rule_.generation == Generation::second) bits.WriteBit(isNull);
    if (isNull) return;
    steps_->WriteNext(bits);
    steps_->WriteNext(bits);
}

// Lines and areas

void ShapeWriter::Totals::Add(size_t count) {
    all += count;
    most = std::max(most, count);
}

ShapeWriter::ShapeWriter(std::vector<Shape> shapes, ShapeRule rule)
    : shapes_(std::move(shapes)), rule_(rule) {
    std::vector<uint64_t> steps;
    std::vector<uint64_t> partCounts;
    std::vector<uint64_t> pointCounts;
    Point from = rule.start;
    for (const Shape& shape : shapes_) {
        // The first part of a shape must have a point here, unless the rule is for boundaries.
        // `from` is the start or, when chained, the end of the last shape present.
        startsAtLast_.push_back(!shape.empty() && !rule.isBoundary && shape[0][0] == from);
        if (shape.empty()) continue;
        Point last = from;
        size_t points = 0;
        for (const std::vector<Point>& part : shape) {
            for (const Point& point : part) {
                // A first point equal to `from` takes no step but is still counted: from (0, 0),
                // the line (0, 0), (3, 4) stores only 3 and 4, with a point count of 2. Later
                // parts count from the last point of the part before.
                if (points++ > 0 || !startsAtLast_.back()) AddStep(steps, last, point);
                last = point;
            }
            pointCounts.push_back(part.size());
        }
        if (rule.isChained) from = last;
        points_.Add(points);
        parts_.Add(shape.size());
        partCounts.push_back(shape.size());
    }
    const NumberRule numbers{.generation = rule.generation};
    steps_.emplace(std::move(steps), numbers);
    partCounts_.emplace(std::move(partCounts), numbers);
    pointCounts_.emplace(std::move(pointCounts), numbers);
}

void ShapeWriter::WriteHead(BitWriter& bits) {
    const bool isSecond = rule_.generation == Generation::second;
    if (isSecond) {
        bits.WriteBit(true);
        bits.WriteBit(parts_.all == 0);
        if (parts_.all == 0) return;
    }
    if (rule_.isBoundary)
        bits.WriteBits(0, 2);
    else
        bits.WriteBit(true);  // a bit says whether a shape begins where the one before ended
    bits.WriteBit(!rule_.isChained);
    if (!isSecond) {
        bits.WriteBit(true);
        bits.WriteVarUInt(1000, 5);  // a number that readers skip
    }

    // WriteNext leaves out the part counts by the same total, so the two tests must agree.
    const bool isSinglePart = parts_.most == 1;
    bits.WriteBit(isSinglePart);
    WritePoint(bits, rule_.start);
    bits.WriteVarUInt(points_.all, 5);
    bits.WriteVarUInt(points_.most, 5);
    if (!isSinglePart) {
        bits.WriteVarUInt(parts_.all, 5);
        bits.WriteVarUInt(parts_.most, 5);
    }
    steps_->WriteHead(bits);
    if (!isSinglePart) partCounts_->WriteHead(bits);
    pointCounts_->WriteHead(bits);
}

void ShapeWriter::WriteNext(BitWriter& bits) {
    const size_t record = next_++;
    const Shape& shape = shapes_.at(record);
    if (rule_.generation == Generation::second) bits.WriteBit(shape.empty());
    if (shape.empty()) return;
    if (parts_.most > 1) partCounts_->WriteNext(bits);
    // Steps are two numbers a point, less two if the first point is shared: parts of 3 and 2
    // points take 10 numbers, or 8. All point counts of the record stand before its steps.
    size_t steps = 0;
    for (const std::vector<Point>& part : shape) {
        pointCounts_->WriteNext(bits);
        steps += 2 * part.size();
    }
    if (!rule_.isBoundary) bits.WriteBit(startsAtLast_[record]);
    if (startsAtLast_[record]) steps -= 2;
    for (size_t step = 0; step < steps; ++step)
        steps_->WriteNext(bits);
}

// Separated columns

void WriteSeparated(BitWriter& bits, ColumnWriter& column, size_t records, Generation generation,
                    std::span<const Shape> shapes) {
    // Records are written apart first, since the index before them tells where each begins.
    BitWriter data;
    column.WriteHead(data);
    std::vector<uint32_t> offsets;
    for (size_t record = 0; record < records; ++record) {
        // The index holds whole bytes, so each record has to begin on one. Offsets here count from
        // the head of the column, and the size of the index is added later.
        data.PadToByte();
        offsets.push_back(data.GetByteCount());
        column.WriteNext(data);
    }
    data.PadToByte();

    const bool isFirst = generation == Generation::first;
    const uint32_t entryBytes = shapes.empty() ? 4 : 20;
    // An entry is an offset of 4 bytes and, with shapes, four sides of 4 bytes each. The first
    // generation has one more entry, zeroed, at the end: 3 records without shapes take 4 + 4 * 4 =
    // 20 bytes there, and 16 in the second.
    const uint32_t indexBytes = 4 + entryBytes * static_cast<uint32_t>(records + isFirst);
    bits.WriteU32(static_cast<uint32_t>(records));
    for (size_t record = 0; record < records; ++record) {
        bits.WriteU32(indexBytes + offsets[record]);
        if (shapes.empty()) continue;
        Extent extent;
        // There must be a shape for each record, even if it is an empty one.
        extent.Include(shapes[record]);
        WritePoint(bits, extent.least);
        // The first generation stores the sides just outside.
        for (const int32_t side : {extent.most.x, extent.most.y})
            bits.WriteU32(static_cast<uint32_t>(side) + isFirst);
    }
    if (isFirst) bits.WriteBytes(std::string(entryBytes, '\0'));
    bits.Append(data);
}

}  // namespace writer
