#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/database/column_pages.h"
#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/database/shape_block.h"

/// The columns of one block. Each is decoded the first time one of its fields is read.
class CBlockDecomp {
public:
    /// `positions` are the bytes at which the columns begin. They belong to the database, as do the header,
    /// the stream and the cache. Throws when no block can have so many records in a file of so many blocks.
    CBlockDecomp(const CCfHeaderI& header, CCompStream& stream, CBlockCache& cache,
                 std::span<const uint32_t> positions, uint32_t records, uint32_t blockCount);
    ~CBlockDecomp();

    uint32_t GetRecordCount() const { return records_; }

    // A damaged column throws when that first shows, and has no values from then on, as CMissingData tells.
    // After a failure that may pass, it is tried again.

    /// The bytes of a field that is no shape. Shorter than the field's width, or none, where the column's
    /// value ends earlier. Valid until the database is asked for another.
    std::optional<std::span<const std::byte>> GetValue(const SFieldDefRec& field, uint32_t record);
    /// The shapes of a shape field that says of which kind they are. Null when they cannot be read.
    CBlockShape32I* GetShapes(const SFieldDefRec& field);

private:
    class Values;
    struct Column {
        CDamageMark damage{};
        std::unique_ptr<Values> values{};
        std::unique_ptr<CBlockShape32I> shapes{};
    };

    /// CNotSupportedException when there is no such column.
    Column& At(uint32_t coding);
    SColumnPlace GetPlace(uint32_t coding) const {
        return {stream_, cache_, positions_[coding], records_, blockCount_};
    }

    const CCfHeaderI& header_;
    CCompStream& stream_;
    CBlockCache& cache_;
    std::span<const uint32_t> positions_;
    uint32_t records_;
    uint32_t blockCount_;
    std::vector<Column> columns_;  ///< one for each coding
};
