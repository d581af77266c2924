#pragma once

#include <string_view>
#include <vector>

#include "directions/settings/languages.h"
#include "directions/settings/settings.h"

/// The directions settings with their languages.
struct CDirConfigI {
    const CDirConfigStyleI& GetDefaultStyle() const;

    std::vector<CDirConfigStyleI> styles;  ///< one of them is the default
    CDirLanguagesI languages;
};

/// Reads a settings file. A faulty style is left out, and developers are told why; without a default style
/// the whole file is refused. Throws what CDirConfigDOMParserIm throws.
CDirConfigI ParseConfig(std::u16string_view settings, std::u16string_view defaultLanguage);
