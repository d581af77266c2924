/*
 * Supplies bytes by position from either a file or a block of memory behind one interface. Neither
 * source keeps a current position, so reads may come in any order. A short read is an ordinary
 * answer here; callers that need every byte go through the exact read, which turns it into an
 * exception.
 */
#include "blockdb/storage/streams/byte_source.h"

#include <algorithm>
#include <cstring>

#include "framework/object/error.h"
#include "platform/file.h"

namespace {

class FileSource final : public ByteSource {
public:
    explicit FileSource(std::u16string_view path) : file_(path, CFile::readOnly | CFile::denyWrite) {
        // The length is asked once, at opening; the file is opened with writing denied to others.
        length_ = file_.GetLength();
    }

    size_t ReadAt(uint64_t position, std::span<std::byte> bytes) override {
        return file_.ReadAt(position, bytes.data(), bytes.size());
    }
    uint64_t GetLength() const override { return length_; }
    std::u16string_view GetPath() const override { return file_.GetPath(); }

private:
    CFile file_;
    uint64_t length_ = 0;
};

class MemorySource final : public ByteSource {
public:
    MemorySource(std::span<const std::byte> bytes, std::u16string path)
        : bytes_(bytes), path_(std::move(path)) {}

    size_t ReadAt(uint64_t position, std::span<std::byte> bytes) override {
        // Compared in 64 bits before the position is narrowed, and needed because a subspan that
        // starts past the end is undefined. With 10 bytes, a read of 4 at position 8 gives 2.
        if (position >= bytes_.size()) return 0;
        const auto rest = bytes_.subspan(static_cast<size_t>(position));
        const size_t count = std::min(rest.size(), bytes.size());
        // An empty span may have a null pointer, which memcpy must not get even for zero bytes.
        if (count > 0) std::memcpy(bytes.data(), rest.data(), count);
        return count;
    }
    uint64_t GetLength() const override { return bytes_.size(); }
    std::u16string_view GetPath() const override { return path_; }

private:
    std::span<const std::byte> bytes_;
    std::u16string path_;
};

}  // namespace

void ReadExactly(ByteSource& file, uint64_t position, std::span<std::byte> bytes) {
    if (file.ReadAt(position, bytes) < bytes.size())
        ThrowFileException(CFileException::endOfFile, -1, file.GetPath());
}

std::unique_ptr<ByteSource> OpenFileSource(std::u16string_view path) {
    return std::make_unique<FileSource>(path);
}

std::unique_ptr<ByteSource> MakeMemorySource(std::span<const std::byte> bytes, std::u16string path) {
    return std::make_unique<MemorySource>(bytes, std::move(path));
}
