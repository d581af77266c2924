/*
 * Builds number keys from the units of a text, with the first unit in the highest bits.
 */
#include "blockdb/index/encoders/text_keys.h"

uint32_t PackLowBytes(std::u16string_view units) {
    uint32_t key = 0;
    for (const char16_t unit : units.substr(0, 4))
        key = key << 8 | (unit & 0xFF);
    return key;
}

uint64_t ShiftDigits(std::u16string_view units, uint64_t shift, uint64_t limit) {
    uint64_t key = 0;
    for (const char16_t unit : units) {
        // In C++, shifting 64 bits by 64 or more is undefined, so the earlier digits are dropped
        // instead.
        key = (shift < 64 ? key << shift : 0) + (unit & 0x0F);
        if (key > limit) break;
    }
    return key;
}

uint64_t GetDigitShift(size_t units) {
    return units <= 4 ? 4 : units <= 6 ? 3 : units <= 8 ? 2 : 1;
}
