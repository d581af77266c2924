#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "blockdb/storage/writer/bit_writer.h"

namespace writer {

// The magic numbers of container files.
inline constexpr uint32_t kTableFile = 0x54475832;           ///< "TGX2"
inline constexpr uint32_t kSpatialIndexFile = 0x54474932;    ///< "TGI2"
inline constexpr uint32_t kAttributeIndexFile = 0x49445832;  ///< "IDX2"

inline constexpr uint32_t kUtf8 = 0x1FF;

struct ContainerHeader {
    uint32_t magic = kTableFile;
    uint32_t version = 512;
    GUID id = kNoGuid;
    uint32_t codePage = kUtf8;
};

struct Section {
    uint32_t tag;
    BitWriter bits;
};

/// A position in a file, always of the same length, so that sizes are known before positions.
void WriteOffset(BitWriter& bits, uint32_t offset);

/// The header, the directory of the sections and the sections themselves, each on a whole byte.
std::vector<std::byte> WriteContainer(const ContainerHeader& header, std::span<const Section> sections);

void Append(std::vector<std::byte>& file, const BitWriter& bits);

}  // namespace writer
