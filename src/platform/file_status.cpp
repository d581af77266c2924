/*
 * Reads and changes what the system keeps about a path, through stat, utimensat and chmod. Examine
 * comes first in both directions and records its outcome as the last error, from which exceptions
 * are built. SetFileStatus compares the wanted attributes with those present, and touches the mode
 * only where they differ.
 */
#include "platform/file_status.h"

#include <cerrno>
#include <string>

#include <fcntl.h>
#include <sys/stat.h>

#include "platform/file_error.h"
#include "platform/last_error.h"
#include "platform/paths.h"

namespace {

constexpr mode_t kAnyoneWrites = S_IWUSR | S_IWGRP | S_IWOTH;

// Only the owner's write bit counts: a file of mode 0464 is read-only, though its group may write.
uint32_t AttributesOf(mode_t mode) {
    return (mode & S_IWUSR ? 0u : FileStatus::readOnly) | (S_ISDIR(mode) ? FileStatus::folder : 0u);
}

bool Examine(const std::string& path, struct stat& status) {
    const bool found = stat(path.c_str(), &status) == 0;
    platform::SetLastErrorFromErrno(found ? 0 : errno, path.c_str());
    return found;
}

uint64_t ToNanoseconds(const timespec& time) {
    constexpr uint64_t kPerSecond = 1'000'000'000;
    return static_cast<uint64_t>(time.tv_sec) * kPerSecond + static_cast<uint64_t>(time.tv_nsec);
}

bool SetTimes(const std::string& path, const FileStatus& status) {
    const timespec access{status.accessTime, status.accessTime ? 0 : UTIME_OMIT};
    const timespec times[] = {access, {status.writeTime, 0}};
    return utimensat(AT_FDCWD, path.c_str(), times, 0) == 0;
}

bool SetAttributes(const std::string& path, mode_t mode, uint32_t attributes) {
    // The bits that differ. A 0644 file asked to be readOnly gives 0x01 and becomes 0444; a folder
    // passed without its folder bit gives 0x10 and is refused.
    const uint32_t changed = AttributesOf(mode) ^ attributes;
    if (!changed) return true;
    if (changed != FileStatus::readOnly) {
        errno = ENOTSUP;
        return false;
    }
    // Read-only takes the write bit from everyone, but the way back returns it to the owner alone:
    // 0666 becomes 0444, then 0644.
    return chmod(path.c_str(), attributes & FileStatus::readOnly ? mode & ~kAnyoneWrites : mode | S_IWUSR) ==
           0;
}

}  // namespace

std::optional<FileStatus> ktplatform::GetFileStatus(std::u16string_view path) {
    const auto native = platform::ToNative(path);
    struct stat status {};
    if (!native) return std::nullopt;
    if (!Examine(*native, status)) {
        ThrowIfMayPass(path);
        return std::nullopt;
    }
    const int64_t writeTime = status.st_mtime;
    // The version includes the change time, which moves even when a program sets the write time
    // back.
    return FileStatus{
        .attributes = AttributesOf(status.st_mode),
        .size = static_cast<uint64_t>(status.st_size),
        .creationTime = writeTime,
        .accessTime = status.st_atime ? status.st_atime : writeTime,
        .writeTime = writeTime,
        .version = {status.st_ino, static_cast<uint64_t>(status.st_size), ToNanoseconds(status.st_mtim),
                    ToNanoseconds(status.st_ctim)},
    };
}

void ktplatform::SetFileStatus(std::u16string_view path, const FileStatus& status) {
    const auto native = platform::ToNative(path);
    struct stat present {};
    if (!native || !Examine(*native, present)) throw LastFileError(path);
    // The first failure ends the chain, so errno is still its own when it is recorded.
    const bool done = (status.writeTime == 0 || SetTimes(*native, status)) &&
                      SetAttributes(*native, present.st_mode, status.attributes);
    platform::SetLastErrorFromErrno(done ? 0 : errno, native->c_str());
    if (!done) throw LastFileError(path);
}
