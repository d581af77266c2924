#include "platform/file_error.h"

#include <algorithm>
#include <initializer_list>
#include <string>

#include "platform/last_error.h"

namespace {

CFileException::Cause FileErrorCause(uint32_t systemError) {
    struct Row {
        CFileException::Cause cause;
        std::initializer_list<uint32_t> systemErrors;
    };
    static const Row kRows[] = {
        {CFileException::none, {0}},
        {CFileException::fileNotFound, {2, 6, 18, 107}},
        {CFileException::badPath,
         {3, 15, 17, 34, 52, 53, 55, 67, 70, 85, 111, 123, 124, 125, 144, 154, 161, 206, 208, 267}},
        {CFileException::tooManyOpenFiles, {4, 36, 68, 113}},
        {CFileException::accessDenied, {5, 12, 19, 29, 54, 58, 64, 65, 71, 80, 82, 86, 170, 183, 999}},
        {CFileException::invalidFile, {11, 26, 60, 66, 114, 182, 191, 193}},
        {CFileException::removeCurrentDir, {16, 145}},
        {CFileException::directoryFull, {62}},
        {CFileException::badSeek, {24, 25, 27, 30, 131, 132}},
        {CFileException::hardIO, {20, 21, 22, 23, 57, 59, 88, 117, 995, 996, 997}},
        {CFileException::sharingViolation, {32}},
        {CFileException::lockViolation, {33, 108, 167}},
        {CFileException::diskFull, {39, 112}},
        {CFileException::endOfFile, {38}},
    };
    for (const Row& row : kRows)
        if (std::ranges::find(row.systemErrors, systemError) != row.systemErrors.end()) return row.cause;
    return CFileException::generic;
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
        case CFileException::generic: return error.systemError > 0;
        default: return false;
    }
}

void ktplatform::ThrowIfMayPass(std::u16string_view path) {
    const CFileException error = LastFileError(path);
    if (MayPass(error)) throw error;
}
