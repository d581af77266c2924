/*
 * Turns decimals, rising numbers, pairs of ranges and pairs of numbers into plain integer streams.
 * Except for TwoStreamNumberWriter, which subtracts while writing, the constructors work out all
 * the integers and hand them to a NumberWriter or RunWriter. Each WriteNext has to draw as many of
 * them as its record put in, or all later records would shift.
 */
#include "blockdb/storage/writer/small_writers.h"

#include <cmath>

namespace writer {

namespace {

std::vector<uint64_t> FixedPointSteps(const std::vector<double>& values, const FloatRule& rule) {
    const double scale = std::pow(10.0, rule.decimals);
    std::vector<uint64_t> steps;
    double before = std::round(scale * rule.base.value_or(0.0));
    for (const double value : values) {
        // Values are rounded before they are subtracted, so errors do not add up along a chain.
        const double fixed = std::round(value * scale);
        // The way through int64_t matters, as a negative double has no defined conversion to an
        // unsigned type. With 2 decimals and no base, 1.5 followed by 1.25 gives -25, stored as
        // 4294967271.
        steps.push_back(static_cast<uint32_t>(static_cast<int64_t>(fixed - before)));
        if (!rule.base) before = fixed;
    }
    return steps;
}

}  // namespace

FloatWriter::FloatWriter(const std::vector<double>& values, FloatRule rule)
    : rule_(rule), numbers_(FixedPointSteps(values, rule), {.generation = rule.generation}) {}

void FloatWriter::WriteHead(BitWriter& bits) {
    bits.WriteVarUInt(static_cast<uint32_t>(rule_.decimals), 5);
    for (const std::optional<double> number : {rule_.null, rule_.base}) {
        bits.WriteBit(number.has_value());
        if (number) bits.WriteDouble(*number);
    }
    numbers_.WriteHead(bits);
}

void TwoStreamNumberWriter::WriteHead(BitWriter& bits) {
    bits.WriteBit(base_.has_value());
    if (base_) bits.WriteVarUInt(*base_, 5);
    bits.WriteVarUInt(groupBits_, 5);
}

void TwoStreamNumberWriter::WriteNext(BitWriter& bits) {
    // Without a base 5, 8, 12 is written as 5, 3, 4. A value below its reference would wrap to a
    // huge number. next_ must not move before this line has used it.
    const uint32_t before = base_ ? *base_ : next_ == 0 ? 0 : values_[next_ - 1];
    bits.WriteVarUInt(values_.at(next_++) - before, groupBits_);
}

StringRangeWriter::StringRangeWriter(std::vector<Ranges> values, Generation generation, uint32_t emptyValue,
                                     bool hasRuns)
    : values_(std::move(values)), emptyValue_(emptyValue), hasRuns_(hasRuns) {
    std::vector<uint64_t> numbers;
    std::vector<uint64_t> runs;
    const auto add = [&](uint32_t number) { numbers.push_back(number); };
    Range lastFirst;
    Range lastSecond;
    for (size_t i = 0; i < values_.size(); ++i) {
        const size_t before = numbers.size();
        const auto& [first, second] = values_[i];
        if (first && second) {
            // The first range counts from the end of the last first range, where 0 means right
            // behind it. The second counts from the start of the first, and its length is kept as
            // a difference from the first's. If 10 to 14 and 20 to 23 open the column, the numbers
            // are 9, 4, 10 and 20 + 4 + 1 - 23 = 2.
            add(first->start - lastFirst.end - 1);
            add(first->end - first->start);
            add(second->start - first->start);
            add(second->start + (first->end - first->start) + 1 - second->end);
        } else if (first || second) {
            const Range& range = first ? *first : *second;
            add(range.start - (first ? lastFirst : lastSecond).end - 1);
            add(range.end - range.start);
        } else if (i > 0 && IsEmpty(i - 1)) {
            ++runs.back();
        } else {
            runs.push_back(1);
        }
        // Only a range that is present moves its reference, so records without one are skipped
        // over.
        if (first) lastFirst = *first;
        if (second) lastSecond = *second;
        counts_.push_back(numbers.size() - before);
    }
    numbers_.emplace(std::move(numbers), NumberRule{.generation = generation});
    runs_.emplace(std::move(runs), NumberRule{.generation = generation});
}

void StringRangeWriter::WriteHead(BitWriter& bits) {
    bits.WriteBit(emptyValue_ != 0);
    if (emptyValue_ != 0) bits.WriteVarUInt(emptyValue_, 5);
    bits.WriteBit(hasRuns_);
    if (hasRuns_) runs_->WriteHead(bits);
    numbers_->WriteHead(bits);
}

void StringRangeWriter::WriteNext(BitWriter& bits) {
    const size_t value = next_++;
    const auto& [first, second] = values_.at(value);
    if (IsEmpty(value)) {
        // The constructor counted neighbouring empty records into one number, which the first of
        // them writes; the others write nothing at all.
        if (hasRuns_ && value > 0 && IsEmpty(value - 1)) return;
        bits.WriteBit(false);
        bits.WriteBit(true);
        if (hasRuns_) runs_->WriteNext(bits);
        return;
    }
    bits.WriteBit(first && second);
    if (!first || !second) {
        bits.WriteBit(false);
        bits.WriteBit(second.has_value());
    }
    for (uint64_t number = 0; number < counts_[value]; ++number)
        numbers_->WriteNext(bits);
}

// Pairs are laid end to end before runs are formed, so a run may cross from one pair into the
// next: (1, 2), (2, 3) becomes 1, 2, 2, 3 with a run of two.
NumberPairWriter::NumberPairWriter(const std::vector<std::pair<uint32_t, uint32_t>>& pairs,
                                   Generation generation)
    : numbers_(
          [&] {
              std::vector<uint64_t> numbers;
              for (const auto& [first, second] : pairs)
                  numbers.insert(numbers.end(), {first, second});
              return numbers;
          }(),
          {.generation = generation}) {}

}  // namespace writer
