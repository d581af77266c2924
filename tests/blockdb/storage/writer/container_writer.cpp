/*
 * Puts separately built sections behind a header and a directory that gives the tag and the
 * position of each. Directory entries have a fixed size, so the first position can be worked out
 * before any entry is written, and the others follow from the byte counts.
 */
#include "blockdb/storage/writer/container_writer.h"

namespace writer {

// Three groups of 15 bits and a continuation bit make 6 bytes for any offset, even 0.
void WriteOffset(BitWriter& bits, uint32_t offset) {
    constexpr uint32_t kGroupBits = 15;
    constexpr uint32_t kMaxGroups = 3;
    bits.WriteVarUInt(offset, kGroupBits, kMaxGroups);
}

void Append(std::vector<std::byte>& file, const BitWriter& bits) {
    file.insert(file.end(), bits.GetBytes().begin(), bits.GetBytes().end());
}

std::vector<std::byte> WriteContainer(const ContainerHeader& header, std::span<const Section> sections) {
    // The fields before the directory take 4 + 4 + 16 + 4 bytes, and this offset itself 2.
    constexpr uint32_t kDirectoryStart = 30;
    // A GUID of 16 bytes and an offset of 6.
    constexpr uint32_t kEntryBytes = 22;
    BitWriter front;
    front.WriteU32(header.magic);
    front.WriteU32(header.version);
    front.WriteGuid(header.id);
    front.WriteU32(header.codePage);
    front.WriteVarUInt(kDirectoryStart, 15);

    front.WriteVarUInt(sections.size(), 7);
    // With three sections the first one begins at 30 + 1 + 3 * 22 = 97.
    uint32_t offset = front.GetByteCount() + static_cast<uint32_t>(sections.size()) * kEntryBytes;
    for (const Section& section : sections) {
        front.WriteGuid(GUID{.data1 = section.tag});
        WriteOffset(front, offset);
        offset += section.bits.GetByteCount();
    }

    std::vector<std::byte> file = front.GetBytes();
    for (const Section& section : sections)
        Append(file, section.bits);
    return file;
}

}  // namespace writer
