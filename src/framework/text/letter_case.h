#pragma once

#include <string>
#include <string_view>

// Letter case by the thread's locale (in a Turkish one "i" becomes "İ"), and without any locale for names
// that files and threads must agree on.

std::u16string UpperCase(std::u16string_view text);
std::u16string LowerCase(std::u16string_view text);
std::u16string TitleCase(std::u16string_view text);
std::u16string UpperInvariant(std::u16string_view text);
std::u16string LowerInvariant(std::u16string_view text);

/// Capitals in which the words of all languages compare: "İzmir", "izmir" and "ızmır" have the same. Into a
/// string whose room is used again; `text` must not lie in it.
void UpperToCompare(std::u16string_view text, std::u16string& upper);
