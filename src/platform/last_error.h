#pragma once

#include <cstdint>

namespace platform {
inline namespace kt {

/// The calling thread's result of the last file operation of this layer: 0 after a success, else one of the
/// system error codes below.
uint32_t GetLastError();
void SetLastError(uint32_t code);

/// Sets the last error to the code of a failed system call. `path` tells a missing file from a missing
/// folder.
void SetLastErrorFromErrno(int error, const char* path = nullptr);

enum SystemError : uint32_t {
    kErrorFileNotFound = 2,
    kErrorPathNotFound = 3,
    kErrorTooManyOpenFiles = 4,
    kErrorAccessDenied = 5,
    kErrorWriteProtect = 19,
    kErrorReadFault = 23,
    kErrorGeneralFailure = 31,
    kErrorSharingViolation = 32,
    kErrorLockViolation = 33,
    kErrorFileExists = 80,
    kErrorDiskFull = 112,
    kErrorNegativeSeek = 131,
    kErrorDirNotEmpty = 145,
    kErrorNameTooLong = 206,
};

}  // namespace kt
}  // namespace platform
