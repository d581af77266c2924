#include "blockdb/storage/database/shape_block.h"

#include <algorithm>

#include "blockdb/storage/codecs/shape_codecs.h"
#include "framework/object/error.h"
#include "framework/util/missing_data.h"

namespace {

/// Turns the sizes of parts into the positions where they end.
void AppendPartEnds(std::vector<uint32_t>& ends, std::span<const uint32_t> sizes) {
    uint32_t end = 0;
    for (const uint32_t size : sizes)
        ends.push_back(end += size);
}

/// A column decoded in one pass into flat arrays.
class PlainShapes final : public CBlockShape32I {
public:
    PlainShapes(CCompStream& stream, CShapeDecompDispatcher& decoder, uint32_t records) {
        decoder.Start(stream);
        const SShapeColumn& column = decoder.GetColumn();
        if (column.isAllNull) return;
        if (column.totalPoints == 0 || column.maxPoints == 0) ThrowStreamOverrun();
        AllocationSize(records, sizeof shapes_[0]);
        for (uint32_t record = 0; record < records; ++record) {
            const SShapeValue shape = decoder.Decode(stream);
            if (shape.null) {
                shapes_.emplace_back();
                continue;
            }
            const uint64_t total = uint64_t{points_.size()} + shape.points.size();
            const uint64_t totalParts = uint64_t{partEnds_.size()} + shape.partSizes.size();
            if (total > column.totalPoints || totalParts > column.totalParts) ThrowStreamOverrun();
            AllocationSize(total, sizeof points_[0]);
            shapes_.push_back(
                {static_cast<uint32_t>(points_.size()), static_cast<uint32_t>(shape.points.size()),
                 static_cast<uint32_t>(partEnds_.size()), static_cast<uint32_t>(shape.partSizes.size())});
            points_.insert(points_.end(), shape.points.begin(), shape.points.end());
            AppendPartEnds(partEnds_, shape.partSizes);
        }
    }

    bool IsNull(uint32_t record) override { return shapes_.empty() || shapes_[record].pointCount == 0; }
    SExtent32 GetExtent(uint32_t record) override {
        return ExtentOf(std::span(points_).subspan(shapes_[record].firstPoint, shapes_[record].pointCount));
    }
    SShapeGeometry GetGeometry(uint32_t record, Decoded&) override {
        const Shape& shape = shapes_[record];
        return {std::span(points_).subspan(shape.firstPoint, shape.pointCount),
                std::span(partEnds_).subspan(shape.firstPart, shape.partCount)};
    }

private:
    struct Shape {
        uint32_t firstPoint = 0;
        uint32_t pointCount = 0;  ///< 0 for a null
        uint32_t firstPart = 0;
        uint32_t partCount = 0;
    };

    std::vector<Shape> shapes_;  ///< empty when all are null
    std::vector<SPoint32> points_;
    std::vector<uint32_t> partEnds_;
};

/// A column with an index, of which only the shapes asked for are decoded.
class SeparatedShapes final : public CBlockShape32I {
public:
    SeparatedShapes(CCompStream& stream, std::unique_ptr<CSepShapeDecompDispatcher> decoder, ShapeKind kind,
                    uint32_t records)
        : stream_(stream), decoder_(std::move(decoder)), kind_(kind) {
        decoder_->Start(stream);
        if (decoder_->GetCount() != records) ThrowNotSupportedException();
        if (!decoder_->GetColumn().isAllNull && decoder_->GetColumn().maxPoints == 0) ThrowStreamOverrun();
    }

    bool IsNull(uint32_t record) override {
        const SShapeColumn& column = decoder_->GetColumn();
        return column.isAllNull || (column.hasNulls && Decode(record).null);
    }

    SExtent32 GetExtent(uint32_t record) override {
        const std::optional<SExtent32> stored = decoder_->GetStoredExtent(record);
        return stored ? *stored : ExtentOf(DecodeWhole(record).points);
    }

    SShapeGeometry GetGeometry(uint32_t record, Decoded& decoded) override {
        const SShapeValue& shape = DecodeWhole(record);
        decoded.points.assign(shape.points.begin(), shape.points.end());
        decoded.partEnds.clear();
        AppendPartEnds(decoded.partEnds, shape.partSizes);
        return {decoded.points, decoded.partEnds};
    }

private:
    /// Keeps the shape, as callers mostly ask several things about one record.
    const SShapeValue& Decode(uint32_t record) {
        if (lastRecord_ != record) {
            lastRecord_.reset();
            try {
                lastShape_ = decoder_->DecodeAt(stream_, record);
            } catch (const std::exception&) {
                CMissingData::Note();
                throw;
            }
            lastRecord_ = record;
        }
        return lastShape_;
    }

    /// Refuses a shape with fewer points than its kind needs.
    const SShapeValue& DecodeWhole(uint32_t record) {
        const size_t leastPoints = kind_ == ShapeKind::area ? 3 : kind_ == ShapeKind::line ? 2 : 1;
        const SShapeValue& shape = Decode(record);
        if (shape.points.size() < leastPoints) ThrowStreamOverrun();
        return shape;
    }

    CCompStream& stream_;
    std::unique_ptr<CSepShapeDecompDispatcher> decoder_;
    ShapeKind kind_;
    std::optional<uint32_t> lastRecord_;
    SShapeValue lastShape_;
};

}  // namespace

std::unique_ptr<CBlockShape32I> ReadShapeBlock(CCompStream& stream, const SFieldFormatRec& coding,
                                               const SFieldDefRec& field, uint32_t records) {
    auto separated =
        std::visit(Overloaded{[](uint32_t number) { return CreateSeparatedShapeDispatcher(number); },
                              [](const GUID& ruleId) { return CreateSeparatedShapeDispatcher2(ruleId); }},
                   coding.rule);
    if (separated)
        return std::make_unique<SeparatedShapes>(stream, std::move(separated), *field.format.type.shapeKind,
                                                 records);
    const auto decoder =
        std::visit(Overloaded{[](uint32_t number) { return CreateShapeDispatcher(number); },
                              [](const GUID& ruleId) { return CreateShapeDispatcher2(ruleId); }},
                   coding.rule);
    return std::make_unique<PlainShapes>(stream, *decoder, records);
}
