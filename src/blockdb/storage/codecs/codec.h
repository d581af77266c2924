#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

#include "blockdb/storage/streams/comp_stream.h"

/// No value is longer, whatever a file allows: texts are made of parts that each take only a few bits, so a
/// small file could fill the memory with one of them.
inline constexpr uint32_t kMaxValueBytes = 1 << 20;

/// The number that the first bytes of a value hold. Missing bytes count as zeros.
template <class Number>
Number LoadNumber(std::span<const std::byte> bytes) {
    Number number = 0;
    if (!bytes.empty()) std::memcpy(&number, bytes.data(), std::min(bytes.size(), sizeof number));
    return number;
}

/// Reads many numbers at once, faster than one by one.
template <class T>
concept ManyNumbersCodec = requires(T codec, CCompStream& stream, std::span<typename T::Value> values) {
    codec.ReadMany(stream, values);
    { codec.IsNull() } -> std::same_as<bool>;
};

/// Hands many texts at once to a function, faster than one by one.
template <class T>
concept ManyTextsCodec = requires(T codec, CCompStream& stream, size_t count,
                                  void (*take)(typename T::Value text)) {
    codec.ReadMany(stream, count, take);
};

/// Decodes a run of values: Start reads its head, Read the next value, and GetBytes holds that value. A codec
/// that can read many at once says so by the type `Value`.
template <class T>
concept Codec = requires(T codec, CCompStream& stream) {
    codec.Start(stream);
    codec.Read(stream);
    { codec.GetBytes() } -> std::same_as<std::span<const std::byte>>;
    requires(!requires { typename T::Value; }) || ManyNumbersCodec<T> || ManyTextsCodec<T>;
};
