#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <vector>

#include "blockdb/storage/writer/bit_writer.h"

namespace writer {

enum class FirstIndexKind : uint32_t { plain = 1, aggregated, bitmap };

/// An index of the first generation: which blocks of a table have records with a key.
struct FirstIndex {
    FirstIndexKind kind = FirstIndexKind::plain;
    bool isDense = false;          ///< index blocks without keys are written, too, and need no numbers
    bool hasShortNumbers = false;  ///< of 16 bits
    uint32_t blockSize = 256;      ///< one of those that have a code
    std::map<uint64_t, std::vector<uint32_t>> lists{};
};

std::vector<std::byte> WriteFirstIndex(const FirstIndex& index);

}  // namespace writer
