/*
 * Decodes columns of doubles, of 32-bit numbers and of pairs of ranges, one record after another
 * out of a bit stream. Start reads the head of a column and resets the running state. A record may
 * count from the one before it, so records have to be read in order from the first. Sums are taken
 * modulo 2^32, which lets an unsigned difference count downwards as well.
 */
#include "blockdb/storage/codecs/small_codecs.h"

#include <algorithm>
#include <cmath>

#include "framework/text/number_text.h"

template <Generation kGeneration>
void FloatCodec<kGeneration>::Start(CCompStream& stream) {
    const auto decimals = static_cast<int32_t>(stream.ReadVarUInt(5));
    hasNull_ = stream.ReadBit();
    if (hasNull_) nullValue_ = stream.ReadDouble();
    fromBase_ = stream.ReadBit();
    base_ = fromBase_ ? stream.ReadDouble() : 0.0;
    numbers_.Start(stream);
    step_ = PowInt(static_cast<int32_t>(0 - static_cast<uint32_t>(decimals)), 10.0);
    scale_ = PowInt(decimals, 10.0);
    value_ = 0.0;
}

template <Generation kGeneration>
uint32_t FloatCodec<kGeneration>::Unscaled(double value) const {
    constexpr double kTooLarge = 9223372036854775808.0;  // 2^63
    const double scaled = RoundHalfAway(scale_ * value);
    // A double beyond the range of int64_t must not be cast, and NaN fails the comparison too. The
    // step through int64_t keeps the low 32 bits, so -1 becomes 0xFFFFFFFF.
    return std::abs(scaled) < kTooLarge ? static_cast<uint32_t>(static_cast<int64_t>(scaled)) : 0;
}

template <Generation kGeneration>
void FloatCodec<kGeneration>::ReadMany(CCompStream& stream, std::span<double> values) {
    std::array<uint32_t, 256> chunk;
    while (!values.empty()) {
        const std::span<uint32_t> numbers = std::span(chunk).first(std::min(values.size(), chunk.size()));
        numbers_.ReadMany(stream, numbers);
        uint32_t from = fromBase_ ? Unscaled(base_) : 0;
        for (size_t i = 0; i < numbers.size(); ++i) {
            // Without a base the integer is recovered from the previous double, also across chunks
            // and calls. With two decimals 1.50 gives 150, and a number of 0xFFFFFFFF wraps it to
            // 149, hence 1.49.
            if (!fromBase_) from = Unscaled(value_);
            value_ = values[i] = static_cast<int32_t>(from + numbers[i]) * step_;
        }
        values = values.subspan(numbers.size());
    }
}

void TwoStreamNumberCodec::Start(CCompStream& stream) {
    fromBase_ = stream.ReadBit();
    base_ = fromBase_ ? stream.ReadVarUInt(5) : 0;
    groupBits_ = stream.ReadVarUInt(5);
    if (groupBits_ > 32) ThrowNotSupportedException();
    value_ = 0;
}

void TwoStreamNumberCodec::Read(CCompStream& stream) {
    value_ = (fromBase_ ? base_ : value_) + stream.ReadVarUInt(groupBits_);
}

template <Generation kGeneration>
void StringRangeCodec<kGeneration>::Start(CCompStream& stream) {
    emptyValue_ = stream.ReadBit() == 1 ? stream.ReadVarUInt(5) : 0;
    hasRuns_ = stream.ReadBit();
    if (hasRuns_) runs_.Start(stream);
    numbers_.Start(stream);
    emptyLeft_ = 0;
    last_ = {};
}

template <Generation kGeneration>
void StringRangeCodec<kGeneration>::Read(CCompStream& stream) {
    const Range empty{emptyValue_, emptyValue_};
    const auto next = [&] { return numbers_.Read(stream); };
    value_ = {empty, empty};
    if (emptyLeft_ > 0) {
        --emptyLeft_;
        return;
    }
    if (stream.ReadBit() == 1) {
        Range& first = value_.first;
        Range& second = value_.second;
        // The four numbers come in this order. With last_.first.end at 9, the numbers 0, 4, 20, 1
        // make first 10 to 14, and second 30 to 30 + 4 + 1 - 1 = 34.
        first.start = last_.first.end + next() + 1;
        first.end = first.start + next();
        second.start = first.start + next();
        second.end = second.start + (first.end - first.start) + 1 - next();
        last_ = value_;
    } else if (stream.ReadBit() == 1) {
        const uint32_t run = hasRuns_ ? runs_.Read(stream) : 1;
        // The run includes this record, so a run of 3 leaves 2. A run of 0 counts as 1.
        emptyLeft_ = run > 0 ? run - 1 : 0;
    } else {
        const bool isSecond = stream.ReadBit() == 1;
        Range& range = isSecond ? value_.second : value_.first;
        Range& last = isSecond ? last_.second : last_.first;
        range.start = last.end + next() + 1;
        range.end = range.start + next();
        last = range;
    }
}

template class FloatCodec<Generation::first>;
template class FloatCodec<Generation::second>;
template class StringRangeCodec<Generation::first>;
template class StringRangeCodec<Generation::second>;
