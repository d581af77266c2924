#include "platform/file.h"

#include <cerrno>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/file_error.h"
#include "platform/last_error.h"
#include "platform/paths.h"

namespace {

constexpr mode_t kNewFileMode = 0666;

bool IsForReading(uint32_t flags) {
    return (flags & 3) != CFile::writeOnly;
}

/// Opens a file that another process holds under a lease, too: it gives the lease back within seconds, but
/// whoever does not wait is refused.
int OpenPatiently(const char* path, int how) {
    while (true) {
        const int descriptor = open(path, how, kNewFileMode);
        if (descriptor >= 0) return descriptor;
        if (errno == EWOULDBLOCK && how & O_NONBLOCK)
            how &= ~O_NONBLOCK;
        else if (errno != EINTR)
            return descriptor;
    }
}

int OpenDescriptor(const char* path, uint32_t flags, bool& isNew) {
    constexpr int kAccess[] = {O_RDONLY, O_WRONLY, O_RDWR, O_RDWR};
    // Else opening a pipe waits until somebody writes to it.
    const int how = kAccess[flags & 3] | O_CLOEXEC | (IsForReading(flags) ? O_NONBLOCK : 0);
    isNew = false;
    if (!(flags & CFile::create)) return OpenPatiently(path, how);

    const int created = OpenPatiently(path, how | O_CREAT | O_EXCL);
    isNew = created >= 0;
    if (isNew || errno != EEXIST) return created;
    return OpenPatiently(path, how | O_CREAT | (flags & CFile::keepContent ? 0 : O_TRUNC));
}

/// Folders fail as late as they are read, and pipes and devices may never end: only files can be read.
int RefuseOthers(int descriptor) {
    struct stat status {};
    if (descriptor < 0 || fstat(descriptor, &status) != 0 || S_ISREG(status.st_mode)) return descriptor;
    close(descriptor);
    errno = EACCES;
    return -1;
}

/// Repeats a system call that may do only part of the work. Answers the bytes done, or -1.
template <class Call>
int64_t DoAll(size_t count, Call call) {
    size_t done = 0;
    while (done < count) {
        const ssize_t step = call(done);
        if (step < 0 && errno == EINTR) continue;
        if (step < 0) return -1;
        if (step == 0) break;
        done += static_cast<size_t>(step);
    }
    return static_cast<int64_t>(done);
}

/// What has no positions, such as a pipe, takes the bytes in turn.
ssize_t WriteAt(int descriptor, uint64_t position, const std::byte* bytes, size_t count) {
    const ssize_t written = pwrite(descriptor, bytes, count, static_cast<off_t>(position));
    return written < 0 && errno == ESPIPE ? write(descriptor, bytes, count) : written;
}

}  // namespace

// As CFile() is complete by then, the file is closed also when Open throws.
CFile::CFile(std::u16string_view path, uint32_t flags) : CFile() {
    CFileException error;
    if (!Open(path, flags, &error)) throw error;
}

CFile::CFile(CFile&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)),
      position_(other.position_),
      isNew_(other.isNew_),
      path_(std::move(other.path_)) {}

CFile& CFile::operator=(CFile&& other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    std::swap(position_, other.position_);
    std::swap(isNew_, other.isNew_);
    std::swap(path_, other.path_);
    return *this;
}

bool CFile::Open(std::u16string_view path, uint32_t flags, CFileException* error) {
    Abort();
    position_ = 0;
    if (const auto native = platform::ToNative(path)) {
        descriptor_ = OpenDescriptor(native->c_str(), flags, isNew_);
        if (IsForReading(flags)) descriptor_ = RefuseOthers(descriptor_);
        platform::SetLastErrorFromErrno(IsOpen() ? 0 : errno, native->c_str());
    }
    if (IsOpen()) {
        path_ = path;
        return true;
    }
    if (error) *error = LastFileError(path);
    return false;
}

void CFile::Close() {
    if (!IsOpen()) return;
    // The descriptor is gone whatever close answers.
    const int result = close(std::exchange(descriptor_, -1));
    Check(result);
    path_.clear();
}

void CFile::Abort() noexcept {
    if (IsOpen()) close(std::exchange(descriptor_, -1));
    path_.clear();
}

int64_t CFile::Check(int64_t result) const {
    platform::SetLastErrorFromErrno(result < 0 ? errno : 0);
    if (result < 0) throw LastFileError(path_);
    return result;
}

void CFile::CheckOpen() const {
    if (!IsOpen()) throw CFileException(CFileException::badPath);
}

size_t CFile::Read(void* buffer, size_t count) {
    const size_t done = ReadAt(position_, buffer, count);
    position_ += done;
    return done;
}

size_t CFile::ReadAt(uint64_t position, void* buffer, size_t count) const {
    CheckOpen();
    auto* bytes = static_cast<std::byte*>(buffer);
    return static_cast<size_t>(Check(DoAll(count, [&](size_t done) {
        return pread(descriptor_, bytes + done, count - done, static_cast<off_t>(position + done));
    })));
}

void CFile::Write(const void* buffer, size_t count) {
    CheckOpen();
    const auto* bytes = static_cast<const std::byte*>(buffer);
    const int64_t written = Check(DoAll(count, [&](size_t done) {
        return WriteAt(descriptor_, position_ + done, bytes + done, count - done);
    }));
    position_ += static_cast<uint64_t>(written);
}

void CFile::Flush() {
    CheckOpen();
    Check(fsync(descriptor_));
}

uint64_t CFile::Seek(int64_t offset, SeekFrom from) {
    CheckOpen();
    // The system knows the end, and which positions there can be.
    if (from == SeekFrom::current) offset = static_cast<int64_t>(position_ + static_cast<uint64_t>(offset));
    const int whence = from == SeekFrom::end ? SEEK_END : SEEK_SET;
    return position_ = static_cast<uint64_t>(Check(lseek(descriptor_, offset, whence)));
}

uint64_t CFile::GetPosition() const {
    CheckOpen();
    Check(lseek(descriptor_, 0, SEEK_CUR));  // fails where there are no positions
    return position_;
}

uint64_t CFile::GetLength() const {
    CheckOpen();
    struct stat status {};
    Check(fstat(descriptor_, &status));
    return static_cast<uint64_t>(status.st_size);
}

void CFile::SetLength(uint64_t length) {
    CheckOpen();
    Check(ftruncate(descriptor_, static_cast<off_t>(length)));
    Seek(static_cast<int64_t>(length), SeekFrom::begin);
}
