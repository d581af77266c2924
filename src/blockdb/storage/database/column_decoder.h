#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/storage/database/block_directory.h"
#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/database/shape_block.h"

/// The columns of one block. Each is decoded as a whole the first time one of its fields is read.
class CBlockDecomp {
public:
    /// The header, the directory and the stream belong to the database.
    CBlockDecomp(const CCfHeaderI& header, CKtBlockInfoI& directory, CCompStream& stream, uint32_t block,
                 uint32_t records);

    uint32_t GetRecordCount() const { return records_; }

    /// The bytes of a field that is no shape. Shorter than the field's width, or none, where the column's
    /// value ends earlier. Failures are thrown.
    std::span<const std::byte> GetValue(const SFieldDefRec& field, uint32_t record);
    /// The shapes of a shape field that says of which kind they are.
    CBlockShape32I& GetShapes(const SFieldDefRec& field);

private:
    struct Column {
        bool isReady = false;
        std::vector<std::byte> values;
        std::vector<uint32_t> ends;  ///< of a variable column: where each value ends
        std::unique_ptr<CBlockShape32I> shapes;
    };

    /// CNotSupportedException when there is no such column.
    Column& At(uint32_t coding);
    /// Positions the stream at a column.
    void Seek(uint32_t coding);
    const Column& Decode(uint32_t coding);
    void DecodeInto(Column& column, const SFieldFormatRec& format);

    const CCfHeaderI& header_;
    CKtBlockInfoI& directory_;
    CCompStream& stream_;
    uint32_t block_;
    uint32_t records_;
    std::vector<Column> columns_;  ///< one for each coding
};
