#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "blockdb/storage/writer/run_writer.h"

namespace writer {

struct FloatRule {
    Generation generation = Generation::second;
    int32_t decimals = 0;
    std::optional<double> null{};
    std::optional<double> base = 0.0;  ///< none: each value counts from the one before
};

/// Doubles rounded to so many decimals.
class FloatWriter final : public ColumnWriter {
public:
    FloatWriter(const std::vector<double>& values, FloatRule rule);

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override { numbers_.WriteNext(bits); }

private:
    FloatRule rule_;
    NumberWriter numbers_;
};

/// Numbers that do not fall, in groups of so many bits.
class TwoStreamNumberWriter final : public ColumnWriter {
public:
    /// Without a base each value counts from the one before.
    TwoStreamNumberWriter(std::vector<uint32_t> values, uint32_t groupBits, std::optional<uint32_t> base = {})
        : values_(std::move(values)), groupBits_(groupBits), base_(base) {}

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    std::vector<uint32_t> values_;
    uint32_t groupBits_;
    std::optional<uint32_t> base_;
    size_t next_ = 0;
};

struct Range {
    uint32_t start = 0;
    uint32_t end = 0;
};
struct Ranges {
    std::optional<Range> first{};
    std::optional<Range> second{};
};

/// Two ranges a record, each of which may be missing.
class StringRangeWriter final : public ColumnWriter {
public:
    /// Missing ranges are read as `emptyValue`. With `hasRuns`, records without any range form runs.
    StringRangeWriter(std::vector<Ranges> values, Generation generation, uint32_t emptyValue, bool hasRuns);

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    bool IsEmpty(size_t value) const { return !values_[value].first && !values_[value].second; }

    std::vector<Ranges> values_;
    uint32_t emptyValue_;
    bool hasRuns_;
    std::vector<uint64_t> counts_;  ///< of numbers that each record takes
    std::optional<NumberWriter> numbers_;
    std::optional<NumberWriter> runs_;
    size_t next_ = 0;
};

/// Pairs of numbers, one after the other in one stream of runs.
class NumberPairWriter final : public ColumnWriter {
public:
    NumberPairWriter(const std::vector<std::pair<uint32_t, uint32_t>>& pairs, Generation generation);

    void WriteHead(BitWriter& bits) override { numbers_.WriteHead(bits); }
    void WriteNext(BitWriter& bits) override {
        numbers_.WriteNext(bits);
        numbers_.WriteNext(bits);
    }

private:
    RunWriter numbers_;
};

}  // namespace writer
