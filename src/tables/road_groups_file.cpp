#include "tables/road_groups_file.h"

#include <bit>

#include "blockdb/storage/streams/comp_stream.h"
#include "framework/object/error.h"
#include "framework/text/code_page.h"
#include "platform/file_status.h"

// Either "STBL", the count and the speeds, or another word, the count, 0 and for each group the speed, a
// number nobody reads and the name: its length and as many bytes of the system's code page.

namespace {

constexpr uint32_t kSpeeds = 0x4C425453;  // "STBL"
constexpr uint32_t kSpeedsAndNames = 0x354524C4;

std::u16string ReadName(CCompStream& stream) {
    const uint32_t length = stream.ReadU32();
    stream.ExpectItems(length, 8);
    std::string bytes(length, '\0');
    stream.ReadBytes(std::as_writable_bytes(std::span(bytes)));
    return CStlocConv().ToUnicode(std::string_view(bytes).substr(0, bytes.find(char{})));
}

}  // namespace

CRoadGroupsInfoImpl::CRoadGroupsInfoImpl(const std::u16string& path) {
    ThrowIfFalse(GetFileStatus(path).has_value(), kXJFileNotFound, path);
    CCompStream stream(path);
    const uint32_t kind = stream.ReadU32();
    const uint32_t count = stream.ReadU32();
    if (kind != kSpeeds && kind != kSpeedsAndNames) ThrowNotSupportedException();
    if (kind == kSpeedsAndNames && stream.ReadU32() != 0) ThrowNotSupportedException();
    stream.ExpectItems(count, kind == kSpeeds ? 32 : 96);
    for (uint32_t i = 0; i < count; ++i) {
        Group& group = groups_.emplace_back(Group{std::bit_cast<float>(stream.ReadU32()), {}});
        if (kind == kSpeeds) continue;
        stream.ReadU32();
        group.name = ReadName(stream);
    }
}

std::optional<float> CRoadGroupsInfoImpl::GetSpeed(uint32_t group) const {
    if (group >= groups_.size()) return std::nullopt;
    return groups_[group].speed;
}

std::u16string_view CRoadGroupsInfoImpl::GetName(uint32_t group) const {
    return group < groups_.size() ? std::u16string_view(groups_[group].name) : std::u16string_view();
}

bool CRoadGroupsInfoImpl::SetSpeed(uint32_t group, float speed) {
    if (group >= groups_.size()) return false;
    groups_[group].speed = speed;
    return true;
}
