#include "blockdb/storage/database/column_decoder.h"

#include <algorithm>

#include "framework/object/error.h"

CBlockDecomp::CBlockDecomp(const CCfHeaderI& header, CKtBlockInfoI& directory, CCompStream& stream,
                           uint32_t block, uint32_t records)
    : header_(header),
      directory_(directory),
      stream_(stream),
      block_(block),
      records_(records),
      columns_(header.GetCodings().size()) {
    if (columns_.empty()) ThrowNotSupportedException();
}

void CBlockDecomp::Seek(uint32_t coding) {
    const std::optional<uint32_t> position = directory_.GetMiniblockPosition(stream_, block_, coding);
    if (!position) ThrowNotSupportedException();
    stream_.Seek(*position);
}

const CBlockDecomp::Column& CBlockDecomp::Decode(uint32_t coding) {
    if (columns_.at(coding).isReady) return columns_[coding];
    const SFieldFormatRec& format = header_.GetCodings()[coding];
    Column column;
    Seek(coding);
    const std::unique_ptr<CDecompDispatcher> decoder = format.CreateDispatcher();
    decoder->Start(stream_);
    if (format.isVariable) {
        column.ends.resize(AllocationSize(records_, sizeof column.ends[0]) / sizeof column.ends[0]);
        decoder->DecodeVariable(stream_, std::max(format.width, 1u), column.values, column.ends);
    } else {
        column.values.resize(AllocationSize(records_, std::max(format.width, 1u)));
        decoder->DecodeFixed(stream_, format.width, column.values);
    }
    column.isReady = true;
    return columns_[coding] = std::move(column);
}

std::span<const std::byte> CBlockDecomp::GetValue(const SFieldDefRec& field, uint32_t record) {
    const Column& column = Decode(field.coding);
    const SFieldFormatRec& format = header_.GetCodings()[field.coding];
    std::span<const std::byte> value = column.values;
    if (format.isVariable) {
        const uint32_t start = record == 0 ? 0 : column.ends[record - 1];
        value = value.subspan(start, column.ends[record] - start);
    } else {
        value = value.subspan(size_t{record} * format.width, format.width);
    }
    value = value.subspan(std::min<size_t>(field.format.offset, value.size()));
    return value.first(std::min<size_t>(field.valueWidth, value.size()));
}

CBlockShape32I& CBlockDecomp::GetShapes(const SFieldDefRec& field) {
    Column& column = columns_.at(field.coding);
    if (!column.shapes) {
        Seek(field.coding);
        column.shapes = ReadShapeBlock(stream_, header_.GetCodings()[field.coding], field, records_);
    }
    return *column.shapes;
}
