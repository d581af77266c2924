/*
 * Serves rows from nested vectors block by block, and can count the reads or make them fail on
 * demand. GetBlock hands out a Block that refers to the rows of the table, so the table has to
 * outlive it, and later changes through At show in it. Record IDs run through the blocks in order;
 * FirstRecord supplies the offsets for both directions.
 */
#pragma once

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "values/records/common_database.h"
#include "values/row.h"

/// A table in memory. Blocks without records are gaps; the rows are given to the blocks as they come.
class MemoryTable : public CCommonDatabaseI {
public:
    using Rows = std::vector<std::vector<CRDataType>>;

    MemoryTable(std::vector<CAttField> fields, std::vector<Rows> blocks)
        : fields_(std::move(fields)), blocks_(std::move(blocks)) {}

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(fields_.size()); }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override {
        return field < fields_.size() ? std::optional(fields_[field]) : std::nullopt;
    }
    uint32_t GetBlockCount() const override { return static_cast<uint32_t>(blocks_.size()); }
    bool IsBlockValid(uint32_t block) const override { return !blocks_[block].empty(); }
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) override {
        // Counts attempts, including those that end with null below.
        ++blocksRead;
        if (!IsBlockValid(block) || block == damagedBlock) return {};
        // An unset damagedField equals no field number, so nothing is found.
        if (std::ranges::find(fields, damagedField) != fields.end()) return {};
        return MakeCounted<Block>(blocks_[block], std::vector(fields.begin(), fields.end()), damagedRow);
    }
    void ReleaseCaches() override {}

    uint32_t GetRecordCount() const override { return FirstRecord(blocks_.size()); }
    // The index is not checked: with two records in block 0, place {0, 2} gives the ID of the
    // first record behind that block.
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override {
        return FirstRecord(place.block) + place.index;
    }
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override {
        // With blocks of 2, 0 and 3 records, ID 2 passes block 0 and the gap, as both end at 2,
        // and becomes {2, 0}.
        for (uint32_t block = 0; block < blocks_.size(); ++block)
            if (id < FirstRecord(block + 1)) return SRecordPlace{block, id - FirstRecord(block)};
        return std::nullopt;
    }

    CRDataType& At(size_t block, size_t row, size_t field) { return blocks_[block][row][field]; }

    size_t blocksRead = 0;
    std::optional<uint32_t> damagedBlock;
    std::optional<uint32_t> damagedField;
    std::optional<uint32_t> damagedRow;  ///< of all blocks that are read meanwhile

private:
    class Block : public CCommonDatabaseBlockI {
    public:
        Block(const Rows& rows, std::vector<uint32_t> fields, std::optional<uint32_t> damagedRow)
            : rows_(rows), fields_(std::move(fields)), damagedRow_(damagedRow) {}

        uint32_t GetRecordCount() const override { return static_cast<uint32_t>(rows_.size()); }
        CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override {
            if (index >= rows_.size() || index == damagedRow_) return {};
            std::vector<CRDataType> values;
            // The values stand in the order of the request, not of the table.
            for (const uint32_t field : fields_)
                values.push_back(rows_[index][field]);
            return MakeCounted<Row>(std::move(values));
        }

    private:
        const Rows& rows_;
        std::vector<uint32_t> fields_;
        // A copy from the time of GetBlock, so changing the table's damagedRow leaves blocks
        // already handed out as they are.
        std::optional<uint32_t> damagedRow_;
    };

    uint32_t FirstRecord(size_t block) const {
        size_t records = 0;
        for (size_t before = 0; before < block; ++before)
            records += blocks_[before].size();
        return static_cast<uint32_t>(records);
    }

    std::vector<CAttField> fields_;
    std::vector<Rows> blocks_;
};
