#pragma once

#include <string>
#include <string_view>

/// What stands behind the last separator of a path. A separator at the end belongs to the name.
std::u16string_view GetFileName(std::u16string_view path);

/// The path with `extension` in place of everything from the first "." of the file name on. Companion files
/// of "city.north.rni" are named after "city".
std::u16string ReplaceExtension(std::u16string_view path, std::u16string_view extension);
