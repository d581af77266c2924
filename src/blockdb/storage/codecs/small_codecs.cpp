#include "blockdb/storage/codecs/small_codecs.h"

#include "framework/text/number_text.h"
#include "framework/util/truncate.h"

template <Generation kGeneration>
void FloatCodec<kGeneration>::Start(CCompStream& stream) {
    const auto decimals = static_cast<int32_t>(stream.ReadVarUInt(5));
    hasNull_ = stream.ReadBit();
    if (hasNull_) nullValue_ = stream.ReadDouble();
    fromBase_ = stream.ReadBit();
    base_ = fromBase_ ? stream.ReadDouble() : 0.0;
    numbers_.Start(stream);
    step_ = PowInt(-decimals, 10.0);
    scale_ = PowInt(decimals, 10.0);
    value_ = 0.0;
}

template <Generation kGeneration>
void FloatCodec<kGeneration>::Read(CCompStream& stream) {
    const uint32_t difference = numbers_.Read(stream);
    const auto from =
        static_cast<uint32_t>(TruncateTo<int64_t>(RoundHalfAway(scale_ * (fromBase_ ? base_ : value_))));
    value_ = static_cast<int32_t>(from + difference) * step_;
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
        first.start = last_.first.end + next() + 1;
        first.end = first.start + next();
        second.start = first.start + next();
        second.end = second.start + (first.end - first.start) + 1 - next();
        last_ = value_;
    } else if (stream.ReadBit() == 1) {
        const uint32_t run = hasRuns_ ? runs_.Read(stream) : 1;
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
