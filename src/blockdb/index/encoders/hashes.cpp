/*
 * Computes both checksums with one byte-wise loop over tables that are filled at compile time.
 */
#include "blockdb/index/encoders/hashes.h"

#include <array>

namespace {

// Entry n is what n in the highest byte becomes after eight shifts to the left. For n = 1 only the
// last shift drops a set bit, so that entry is the polynomial itself.
constexpr auto kTable32 = [] {
    constexpr uint32_t kPolynomial = 0x04C11DB7;
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < table.size(); ++byte) {
        uint32_t value = byte << 24;
        for (int bit = 0; bit < 8; ++bit)
            value = value << 1 ^ (value >> 31 ? kPolynomial : 0);
        table[byte] = value;
    }
    return table;
}();

// Bits leave at the low end here, so the polynomial itself is entry 0x80.
constexpr auto kTable64 = [] {
    constexpr uint64_t kReflectedPolynomial = 0xC96C5795D7870F42;
    std::array<uint64_t, 256> table{};
    for (uint64_t byte = 0; byte < table.size(); ++byte) {
        uint64_t value = byte;
        for (int bit = 0; bit < 8; ++bit)
            value = value >> 1 ^ (value & 1 ? kReflectedPolynomial : 0);
        table[byte] = value;
    }
    return table;
}();

template <class Value>
Value Hash(std::u16string_view bytes, const std::array<Value, 256>& table) {
    constexpr int kToHighestByte = 8 * (sizeof(Value) - 1);
    // Starting with all bits set makes leading zero bytes count; a value of 0 would stay 0, as
    // table[0] is 0.
    Value value = ~Value{0};
    for (const char16_t byte : bytes)
        value = value << 8 ^ table[(value >> kToHighestByte ^ byte) & 0xFF];
    return ~value;
}

}  // namespace

uint32_t Hash32(std::u16string_view bytes) {
    return Hash(bytes, kTable32);
}
uint64_t Hash64(std::u16string_view bytes) {
    return Hash(bytes, kTable64);
}
