/*
 * Decodes runs in which a value and its repeat count alternate in one stream, each read by a codec
 * of its own. The count left over is kept between calls, so a run may be spread over several
 * reads, single or bulk.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

#include "blockdb/storage/codecs/codec.h"
#include "blockdb/storage/codecs/number_codec.h"
#include "blockdb/storage/codecs/text_codecs.h"

/// What first-generation run-length heads say before their codecs begin. A reader needs none of it.
enum class RunRule : uint8_t { numbers, symbols, words, frequentWords };
void SkipRunRule(CCompStream& stream, RunRule rule);

/// Runs of equal values: a value of another codec, followed by how often it repeats.
template <Codec ValueCodec, Generation kGeneration, RunRule kRule>
class RunLengthCodec {
public:
    void Start(CCompStream& stream) {
        if constexpr (kGeneration == Generation::first) SkipRunRule(stream, kRule);
        // The head of the counts comes before that of the values, though in the data each value
        // precedes its count.
        runs_.Start(stream);
        values_.Start(stream);
        repetitions_ = 0;
    }

    void Read(CCompStream& stream) {
        // The count excludes the first delivery: a value with count 3 is delivered four times, the
        // last three without touching the stream.
        if (repetitions_ > 0) {
            --repetitions_;
            return;
        }
        values_.Read(stream);
        repetitions_ = runs_.Read(stream);
    }

    std::span<const std::byte> GetBytes() const { return values_.GetBytes(); }
    bool IsNull() const requires requires(const ValueCodec& codec) { codec.IsNull(); }
    { return values_.IsNull(); }

protected:
    NumberCodec<uint32_t, kGeneration> runs_;
    ValueCodec values_;
    uint32_t repetitions_ = 0;  ///< of the value read last
};

template <Generation kGeneration, class Number = uint32_t>
class NumberRunCodec
    : public RunLengthCodec<NumberCodec<Number, kGeneration>, kGeneration, RunRule::numbers> {
public:
    using Value = Number;

    Number Read(CCompStream& stream) {
        NumberRunCodec::RunLengthCodec::Read(stream);
        return this->values_.GetValue();
    }

    void ReadMany(CCompStream& stream, std::span<Number> values) {
        for (auto next = values.begin(); next != values.end();) {
            const Number value = *next++ = Read(stream);
            // With room for 5 and a count of 9, Read delivers one, 4 are filled in, and 5 remain
            // for the next call.
            const auto run = std::min<ptrdiff_t>(this->repetitions_, values.end() - next);
            next = std::fill_n(next, run, value);
            this->repetitions_ -= static_cast<uint32_t>(run);
        }
    }
};

using CRleNDecompDispatcher = NumberRunCodec<Generation::first>;
using CRleWDecompDispatcher = RunLengthCodec<WordCodec<Generation::first>, Generation::first, RunRule::words>;
