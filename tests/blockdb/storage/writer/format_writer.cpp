/*
 * Builds the parameter bytes of integer, decimal, text and line fields for either generation. The
 * second uses groups of 7 bits and writes a null value without marking its presence. The first
 * starts with a version, uses groups of 5 bits and puts a bit before an optional null. Field order
 * differs as well, so each function has a separate branch for each generation.
 */
#include "blockdb/storage/writer/format_writer.h"

#include <algorithm>

namespace writer {

BitWriter WriteIntegerFormat(Generation generation, uint32_t digits, std::optional<int32_t> null) {
    BitWriter bits;
    if (generation == Generation::second) {
        if (null) bits.WriteU32(static_cast<uint32_t>(*null));
        bits.WriteVarUInt(digits, 7);
        return bits;
    }
    bits.WriteVarUInt(0, 5);  // version
    bits.WriteBit(null.has_value());
    // The cast to 32 bits keeps negative numbers short: -1 becomes 4294967295 and takes 7 groups,
    // where sign extension to 64 bits would take 13.
    if (null) bits.WriteVarUInt(static_cast<uint32_t>(*null), 5);
    bits.WriteVarUInt(digits, 5);
    return bits;
}

BitWriter WriteDecimalFormat(Generation generation, uint32_t digits, uint32_t decimals,
                             std::optional<double> null) {
    BitWriter bits;
    if (generation == Generation::second) {
        if (null) bits.WriteDouble(*null);
        bits.WriteVarUInt(digits, 7);
        bits.WriteVarUInt(decimals, 7);
        return bits;
    }
    bits.WriteVarUInt(0, 5);  // version
    bits.WriteBit(null.has_value());
    if (null) bits.WriteDouble(*null);
    // Decimals come before digits here, the other way round than in the second generation.
    bits.WriteVarUInt(decimals, 5);
    bits.WriteVarUInt(digits, 5);
    return bits;
}

// The second generation ignores `isNumber`, so a null is written whenever it is set. In the first,
// a null of a text that is not stored as a number is dropped.
BitWriter WriteTextFormat(Generation generation, const TextForm& form) {
    BitWriter bits;
    if (generation == Generation::second) {
        if (form.null) bits.WriteVarUInt(*form.null, 7);
        if (form.isPadded) bits.WriteBytes("  ");  // for the left and the right
        bits.WriteVarUInt(form.length, 7);
        return bits;
    }
    constexpr uint32_t kPadRight = 0x10;
    bits.WriteVarUInt(0, 5);  // version
    bits.WriteVarUInt(form.isPadded ? kPadRight : 0, 5);
    bits.WriteVarUInt(form.length, 5);
    if (form.isPadded) bits.WriteBytes("  ");
    bits.WriteBit(form.isNumber);
    if (!form.isNumber) return bits;
    bits.WriteBit(form.null.has_value());
    if (form.null) bits.WriteVarUInt(*form.null, 5);
    return bits;
}

// Both maxima are for a single line, with points summed over its parts: parts of 3 and 4 points
// count as 2 parts and 7 points. They start at 1, so they never fall to zero, even without lines.
// The first generation leaves out the offsets.
BitWriter WriteLineFormat(Generation generation, std::span<const Shape> lines, double scale, double offsetX,
                          double offsetY) {
    Extent extent;
    size_t mostParts = 1;
    size_t mostPoints = 1;
    for (const Shape& line : lines) {
        size_t points = 0;
        for (const std::vector<Point>& part : line)
            points += part.size();
        extent.Include(line);
        mostParts = std::max(mostParts, line.size());
        mostPoints = std::max(mostPoints, points);
    }
    const auto& [least, most] = extent;

    BitWriter bits;
    if (generation == Generation::second) {
        constexpr uint32_t kLine = 50;
        bits.WriteVarUInt(kLine, 7);
        bits.WriteVarUInt(mostParts, 7);
        bits.WriteVarUInt(mostPoints, 7);
        for (const double number : {1.0, scale, offsetX, offsetY})
            bits.WriteDouble(number);
        // Fixed 32 bits hold negative coordinates in two's complement.
        for (const int32_t side : {least.x, least.y, most.x, most.y})
            bits.WriteU32(static_cast<uint32_t>(side));
        return bits;
    }
    constexpr uint32_t kLine = 1;
    bits.WriteVarUInt(0, 5);  // version
    bits.WriteVarUInt(mostParts, 5);
    bits.WriteVarUInt(mostPoints, 5);
    bits.WriteBit(true);  // of one kind
    bits.WriteVarUInt(kLine, 5);
    bits.WriteDouble(scale);
    // The far sides lie just outside.
    for (const int32_t side : {least.x, least.y, most.x + 1, most.y + 1})
        bits.WriteVarUInt(static_cast<uint32_t>(side), 5);
    return bits;
}

}  // namespace writer
