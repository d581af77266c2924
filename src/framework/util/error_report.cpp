/*
 * Turns caught exceptions into single lines for the debug output. ReportErrorAt chooses the place,
 * the exception's own source before the caller's, and Describe the wording. ReportError joins the
 * two and drops a line that the thread's EachErrorOnce has already seen. Without a wording, a
 * known place gets a general phrase, and only an error without any place shows what().
 */
#include "framework/util/error_report.h"

#include <filesystem>
#include <optional>
#include <string>

#include "platform/debug_output.h"
#include "platform/last_error.h"
#include "platform/paths.h"

namespace {

/// Empty for an exception that says nothing which a reader of messages would understand.
std::u16string_view Describe(const std::exception& caught, const CXJExceptionI& error) {
    // These causes are tested before the message, so they win even when the exception carries one.
    const auto* file = dynamic_cast<const CFileException*>(&caught);
    if (file && file->cause == CFileException::tooManyOpenFiles)
        return u"This cannot be opened, as too many files are open";
    if (file && file->cause == CFileException::accessDenied)
        return u"This is no file, or there is no permission to read it or enter its folder";
    if (file && file->systemError == platform::kErrorNameTooLong) return u"The path is too long";
    if (!error.message.empty()) return error.message;
    // The phrases below say "this" and need a source to point at; an exception without one gets
    // none, even if the caller names a place.
    if (error.source.empty()) return {};
    if (error.code == kXJFileNotFound) return u"There is no such file";
    if (error.code == kXJFileError) return u"This file cannot be read, or ends too early";
    if (error.code == kXJInvalidContent) return u"This is missing or not as it should be";
    if (error.code == kXJMalformed || error.code == kXJDataEnded) return u"This is damaged";
    if (error.code == kXJNotSupported) return u"The engine does not know this kind or version";
    return {};
}

/// The outermost one.
thread_local EachErrorOnce* eachErrorOnce = nullptr;

}  // namespace

// An inner object leaves the outer one registered, so lines are still compared with the outer set
// and its own stays empty.
EachErrorOnce::EachErrorOnce() {
    if (!eachErrorOnce) eachErrorOnce = this;
}
EachErrorOnce::~EachErrorOnce() {
    if (eachErrorOnce == this) eachErrorOnce = nullptr;
}

std::u16string ShowPlace(std::u16string_view place) {
    // "C:\maps" counts as a path, by the colon and backslash after its first unit. Other places,
    // and paths without a native form, are shown as given.
    const bool isPath = place.size() > 2 && place.substr(1, 2) == u":\\";
    const std::optional<std::string> native = isPath ? platform::ToNative(place) : std::nullopt;
    return native ? std::filesystem::path(*native).u16string() : std::u16string(place);
}

void ReportError(std::u16string_view place, std::u16string_view message) {
    std::u16string line(u"ERROR: ");
    line.append(ShowPlace(place)).append(place.empty() ? u"" : u": ").append(message).append(u"\n");
    // The whole line is compared, so the same message about another place is still reported.
    if (eachErrorOnce && !eachErrorOnce->told_.insert(line).second) return;
    platform::DebugOutput(line);
}

void ReportErrorAt(std::u16string_view place, const std::exception& caught) noexcept {
    RunQuietly([&] {
        CXJExceptionI error = DescribeException(caught);
        if (error.code == kXJCancelled) return;
        const auto* file = dynamic_cast<const CFileException*>(&caught);
        if (file) error.source = file->fileName;  // whole, however long it is
        const std::u16string_view source = error.source.empty() ? place : std::u16string_view(error.source);
        const std::u16string_view message = Describe(caught, error);
        if (!message.empty()) return ReportError(source, message);
        if (!source.empty()) return ReportError(source, u"It cannot be read");
        const std::string_view description(caught.what());
        ReportError({}, std::u16string(description.begin(), description.end()));
    });
}
