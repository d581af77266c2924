#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/database/shape_block.h"
#include "framework/object/error.h"
#include "framework/util/missing_data.h"

/// The columns of one block. Each is decoded as a whole the first time one of its fields is read.
class CBlockDecomp {
public:
    /// `positions` are the bytes at which the columns begin. They belong to the database, as do the header
    /// and the stream. Throws when a block cannot have so many records in a file of so many blocks.
    CBlockDecomp(const CCfHeaderI& header, CCompStream& stream, std::span<const uint32_t> positions,
                 uint32_t records, uint32_t blockCount);

    uint32_t GetRecordCount() const { return records_; }

    // A damaged column throws when it is first asked for, and has no values from then on, as CMissingData
    // tells. After a failure that may pass, it is tried again.

    /// The bytes of a field that is no shape. Shorter than the field's width, or none, where the column's
    /// value ends earlier.
    std::optional<std::span<const std::byte>> GetValue(const SFieldDefRec& field, uint32_t record);
    /// The shapes of a shape field that says of which kind they are. Null when they cannot be read.
    CBlockShape32I* GetShapes(const SFieldDefRec& field);

private:
    template <class Item>
    class ReadOnce {
    public:
        /// Null after a failure.
        template <class Read>
        const Item* Get(Read&& read) {
            if (!isTried_) {
                try {
                    item_ = read();
                } catch (const std::exception& caught) {
                    isTried_ = !MayPass(caught);
                    CMissingData::Note();
                    throw;
                }
                isTried_ = true;
            }
            return item_ ? &*item_ : nullptr;
        }

    private:
        bool isTried_ = false;
        std::optional<Item> item_;
    };
    struct Values {
        std::vector<std::byte> bytes;
        std::vector<uint32_t> ends;  ///< where each value ends; none when all have the column's width
    };
    struct Column {
        ReadOnce<Values> values;
        ReadOnce<std::unique_ptr<CBlockShape32I>> shapes;
    };

    /// CNotSupportedException when there is no such column.
    Column& At(uint32_t coding);
    Values Decode(uint32_t coding);

    const CCfHeaderI& header_;
    CCompStream& stream_;
    std::span<const uint32_t> positions_;
    uint32_t records_;
    std::vector<Column> columns_;  ///< one for each coding
};
