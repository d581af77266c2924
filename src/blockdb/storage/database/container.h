#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

/// The tag directory of a container file: where each section begins.
class CKtTagAddressIm {
public:
    void Read(CCompStream& stream);

    /// Positions the stream at a section. False when the file has none with this number.
    bool Seek(CCompStream& stream, uint32_t section) const;
    /// As above; CNotSupportedException when there is none.
    void Require(CCompStream& stream, uint32_t section) const;

private:
    struct Entry {
        GUID tag;
        uint32_t offset;
    };
    std::vector<Entry> entries_;
};

/// The front of a container file:
///
///     magic, version        32 bits each
///     id of the file        16 bytes
///     code page             32 bits
///     offset of the tags    var-int
struct SContainerHeader {
    static constexpr uint32_t kDatabaseMagic = 0x54475832;  ///< "TGX2"
    static constexpr uint32_t kSpatialMagic = 0x54474932;   ///< "TGI2"
    static constexpr uint32_t kVersion = 512;

    GUID id = kNoGuid;
    uint32_t codePage = 0;
    CKtTagAddressIm tags;

    /// CNotSupportedException for another magic or version.
    static SContainerHeader Read(CCompStream& stream, uint32_t magic);
};
