/*
 * Decodes the columns of one block on demand. GetValue goes through Values, whose pages
 * ValueDecoder fills from the stream, and then cuts the field's part out of the column's value;
 * GetShapes has ReadShapeBlock make the shapes instead. Both keep what they made in the column's
 * entry and run under its damage mark. The pages lie in the database's cache, so a returned span
 * lasts only until that cache is asked again.
 */
#include "blockdb/storage/database/column_decoder.h"

#include <algorithm>
#include <variant>

#include "blockdb/storage/codecs/codec.h"
#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/database/column_pages.h"
#include "framework/object/error.h"

namespace {

/// Decodes a column whose values are bytes.
class ValueDecoder {
public:
    struct Page {
        std::vector<std::byte> bytes;
        std::vector<uint32_t> ends;  ///< where each value ends; none when all have the column's width

        size_t GetByteCount() const { return bytes.capacity() + ends.capacity() * sizeof ends[0]; }
    };

    // A variable width is clamped to 1 up to kMaxValueBytes, while too large a fixed one throws. A
    // column of width 0 keeps ends as well.
    ValueDecoder(const SColumnPlace& column, const SFieldFormatRec& format)
        : column_(column),
          format_(format),
          hasEnds_(format.isVariable || format.width == 0),
          width_(format.isVariable ? std::clamp(format.width, 1u, kMaxValueBytes) : format.width) {
        if (width_ > kMaxValueBytes) ThrowMemoryException();
    }

    // Counts 4 bytes for an end even where there is none. Width 1000 gives 1004 bytes a record, so
    // a page of at most 16 MiB gets 16384 records, as 32768 would not fit.
    uint64_t GetMostBytes(uint64_t records) const { return records * (width_ + sizeof(uint32_t)); }

    void Start(CCompStream& stream) {
        decoder_ = std::visit([](const auto& rule) { return CreateDecompDispatcher(rule); }, format_.rule);
        decoder_->Start(stream);
        bytes_ = 0;
    }
    void Finish() { decoder_.reset(); }

    Page Read(CCompStream& stream, uint32_t records) {
        Page page;
        if (hasEnds_) {
            page.ends.resize(records);
            decoder_->DecodeVariable(stream, width_, page.bytes, page.ends);
            // GetByteCount goes by capacity, so spare room would count as used.
            page.bytes.shrink_to_fit();
        } else {
            page.bytes.resize(size_t{records} * width_);
            decoder_->DecodeFixed(stream, width_, page.bytes);
        }
        constexpr uint32_t kBytesOfAnItem = 64;
        // One item for each 64 bytes since Start: 6400 bytes count as 100. Start resets the total,
        // so decoding a column again begins from 0.
        column_.ExpectItems((bytes_ += page.bytes.size()) / kBytesOfAnItem);
        return page;
    }

    std::span<const std::byte> GetValue(const Page& page, uint32_t index) const {
        const std::span<const std::byte> bytes = page.bytes;
        if (!hasEnds_) return bytes.subspan(size_t{index} * width_, width_);
        // Ends 3, 3, 8 make value 1 empty and value 2 the 5 bytes from 3 on.
        const uint32_t start = index == 0 ? 0 : page.ends[index - 1];
        return bytes.subspan(start, page.ends[index] - start);
    }

private:
    SColumnPlace column_;
    const SFieldFormatRec& format_;
    std::unique_ptr<CDecompDispatcher> decoder_{};
    bool hasEnds_;
    uint32_t width_;
    uint64_t bytes_ = 0;  ///< of all values read so far
};

}  // namespace

class CBlockDecomp::Values : CColumnPages<ValueDecoder> {
public:
    using CColumnPages::CColumnPages;

    std::span<const std::byte> GetValue(uint32_t record) {
        return GetDecoder().GetValue(Look(record), GetIndex(record));
    }
};

CBlockDecomp::CBlockDecomp(const CCfHeaderI& header, const SColumnPlace& first,
                           std::span<const uint32_t> positions)
    : header_(header), first_(first), positions_(positions), columns_(header_.GetCodings().size()) {
    first_.ExpectItems(first_.records);
}

// Stands here because destroying the columns needs the complete type Values.
CBlockDecomp::~CBlockDecomp() = default;

SColumnPlace CBlockDecomp::GetPlace(uint32_t coding) const {
    SColumnPlace place = first_;
    place.number += coding;
    place.position = positions_[coding];
    return place;
}

CBlockDecomp::Column& CBlockDecomp::At(uint32_t coding) {
    if (coding >= columns_.size()) ThrowNotSupportedException();
    return columns_[coding];
}

std::optional<std::span<const std::byte>> CBlockDecomp::GetValue(const SFieldDefRec& field, uint32_t record) {
    Column& column = At(field.coding);
    std::span<const std::byte> value;
    const auto read = [&] {
        // Set only once the head was read, so a failed attempt leaves it empty.
        if (!column.values) {
            const SColumnPlace place = GetPlace(field.coding);
            column.values =
                std::make_unique<Values>(place, ValueDecoder(place, header_.GetCodings()[field.coding]));
        }
        value = column.values->GetValue(record);
    };
    if (!column.damage.Try(first_.stream, read)) return std::nullopt;
    // Both cuts are clamped: offset 4 and width 4 leave 2 bytes of a 6-byte value and none of a
    // 3-byte one.
    value = value.subspan(std::min<size_t>(field.format.offset, value.size()));
    return value.first(std::min<size_t>(field.valueWidth, value.size()));
}

CBlockShape32I* CBlockDecomp::GetShapes(const SFieldDefRec& field) {
    Column& column = At(field.coding);
    const auto read = [&] {
        if (!column.shapes)
            column.shapes = ReadShapeBlock(GetPlace(field.coding), header_.GetCodings()[field.coding], field);
    };
    return column.damage.Try(first_.stream, read) ? column.shapes.get() : nullptr;
}
