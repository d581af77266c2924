#include "blockdb/storage/database/column_decoder.h"

#include <algorithm>

#include "framework/object/error.h"

CBlockDecomp::CBlockDecomp(const CCfHeaderI& header, CCompStream& stream, std::span<const uint32_t> positions,
                           uint32_t records, uint32_t blockCount)
    : header_(header),
      stream_(stream),
      positions_(positions),
      records_(records),
      columns_(header.GetCodings().size()) {
    if (columns_.empty()) ThrowNotSupportedException();
    // Equal values take no bits, so a damaged count of records may show nowhere, and a walk over records that
    // do not exist takes minutes. But every sound block takes a few hundred bits: even if all blocks were as
    // large as this one, the file would have a bit for every few records.
    constexpr uint32_t kUsualRecords = 4096;
    constexpr uint32_t kMaxPerBit = 16;
    constexpr uint32_t kMaxUnproved = 1 << 16;
    const uint64_t inAllBlocks = uint64_t{records_} * blockCount;
    if (records_ <= kUsualRecords || inAllBlocks <= kMaxUnproved) return;
    stream_.Seek(0);
    stream_.ExpectItems(inAllBlocks / kMaxPerBit, 1);
    if (records_ <= kMaxUnproved) return;
    // Hardly any sound block is that large. One that is must have a bit for each record, and streets must
    // have their shapes.
    stream_.ExpectItems(records_, 1);
    for (const SFieldDefRec& field : header_.GetFields())
        if (field.format.type.shapeKind) GetShapes(field);
}

CBlockDecomp::Column& CBlockDecomp::At(uint32_t coding) {
    if (coding >= columns_.size()) ThrowNotSupportedException();
    return columns_[coding];
}

// The count of records comes from the file. Room for all is made only when the first values have arrived: a
// damaged count then mostly ends with the data instead of asking for memory that the file cannot fill. Where
// long values repeat without a bit, only their length tells that no sound block is like that.
CBlockDecomp::Values CBlockDecomp::Decode(uint32_t coding) {
    constexpr uint32_t kMaxAtOnce = 1 << 16;
    constexpr uint32_t kFewRecords = 1 << 13;
    constexpr uint64_t kMaxMeanBytes = 512;
    const SFieldFormatRec& format = header_.GetCodings()[coding];
    stream_.Seek(positions_[coding]);
    const std::unique_ptr<CDecompDispatcher> decoder = format.CreateDispatcher();
    decoder->Start(stream_);
    const bool hasEnds = format.isVariable || format.width == 0;
    const uint32_t width = format.isVariable ? std::max(format.width, 1u) : format.width;
    const uint64_t mostBytes = kMaxMeanBytes * std::max(records_, kFewRecords);
    if (!hasEnds && uint64_t{records_} * width > mostBytes) ThrowMemoryException();
    Values values;
    AllocationSize(records_, hasEnds ? sizeof values.ends[0] : width);
    const auto recordsAtOnce =
        static_cast<uint32_t>(std::clamp<uint64_t>(mostBytes / std::max(width, 1u), 1, kMaxAtOnce));
    for (uint32_t done = 0, count = 0; done < records_; done += count) {
        if (values.bytes.size() > mostBytes) ThrowMemoryException();
        count = std::min(records_ - done, recordsAtOnce);
        const auto extend = [&](auto& items, size_t perRecord) {
            if (done > 0) items.reserve(records_ * perRecord);
            items.resize((done + count) * perRecord);
        };
        if (hasEnds) {
            extend(values.ends, 1);
            decoder->DecodeVariable(stream_, width, values.bytes, std::span(values.ends).subspan(done));
        } else {
            extend(values.bytes, width);
            decoder->DecodeFixed(stream_, width, std::span(values.bytes).subspan(size_t{done} * width));
        }
    }
    values.bytes.shrink_to_fit();
    return values;
}

std::optional<std::span<const std::byte>> CBlockDecomp::GetValue(const SFieldDefRec& field, uint32_t record) {
    const Values* values = At(field.coding).values.Get([&] { return Decode(field.coding); });
    if (!values) return std::nullopt;
    std::span<const std::byte> value = values->bytes;
    if (values->ends.empty()) {
        const uint32_t width = header_.GetCodings()[field.coding].width;
        value = value.subspan(size_t{record} * width, width);
    } else {
        const uint32_t start = record == 0 ? 0 : values->ends[record - 1];
        value = value.subspan(start, values->ends[record] - start);
    }
    value = value.subspan(std::min<size_t>(field.format.offset, value.size()));
    return value.first(std::min<size_t>(field.valueWidth, value.size()));
}

CBlockShape32I* CBlockDecomp::GetShapes(const SFieldDefRec& field) {
    const std::unique_ptr<CBlockShape32I>* shapes = At(field.coding).shapes.Get([&] {
        stream_.Seek(positions_[field.coding]);
        return ReadShapeBlock(stream_, header_.GetCodings()[field.coding], field, records_);
    });
    return shapes ? shapes->get() : nullptr;
}
