#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "blockdb/storage/writer/shape_writer.h"

// The parameters of field formats in their simplest form, without the flags and the id of the coding that
// they begin with in the second generation.
namespace writer {

/// `null` is the number that stands for none.
BitWriter WriteIntegerFormat(Generation generation, uint32_t digits, std::optional<int32_t> null);
BitWriter WriteDecimalFormat(Generation generation, uint32_t digits, uint32_t decimals,
                             std::optional<double> null);

/// How texts are stored and shown.
struct TextForm {
    uint32_t length = 64;            ///< in characters
    bool isPadded = false;           ///< shown with blanks on the right, up to the length
    bool isNumber = false;           ///< stored as an integer
    std::optional<uint32_t> null{};  ///< the integer that stands for none
};
BitWriter WriteTextFormat(Generation generation, const TextForm& form);
/// With the coordinates in units of `scale` from the offsets, which only the second generation has.
BitWriter WriteLineFormat(Generation generation, std::span<const Shape> lines, double scale,
                          double offsetX = 0, double offsetY = 0);

}  // namespace writer
