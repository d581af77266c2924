/*
 * Selects records by id without a stored index, since a record's place follows from its id.
 * Evaluate turns the constants into numbers, Find makes an id range or a list of ids from them,
 * and FindRange and FindIds map those to blocks and records. Numbers stay doubles until their
 * range is checked, so fractions and huge values are dealt with before a cast.
 */
#include "blockdb/index/object_id_index.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "blockdb/storage/database/database.h"
#include "values/types/conversion.h"

namespace {

constexpr double kIdEnd = 1.0 + std::numeric_limits<uint32_t>::max();

}  // namespace

std::optional<SIndexHits> CKTOIDIdxImpl::Evaluate(ClauseKind clause, std::span<const CRDataType> values) {
    std::vector<double> numbers;
    for (const CRDataType& value : values) {
        const std::optional<double> number = ValueToDouble(value);
        if (!number || std::isnan(*number)) return std::nullopt;
        if (!value.IsNull()) numbers.push_back(*number);
    }
    // Nulls select nothing. With no number left the answer is empty yet exact, and min and max,
    // which need an element, are not reached.
    return SIndexHits{.blocks = numbers.empty() ? CKTBrowsedBlocks() : Find(clause, std::move(numbers)),
                      .isExact = true};
}

CKTBrowsedBlocks CKTOIDIdxImpl::Find(ClauseKind clause, std::vector<double> values) {
    switch (clause) {
        // Ids are whole: above 5.5 starts at 6, as above 5 does, and below 5.5 ends before 6. Of
        // several values the loosest counts.
        case ClauseKind::greater: return FindRange(std::floor(std::ranges::min(values)) + 1, kIdEnd);
        case ClauseKind::greaterOrEqual: return FindRange(std::ceil(std::ranges::min(values)), kIdEnd);
        case ClauseKind::less: return FindRange(0, std::ceil(std::ranges::max(values)));
        case ClauseKind::lessOrEqual: return FindRange(0, std::floor(std::ranges::max(values)) + 1);
        default: return FindIds(std::move(values));
    }
}

CKTBrowsedBlocks CKTOIDIdxImpl::FindIds(std::vector<double> ids) {
    // Records ascend as their ids do.
    std::ranges::sort(ids);
    CKTBrowsedBlocks blocks;
    for (const double id : ids) {
        if (id < 0 || id >= kIdEnd || id != std::floor(id)) continue;
        if (const std::optional<SRecordPlace> place = database_.GetRecords().Crack(static_cast<uint32_t>(id)))
            blocks.AddRecord(place->block, place->index);
    }
    return blocks;
}

CKTBrowsedBlocks CKTOIDIdxImpl::FindRange(double from, double end) {
    // Clamping comes first because casting a double that int64_t cannot hold is undefined.
    const auto toId = [](double number) { return static_cast<int64_t>(std::clamp(number, 0.0, kIdEnd)); };
    const CKTDirectAccessXI& records = database_.GetRecords();
    CKTBrowsedBlocks blocks;
    for (uint32_t block = 0; block < records.GetBlockCount(); ++block) {
        const int64_t firstId = *records.MakeId({block, 0});
        const int64_t count = records.GetRecordCount(block);
        // In a block of 50 records from id 100 on, ids 120 to 1000 give the indexes 20 to 49.
        const int64_t first = std::clamp<int64_t>(toId(from) - firstId, 0, count);
        const int64_t last = std::clamp<int64_t>(toId(end) - firstId, 0, count);
        if (first == 0 && last == count) {
            blocks.AddBlock(block);
        } else {
            for (int64_t index = first; index < last; ++index)
                blocks.AddRecord(block, static_cast<uint32_t>(index));
        }
    }
    return blocks;
}
