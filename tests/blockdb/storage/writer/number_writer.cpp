/*
 * Codes numbers as differences, each split into a code for its length, sign and lowest bit, and
 * the raw bits that are left. The constructor has to see all values first, since the tree is built
 * from the counts of their codes. WriteNext then writes one value a call, in the order given.
 */
#include "blockdb/storage/writer/number_writer.h"

#include <algorithm>
#include <bit>

namespace writer {

NumberWriter::NumberWriter(const std::vector<uint64_t>& values, NumberRule rule) : rule_(rule) {
    uint64_t before = 0;
    for (const uint64_t value : values) {
        const uint64_t unscaled = value / rule.scale.value_or(1);
        if (rule.repeats && unscaled == before) {
            values_.push_back({true});
            continue;
        }
        // The subtraction wraps, and the cast gives the result its sign back: from 5 to 3 the
        // distance is 2^64 - 2, which becomes -2.
        const uint64_t distance = unscaled - rule.base.value_or(before);
        const int64_t difference =
            rule.is64Bit ? static_cast<int64_t>(distance) : static_cast<int32_t>(distance);
        before = unscaled;

        // The lowest bit is kept apart, and of a negative number the complement is stored.
        const bool isNegative = difference < 0;
        // 5 gives magnitude 2, length 2 and code 4 * 2 + 1 = 9; -5 gives the same magnitude and
        // code 11. Length 0 covers -2 to 1.
        const auto magnitude = static_cast<uint64_t>(isNegative ? ~(difference >> 1) : difference >> 1);
        const auto length = static_cast<uint32_t>(std::bit_width(magnitude));
        const uint32_t code = 4 * length + 2 * isNegative + (difference & 1);
        values_.push_back({false, code, magnitude});
        codes_.push_back(code);
    }
    // SymbolOf takes the position in this list as the symbol, so the list must be sorted, free of
    // duplicates and complete before symbols are counted.
    std::ranges::sort(codes_);
    codes_.erase(std::unique(codes_.begin(), codes_.end()), codes_.end());
    for (const Value& value : values_)
        if (!value.repeats) tree_.Count(SymbolOf(value.code));
    tree_.Build(rule.tree);
}

uint32_t NumberWriter::SymbolOf(uint32_t code) const {
    if (rule_.codeTable == CodeTable::none) return code;
    return static_cast<uint32_t>(std::ranges::lower_bound(codes_, code) - codes_.begin());
}

void NumberWriter::WriteHead(BitWriter& bits) {
    const auto writeOptional = [&](std::optional<uint64_t> number) {
        bits.WriteBit(number.has_value());
        if (number) bits.WriteVarUInt(*number, 5);
    };
    bits.WriteBit(rule_.repeats);
    writeOptional(rule_.null);
    writeOptional(rule_.base);
    writeOptional(rule_.scale);
    bits.WriteBit(rule_.codeTable == CodeTable::none);
    tree_.WriteHead(bits, rule_.generation);
    if (rule_.codeTable == CodeTable::none) return;
    if (rule_.generation == Generation::second) return WriteNumberTable(bits, codes_);
    if (rule_.codeTable == CodeTable::numbers) return WriteFirstTable(bits, codes_);
    std::vector<std::string> entries;
    // Codes reach at most 4 * 62 + 3 = 251, so an entry holds one byte, or none for code 0.
    for (uint32_t code : codes_) {
        std::string& entry = entries.emplace_back();
        for (; code != 0; code >>= 8)
            entry += static_cast<char>(code);
    }
    WriteFirstTable(bits, entries);
}

void NumberWriter::WriteNext(BitWriter& bits) {
    const Value& value = values_.at(next_++);
    if (rule_.repeats) bits.WriteBit(value.repeats);
    if (value.repeats) return;
    tree_.WriteSymbol(bits, SymbolOf(value.code));
    // With length 1 the magnitude can only be 1, so the symbol alone tells it.
    const uint32_t length = value.code / 4;
    if (length > 1) bits.WriteBits(value.raw, length - 1);  // without the leading one
}

}  // namespace writer
