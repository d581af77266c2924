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

CBlockDecomp::Column& CBlockDecomp::At(uint32_t coding) {
    if (coding >= columns_.size()) ThrowNotSupportedException();
    return columns_[coding];
}

void CBlockDecomp::Seek(uint32_t coding) {
    const std::optional<uint32_t> position = directory_.GetMiniblockPosition(stream_, block_, coding);
    if (!position) ThrowNotSupportedException();
    stream_.Seek(*position);
}

const CBlockDecomp::Column& CBlockDecomp::Decode(uint32_t coding) {
    Column& column = At(coding);
    if (!column.isReady) {
        Column decoded;
        Seek(coding);
        DecodeInto(decoded, header_.GetCodings()[coding]);
        column = std::move(decoded);
    }
    return column;
}

// The count of records comes from the file. Room for all is made only when the first values have arrived: a
// damaged count then mostly ends with the data instead of asking for memory that the file cannot fill.
void CBlockDecomp::DecodeInto(Column& column, const SFieldFormatRec& format) {
    constexpr uint32_t kRecordsAtOnce = 1 << 16;
    const std::unique_ptr<CDecompDispatcher> decoder = format.CreateDispatcher();
    decoder->Start(stream_);
    if (!format.isVariable && format.width == 0) ThrowStreamOverrun();
    AllocationSize(records_, format.isVariable ? sizeof column.ends[0] : format.width);
    for (uint32_t done = 0, count = 0; done < records_; done += count) {
        count = std::min(records_ - done, kRecordsAtOnce);
        const auto extend = [&](auto& items, size_t perRecord) {
            if (done > 0) items.reserve(records_ * perRecord);
            items.resize((done + count) * perRecord);
        };
        if (format.isVariable) {
            extend(column.ends, 1);
            decoder->DecodeVariable(stream_, std::max(format.width, 1u), column.values,
                                    std::span(column.ends).subspan(done));
        } else {
            extend(column.values, format.width);
            decoder->DecodeFixed(stream_, format.width,
                                 std::span(column.values).subspan(size_t{done} * format.width));
        }
    }
    column.values.shrink_to_fit();
    column.isReady = true;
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
    Column& column = At(field.coding);
    if (!column.shapes) {
        Seek(field.coding);
        column.shapes = ReadShapeBlock(stream_, header_.GetCodings()[field.coding], field, records_);
    }
    return *column.shapes;
}
