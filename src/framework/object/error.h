#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "platform/exceptions.h"

// Failures inside the engine are thrown, and caught where somebody can answer. They carry a code, a source
// (mostly the name of a file, an element or an item) and a message.

enum XJError : int32_t {
    kXJUnspecified = -1,
    kXJOutOfMemory = -3,  ///< or a required creation failed
    kXJNotSupported = -5,
    kXJDataEnded = -7,   ///< the data ended before an expected item
    kXJUnexpected = -9,  ///< unexpected state or unsupported request
    kXJMalformed = -10,  ///< malformed stored structure
    kXJFileError = -11,  ///< or an unrecognised file magic
    kXJResource = -12,
    kXJCancelled = -13,
    kXJFileNotFound = -14,  ///< or a bad path; the source is the path
    kXJDiskFull = -15,
    kXJMissing = -16,  ///< a required object, data item or file part is missing
    kXJNetwork = -17,
    kXJInvalidContent = -19,  ///< the message says what
    kXJDirectionsLookup = -2000,
};

/// What a failure says of itself. Texts end at their first 0 unit and are cut to 256 units, never inside a
/// surrogate pair.
struct CXJExceptionI {
    CXJExceptionI(int32_t failure, std::u16string_view where = {}, std::u16string_view what = {});

    int32_t code;
    std::u16string source;
    std::u16string message;
};

// Caught by other libraries too.
#pragma GCC visibility push(default)

/// The engine's own exception.
class CXJExceptionEx final : public CException, public CXJExceptionI {
public:
    CXJExceptionEx(std::u16string_view source, std::u16string_view message, int32_t code);

    const char* what() const noexcept override { return description_.c_str(); }

private:
    std::string description_;  ///< code and texts, for whoever reads a log
};

#pragma GCC visibility pop

[[noreturn]] void ThrowXJException(int32_t code, std::u16string_view source = {},
                                   std::u16string_view message = {});
[[noreturn]] void ThrowMemoryException();
[[noreturn]] void ThrowNotSupportedException();
/// The plain exception: an argument or a text that is not valid.
[[noreturn]] void ThrowPlainException();
/// A malformed stored structure: a count or a length beyond what the data can hold.
[[noreturn]] void ThrowStreamOverrun();
[[noreturn]] void ThrowFileException(CFileException::Cause cause, int32_t systemError = -1,
                                     std::u16string_view fileName = {});

// Each of these throws the failure that its name tells, unless the condition holds. Conditions may be
// pointers and optional values.

/// An argument, or a text that somebody has written: the plain exception.
template <class Condition>
const Condition& RequireValid(const Condition& condition) {
    if (!condition) ThrowPlainException();
    return condition;
}
/// What is stored in a file: CArchiveException.
inline void RequireWellFormed(bool condition) {
    if (!condition) ThrowStreamOverrun();
}
/// A required object, data item or file part: kXJMissing.
template <class Condition>
void RequireFound(const Condition& condition) {
    if (!condition) ThrowXJException(kXJMissing);
}
inline void Require(bool condition, int32_t code, std::u16string_view source = {},
                    std::u16string_view message = {}) {
    if (!condition) ThrowXJException(code, source, message);
}

/// The one table from exceptions to codes.
CXJExceptionI DescribeException(const std::exception& caught);

/// Whether a request may succeed when it is made again: the system refused memory, a disk or a share did not
/// answer, too many files were open, or the host wanted to stop. All else lies in the data or the request and
/// lasts; so does CMemoryException, for more than the engine ever asks for.
bool MayPass(const std::exception& caught);

/// Runs `body` and answers whether it succeeded, or what it answers itself if that is a bool. For callers
/// that can go on without malformed or missing data. Failures that may pass are thrown on, else the caller
/// would go on without the data for good.
template <class Body>
bool TryRun(Body&& body) {
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Body>>) {
            std::forward<Body>(body)();
            return true;
        } else {
            return std::forward<Body>(body)();
        }
    } catch (const std::exception& caught) {
        if (MayPass(caught)) throw;
        return false;
    }
}

/// Runs a step that nobody misses if it fails, such as a message to developers. Throws nothing.
template <class Body>
void RunQuietly(Body&& body) noexcept {
    try {
        std::forward<Body>(body)();
    } catch (const std::exception&) {
    }
}
