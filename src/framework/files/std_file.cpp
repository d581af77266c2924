/*
 * Adapts the platform's CFile to the engine's 32-bit file interface and adds a variant with a
 * small read-ahead buffer. In that variant the system file may stand further on than its reader,
 * and readAhead_ views the buffered bytes between the two positions. Reads use up this view first;
 * writes, seeks and length changes move the system file back before they act.
 */
#include "framework/files/std_file.h"

#include <algorithm>
#include <limits>

#include "platform/file_status.h"
#include "platform/paths.h"

// Only an offset from the beginning is taken as unsigned: there -1 means 4294967295, while -10
// from position 4 gives -6.
int64_t SeekTarget(int32_t offset, SeekFrom from, uint64_t position, uint64_t length) {
    switch (from) {
        case SeekFrom::begin: return static_cast<uint32_t>(offset);
        case SeekFrom::current: return static_cast<int64_t>(position) + offset;
        case SeekFrom::end: return static_cast<int64_t>(length) + offset;
    }
    ThrowNotSupportedException();
}

void CMyStdFile::Open(std::u16string_view path, uint32_t flags, uint32_t attributes) {
    Abort();
    file_ = CFile(path, flags);
    if (!(flags & CFile::create)) return;
    try {
        SetFileStatus(path, {.attributes = attributes});
    } catch (const CFileException&) {
        // A file that existed before stays in place; only one that this call brought into being is
        // deleted, and that after it is closed.
        const bool isNew = file_.IsNew();
        file_.Abort();
        if (isNew) platform::Delete(path);
        throw;
    }
}

uint32_t CMyStdFile::Read(void* buffer, uint32_t count) {
    return static_cast<uint32_t>(file_.Read(buffer, count));
}

void CMyStdFile::Write(const void* buffer, uint32_t count) {
    file_.Write(buffer, count);
}

uint32_t CMyStdFile::Seek(int32_t offset, SeekFrom from) {
    const uint64_t position = from == SeekFrom::current ? file_.GetPosition() : 0;
    const uint64_t length = from == SeekFrom::end ? file_.GetLength() : 0;
    const int64_t target = SeekTarget(offset, from, position, length);
    // Tested before the system file moves, so a target that is too large leaves the position
    // alone: 4294967295 still passes, 4294967296 throws.
    if (target > std::numeric_limits<uint32_t>::max())
        ThrowFileException(CFileException::badSeek, -1, file_.GetPath());
    return static_cast<uint32_t>(file_.Seek(target, SeekFrom::begin));
}

void CMyStdFile::Flush() {
    file_.Flush();
}

void CMyStdFile::Abort() noexcept {
    file_.Abort();
}

void CMyStdFile::Close() {
    file_.Close();
}

void CMyStdFile::SetLength(uint32_t length) {
    file_.SetLength(length);
}

bool CMyStdFile::GetFilePath(CMyString& path) const {
    if (file_.IsOpen()) path = file_.GetPath();
    return file_.IsOpen();
}

size_t CMyStdCachedFile::TakeReadAhead(std::byte* buffer, size_t count) {
    const size_t taken = std::min(count, readAhead_.size());
    std::ranges::copy(readAhead_.first(taken), buffer);
    readAhead_ = readAhead_.subspan(taken);
    return taken;
}

void CMyStdCachedFile::DropReadAhead() {
    if (readAhead_.empty()) return;
    // When the reader has taken 10 of 256 bytes read ahead, the system file goes back by the
    // remaining 246.
    file_.Seek(-static_cast<int64_t>(readAhead_.size()), SeekFrom::current);
    readAhead_ = {};
}

uint32_t CMyStdCachedFile::Read(void* buffer, uint32_t count) {
    auto* bytes = static_cast<std::byte*>(buffer);
    size_t done = TakeReadAhead(bytes, count);
    // More than 256 missing bytes go straight into the caller's memory. The view is used up by
    // then, so the order of bytes holds: with 100 buffered and 500 asked, 400 are read directly.
    if (count - done > kBufferSize) {
        done += file_.Read(bytes + done, count - done);
    } else if (done < count) {
        // Near the end of the file the view covers just the bytes that arrived, so the sum comes
        // out short there.
        readAhead_ = {buffer_.data(), file_.Read(buffer_.data(), kBufferSize)};
        done += TakeReadAhead(bytes + done, count - done);
    }
    return static_cast<uint32_t>(done);
}

void CMyStdCachedFile::Write(const void* buffer, uint32_t count) {
    DropReadAhead();
    CMyStdFile::Write(buffer, count);
}

uint32_t CMyStdCachedFile::Seek(int32_t offset, SeekFrom from) {
    DropReadAhead();
    return CMyStdFile::Seek(offset, from);
}

void CMyStdCachedFile::Abort() noexcept {
    // Open calls this override first, so bytes left from one file cannot be read as the start of
    // the next.
    readAhead_ = {};
    CMyStdFile::Abort();
}

void CMyStdCachedFile::Close() {
    readAhead_ = {};
    CMyStdFile::Close();
}

void CMyStdCachedFile::SetLength(uint32_t length) {
    DropReadAhead();
    CMyStdFile::SetLength(length);
}

CMyUnkPtr<CMyStdFile> OpenStdFile(std::u16string_view path, uint32_t flags, uint32_t attributes) {
    auto file = MakeCounted<CMyStdFile>();
    file->Open(path, flags, attributes);
    return file;
}
