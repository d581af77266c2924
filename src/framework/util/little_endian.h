#pragma once

#include <bit>
#include <cstring>
#include <type_traits>

// Numbers as files store them, least significant byte first, at any address.

static_assert(std::endian::native == std::endian::little, "stored numbers are copied as they are");

template <class Number>
requires std::is_arithmetic_v<Number> Number LoadLittle(const void* bytes) {
    Number value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

template <class Number>
requires std::is_arithmetic_v<Number>
void StoreLittle(void* bytes, Number value) {
    std::memcpy(bytes, &value, sizeof value);
}
