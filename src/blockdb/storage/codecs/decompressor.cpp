/*
 * Looks up the rule id of a compressed run in one of two tables, numbered for the first generation
 * and by GUID for the second, and makes a decoder for it. Dispatcher wraps a codec, which is
 * chosen at compile time, in the virtual interface, so that bulk calls loop inside the codec's own
 * type rather than through a virtual call per value. The codec holds the decoding state, and the
 * stream is passed in anew at each call; Start must therefore come before any decoding, and values
 * come in stream order.
 */
#include "blockdb/storage/codecs/decompressor.h"

#include <algorithm>
#include <cstring>

#include "blockdb/storage/codecs/codec.h"
#include "blockdb/storage/codecs/shape_codecs.h"
#include "blockdb/storage/codecs/small_codecs.h"
#include "blockdb/storage/codecs/text_codecs.h"

namespace {

/// Texts that can each be decoded on their own.
template <Generation kGeneration>
class SeparatedSymbolCodec {
public:
    void Start(CCompStream& stream) {
        index_.Read(stream, kGeneration, false);
        // The index must be read first, as the head of the symbols follows its last entry.
        symbols_.Start(stream);
        record_ = 0;
    }
    void Read(CCompStream& stream) {
        // Seek does not check the record itself, so reading past the last text has to stop here.
        if (record_ >= index_.GetCount()) ThrowPlainException();
        // Each text is sought by its own offset, so it does not matter where the text before ended
        // or where another decoder left the stream.
        index_.Seek(stream, record_++);
        symbols_.Read(stream);
    }
    std::span<const std::byte> GetBytes() const { return symbols_.GetBytes(); }

private:
    CSeparatedIndex index_;
    SymbolCodec<kGeneration> symbols_;
    uint32_t record_ = 0;
};

template <Codec T>
class Dispatcher final : public CDecompDispatcher {
public:
    void Start(CCompStream& stream) override { codec_.Start(stream); }

    SDecodedValue Decode(CCompStream& stream) override {
        codec_.Read(stream);
        // Codecs without IsNull leave `null` at its default, false.
        if constexpr (requires { codec_.IsNull(); })
            return {codec_.GetBytes(), codec_.IsNull()};
        else
            return {codec_.GetBytes()};
    }

    void DecodeFixed(CCompStream& stream, uint32_t width, std::span<std::byte> fields) override {
        if constexpr (ManyNumbersCodec<T>) {
            DecodeNumbers(stream, width, fields);
        } else {
            // A value shorter than `width` leaves the rest of its field as the caller had it.
            // `fields` has to hold whole fields, its size being a multiple of a `width` above
            // zero.
            for (size_t field = 0; field < fields.size(); field += width)
                Copy(Next(stream, width), fields.data() + field);
        }
    }

    void DecodeVariable(CCompStream& stream, uint32_t width, std::vector<std::byte>& values,
                        std::span<uint32_t> ends) override {
        // While decoding, the vector may be longer than its content; `size` counts the bytes that
        // are really filled.
        size_t size = values.size();
        uint32_t* end = ends.data();
        const auto append = [&](std::span<const std::byte> value) {
            if (value.size() > width) ThrowStreamOverrun();
            // Grows by the missing text plus kRoom. Starting empty, a text of 10 bytes makes 4106,
            // and the next 409 texts of that length fit without another resize. The sum is formed
            // in 64 bits so that CheckedCount sees it unwrapped.
            if (value.size() > values.size() - size)
                values.resize(CheckedCount(uint64_t{size} + value.size() + kRoom));
            Copy(value, values.data() + size);
            size += value.size();
            *end++ = static_cast<uint32_t>(size);
        };
        if constexpr (ManyTextsCodec<T>)
            codec_.ReadMany(stream, ends.size(), append);
        else
            for (size_t i = 0; i < ends.size(); ++i) {
                codec_.Read(stream);
                append(codec_.GetBytes());
            }
        // Cuts off the unused room, which would otherwise stay behind the last text as zeros.
        values.resize(size);
    }

private:
    /// Bytes that are reserved at once for the next texts. They are filled with zeros first, so more would
    /// only cost time.
    static constexpr size_t kRoom = 4096;

    /// Decodes chunk by chunk, as the codec reads many values faster than one by one.
    void DecodeNumbers(CCompStream& stream, uint32_t width, std::span<std::byte> fields) {
        using Value = typename T::Value;
        // All values have the same size here, so one check ahead of the loop serves for the whole
        // batch.
        if (width < sizeof(Value)) ThrowStreamOverrun();
        std::array<Value, 256> chunk;
        // 600 fields are read as chunks of 256, 256 and 88. The loop ends only when nothing is
        // left, so here too `fields` must be a multiple of `width`.
        while (!fields.empty()) {
            const std::span<Value> values =
                std::span(chunk).first(std::min(fields.size() / width, chunk.size()));
            codec_.ReadMany(stream, values);
            for (const Value& value : values) {
                // Copied bytewise because a field may start at any address, whatever alignment
                // Value needs.
                std::memcpy(fields.data(), &value, sizeof value);
                fields = fields.subspan(width);
            }
        }
    }

    std::span<const std::byte> Next(CCompStream& stream, uint32_t width) {
        codec_.Read(stream);
        const std::span<const std::byte> value = codec_.GetBytes();
        if (value.size() > width) ThrowStreamOverrun();
        return value;
    }
    static void Copy(std::span<const std::byte> value, std::byte* field) {
        if (!value.empty()) std::memcpy(field, value.data(), value.size());
    }

    T codec_;
};

template <Codec T>
std::unique_ptr<CDecompDispatcher> Make() {
    return std::make_unique<Dispatcher<T>>();
}

constexpr Generation kFirst = Generation::first;
constexpr Generation kSecond = Generation::second;

template <template <Generation> class ValueCodec, Generation kGeneration, RunRule kRule>
std::unique_ptr<CDecompDispatcher> MakeRuns() {
    return Make<RunLengthCodec<ValueCodec<kGeneration>, kGeneration, kRule>>();
}

using Maker = std::unique_ptr<CDecompDispatcher> (*)();

struct FirstRule {
    uint32_t id;
    Maker make;
};
// The entries are plain function pointers, so a codec is constructed only for the rule that is
// asked for.
constexpr auto kFirstRules = std::to_array<FirstRule>({
    {1, Make<NumberCodec<uint32_t, kFirst>>},
    {2, Make<SymbolCodec<kFirst>>},
    {3, Make<WordCodec<kFirst>>},
    {4, Make<FloatCodec<kFirst>>},
    {5, Make<FrequentWordCodec<kFirst>>},
    {6, Make<TwoStreamNumberCodec>},
    {11, Make<NumberRunCodec<kFirst>>},
    {12, MakeRuns<SymbolCodec, kFirst, RunRule::symbols>},
    {13, MakeRuns<WordCodec, kFirst, RunRule::words>},
    {15, MakeRuns<FrequentWordCodec, kFirst, RunRule::frequentWords>},
    {21, Make<StringRangeCodec<kFirst>>},
    {22, Make<NumberPairCodec<kFirst>>},
    {71, Make<PointCodec<kFirst>>},
    {202, Make<SeparatedSymbolCodec<kFirst>>},
});

struct SecondRule {
    GUID id;
    Maker make;
    ValueKind values = ValueKind::fixed;
};
constexpr auto kSecondRules = std::to_array<SecondRule>({
    {rules::kNumbers, Make<NumberCodec<uint32_t, kSecond>>},
    {rules::kNumbers64, Make<NumberCodec<uint64_t, kSecond>>, ValueKind::number64},
    {rules::kSymbols, Make<SymbolCodec<kSecond>>, ValueKind::variable},
    {rules::kWords, Make<WordCodec<kSecond>>, ValueKind::variable},
    {rules::kFloats, Make<FloatCodec<kSecond>>},
    {rules::kFrequentWords, Make<FrequentWordCodec<kSecond>>, ValueKind::variable},
    {rules::kNumberRuns, Make<NumberRunCodec<kSecond>>},
    {rules::kNumberRuns64, Make<NumberRunCodec<kSecond, uint64_t>>, ValueKind::number64},
    {rules::kSymbolRuns, MakeRuns<SymbolCodec, kSecond, RunRule::symbols>, ValueKind::variable},
    {rules::kWordRuns, MakeRuns<WordCodec, kSecond, RunRule::words>, ValueKind::variable},
    {rules::kFrequentWordRuns, MakeRuns<FrequentWordCodec, kSecond, RunRule::frequentWords>,
     ValueKind::variable},
    {rules::kStringRanges, Make<StringRangeCodec<kSecond>>},
    {rules::kNumberPairs, Make<NumberPairCodec<kSecond>>},
    {rules::kPoints, Make<PointCodec<kSecond>>},
    {rules::kSeparatedSymbols, Make<SeparatedSymbolCodec<kSecond>>, ValueKind::variable},
});

// Searches linearly and takes the first match, so an id should stand in a table only once.
template <class Rules, class Id>
std::unique_ptr<CDecompDispatcher> Create(const Rules& rules, const Id& id) {
    const auto rule = std::ranges::find(rules, id, &Rules::value_type::id);
    if (rule == rules.end()) ThrowNotSupportedException();
    return rule->make();
}

}  // namespace

std::unique_ptr<CDecompDispatcher> CreateDecompDispatcher(uint32_t ruleId) {
    return Create(kFirstRules, ruleId);
}

std::unique_ptr<CDecompDispatcher> CreateDecompDispatcher(const GUID& ruleId) {
    return Create(kSecondRules, ruleId);
}

ValueKind GetValueKind(const GUID& ruleId) {
    const auto rule = std::ranges::find(kSecondRules, ruleId, &SecondRule::id);
    return rule == kSecondRules.end() ? ValueKind::fixed : rule->values;
}
