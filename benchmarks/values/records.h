#pragma once

#include <random>
#include <span>
#include <vector>

#include <benchmark/benchmark.h>

#include "values/records/record.h"
#include "values/types/value.h"

/// A million streets with the fields CLASS (text), SPEED (whole number) and LENGTH (decimal), handed out one
/// after the other.
class Streets final : public XJ::CSTRecordI {
public:
    enum Field : uint32_t { kClass, kSpeed, kLength, kFieldCount };

    Streets() {
        constexpr size_t kStreets = 1'000'000;
        constexpr std::u16string_view kClasses[] = {u"1", u"2", u"3", u"4"};
        std::mt19937 random(1);
        values_.reserve(kStreets * kFieldCount);
        for (size_t i = 0; i < kStreets; ++i) {
            values_.emplace_back(CMyString(kClasses[random() % std::size(kClasses)]));
            values_.emplace_back(static_cast<int32_t>(random() % 100 + 1));
            values_.emplace_back(static_cast<double>(random() % 1000) / 100);
        }
    }

    /// Calls `visit` with each record.
    template <class Visit>
    void ForEach(Visit visit) {
        XJ::CSTRecordI* record = this;
        benchmark::DoNotOptimize(record);  // as with tables, nobody knows what kind of record it is
        for (record_ = values_.data(); record_ != values_.data() + values_.size(); record_ += kFieldCount)
            visit(*record);
    }

    uint32_t GetFieldCount() const override { return kFieldCount; }
    const CRDataType* GetValue(uint32_t position) override { return record_ + position; }
    CMyUnknownI* GetUnknown() override { return nullptr; }

private:
    std::vector<CRDataType> values_;
    const CRDataType* record_ = nullptr;
};
