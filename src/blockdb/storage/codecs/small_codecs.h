#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "blockdb/storage/codecs/number_codec.h"
#include "blockdb/storage/codecs/run_length_codec.h"

/// Doubles as decimal fixed-point numbers: integers times a power of ten, counted from a base or from the
/// value before.
template <Generation kGeneration>
class FloatCodec {
public:
    using Value = double;

    void Start(CCompStream& stream);
    void Read(CCompStream& stream) { ReadMany(stream, {&value_, 1}); }
    void ReadMany(CCompStream& stream, std::span<double> values);
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&value_, 1)); }
    bool IsNull() const { return hasNull_ && value_ == nullValue_; }

private:
    /// The integer that a value is, from which the next one counts; 0 for what no integer holds.
    uint32_t Unscaled(double value) const;

    bool hasNull_ = false;
    double nullValue_ = 0.0;
    bool fromBase_ = true;
    double base_ = 0.0;
    double step_ = 1.0;   ///< value of the last decimal
    double scale_ = 1.0;  ///< its reciprocal
    double value_ = 0.0;
    NumberCodec<uint32_t, kGeneration> numbers_;
};

/// 32-bit numbers in groups of bits whose width the head tells.
class TwoStreamNumberCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&value_, 1)); }

private:
    bool fromBase_ = false;
    uint32_t base_ = 0;
    uint32_t groupBits_ = 0;
    uint32_t value_ = 0;
};

/// Two ranges of numbers a record, each coded against the one before. Empty records may form runs.
template <Generation kGeneration>
class StringRangeCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&value_, 1)); }

private:
    struct Range {
        uint32_t start = 0;
        uint32_t end = 0;
    };
    struct Ranges {
        Range first;
        Range second;
    };

    uint32_t emptyValue_ = 0;
    bool hasRuns_ = true;
    uint32_t emptyLeft_ = 0;  ///< records still to come of the present run
    Ranges last_;             ///< the last ranges that were not empty
    Ranges value_;
    NumberCodec<uint32_t, kGeneration> runs_;
    NumberCodec<uint32_t, kGeneration> numbers_;
};

/// Pairs of numbers out of one stream of runs.
template <Generation kGeneration>
class NumberPairCodec {
public:
    void Start(CCompStream& stream) { numbers_.Start(stream); }
    void Read(CCompStream& stream) { numbers_.ReadMany(stream, pair_); }
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(pair_)); }

private:
    NumberRunCodec<kGeneration> numbers_;
    std::array<uint32_t, 2> pair_{};
};
