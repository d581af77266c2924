/*
 * Converts UTF-16 to UTF-8 through an ICU string that borrows the characters without copying them.
 */
#include "platform/utf8.h"

#include <unicode/unistr.h>

namespace platform {

std::string ToUtf8(std::u16string_view text) {
    std::string bytes;
    icu::UnicodeString(false, text.data(), static_cast<int32_t>(text.size())).toUTF8String(bytes);
    return bytes;
}

}  // namespace platform
