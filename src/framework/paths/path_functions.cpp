#include "framework/paths/path_functions.h"

std::u16string_view GetFileName(std::u16string_view path) {
    const auto isSlash = [](char16_t unit) { return unit == u'\\' || unit == u'/'; };
    for (size_t start = path.size(); start-- > 1;) {
        const bool follows = isSlash(path[start - 1]) || path[start - 1] == u':';
        if (follows && !isSlash(path[start])) return path.substr(start);
    }
    return path;
}

std::u16string ReplaceExtension(std::u16string_view path, std::u16string_view extension) {
    const std::u16string_view name = GetFileName(path);
    const std::u16string_view title = name.substr(0, name.find(u'.'));
    std::u16string replaced(path.substr(0, path.size() - name.size() + title.size()));
    return replaced += extension;
}
