/*
 * Reads the shapes of one field in one block, in one of two ways that ReadShapeBlock picks by the
 * coding. Shapes that follow each other are decoded by ShapeDecoder into flat pages, which
 * CColumnPages manages for PlainShapes. Shapes with an index are decoded one by one by
 * SeparatedShapes, which keeps the last. Both build their geometry with AppendShape and return
 * spans into storage that the caller's Decoded owns or keeps. Counts from the file are checked
 * against the column's head and size, and contradictions are thrown.
 */
#include "blockdb/storage/database/shape_block.h"

#include <algorithm>
#include <variant>

#include "blockdb/storage/codecs/shape_codecs.h"
#include "blockdb/storage/streams/damage_mark.h"
#include "framework/object/error.h"

namespace {

/// Adds the points of a shape, and for each part that has any the position after its last one. Parts of a
/// line that touch are one: programs that merge lines leave them so.
void AppendShape(const SShapeValue& shape, std::optional<ShapeKind> kind, std::vector<SPoint32>& points,
                 std::vector<uint32_t>& partEnds) {
    // `points` may already hold other shapes of a page, so part ends are counted from here, not
    // from the start of the array.
    const size_t start = points.size();
    auto next = shape.points.begin();
    for (const uint32_t size : shape.partSizes) {
        if (size == 0) continue;
        const auto end = next + size;
        // The size check keeps the first part from being compared with the last point of the shape
        // before. For example, parts A B and B C D first give the end 2; it is removed, the second
        // B is skipped, and the one part A B C D ends at 4.
        if (kind == ShapeKind::line && points.size() > start && points.back() == *next) {
            partEnds.pop_back();
            ++next;
        }
        points.insert(points.end(), next, end);
        partEnds.push_back(static_cast<uint32_t>(points.size() - start));
        next = end;
    }
}

/// Decodes a column of shapes into flat arrays.
class ShapeDecoder {
public:
    // Places in the arrays of the page. They are indexes and not pointers, so they stay right
    // while the arrays grow.
    struct Shape {
        uint32_t firstPoint = 0;
        uint32_t pointCount = 0;  ///< 0 for a null
        uint32_t firstPart = 0;
        uint32_t partCount = 0;
    };
    struct Page {
        std::vector<Shape> shapes;
        std::vector<SPoint32> points;
        std::vector<uint32_t> partEnds;

        // Counts the capacity, as that is the memory really held. The operand of sizeof is not
        // evaluated, so empty arrays do no harm.
        size_t GetByteCount() const {
            return shapes.capacity() * sizeof shapes[0] + points.capacity() * sizeof points[0] +
                   partEnds.capacity() * sizeof partEnds[0];
        }
        std::span<const SPoint32> GetPoints(uint32_t index) const {
            return std::span(points).subspan(shapes[index].firstPoint, shapes[index].pointCount);
        }
        std::span<const uint32_t> GetPartEnds(uint32_t index) const {
            return std::span(partEnds).subspan(shapes[index].firstPart, shapes[index].partCount);
        }
    };

    ShapeDecoder(const SColumnPlace& place, const SFieldFormatRec& coding, std::optional<ShapeKind> kind)
        : place_(place), coding_(coding), kind_(kind) {}

    bool IsAllNull() const { return column_.isAllNull; }

    void Start(CCompStream& stream) {
        decoder_ = std::visit([](const auto& rule) { return CreateShapeDispatcher(rule); }, coding_.rule);
        decoder_->Start(stream);
        column_ = decoder_->GetColumn();
        if (IsAllNull()) return;
        // A column that is not all null must have points, so zeros here contradict the head.
        if (column_.totalPoints == 0 || column_.maxPoints == 0) ThrowStreamOverrun();
        // Each point counts as two numbers. The check comes before any shape is decoded, so a
        // false count in the head is noticed early.
        place_.ExpectItems(2 * CountMostPoints(place_.records));
        pointsLeft_ = column_.totalPoints;
        partsLeft_ = column_.totalParts;
    }
    // Only the decoder is released. The column's head stays, so IsAllNull and GetMostBytes still
    // answer.
    void Finish() { decoder_.reset(); }

    // An upper bound, as AppendShape can only lessen points and parts. Part ends are reckoned at
    // one for each point.
    uint64_t GetMostBytes(uint64_t records) const {
        return records * sizeof(Shape) + CountMostPoints(records) * (sizeof(SPoint32) + sizeof(uint32_t));
    }

    // Reads go on where the last one stopped, so between Start and Finish the pages must be read
    // in order.
    Page Read(CCompStream& stream, uint32_t records) {
        Page page;
        for (uint32_t record = 0; record < records; ++record) {
            const SShapeValue shape = decoder_->Decode(stream);
            if (shape.null) {
                // A null still takes a place, so that the index in `shapes` matches the record's
                // place in the page.
                page.shapes.emplace_back();
                continue;
            }
            const auto pointCount = static_cast<uint32_t>(shape.points.size());
            const auto partCount = static_cast<uint32_t>(shape.partSizes.size());
            // Compared before subtracting, as the unsigned remainders would wrap around. They run
            // on over all pages after one Start.
            if (pointCount > pointsLeft_ || partCount > partsLeft_) ThrowStreamOverrun();
            pointsLeft_ -= pointCount;
            partsLeft_ -= partCount;
            const auto firstPoint = static_cast<uint32_t>(page.points.size());
            const auto firstPart = static_cast<uint32_t>(page.partEnds.size());
            AppendShape(shape, kind_, page.points, page.partEnds);
            // The counts are taken from the arrays, because merged line parts leave fewer points
            // and parts than were decoded.
            page.shapes.push_back({firstPoint, static_cast<uint32_t>(page.points.size()) - firstPoint,
                                   firstPart, static_cast<uint32_t>(page.partEnds.size()) - firstPart});
        }
        return page;
    }

private:
    /// No shape has more parts than points, either.
    uint64_t CountMostPoints(uint64_t records) const {
        // With 1000 points in all and at most 50 in a shape, 10 records give 500 and 100 records
        // give 1000.
        return std::min<uint64_t>(column_.totalPoints, records * column_.maxPoints);
    }

    SColumnPlace place_;
    // Only a reference, so the coding must outlive the decoder and the PlainShapes that holds it.
    const SFieldFormatRec& coding_;
    std::optional<ShapeKind> kind_;
    std::unique_ptr<CShapeDecompDispatcher> decoder_{};
    SShapeColumn column_{};
    // Of the sums that the column's head tells.
    uint32_t pointsLeft_ = 0;
    uint32_t partsLeft_ = 0;
};

/// A column of shapes that follow each other.
class PlainShapes final : public CBlockShape32I {
public:
    PlainShapes(const SColumnPlace& column, const SFieldFormatRec& coding, std::optional<ShapeKind> kind)
        : file_(column.stream), pages_(column, ShapeDecoder(column, coding, kind)) {
        if (column.records > 0) IsNull(0);  // mostly decodes the whole column, so that damage shows now
    }

    bool IsNull(uint32_t record) override {
        // A shape that was decoded without any points counts as a null too.
        return pages_.GetDecoder().IsAllNull() ||
               Look(record).shapes[pages_.GetIndex(record)].pointCount == 0;
    }
    SExtent32 GetExtent(uint32_t record) override {
        return ExtentOf(Look(record).GetPoints(pages_.GetIndex(record)));
    }
    SShapeGeometry GetGeometry(uint32_t record, Decoded& decoded) override {
        const ShapeDecoder::Page& page = Look(record);
        // The returned spans point into the page, so `decoded` must hold on to it. While the
        // caller stays on one page, nothing is fetched again.
        if (decoded.page.get() != &page) decoded.page = pages_.Get(record);
        const uint32_t index = pages_.GetIndex(record);
        return {page.GetPoints(index), page.GetPartEnds(index)};
    }

private:
    const ShapeDecoder::Page& Look(uint32_t record) {
        const ShapeDecoder::Page* page = nullptr;
        // One mark serves the whole column, since its shapes are decoded in sequence. RequireFound
        // stands before the dereference because `page` stays null when decoding does not run to
        // its end.
        RequireFound(damage_.Try(file_, [&] { page = &pages_.Look(record); }));
        return *page;
    }

    const CCompStream& file_;
    CColumnPages<ShapeDecoder> pages_;
    CDamageMark damage_;
};

/// A column with an index, of which only the shapes asked for are decoded.
class SeparatedShapes final : public CBlockShape32I {
public:
    SeparatedShapes(const SColumnPlace& column, std::unique_ptr<CSepShapeDecompDispatcher> decoder,
                    std::optional<ShapeKind> kind)
        : column_(column), decoder_(std::move(decoder)), kind_(kind), isCounted_(column.records) {
        column_.stream.Seek(column_.position);
        decoder_->Start(column_.stream);
        // Record numbers index both the decoder's shapes and `isCounted_`, so the column and the
        // directory must agree on the count.
        if (decoder_->GetCount() != column_.records) ThrowNotSupportedException();
        if (!decoder_->GetColumn().isAllNull && decoder_->GetColumn().maxPoints == 0) ThrowStreamOverrun();
    }

    bool IsNull(uint32_t record) override {
        const SShapeColumn& column = decoder_->GetColumn();
        // A shape is decoded only when the column has some nulls but not only nulls.
        return column.isAllNull || (column.hasNulls && Decode(record).null);
    }

    SExtent32 GetExtent(uint32_t record) override {
        // A stored extent spares decoding the shape, and with it the check for enough points.
        const std::optional<SExtent32> stored = decoder_->GetStoredExtent(record);
        return stored ? *stored : ExtentOf(DecodeWhole(record).points);
    }

    SShapeGeometry GetGeometry(uint32_t record, Decoded& decoded) override {
        // The points are copied into the caller's arrays, as `lastShape_` is overwritten when
        // another record is decoded. The spans hold until `decoded` is used again.
        decoded.points.clear();
        decoded.partEnds.clear();
        AppendShape(DecodeWhole(record), kind_, decoded.points, decoded.partEnds);
        return {decoded.points, decoded.partEnds};
    }

private:
    /// Keeps the shape, as callers mostly ask several things about one record.
    const SShapeValue& Decode(uint32_t record) {
        if (lastRecord_ != record) {
            // Forgotten first and set again only at the end, so that a decoding that throws cannot
            // leave a half-filled shape to be taken for this record.
            lastRecord_.reset();
            // A damaged shape says nothing of the next one, so each has a mark of its own.
            CDamageMark().Try(column_.stream, [&] {
                // Several may share their bits, so the file may hold far fewer points than all have.
                if (!isCounted_[record]) column_.ExpectItems(2 * points_);
                lastShape_ = decoder_->DecodeAt(column_.stream, record);
                // Each record is added once. After records of 100 and 50 points, a third one is
                // decoded only if the column may hold 300 numbers, while decoding the first again
                // checks and adds nothing.
                if (!isCounted_[record]) points_ += lastShape_.points.size();
                isCounted_[record] = true;
            });
            lastRecord_ = record;
        }
        return lastShape_;
    }

    /// Refuses a shape with fewer points than its kind needs.
    const SShapeValue& DecodeWhole(uint32_t record) {
        // A field without a known kind needs one point, like any kind but area and line. A shape
        // without points always fails, so callers should ask IsNull first.
        const size_t leastPoints = kind_ == ShapeKind::area ? 3 : kind_ == ShapeKind::line ? 2 : 1;
        const SShapeValue& shape = Decode(record);
        if (shape.points.size() < leastPoints) ThrowStreamOverrun();
        return shape;
    }

    SColumnPlace column_;
    std::unique_ptr<CSepShapeDecompDispatcher> decoder_;
    std::optional<ShapeKind> kind_;
    std::vector<bool> isCounted_;  ///< of each record
    uint64_t points_ = 0;          ///< of those records
    std::optional<uint32_t> lastRecord_;
    SShapeValue lastShape_;
};

}  // namespace

std::unique_ptr<CBlockShape32I> ReadShapeBlock(const SColumnPlace& column, const SFieldFormatRec& coding,
                                               const SFieldDefRec& field) {
    // Null when the rule has no form with an index; the column is then read as plain shapes.
    auto separated =
        std::visit([](const auto& rule) { return CreateSeparatedShapeDispatcher(rule); }, coding.rule);
    const std::optional<ShapeKind> kind = field.format.type.shapeKind;
    if (separated) return std::make_unique<SeparatedShapes>(column, std::move(separated), kind);
    return std::make_unique<PlainShapes>(column, coding, kind);
}
