#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <type_traits>
#include <vector>

#include "blockdb/storage/codecs/data_table.h"
#include "blockdb/storage/codecs/decode_tree.h"

/// How the numbers of a stream are to be read, as its head says.
template <class Number>
struct SNumberRule {
    bool canRepeat = false;  ///< a bit before each value says whether it is the one before
    bool hasNull = false;
    Number nullValue = 0;  ///< as delivered, that is, scaled
    bool fromBase = true;  ///< differences count from the base, else from the value before
    Number base = 0;
    Number scale = 1;
    bool isLiteral = true;  ///< the tree's symbols are the length codes, else positions in a table of them

    void Read(CCompStream& stream) {
        const auto readNumber = [&] { return static_cast<Number>(stream.ReadVarUInt64(5)); };
        *this = {};
        canRepeat = stream.ReadBit();
        if ((hasNull = stream.ReadBit())) nullValue = readNumber();
        if ((fromBase = stream.ReadBit())) base = readNumber();
        if (stream.ReadBit()) scale = readNumber();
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
    using Value = Number;
    static_assert(std::is_unsigned_v<Number>);

    NumberCodec() = default;
    /// Starts at the position of the stream.
    explicit NumberCodec(CCompStream& stream) { Start(stream); }

    void Start(CCompStream& stream) {
        rule_.Read(stream);
        codes_.ReadTree(stream, kGeneration);
        if (rule_.isLiteral) {
            codes_.SetCodes(CodeOf);
        } else {
            CSimpleDataTable table;
            if constexpr (kGeneration == Generation::first)
                table.Read(stream);
            else
                table.ReadNumbers(stream);
            codes_.SetCodes([&](uint32_t symbol) {
                return symbol < table.GetCount() ? CodeOf(table.GetNumber(symbol)) : Code{};
            });
        }
        Restart();
    }
    /// Forgets the values read so far, from which the next one may count.
    void Restart() { running_ = 0; }

    /// The fewest bits that a value takes; none in a column of equal values.
    uint32_t GetLeastBits() const { return rule_.canRepeat ? 1 : codes_.GetLeastBits(); }

    /// Reads the next value and scales it.
    Number Read(CCompStream& stream) {
        if (!rule_.canRepeat || stream.ReadBit() == 0) {
            const auto [code, raw] = codes_.Read(stream);
            running_ = (rule_.fromBase ? rule_.base : running_) + DifferenceOf(code, raw);
        }
        return value_ = running_ * rule_.scale;
    }

    /// Reads as many values as there is room for.
    void ReadMany(CCompStream& stream, std::span<Number> values) {
        if (rule_.canRepeat) {
            std::ranges::generate(values, [&] { return Read(stream); });
            return;
        }
        if (values.empty()) return;
        if (rule_.fromBase && GetLeastBits() == 0) {
            std::ranges::fill(values, Read(stream));
            return;
        }
        const Number kept = rule_.fromBase ? 0 : std::numeric_limits<Number>::max();
        Number running = running_;
        Number* next = values.data();
        Number* const end = next + values.size();
        codes_.ReadWhile(stream, values.size(),
                         [&, base = rule_.base, scale = rule_.scale](const Code& code, uint64_t raw) {
                             running = (running & kept) + base + DifferenceOf(code, raw);
                             *next++ = running * scale;
                             return next != end;
                         });
        running_ = running;
        value_ = values.back();
    }

    // The value that was read last.
    Number GetValue() const { return value_; }
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(&value_, 1)); }
    bool IsNull() const { return rule_.hasNull && value_ == rule_.nullValue; }

private:
    /// The differences of one length code: start + factor * raw bits.
    struct Code {
        Number start = 0;
        int8_t factor = 0;
        uint8_t rawBits = kInvalidCode;
        uint8_t codeBits = 0;
        uint8_t allBits = 0;
    };

    static Code CodeOf(uint32_t lengthCode) {
        constexpr uint32_t kMaxRawBits = std::numeric_limits<Number>::digits;
        const uint32_t length = lengthCode >> 2;
        const uint32_t rawBits = length == 0 ? 0 : length - 1;
        if (rawBits > kMaxRawBits) return {};
        // Lengths that no difference has keep only the raw bits.
        Number magnitude = length == 0 || rawBits == kMaxRawBits ? 0 : Number{1} << rawBits;
        const bool isNegative = lengthCode & 2;
        if (isNegative) magnitude = ~magnitude;
        return {static_cast<Number>(magnitude << 1 | (lengthCode & 1)),
                static_cast<int8_t>(isNegative ? -2 : 2), static_cast<uint8_t>(rawBits)};
    }
    static Number DifferenceOf(const Code& code, uint64_t raw) {
        return code.start + static_cast<Number>(code.factor) * static_cast<Number>(raw);
    }

    SNumberRule<Number> rule_;
    CodeReader<Code> codes_;
    Number running_ = 0;
    Number value_ = 0;
};

using CNumLenDecompDispatcher = NumberCodec<uint32_t, Generation::first>;
using CNumLenDecompDispatcher2 = NumberCodec<uint32_t, Generation::second>;
using CNumLenDecompDispatcher64 = NumberCodec<uint64_t, Generation::second>;

/// Reads all values of a column that stands on its own. Numbers wrap while they are decoded, so that a column
/// of another width gives the same in all bits that both have.
template <class Number, Generation kGeneration>
std::vector<Number> ReadNumberColumn(CCompStream& stream, uint64_t count) {
    NumberCodec<Number, kGeneration> codec(stream);
    stream.ExpectItems(count, codec.GetLeastBits());
    std::vector<Number> values(CheckedCount(count, sizeof(Number)));
    codec.ReadMany(stream, values);
    return values;
}
