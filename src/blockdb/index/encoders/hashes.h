#pragma once

#include <cstdint>
#include <string_view>

// Checksums of bytes. Each unit holds one byte. The checksum of no bytes is 0.

/// CRC-32/BZIP2.
uint32_t Hash32(std::u16string_view bytes);
/// Uses the table of CRC-64/XZ, but from the highest byte on, so that the results differ.
uint64_t Hash64(std::u16string_view bytes);
