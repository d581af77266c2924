#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "framework/object/error.h"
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
    static constexpr uint32_t kIndexMagic = 0x49445832;     ///< "IDX2"
    static constexpr uint32_t kVersion = 512;

    GUID id = kNoGuid;
    uint32_t codePage = 0;
    CKtTagAddressIm tags;

    /// CNotSupportedException for another magic or version.
    static SContainerHeader Read(CCompStream& stream, uint32_t magic);
};

/// Reads the two ids by which a file beside a database says for which database it was made, if at all.
/// CNotSupportedException when it was made for another one.
void ExpectDatabase(CCompStream& stream, const GUID& databaseId);

/// Runs `read` over parameters that follow their length in bytes, and steps to their end. Too short a length
/// is malformed.
template <class Read>
auto ReadParameters(CCompStream& stream, Read read) {
    const uint32_t length = stream.ReadVarUInt(7);
    const uint64_t start = stream.GetBytePosition();
    auto result = read();
    const uint64_t consumed = stream.GetBytePosition() - start;
    if (consumed > length) ThrowStreamOverrun();
    stream.SkipBits(8 * (length - consumed));
    return result;
}
