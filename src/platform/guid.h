#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

/// A 16-byte identifier in its usual layout. Files hold it field by field, numbers little-endian.
struct GUID {
    uint32_t data1 = 0;
    uint16_t data2 = 0;
    uint16_t data3 = 0;
    std::array<uint8_t, 8> data4{};

    friend constexpr bool operator==(const GUID&, const GUID&) = default;
};

/// The identifier that stands for none: all bits set.
inline constexpr GUID kNoGuid{0xFFFFFFFF, 0xFFFF, 0xFFFF, {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};

/// Reads an identifier from its 32 hexadecimal digits. Braces and dashes may stand anywhere between them.
template <class Char>
constexpr std::optional<GUID> ParseGuid(std::basic_string_view<Char> text) {
    std::array<uint8_t, 16> bytes{};
    size_t digits = 0;
    for (const Char c : text) {
        if (c == '{' || c == '}' || c == '-') continue;
        const int digit = c >= '0' && c <= '9'   ? c - '0'
                          : c >= 'A' && c <= 'F' ? c - 'A' + 10
                          : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                                 : -1;
        if (digit < 0 || digits == 2 * bytes.size()) return std::nullopt;
        uint8_t& byte = bytes[digits++ / 2];
        byte = static_cast<uint8_t>(byte << 4 | digit);
    }
    if (digits != 2 * bytes.size()) return std::nullopt;
    GUID id{static_cast<uint32_t>(bytes[0]) << 24 | static_cast<uint32_t>(bytes[1]) << 16 |
                static_cast<uint32_t>(bytes[2]) << 8 | bytes[3],
            static_cast<uint16_t>(bytes[4] << 8 | bytes[5]),
            static_cast<uint16_t>(bytes[6] << 8 | bytes[7]),
            {}};
    for (size_t i = 0; i < id.data4.size(); ++i)
        id.data4[i] = bytes[8 + i];
    return id;
}

/// "F8B66023-5850-11D7-B321-008048DB11DE"_guid
consteval GUID operator""_guid(const char* text, size_t length) {
    return ParseGuid(std::string_view(text, length)).value();
}
