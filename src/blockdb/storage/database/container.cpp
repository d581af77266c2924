/*
 * Reads the front of a container file and its tag directory, through which sections are then found
 * by number. SContainerHeader::Read checks magic and version, then follows an offset to the tags,
 * so the stream ends up behind them.
 */
#include "blockdb/storage/database/container.h"

#include <algorithm>

void CKtTagAddressIm::Read(CCompStream& stream) {
    // 16 bytes of tag and at least 2 of offset.
    constexpr uint64_t kMinEntryBits = 18 * 8;
    const uint32_t count = stream.ReadVarUInt(7);
    stream.ExpectItems(count, kMinEntryBits);
    entries_.clear();
    for (uint32_t i = 0; i < count; ++i) {
        const GUID tag = stream.ReadGuid();
        entries_.push_back({tag, stream.ReadVarUInt(15)});
    }
}

bool CKtTagAddressIm::Seek(CCompStream& stream, uint32_t section) const {
    // A section number is looked up as a tag with only `data1` set; the first match wins.
    const auto entry = std::ranges::find(entries_, GUID{.data1 = section}, &Entry::tag);
    if (entry == entries_.end()) return false;
    stream.Seek(entry->offset);
    return true;
}

void CKtTagAddressIm::Require(CCompStream& stream, uint32_t section) const {
    if (!Seek(stream, section)) ThrowNotSupportedException();
}

SContainerHeader SContainerHeader::Read(CCompStream& stream, uint32_t magic) {
    stream.Seek(0);
    if (stream.ReadU32() != magic || stream.ReadU32() != kVersion) ThrowNotSupportedException();
    SContainerHeader header;
    header.id = stream.ReadGuid();
    header.codePage = stream.ReadU32();
    stream.Seek(stream.ReadVarUInt(15));
    header.tags.Read(stream);
    return header;
}

void ExpectDatabase(CCompStream& stream, const GUID& databaseId) {
    const GUID id = stream.ReadGuid();
    const GUID secondId = stream.ReadGuid();  // a database has only one
    // An empty first id is accepted: the file names no database.
    if ((id != kNoGuid && id != databaseId) || secondId != kNoGuid) ThrowNotSupportedException();
}
