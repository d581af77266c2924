#pragma once

#include <string_view>

namespace platform {

/// Writes a line for developers, such as how long a search took. The text brings its own line end.
void DebugOutput(std::u16string_view text);

/// Sends the lines elsewhere, from any thread; null returns to the standard error stream.
using DebugSink = void (*)(std::u16string_view text);
void SetDebugSink(DebugSink sink);

}  // namespace platform
