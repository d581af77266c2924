#pragma once

#include <string_view>

namespace platform {

/// Writes a line for developers, such as how long a search took. The text brings its own line end.
void DebugOutput(std::u16string_view text);

/// Hears every line, on the thread that writes it. Without a sink, or with null, only errors are shown, on
/// the standard error stream: lines that begin with `ERROR: `. It has to return, as a longjmp or a panic
/// would skip the work of its callers.
using DebugSink = void (*)(std::u16string_view text);
void SetDebugSink(DebugSink sink);

}  // namespace platform
