#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/codecs/number_codec.h"
#include "platform/guid.h"
#include "values/shapes/shape.h"

/// The shape of one record, valid until the next one is read.
struct SShapeValue {
    bool null = false;
    std::span<const uint32_t> partSizes{};
    std::span<const SPoint32> points{};  ///< of all parts
};

/// What the head of a shape column says of all its records.
struct SShapeColumn {
    bool hasNulls = false;
    bool isAllNull = false;  ///< nothing follows the head then
    bool isSinglePart = true;
    // The sums of all records. A column of points knows neither, a column of single parts only the points.
    uint32_t totalPoints = 0xFFFFFFFF;
    uint32_t totalParts = 0xFFFFFFFF;
    // The most that one record has.
    uint32_t maxPoints = 1;
    uint32_t maxParts = 1;
};

/// Decodes a column of shapes, whatever its rule. Points are shapes of one point.
class CShapeDecompDispatcher {
public:
    virtual ~CShapeDecompDispatcher() = default;

    /// Reads the column's head.
    virtual void Start(CCompStream& stream) = 0;
    virtual const SShapeColumn& GetColumn() const = 0;
    virtual SShapeValue Decode(CCompStream& stream) = 0;
    /// Forgets the shapes read so far, which the next one may count from.
    virtual void Restart() = 0;
};

/// Makes the decoder of a shape rule. CNotSupportedException for any other rule.
std::unique_ptr<CShapeDecompDispatcher> CreateShapeDispatcher(uint32_t ruleId);
std::unique_ptr<CShapeDecompDispatcher> CreateShapeDispatcher(const GUID& ruleId);

/// Where the records of a separated column begin. The column starts on a whole byte:
///
///     count of records                                    32 bits
///     per record: offset from the start of the column     32 bits
///                 and, in some rules, its extent          4 x 32 bits
///     in the first generation one more entry, without meaning
///     the head of the codec, then the records, each on a byte of its own
class CSeparatedIndex {
public:
    /// Leaves the stream at the codec's head.
    void Read(CCompStream& stream, Generation generation, bool hasExtents);

    uint32_t GetCount() const { return static_cast<uint32_t>(offsets_.size()); }
    /// Positions the stream at a record.
    void Seek(CCompStream& stream, uint32_t record) const;
    /// As it is stored; null without extents.
    const std::array<int32_t, 4>* GetExtent(uint32_t record) const {
        return extents_.empty() ? nullptr : &extents_[record];
    }

private:
    uint32_t start_ = 0;
    std::vector<uint32_t> offsets_;
    std::vector<std::array<int32_t, 4>> extents_;
};

/// A column of shapes in which any record can be decoded on its own.
class CSepShapeDecompDispatcher {
public:
    CSepShapeDecompDispatcher(std::unique_ptr<CShapeDecompDispatcher> shapes, Generation generation,
                              bool hasExtents)
        : shapes_(std::move(shapes)), generation_(generation), hasExtents_(hasExtents) {}

    void Start(CCompStream& stream);
    uint32_t GetCount() const { return index_.GetCount(); }
    const SShapeColumn& GetColumn() const { return shapes_->GetColumn(); }
    /// The extent without decoding the shape, with its upper sides just outside. None when the index has
    /// none.
    std::optional<SExtent32> GetStoredExtent(uint32_t record) const;
    SShapeValue DecodeAt(CCompStream& stream, uint32_t record);

private:
    std::unique_ptr<CShapeDecompDispatcher> shapes_;
    Generation generation_;
    bool hasExtents_;
    CSeparatedIndex index_;
};

/// Null when the rule is not one of separated shapes.
std::unique_ptr<CSepShapeDecompDispatcher> CreateSeparatedShapeDispatcher(uint32_t ruleId);
std::unique_ptr<CSepShapeDecompDispatcher> CreateSeparatedShapeDispatcher(const GUID& ruleId);

/// Points coded as differences.
template <Generation kGeneration>
class PointCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);

    bool HasNulls() const { return hasNulls_; }
    bool IsAllNull() const { return isAllNull_; }
    bool IsNull() const { return record_.null; }
    SPoint32 GetPoint() const { return record_.point; }
    /// The null word, x and y.
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&record_, 1)); }
    void Restart() {
        from_ = start_;
        differences_.Restart();
    }

private:
    struct Record {
        uint32_t null = 0;
        SPoint32 point{};
    };

    bool hasNulls_ = false;
    bool isAllNull_ = false;
    bool fromBase_ = false;  ///< differences count from the start point, else from the point before
    SPoint32 start_{};
    SPoint32 from_{};
    Record record_;
    NumberCodec<uint32_t, kGeneration> differences_;
};
