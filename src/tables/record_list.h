/*
 * Walks a fixed list of record places, with next_ as the position of the one to give out next.
 */
#pragma once

#include <algorithm>
#include <vector>

#include "values/records/common_database.h"

/// Records that are known before anybody walks them.
class CRecordList : public CCommonRecordIDBrowserI {
public:
    /// The records must be in ascending order.
    explicit CRecordList(std::vector<SRecordPlace> records) : records_(std::move(records)) {}

    void Reset() override { next_ = 0; }
    std::optional<SRecordPlace> Next() override {
        return next_ < records_.size() ? std::optional(records_[next_++]) : std::nullopt;
    }
    // Searches only from next_ on, so it does not go back. In a list of 2, 5, 9 with 2 given out,
    // skipping to 1 gives 5, and skipping to 6 gives 9.
    std::optional<SRecordPlace> SkipTo(SRecordPlace place) override {
        const auto from = records_.begin() + static_cast<std::ptrdiff_t>(next_);
        next_ = static_cast<size_t>(std::lower_bound(from, records_.end(), place) - records_.begin());
        return Next();
    }

protected:
    ~CRecordList() = default;

private:
    std::vector<SRecordPlace> records_;
    size_t next_ = 0;
};
