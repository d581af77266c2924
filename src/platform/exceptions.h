#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <utility>

// The kinds of failure that travel through the engine. They are thrown by value, caught by reference and told
// apart by type. std::bad_alloc counts as CMemoryException wherever failures are converted.
//
// Visible everywhere, so that an exception thrown in one library is caught in another. None is final, as
// clang then takes a dynamic_cast for a comparison of virtual tables, and each library has its own.
#pragma GCC visibility push(default)

// Hosts may have classes and functions of these names. The linker would take one for the other, so all that
// libktplatform.so exports lies in a namespace: this one or platform::kt. Functions that installed headers
// declare lie in plain platform.
inline namespace ktplatform {

class CException : public std::exception {
public:
    const char* what() const noexcept override { return "engine exception"; }
};

class CMemoryException : public CException {
public:
    const char* what() const noexcept override { return "out of memory"; }
};

/// An operation was called in a state that does not allow it, an index was out of range, or the data asks for
/// something the engine does not offer.
class CNotSupportedException : public CException {
public:
    const char* what() const noexcept override { return "not supported"; }
};

class CFileException : public CException {
public:
    enum Cause : int32_t {
        none = 0,
        generic = 1,
        fileNotFound = 2,
        badPath = 3,
        tooManyOpenFiles = 4,
        accessDenied = 5,
        invalidFile = 6,
        removeCurrentDir = 7,
        directoryFull = 8,
        badSeek = 9,
        hardIO = 10,
        sharingViolation = 11,
        lockViolation = 12,
        diskFull = 13,
        endOfFile = 14,
    };

    CFileException() = default;
    explicit CFileException(Cause why, int32_t error = -1, std::u16string path = {})
        : cause(why), systemError(error), fileName(std::move(path)) {}

    const char* what() const noexcept override { return "file error"; }

    Cause cause = none;
    int32_t systemError = -1;  ///< code of platform::GetLastError, -1 when the system was not asked
    std::u16string fileName;
};

class CArchiveException : public CException {
public:
    enum Cause : int32_t {
        endOfFile = 3,
        badIndex = 5,  ///< any malformed stored structure
    };

    explicit CArchiveException(Cause why, std::u16string path = {}) : cause(why), fileName(std::move(path)) {}

    const char* what() const noexcept override { return "malformed archive"; }

    Cause cause;
    std::u16string fileName;
};

// Raised by hosts only; the engine recognises them when it converts failures.
class CResourceException : public CException {};
class CUserException : public CException {};
class CInternetException : public CException {};

}  // namespace ktplatform

#pragma GCC visibility pop
