#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "platform/exceptions.h"

// Failures inside the engine are thrown, or written into an error record that the caller hands down. Both
// carry a code, a source (mostly the name of a file, an element or an item) and a message.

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
    kXJDatabaseNotOpened = -20,
    kXJDirectionsLookup = -2000,
};

/// An error record as the callee sees it.
class CXJExceptionI {
public:
    virtual int32_t SetSource(std::u16string_view text) = 0;
    virtual int32_t SetMessage(std::u16string_view text) = 0;
    virtual void SetCode(int32_t code) = 0;

protected:
    ~CXJExceptionI() = default;
};

/// An error record as its owner reads it. Texts end at their first 0 unit and are cut to 256 units, never
/// inside a surrogate pair.
class CXJExceptionImpl : public CXJExceptionI {
public:
    int32_t SetSource(std::u16string_view text) override;
    int32_t SetMessage(std::u16string_view text) override;
    void SetCode(int32_t value) override { code = value; }

    std::u16string source;
    std::u16string message;
    int32_t code = kXJUnspecified;
};

// Caught by other libraries too.
#pragma GCC visibility push(default)

/// The engine's own exception: an error record in flight.
class CXJExceptionEx final : public CException, public CXJExceptionImpl {
public:
    CXJExceptionEx(std::u16string_view source, std::u16string_view message, int32_t code);

    const char* what() const noexcept override { return description_.c_str(); }
    bool GetErrorMessage(char16_t* buffer, uint32_t capacity) const override;

private:
    std::string description_;  ///< code and texts, for whoever reads a log
};

#pragma GCC visibility pop

[[noreturn]] void ThrowXJException(int32_t code, std::u16string_view source = {},
                                   std::u16string_view message = {});
/// Throws what a record describes; kXJUnspecified and no texts without one.
[[noreturn]] void RethrowXJException(const CXJExceptionImpl* record);
[[noreturn]] void ThrowMemoryException();
[[noreturn]] void ThrowNotSupportedException();
/// The plain exception: an invalid argument.
[[noreturn]] void ThrowPlainException();
inline void Require(bool condition) {
    if (!condition) ThrowPlainException();
}
template <class Value>
const Value& RequireValue(const std::optional<Value>& value) {
    Require(value.has_value());
    return *value;
}
/// A malformed stored structure: a count or a length beyond what the data can hold.
[[noreturn]] void ThrowStreamOverrun();
inline void Expect(bool condition) {
    if (!condition) ThrowStreamOverrun();
}
[[noreturn]] void ThrowFileException(CFileException::Cause cause, int32_t systemError = -1,
                                     std::u16string_view fileName = {});

/// A required object, data item or file part must be there: kXJMissing.
template <class Pointer>
void ThrowIfNull(const Pointer& pointer) {
    if (!pointer) ThrowXJException(kXJMissing);
}
template <class Pointer>
void ThrowIfNullArg(const Pointer& pointer) {
    if (!pointer) ThrowPlainException();
}
inline void ThrowIfFalse(bool condition, int32_t code, std::u16string_view source = {},
                         std::u16string_view message = {}) {
    if (!condition) ThrowXJException(code, source, message);
}

/// Sets a code without texts. Here as everywhere, a caller that wants no record passes null.
void SetErrorCode(CXJExceptionI* record, int32_t code);

/// Describes any caught exception in a record; the one table from exceptions to codes.
void ExceptionToRecord(const std::exception& caught, CXJExceptionI* record);

/// Whether the same may succeed when it is asked for again: the system refused memory, a disk or a share did
/// not answer, too many files were open, or the host wanted to stop. All else lies in the data or the request
/// and lasts; so does CMemoryException, for more than the engine ever asks for.
bool MayPass(const std::exception& caught);

/// Runs `body` and answers whether it got through; a body that answers bool is asked itself. This is the
/// boundary to callers who can do without what is malformed or not there. Failures that may pass are thrown
/// on: who took them for missing data would go on without it for good.
template <class Body>
bool TryRun(CXJExceptionI* record, Body&& body) {
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Body>>) {
            std::forward<Body>(body)();
            return true;
        } else {
            return std::forward<Body>(body)();
        }
    } catch (const std::exception& caught) {
        if (MayPass(caught)) throw;
        ExceptionToRecord(caught, record);
        return false;
    }
}
template <class Body>
bool TryRun(Body&& body) {
    return TryRun(nullptr, std::forward<Body>(body));
}

/// Runs what nobody misses, such as a message to developers. Throws nothing.
template <class Body>
void RunQuietly(Body&& body) noexcept {
    try {
        std::forward<Body>(body)();
    } catch (const std::exception&) {
    }
}
