#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <type_traits>

#include "blockdb/storage/codecs/data_table.h"
#include "blockdb/storage/codecs/decode_tree.h"
#include "framework/object/error.h"

/// How the numbers of a stream are to be read, as its head says.
template <class Number>
struct SNumberRule {
    bool canRepeat = false;  ///< a bit before each value says whether it is the one before
    bool hasNull = false;
    Number nullValue = 0;  ///< as delivered, that is, scaled
    bool fromBase = true;  ///< differences count from the base, else from the value before
    Number base = 0;
    bool isScaled = false;
    Number scale = 1;
    bool isLiteral = true;  ///< the tree's symbols are the length codes, else positions in a table of them

    void Read(CCompStream& stream) {
        const auto readNumber = [&] { return static_cast<Number>(stream.ReadVarUInt64(5)); };
        *this = {};
        canRepeat = stream.ReadBit();
        if ((hasNull = stream.ReadBit())) nullValue = readNumber();
        if ((fromBase = stream.ReadBit())) base = readNumber();
        if ((isScaled = stream.ReadBit())) scale = readNumber();
        isLiteral = stream.ReadBit();
    }
};
using SNLCompRule = SNumberRule<uint32_t>;
using SNLCompRule64 = SNumberRule<uint64_t>;

/// Numbers as differences, each coded by its length. The tree gives a length code
///
///     4 * k + 2 * negative + lowest bit of the difference
///
/// and k - 1 raw bits follow, those below the leading one of the difference without its lowest bit.
template <class Number, Generation kGeneration>
class NumberCodec {
public:
    static_assert(std::is_unsigned_v<Number>);

    void Start(CCompStream& stream) {
        rule_.Read(stream);
        tree_.Read(stream, kGeneration);
        if (!rule_.isLiteral) {
            if constexpr (kGeneration == Generation::first)
                codes_.Read(stream);
            else
                codes_.ReadNumbers(stream);
        }
        running_ = 0;
    }

    /// The next value, scaled as it is delivered.
    Number Read(CCompStream& stream) {
        if (!rule_.canRepeat || stream.ReadBit() == 0) {
            const Number difference = ReadDifference(stream);
            running_ = (rule_.fromBase ? rule_.base : running_) + difference;
        }
        return value_ = rule_.isScaled ? running_ * rule_.scale : running_;
    }

    // The value read last.
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&value_, 1)); }
    bool IsNull() const { return rule_.hasNull && value_ == rule_.nullValue; }

private:
    Number ReadDifference(CCompStream& stream) {
        constexpr uint32_t kBits = std::numeric_limits<Number>::digits;
        uint32_t code = tree_.ReadSymbol(stream);
        if (!rule_.isLiteral) code = codes_.GetNumber(code);
        const uint32_t length = code >> 2;
        Number magnitude = 0;
        if (length > 0) {
            const uint32_t rawBits = length - 1;
            if (rawBits > kBits) ThrowNotSupportedException();
            magnitude = ReadRaw(stream, rawBits);
            if (rawBits < kBits) magnitude += Number{1} << rawBits;
        }
        if (code & 2) magnitude = ~magnitude;
        return magnitude << 1 | (code & 1);
    }

    static Number ReadRaw(CCompStream& stream, uint32_t bits) {
        if constexpr (sizeof(Number) > sizeof(uint32_t)) {
            if (bits > 32) {
                const uint64_t low = stream.ReadBits(32);
                return low | stream.ReadBits(bits - 32) << 32;
            }
        }
        return static_cast<Number>(stream.ReadBits(bits));
    }

    SNumberRule<Number> rule_;
    CSimpleDecodeTree tree_;
    CSimpleDataTable codes_;
    Number running_ = 0;
    Number value_ = 0;
};
