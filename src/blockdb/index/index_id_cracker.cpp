/*
 * Sets up how keys are split into index block and sub-key, and translates size codes.
 */
#include "blockdb/index/index_id_cracker.h"

#include <bit>

#include "framework/object/error.h"

CKTIndIDCrackerI CreateIndIDCracker(uint32_t blockSize) {
    Require(blockSize != 0, kXJUnexpected);
    CKTIndIDCrackerI cracker;
    cracker.blockSize_ = blockSize;
    // A size of 4096 gives a shift of 12; a size of 100 leaves it at 0, so that Split divides.
    if (std::has_single_bit(blockSize)) cracker.shift_ = static_cast<uint32_t>(std::countr_zero(blockSize));
    return cracker;
}

uint32_t IndIDBlockSizeFromCode(uint32_t code) {
    switch (code) {
        case 0: return 65536;
        case 1: return 256;
        case 2: return 4096;
        case 3: return 64;
        case 4: return 16;
        case 10: return 100;
        case 100: return 1;
        default: return 0;
    }
}
