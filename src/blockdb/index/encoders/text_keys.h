#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// Keys that are made of the units of a text, for indexes of both generations. These count characters beyond
// U+FFFF differently, which is up to the callers.

/// The low bytes of the first four units.
uint32_t PackLowBytes(std::u16string_view units);
/// The digits of a house number or code, each `shift` bits above the next one, until the key exceeds `limit`.
uint64_t ShiftDigits(std::u16string_view units, uint64_t shift, uint64_t limit);
/// The shift for texts of any length: the longer they are, the smaller.
uint64_t GetDigitShift(size_t units);
