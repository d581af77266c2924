#include "framework/util/error_report.h"

#include <string>

#include "framework/object/error.h"
#include "platform/debug_output.h"

namespace {

/// Empty for an exception that says nothing which a reader of messages would understand.
std::u16string_view Describe(const CXJExceptionImpl& error) {
    if (!error.message.empty()) return error.message;
    if (error.source.empty()) return {};
    if (error.code == kXJFileNotFound) return u"There is no such file";
    if (error.code == kXJFileError) return u"This file cannot be read, or ends too early";
    if (error.code == kXJInvalidContent) return u"This is missing or not as it should be";
    return {};
}

}  // namespace

void ReportError(std::u16string_view place, std::u16string_view message) {
    std::u16string line(u"ERROR: ");
    line.append(place).append(place.empty() ? u"" : u": ").append(message).append(u"\n");
    platform::DebugOutput(line);
}

void ReportError(const std::exception& caught) noexcept {
    TryRun([&] {
        CXJExceptionImpl error;
        ExceptionToRecord(caught, &error);
        if (error.code == kXJCancelled) return;
        const std::u16string_view message = Describe(error);
        if (!message.empty()) return ReportError(error.source, message);
        const std::string_view description(caught.what());
        ReportError({}, std::u16string(description.begin(), description.end()));
    });
}

bool TryOrTell(std::u16string_view place, const std::function<void()>& run) {
    CXJExceptionImpl error;
    if (TryRun(&error, run)) return true;
    const std::u16string_view message = Describe(error);
    ReportError(error.source.empty() ? place : error.source,
                message.empty() ? u"It cannot be read" : message);
    return false;
}
