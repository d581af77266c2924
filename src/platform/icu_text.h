#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include <unicode/utypes.h>

namespace platform {
inline namespace kt {

/// Lets an ICU function write into `text`, with more room where the first guess is too small. `write` takes
/// buffer, capacity and status and answers the units needed. False when ICU reports an error.
template <class String, class Writer>
bool WriteWithIcu(String& text, size_t guess, Writer write) {
    text.resize(guess);
    for (;;) {
        UErrorCode status = U_ZERO_ERROR;
        const int32_t needed = write(text.data(), static_cast<int32_t>(text.size()), &status);
        if (U_FAILURE(status) && status != U_BUFFER_OVERFLOW_ERROR) return false;
        const bool fits = static_cast<size_t>(needed) <= text.size();
        text.resize(static_cast<size_t>(needed));
        if (fits) return true;
    }
}

/// A short text that an ICU function writes; empty when it fails.
template <class String = std::u16string, class Writer>
String WrittenByIcu(Writer write) {
    constexpr size_t kUsualLength = 32;
    String text;
    if (!WriteWithIcu(text, kUsualLength, write)) text.clear();
    return text;
}

}  // namespace kt
}  // namespace platform
