#pragma once

#include <cstdint>
#include <string_view>

// Checksums of bytes, of which there is one in each unit. No bytes give 0.

/// CRC-32/BZIP2.
uint32_t Hash32(std::u16string_view bytes);
/// Takes the table of CRC-64/XZ, but from the highest byte on, so the two differ.
uint64_t Hash64(std::u16string_view bytes);
