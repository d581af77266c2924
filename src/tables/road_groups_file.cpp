#include "tables/road_groups_file.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "blockdb/storage/streams/byte_source.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/text/code_page.h"
#include "framework/util/little_endian.h"

// Either "STBL", the count and the speeds, or another word, the count, 0 and for each group the speed, a
// number nobody reads and the name: its length and as many bytes of the system's code page.

namespace {

constexpr uint32_t kSpeeds = 0x4C425453;  // "STBL"
constexpr uint32_t kSpeedsAndNames = 0x354524C4;

/// Reads a file from its start on, and throws CFileException when it ends too early.
class GroupsReader {
public:
    explicit GroupsReader(const std::u16string& path) : file_(OpenFileSource(path)) {}

    template <class Number>
    Number Read() {
        std::array<std::byte, sizeof(Number)> bytes;
        Fill(bytes);
        return LoadLittle<Number>(bytes.data());
    }
    std::u16string ReadName() {
        // Reading a length beyond the end of the file fails, but should not take so much memory first.
        std::string bytes(std::min<uint64_t>(Read<uint32_t>(), file_->GetLength()), '\0');
        Fill(std::as_writable_bytes(std::span(bytes)));
        return CStlocConv().ToUnicode(std::string_view(bytes).substr(0, bytes.find(char{})));
    }

private:
    void Fill(std::span<std::byte> bytes) {
        ReadExactly(*file_, position_, bytes);
        position_ += bytes.size();
    }

    std::unique_ptr<ByteSource> file_;
    uint64_t position_ = 0;
};

}  // namespace

CRoadGroupsInfoImpl::CRoadGroupsInfoImpl(const std::u16string& path) {
    AtPlace(path, [&] {
        GroupsReader file(path);
        const auto kind = file.Read<uint32_t>();
        const auto count = file.Read<uint32_t>();
        if (kind != kSpeeds && kind != kSpeedsAndNames) ThrowNotSupportedException();
        if (kind == kSpeedsAndNames && file.Read<uint32_t>() != 0) ThrowNotSupportedException();
        for (uint32_t i = 0; i < count; ++i) {
            const auto speed = file.Read<float>();
            Require(std::isfinite(speed), kXJInvalidContent, path,
                    u"A road group has a speed that is no number");
            if (kind == kSpeedsAndNames) file.Read<uint32_t>();
            AddGroup(speed, kind == kSpeedsAndNames ? file.ReadName() : u"");
        }
    });
}
