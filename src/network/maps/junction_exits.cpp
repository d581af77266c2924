/*
 * Checks the header and loads the whole bitmap at once, so lookups need no file access.
 */
#include "network/maps/junction_exits.h"

#include <array>
#include <string>

#include "framework/object/error.h"
#include "framework/util/little_endian.h"

namespace {

constexpr uint32_t kMagic = 0x54495845;  // "EXIT"

}  // namespace

CExitsManager::CExitsManager(ByteSource& file) {
    std::array<std::byte, 8> head;
    ReadExactly(file, 0, head);
    if (LoadLittle<uint32_t>(&head[0]) != kMagic) ThrowStreamOverrun();
    junctions_ = LoadLittle<uint32_t>(&head[4]);

    // Rounded up: 9 junctions take 2 bytes.
    const uint64_t bytes = (uint64_t{junctions_} + 7) / 8;
    // Comes before the resize, so a damaged count cannot claim more memory than the file has
    // bytes.
    if (head.size() + bytes > file.GetLength())
        ThrowFileException(CFileException::endOfFile, -1, file.GetPath());
    bits_.resize(bytes);
    ReadExactly(file, head.size(), bits_);
}
