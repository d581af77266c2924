/*
 * Takes Windows paths apart and puts them together, mostly as plain text work. GetFileName decides
 * where a path splits, and folder, title and extension follow from it, so that folder plus name
 * gives back the whole path. ResolveReference brings the pieces together: it normalises the
 * slashes, sorts the text by its root and joins a relative one to the descriptor's folder.
 * Functions that return a view point into the caller's text, which has to outlive the view.
 */
#include "framework/paths/path_functions.h"

#include <algorithm>

#include "framework/object/error.h"
#include "platform/file_error.h"
#include "platform/paths.h"

namespace {

constexpr bool IsSlash(char16_t unit) {
    return unit == u'\\' || unit == u'/';
}

enum class PathKind { rooted, relative, invalid };

// Expects "\" as the separator, since GetPathRoot knows no "/". "C:x" and "\x" would depend on a
// current folder or drive and are invalid, and so is "\\server\share" without a "\" behind the
// share.
PathKind KindOf(std::u16string_view path) {
    if (!GetPathRoot(path).empty()) return PathKind::rooted;
    return path.find(u':') == path.npos && !path.starts_with(u'\\') ? PathKind::relative : PathKind::invalid;
}

}  // namespace

std::u16string_view GetFileName(std::u16string_view path) {
    // Stops at 1 so that start - 1 stays in range. "a\b\" gives "b\", while "C:\" has no name
    // behind a separator and comes back whole.
    for (size_t start = path.size(); start-- > 1;) {
        const bool follows = IsSlash(path[start - 1]) || path[start - 1] == u':';
        if (follows && !IsSlash(path[start])) return path.substr(start);
    }
    return path;
}

std::u16string_view GetExtension(std::u16string_view path) {
    const std::u16string_view name = GetFileName(path);
    // Without a "." rfind gives npos, for which substr would throw; min makes it the end of the
    // name.
    return name.substr(std::min(name.rfind(u'.'), name.size()));
}

std::u16string_view GetFileTitle(std::u16string_view path, Extension old) {
    const std::u16string_view name = GetFileName(path);
    return name.substr(0, old == Extension::fromFirstDot ? name.find(u'.') : name.rfind(u'.'));
}

std::u16string_view GetFolder(std::u16string_view path) {
    return path.substr(0, path.size() - GetFileName(path).size());
}

std::u16string ReplaceExtension(std::u16string_view path, std::u16string_view extension, Extension old) {
    std::u16string replaced(GetFolder(path));
    return replaced.append(GetFileTitle(path, old)).append(extension);
}

std::u16string NormalizeSlashes(std::u16string_view path) {
    if (path.starts_with(u'/')) return platform::FromNative(path);
    std::u16string normalized(path);
    std::ranges::replace(normalized, u'/', u'\\');
    return normalized;
}

std::u16string_view WithoutTrailingBackslash(std::u16string_view path) {
    return path.substr(0, path.size() - path.ends_with(u'\\'));
}

std::u16string WithTrailingBackslash(std::u16string_view path) {
    std::u16string folder(path);
    if (!path.ends_with(u'\\')) folder += u'\\';
    return folder;
}

std::u16string CombinePath(std::u16string_view folder, std::u16string_view name) {
    return WithTrailingBackslash(folder).append(name);
}

// The folder has to come without "\" at its end, or the first "..\" would only take that away.
// "C:\maps\a" and "..\x.prj" give "C:\maps\x.prj".
std::u16string CombineRelativePath(std::u16string_view folder, std::u16string_view relative) {
    constexpr std::u16string_view kUp = u"..\\";
    while (relative.starts_with(kUp)) {
        const size_t parent = folder.rfind(u'\\');
        // There is no folder left to leave, so the remaining "..\" stay in the result.
        if (parent == folder.npos) break;
        folder = folder.substr(0, parent);
        relative.remove_prefix(kUp.size());
    }
    std::u16string path(folder);
    return path.append(u"\\").append(relative);
}

std::u16string_view GetPathRoot(std::u16string_view path) {
    const size_t colon = path.find(u':');
    if (colon != path.npos)
        return path.substr(colon + 1).starts_with(u'\\') ? path.substr(0, colon + 2) : u"";
    if (!path.starts_with(u"\\\\")) return {};
    const size_t server = path.find(u'\\', 2);
    const size_t share = server == path.npos ? server : path.find(u'\\', server + 1);
    return share == path.npos ? std::u16string_view() : path.substr(0, share + 1);
}

std::optional<std::u16string> GetApplicationFolder() {
    const std::u16string program = platform::ExecutablePath();
    const std::u16string_view folder = GetFolder(program);
    if (folder.empty() || folder.size() > kMaxPathUnits) return std::nullopt;
    // A copy, because the view points into program, which ends with this function.
    return std::u16string(folder);
}

std::u16string ResolveReference(std::u16string_view path, std::u16string_view descriptor) {
    std::u16string resolved = NormalizeSlashes(path);
    const PathKind kind = KindOf(resolved);
    if (kind == PathKind::invalid) ThrowNotSupportedException();
    if (kind == PathKind::rooted) return resolved;
    return CombineRelativePath(WithoutTrailingBackslash(GetFolder(descriptor)), resolved);
}

void RequireExisting(std::u16string_view path) {
    if (!platform::Exists(path)) throw LastFileError(path);
}

std::u16string ResolveExistingPath(std::u16string_view path, std::u16string_view descriptor) {
    std::u16string resolved = ResolveReference(path, descriptor);
    RequireExisting(resolved);
    return resolved;
}
