/*
 * Keeps one error code per thread and translates errno values into it. Passing 0 after a success
 * clears an older code. Each new outcome replaces the last, so a caller has to read the code
 * before its thread makes another call that sets it.
 */
#include "platform/last_error.h"

#include <cerrno>
#include <string>

#include <sys/stat.h>

namespace platform {
inline namespace kt {
namespace {

thread_local uint32_t lastError = 0;

// Checks what stands before the last slash: "/a" for "/a/b.txt". A bare name, or one directly
// under the root, needs no check.
bool FolderExists(const char* path) {
    const std::string file(path);
    const size_t slash = file.find_last_of('/');
    if (slash == std::string::npos || slash == 0) return true;
    struct stat status {};
    return stat(file.substr(0, slash).c_str(), &status) == 0;
}

uint32_t CodeOf(int error, const char* path) {
    switch (error) {
        case 0: return 0;
        // Without a path the folder cannot be checked, and the file itself counts as missing.
        case ENOENT: return path && !FolderExists(path) ? kErrorPathNotFound : kErrorFileNotFound;
        case ENOTDIR: return kErrorPathNotFound;
        case EMFILE:
        case ENFILE: return kErrorTooManyOpenFiles;
        case EBADF:  // the file is open, but not for this
        case EACCES:
        case EPERM:
        case EISDIR: return kErrorAccessDenied;
        case EROFS: return kErrorWriteProtect;
        case EIO: return kErrorReadFault;
        case ETXTBSY: return kErrorSharingViolation;
        case EAGAIN: return kErrorLockViolation;
        case EEXIST: return kErrorFileExists;
        case ENOSPC:
        case EDQUOT:
        case EFBIG: return kErrorDiskFull;
        // This is what lseek reports for a position before the start.
        case EINVAL: return kErrorNegativeSeek;
        case ENOTEMPTY: return kErrorDirNotEmpty;
        case ENAMETOOLONG: return kErrorNameTooLong;
        default: return kErrorGeneralFailure;
    }
}

}  // namespace

uint32_t GetLastError() {
    return lastError;
}

void SetLastError(uint32_t code) {
    lastError = code;
}

void SetLastErrorFromErrno(int error, const char* path) {
    lastError = CodeOf(error, path);
}

}  // namespace kt
}  // namespace platform
