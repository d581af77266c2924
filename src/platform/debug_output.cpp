#include "platform/debug_output.h"

#include <atomic>
#include <cstdio>

#include "platform/utf8.h"

namespace platform {
namespace {

/// Perhaps nobody reads the standard error stream of a service, and a full pipe would hold up its searches.
void ShowErrors(std::u16string_view text) {
    if (!text.starts_with(u"ERROR: ")) return;
    // In one piece, so that lines of several threads do not mix.
    const std::string bytes = ToUtf8(text);
    std::fwrite(bytes.data(), 1, bytes.size(), stderr);
}

std::atomic<DebugSink> debugSink{ShowErrors};

}  // namespace

void DebugOutput(std::u16string_view text) {
    debugSink.load()(text);
}

void SetDebugSink(DebugSink sink) {
    debugSink = sink ? sink : ShowErrors;
}

}  // namespace platform
