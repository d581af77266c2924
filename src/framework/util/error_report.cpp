#include "framework/util/error_report.h"

#include <string>

#include "framework/object/error.h"
#include "platform/debug_output.h"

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
        if (error.code == kXJFileNotFound && !error.source.empty())
            return ReportError(error.source, u"There is no such file");
        if (!error.message.empty()) return ReportError(error.source, error.message);
        if (error.code == kXJFileError && !error.source.empty())
            return ReportError(error.source, u"This file cannot be read, or ends too early");
        const std::string_view description(caught.what());
        ReportError({}, std::u16string(description.begin(), description.end()));
    });
}
