/*
 * Throws the engine's exceptions and turns caught ones into a uniform record of code, source and
 * message. DescribeException copies the record that a CXJExceptionEx already carries; for other
 * kinds CodeOf picks a code by type and, for file and archive failures, by cause. MayPass answers
 * a separate yes or no about a caught exception.
 */
#include "framework/object/error.h"

#include <new>
#include <stdexcept>

#include "framework/text/utf16.h"
#include "platform/file_error.h"

namespace {

// The text ends at its first null character; without one, find answers npos and substr keeps it
// all.
std::u16string_view CutText(std::u16string_view text) {
    constexpr size_t kMaxUnits = 256;
    return WholeChars(text.substr(0, text.find(u'\0')), kMaxUnits);
}

// Only for people who read logs, so characters beyond ASCII are not worth a converter here.
std::string Describe(const CXJExceptionI& record) {
    // Empty parts leave no separator: code 5 with source "a.txt" and no message gives "engine
    // error 5: a.txt".
    std::string text = "engine error " + std::to_string(record.code);
    for (const std::u16string* part : {&record.source, &record.message}) {
        if (part->empty()) continue;
        text += ": ";
        for (char16_t unit : *part)
            text += unit < 0x80 ? static_cast<char>(unit) : '?';
    }
    return text;
}

// Also true for classes derived from Kind, so in CodeOf the first test that matches wins.
template <class Kind>
bool Is(const std::exception& caught) {
    return dynamic_cast<const Kind*>(&caught) != nullptr;
}

int32_t CodeOf(CFileException::Cause cause) {
    switch (cause) {
        case CFileException::fileNotFound:
        case CFileException::badPath: return kXJFileNotFound;
        case CFileException::diskFull: return kXJDiskFull;
        case CFileException::endOfFile: return kXJDataEnded;
        default: return kXJFileError;
    }
}

int32_t CodeOf(const std::exception& caught) {
    // Standard containers throw std::length_error when asked for more than they can ever hold, so
    // it counts as lack of memory.
    if (Is<CMemoryException>(caught) || Is<std::bad_alloc>(caught) || Is<std::length_error>(caught))
        return kXJOutOfMemory;
    if (Is<CNotSupportedException>(caught)) return kXJNotSupported;
    if (const auto* file = dynamic_cast<const CFileException*>(&caught)) return CodeOf(file->cause);
    if (const auto* archive = dynamic_cast<const CArchiveException*>(&caught))
        return archive->cause == CArchiveException::endOfFile ? kXJDataEnded : kXJMalformed;
    if (Is<CResourceException>(caught)) return kXJResource;
    if (Is<CUserException>(caught)) return kXJCancelled;
    if (Is<CInternetException>(caught)) return kXJNetwork;
    return kXJUnspecified;
}

}  // namespace

CXJExceptionI::CXJExceptionI(int32_t failure, std::u16string_view where, std::u16string_view what)
    : code(failure), source(CutText(where)), message(CutText(what)) {}

// The base is built before description_, so Describe sees the texts already cut.
CXJExceptionEx::CXJExceptionEx(std::u16string_view sourceText, std::u16string_view messageText,
                               int32_t errorCode)
    : CXJExceptionI(errorCode, sourceText, messageText), description_(Describe(*this)) {}

void ThrowXJException(int32_t code, std::u16string_view source, std::u16string_view message) {
    throw CXJExceptionEx(source, message, code);
}

void ThrowMemoryException() {
    throw CMemoryException();
}
void ThrowNotSupportedException() {
    throw CNotSupportedException();
}
void ThrowPlainException() {
    throw CException();
}
void ThrowStreamOverrun() {
    // With this cause CodeOf reports malformed data, not data that ended early.
    throw CArchiveException(CArchiveException::badIndex);
}
void ThrowFileException(CFileException::Cause cause, int32_t systemError, std::u16string_view fileName) {
    throw CFileException(cause, systemError, std::u16string(fileName));
}

bool MayPass(const std::exception& caught) {
    // File failures are decided by the overload for CFileException, which knows their cause.
    if (const auto* file = dynamic_cast<const CFileException*>(&caught)) return MayPass(*file);
    return Is<std::bad_alloc>(caught) || Is<CUserException>(caught);
}

CXJExceptionI DescribeException(const std::exception& caught) {
    // Copies just the CXJExceptionI part, so the result does not depend on the caught object's
    // lifetime.
    if (const auto* own = dynamic_cast<const CXJExceptionEx*>(&caught)) return *own;
    const auto* file = dynamic_cast<const CFileException*>(&caught);
    // The source is the file's name for a file failure and empty for other kinds.
    return {CodeOf(caught), file ? file->fileName : u""};
}
