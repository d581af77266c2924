/*
 * Turns the calling thread's last error into a CFileException and picks out the failures that are
 * worth another try. LastFileError reads the code, chooses a cause for it and keeps the code
 * itself in the exception. ThrowIfMayPass builds the same exception but throws it only if MayPass
 * agrees. Both need the failed call to be the last that set the code.
 */
#include "platform/file_error.h"

#include <string>

#include "platform/last_error.h"

namespace {

// Several codes share a cause: a write-protected disk and an existing file both give accessDenied,
// and only the code tells them apart.
CFileException::Cause FileErrorCause(uint32_t systemError) {
    switch (systemError) {
        case 0: return CFileException::none;
        case platform::kErrorFileNotFound: return CFileException::fileNotFound;
        case platform::kErrorPathNotFound:
        case platform::kErrorNameTooLong: return CFileException::badPath;
        case platform::kErrorTooManyOpenFiles: return CFileException::tooManyOpenFiles;
        case platform::kErrorAccessDenied:
        case platform::kErrorWriteProtect:
        case platform::kErrorFileExists: return CFileException::accessDenied;
        case platform::kErrorDirNotEmpty: return CFileException::removeCurrentDir;
        case platform::kErrorNegativeSeek: return CFileException::badSeek;
        case platform::kErrorReadFault: return CFileException::hardIO;
        case platform::kErrorSharingViolation: return CFileException::sharingViolation;
        case platform::kErrorLockViolation: return CFileException::lockViolation;
        case platform::kErrorDiskFull: return CFileException::diskFull;
        default: return CFileException::generic;
    }
}

}  // namespace

CFileException ktplatform::LastFileError(std::u16string_view path) {
    const uint32_t code = platform::GetLastError();
    return CFileException(FileErrorCause(code), static_cast<int32_t>(code), std::u16string(path));
}

bool ktplatform::MayPass(const CFileException& error) {
    switch (error.cause) {
        case CFileException::tooManyOpenFiles:
        case CFileException::hardIO:
        case CFileException::sharingViolation:
        case CFileException::lockViolation: return true;
        // A code without a cause of its own may pass; -1, which means that the system was not
        // asked, may not.
        case CFileException::generic: return error.systemError > 0;
        default: return false;
    }
}

void ktplatform::ThrowIfMayPass(std::u16string_view path) {
    const CFileException error = LastFileError(path);
    if (MayPass(error)) throw error;
}
