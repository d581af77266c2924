#pragma once

#include <string_view>
#include <vector>

#include "directions/settings/languages.h"
#include "directions/settings/settings.h"

class CDirConfigDOMParserIm;

/// The directions settings with their languages.
struct CDirConfigI {
    const CDirConfigStyleI& GetDefaultStyle() const;

    std::vector<CDirConfigStyleI> styles;  ///< one of them is the default
    CDirLanguagesI languages;
};

/// Reads a settings file. A faulty style is left out; without a default style the whole file is refused. The
/// parser knows afterwards what was wrong.
CDirConfigI ParseConfig(CDirConfigDOMParserIm& parser, std::u16string_view settings,
                        std::u16string_view defaultLanguage);
