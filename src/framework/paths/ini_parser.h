#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "framework/text/my_string.h"

/// The sections and keys of an ini file. Names match whatever their case. Of several sections with one name
/// the last counts, of several keys in a section the last value.
struct ParsedIni {
    struct Section {
        std::vector<CMyString> keys;  ///< as written, in file order
        std::unordered_map<std::u16string, CMyString> values;

        /// Empty without such a key.
        CMyString Find(std::u16string_view key) const;
    };

    std::vector<CMyString> sectionNames;  ///< as written, in file order
    std::unordered_map<std::u16string, Section> sections;

    /// Null without such a section.
    const Section* Find(std::u16string_view name) const;
};

/// None when the file cannot be opened.
std::optional<ParsedIni> ParseIniFile(std::u16string_view path);
