#include "platform/debug_output.h"

#include <atomic>
#include <cstdio>

#include "platform/utf8.h"

namespace platform {
namespace {

// In one piece, so that lines of several threads do not mix.
void WriteToStandardError(std::u16string_view text) {
    const std::string bytes = ToUtf8(text);
    std::fwrite(bytes.data(), 1, bytes.size(), stderr);
}

std::atomic<DebugSink> debugSink{WriteToStandardError};

}  // namespace

void DebugOutput(std::u16string_view text) {
    debugSink.load()(text);
}

void SetDebugSink(DebugSink sink) {
    debugSink = sink ? sink : WriteToStandardError;
}

}  // namespace platform
