#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Paths are Windows text: `\` between names, a drive letter or `\\server\share` in front. Stored texts may
// also have `/`, which NormalizeSlashes turns; "/data/x" becomes "C:\data\x".

/// Streets are only opened at shorter paths. The program's folder and what gets tags may have as many.
inline constexpr size_t kMaxPathUnits = 260;

/// What stands behind the last separator of a path. A separator at the end belongs to the name.
std::u16string_view GetFileName(std::u16string_view path);

/// Where the extension of a file name begins. The companion files of "city.north.rni" are named after "city",
/// but its kind is "rni".
enum class Extension { fromFirstDot, fromLastDot };

/// From the last "." of the file name on, which tells the kind of a file; empty without one.
std::u16string_view GetExtension(std::u16string_view path);
/// The file name without its extension.
std::u16string_view GetFileTitle(std::u16string_view path, Extension old = Extension::fromFirstDot);
/// The path up to its file name, with the `\` at the end.
std::u16string_view GetFolder(std::u16string_view path);
/// The path with `extension`, which brings its own ".", in place of the old one.
std::u16string ReplaceExtension(std::u16string_view path, std::u16string_view extension,
                                Extension old = Extension::fromFirstDot);

std::u16string NormalizeSlashes(std::u16string_view path);
std::u16string_view WithoutTrailingBackslash(std::u16string_view path);
std::u16string WithTrailingBackslash(std::u16string_view path);

std::u16string CombinePath(std::u16string_view folder, std::u16string_view name);
/// The same for references such as `..\maps\x.prj`: each `..\` in front leaves one folder.
std::u16string CombineRelativePath(std::u16string_view folder, std::u16string_view relative);

/// `C:\` or `\\server\share\`; empty when the path has no root.
std::u16string_view GetPathRoot(std::u16string_view path);
/// The folder of the running program, with `\` at the end.
std::optional<std::u16string> GetApplicationFolder();

/// The file that a descriptor refers to: as it is with a root, else from the folder of the descriptor.
/// CNotSupportedException for a text that is no path.
std::u16string ResolveReference(std::u16string_view path, std::u16string_view descriptor);
/// Throws CFileException with the path when there is no such file.
void RequireExisting(std::u16string_view path);
/// Both in one.
std::u16string ResolveExistingPath(std::u16string_view path, std::u16string_view descriptor);
