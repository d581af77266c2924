#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Names are indexed by how they sound, so that a search finds them in other spellings, too. There are three
// rules, "CENSUS", "CENSUS-EUR" for names with accents and "EXT-FR" for French ones, and each gives codes of
// 16 bits, of 32 bits and of any length: "CENSUS-16", "CENSUS-32" and "CENSUS-L".
//
// A code has six bits for the first character and three for each further consonant. The shorter ones keep the
// first consonants only.

/// The code's bytes, one in each unit; an empty name has none. None for unknown rules.
std::optional<std::u16string> SoundexBytes(std::u16string_view name, std::u16string_view rules);
/// The code as a number of its 16 bits, or of the first 32. None for unknown rules.
std::optional<uint32_t> SoundexNumber(std::u16string_view name, std::u16string_view rules);
