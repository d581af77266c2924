/*
 * Decodes points, polylines and polygons from coordinate differences that add up from a start
 * point in the head of the run. Shapes normally follow one another, and each may begin where the
 * one before ended. Separated shapes have an index of byte offsets in front, by which
 * CSepShapeDecompDispatcher seeks a record and restarts the inner decoder before decoding it.
 * Counts are checked against the maxima of the head and against the stream before buffers grow to
 * hold them.
 */
#include "blockdb/storage/codecs/shape_codecs.h"

#include <algorithm>
#include <limits>

#include "blockdb/storage/codecs/decompressor.h"

namespace {

/// Coordinates wrap, as their differences may.
SPoint32 Moved(SPoint32 point, uint32_t dx, uint32_t dy) {
    // Added as unsigned numbers, since signed overflow would be undefined. An x of 5 and a
    // difference of 0xFFFFFFFF give 4, so steps backwards need no case of their own.
    return {static_cast<int32_t>(static_cast<uint32_t>(point.x) + dx),
            static_cast<int32_t>(static_cast<uint32_t>(point.y) + dy)};
}

SPoint32 ReadPoint(CCompStream& stream) {
    // Two statements fix the order of the reads; as arguments of one call they could be evaluated
    // either way round.
    const auto x = static_cast<int32_t>(stream.ReadU32());
    const auto y = static_cast<int32_t>(stream.ReadU32());
    return {x, y};
}

template <Generation kGeneration>
class PointDispatcher final : public CShapeDecompDispatcher {
public:
    void Start(CCompStream& stream) override {
        points_.Start(stream);
        column_.hasNulls = points_.HasNulls();
        column_.isAllNull = points_.IsAllNull();
    }
    const SShapeColumn& GetColumn() const override { return column_; }
    SShapeValue Decode(CCompStream& stream) override {
        points_.Read(stream);
        if (points_.IsNull()) return {.null = true};
        point_ = points_.GetPoint();
        // A point is presented like any other shape, as one part with one point.
        return {false, kOnePoint, {&point_, 1}};
    }
    void Restart() override { points_.Restart(); }

private:
    static constexpr std::array<uint32_t, 1> kOnePoint{1};

    PointCodec<kGeneration> points_;
    SShapeColumn column_;
    SPoint32 point_;
};

// Matters only for the flags of the first generation; in the second, both kinds are read alike.
enum class ShapeRule { lines, boundaries };

/// Polylines and polygons: per record the count of parts, the count of points of each part, and the points as
/// steps from one to the next.
template <Generation kGeneration, ShapeRule kRule>
class LineDispatcher final : public CShapeDecompDispatcher {
public:
    void Start(CCompStream& stream) override {
        // Clears what an earlier Start left. In a single-part column maxParts then keeps its
        // default, which ReadPartSizes still compares with the one part.
        column_ = {};
        ReadFlags(stream);
        if (column_.isAllNull) return;
        column_.isSinglePart = stream.ReadBit();
        start_ = ReadPoint(stream);
        column_.totalPoints = stream.ReadVarUInt(5);
        column_.maxPoints = stream.ReadVarUInt(5);
        if (!column_.isSinglePart) {
            column_.totalParts = stream.ReadVarUInt(5);
            column_.maxParts = stream.ReadVarUInt(5);
        }
        // The heads of the number codecs stand in this order, and that of the part counts is there
        // only if shapes may have several parts.
        steps_.Start(stream);
        if (!column_.isSinglePart) partCounts_.Start(stream);
        pointCounts_.Start(stream);
        Restart();
    }

    const SShapeColumn& GetColumn() const override { return column_; }
    // Puts back all that one shape hands on to the next: the point to count from and the running
    // values of the three number codecs.
    void Restart() override {
        from_ = start_;
        steps_.Restart();
        partCounts_.Restart();
        pointCounts_.Restart();
    }

    SShapeValue Decode(CCompStream& stream) override {
        if (column_.hasNulls && stream.ReadBit() == 1) return {.null = true};
        const size_t pointCount = ReadPartSizes(stream);
        const bool repeatsFirst = canRepeatFirst_ && stream.ReadBit() == 1;
        // The buffers only grow, and always together, so the size of `points_` tells for both.
        // Each point needs two differences.
        if (points_.size() < pointCount) {
            points_.resize(pointCount);
            differences_.resize(2 * pointCount);
        }
        // The buffer still holds the shape before. If the first point repeats, its pair is not in
        // the stream and must be zero, so that the shape starts exactly at `from_`.
        differences_[0] = differences_[1] = 0;
        // Three points take six numbers, or the last four if the first point repeats. From (10,
        // 20), the pairs 0 0, 1 2 and 1 0 give (10, 20), (11, 22) and (12, 22).
        steps_.ReadMany(stream, std::span(differences_).first(2 * pointCount).subspan(repeatsFirst ? 2 : 0));

        const std::span points = std::span(points_).first(pointCount);
        SPoint32 point = from_;
        const uint32_t* difference = differences_.data();
        for (SPoint32& next : points) {
            next = point = Moved(point, difference[0], difference[1]);
            difference += 2;
        }
        // If shapes start anew, `from_` stays at the start point that Restart put there.
        if (!startsAnew_) from_ = point;
        return {false, partSizes_, points};
    }

private:
    void ReadFlags(CCompStream& stream) {
        // The branch for boundaries does not set this, so a value from an earlier Start has to go.
        canRepeatFirst_ = false;
        if constexpr (kGeneration == Generation::second) {
            column_.hasNulls = stream.ReadBit();
            column_.isAllNull = column_.hasNulls && stream.ReadBit() == 1;
            if (column_.isAllNull) return;
            canRepeatFirst_ = stream.ReadBit();
            startsAnew_ = stream.ReadBit();
            return;
        }
        if constexpr (kRule == ShapeRule::boundaries) {
            // The single `|` reads both bits in any case; `||` would skip the second after a 1 and
            // shift all that follows.
            const bool isOther = (stream.ReadBit() | stream.ReadBit()) == 1;
            if (isOther) ThrowPlainException();
        } else {
            canRepeatFirst_ = stream.ReadBit();
        }
        startsAnew_ = stream.ReadBit();
        if (stream.ReadBit() == 1) stream.ReadVarUInt(5);
    }

    /// Answers how many points all parts have together.
    size_t ReadPartSizes(CCompStream& stream) {
        const uint32_t partCount = column_.isSinglePart ? 1 : partCounts_.Read(stream);
        // With maxParts 3 and maxPoints 100, only 1 to 3 parts pass. The checks stand before the
        // resize, so a refused count allocates nothing.
        if (partCount == 0 || partCount > std::min(column_.maxParts, column_.maxPoints)) ThrowStreamOverrun();
        stream.ExpectItems(partCount - 1, pointCounts_.GetLeastBits() + 2 * steps_.GetLeastBits());
        stream.ExpectInAll(partCount);
        partSizes_.resize(CheckedCount(partCount, sizeof partSizes_[0]));
        for (uint32_t& size : partSizes_)
            size = pointCounts_.Read(stream);
        // Summed in 64 bits: parts of 4294967295 and 2 points would wrap to 1 in 32 bits and pass
        // the check below.
        uint64_t pointCount = 0;
        for (const uint32_t size : partSizes_)
            pointCount += size;
        // Decode relies on at least one point, as it writes the first pair of differences
        // unconditionally. Single parts may be empty, as only the sum is checked.
        if (pointCount == 0 || pointCount > column_.maxPoints) ThrowStreamOverrun();
        // One point less is expected, because a repeated first point takes no steps.
        stream.ExpectItems(pointCount - 1, 2 * steps_.GetLeastBits());
        stream.ExpectInAll(2 * pointCount);
        return CheckedCount(pointCount, sizeof points_[0]);
    }

    SShapeColumn column_;
    bool canRepeatFirst_ = false;  ///< a bit says whether a shape starts exactly where the one before ended
    /// Each shape begins from the start point, else from the end of the shape before.
    bool startsAnew_ = false;
    SPoint32 start_{};
    // The point from which the first step of the next shape counts.
    SPoint32 from_{};
    // Delivers x and y steps in turn from one codec, so they share its running value.
    NumberCodec<uint32_t, kGeneration> steps_;
    NumberCodec<uint32_t, kGeneration> partCounts_;
    NumberCodec<uint32_t, kGeneration> pointCounts_;
    std::vector<uint32_t> partSizes_;
    std::vector<uint32_t> differences_;  ///< of x and y, point after point
    std::vector<SPoint32> points_;
};

using Lines1 = LineDispatcher<Generation::first, ShapeRule::lines>;
using Boundaries1 = LineDispatcher<Generation::first, ShapeRule::boundaries>;
using Lines2 = LineDispatcher<Generation::second, ShapeRule::lines>;

}  // namespace

template <Generation kGeneration>
void PointCodec<kGeneration>::Start(CCompStream& stream) {
    // In the first generation the comparison fails first and no bit is read, as its head has no
    // flag for nulls.
    hasNulls_ = kGeneration == Generation::second && stream.ReadBit() == 1;
    isAllNull_ = hasNulls_ && stream.ReadBit() == 1;
    if (isAllNull_) return;
    fromBase_ = stream.ReadBit();
    start_ = ReadPoint(stream);
    differences_.Start(stream);
    Restart();
}

template <Generation kGeneration>
void PointCodec<kGeneration>::Read(CCompStream& stream) {
    // In an all-null column no bit is read per record; otherwise a bit precedes each point if
    // there are nulls at all.
    record_ = {isAllNull_ || (hasNulls_ && stream.ReadBit() == 1), {}};
    if (record_.null) return;
    std::array<uint32_t, 2> difference;
    differences_.ReadMany(stream, difference);
    record_.point = Moved(from_, difference[0], difference[1]);
    // Starting at x = 100, two differences of 5 give 105 and 105 if counted from the base, else
    // 105 and 110. A null returns earlier and leaves `from_` alone.
    if (!fromBase_) from_ = record_.point;
}

void CSeparatedIndex::Read(CCompStream& stream, Generation generation, bool hasExtents) {
    if (!stream.IsByteAligned()) ThrowNotSupportedException();
    // Taken before the count is read, so offsets are relative to the count itself, not to the
    // first entry or the data.
    start_ = static_cast<uint32_t>(stream.GetBytePosition());
    const uint32_t count = stream.ReadU32();
    // The first generation stores one entry more than there are records. It is included in the
    // check and skipped at the end. An entry is 32 bits of offset, plus four sides of 32 bits with
    // extents, hence 160.
    const uint64_t entries = uint64_t{count} + (generation == Generation::first);
    stream.ExpectItems(entries, hasExtents ? 160 : 32);
    offsets_.assign(count, 0);
    extents_.assign(hasExtents ? count : 0, {});
    for (uint32_t record = 0; record < count; ++record) {
        offsets_[record] = stream.ReadU32();
        if (!hasExtents) continue;
        for (int32_t& side : extents_[record])
            side = static_cast<int32_t>(stream.ReadU32());
    }
    if (entries > count) stream.SkipBits(hasExtents ? 160 : 32);
}

void CSeparatedIndex::Seek(CCompStream& stream, uint32_t record) const {
    // The caller must have checked `record`. The sum needs 64 bits: 0xFFFFFF00 + 0x200 would wrap
    // to 0x100 and seek to a wrong place instead of being refused.
    const uint64_t position = uint64_t{start_} + offsets_[record];
    if (position > std::numeric_limits<uint32_t>::max()) ThrowStreamOverrun();
    stream.Seek(static_cast<uint32_t>(position));
}

void CSepShapeDecompDispatcher::Start(CCompStream& stream) {
    index_.Read(stream, generation_, hasExtents_);
    shapes_->Start(stream);
}

std::optional<SExtent32> CSepShapeDecompDispatcher::GetStoredExtent(uint32_t record) const {
    const std::array<int32_t, 4>* sides = index_.GetExtent(record);
    if (!sides) return std::nullopt;
    // Files of the first generation already store the upper sides just outside the shape.
    const int64_t outside = generation_ == Generation::second;
    // Stored upper sides of 10 and 20 become 11 and 21 in the second generation and stay in the
    // first. With `outside` in 64 bits, even the largest 32-bit side can be raised by one.
    return SExtent32{(*sides)[0], (*sides)[1], (*sides)[2] + outside, (*sides)[3] + outside};
}

SShapeValue CSepShapeDecompDispatcher::DecodeAt(CCompStream& stream, uint32_t record) {
    if (record >= GetCount()) ThrowPlainException();
    index_.Seek(stream, record);
    shapes_->Restart();  // the shape must not depend on what was decoded before
    return shapes_->Decode(stream);
}

std::unique_ptr<CShapeDecompDispatcher> CreateShapeDispatcher(uint32_t ruleId) {
    switch (ruleId) {
        case 71: return std::make_unique<PointDispatcher<Generation::first>>();
        case 72: return std::make_unique<Lines1>();
        case 73: return std::make_unique<Boundaries1>();
        default: ThrowNotSupportedException();
    }
}

std::unique_ptr<CShapeDecompDispatcher> CreateShapeDispatcher(const GUID& ruleId) {
    if (ruleId == rules::kPoints) return std::make_unique<PointDispatcher<Generation::second>>();
    if (ruleId == rules::kPolylines) return std::make_unique<Lines2>();
    ThrowNotSupportedException();
}

std::unique_ptr<CSepShapeDecompDispatcher> CreateSeparatedShapeDispatcher(uint32_t ruleId) {
    // Splits the ids accepted below: 272 and 273 have offsets only, 372 and 373 also extents. For
    // other ids the answer is null, whereas CreateShapeDispatcher throws.
    constexpr uint32_t kWithExtents = 300;
    const bool hasExtents = ruleId > kWithExtents;
    std::unique_ptr<CShapeDecompDispatcher> shapes;
    switch (ruleId) {
        case 272:
        case 372: shapes = std::make_unique<Lines1>(); break;
        case 273:
        case 373: shapes = std::make_unique<Boundaries1>(); break;
        default: return nullptr;
    }
    return std::make_unique<CSepShapeDecompDispatcher>(std::move(shapes), Generation::first, hasExtents);
}

std::unique_ptr<CSepShapeDecompDispatcher> CreateSeparatedShapeDispatcher(const GUID& ruleId) {
    const bool hasExtents = ruleId == rules::kSeparatedPolygonsWithExtents;
    if (!hasExtents && ruleId != rules::kSeparatedPolygons) return nullptr;
    return std::make_unique<CSepShapeDecompDispatcher>(std::make_unique<Lines2>(), Generation::second,
                                                       hasExtents);
}

// The members are defined in this source file, so both generations are instantiated here for other
// files, such as decompressor.cpp, to link against.
template class PointCodec<Generation::first>;
template class PointCodec<Generation::second>;
