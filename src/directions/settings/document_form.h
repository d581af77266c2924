#pragma once

#include <string_view>

#include "framework/xml/xml_document.h"

/// Tells developers what the readers of settings and language files would pass over in silence: elements and
/// attributes that they do not know, mostly since they are misspelt, and those of which only one can count.
void CheckForm(std::u16string_view path, const XmlElement& root);
