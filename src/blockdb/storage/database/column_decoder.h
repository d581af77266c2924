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
#include "blockdb/storage/streams/damage_mark.h"

/// The columns of one block. Each is decoded the first time one of its fields is read.
class CBlockDecomp {
public:
    /// `first` is the first column of the block. What it refers to belongs to the database, as do the header
    /// and `positions`, the bytes at which the columns begin. Throws when the file cannot hold so many
    /// records.
    CBlockDecomp(const CCfHeaderI& header, const SColumnPlace& first, std::span<const uint32_t> positions);
    ~CBlockDecomp();

    uint32_t GetRecordCount() const { return first_.records; }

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
    SColumnPlace GetPlace(uint32_t coding) const;

    const CCfHeaderI& header_;
    SColumnPlace first_;
    std::span<const uint32_t> positions_;
    std::vector<Column> columns_;  ///< one for each coding
};
