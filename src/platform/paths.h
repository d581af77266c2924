#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {
inline namespace kt {

// Inside the engine every path is Windows text: `\` between names, a drive letter, names that ignore case.
// These functions are the only place where it becomes a path of this system or comes from one. C: is the root
// folder, other letters come from the drive table.

/// The path as the system's calls take it. Names that are missing as written are matched ignoring case;
/// `.` and `..` are resolved in the text and stop at the drive's root. None, with the last error set, for an
/// unmapped drive, a network path and a drive without `\` after it.
std::optional<std::string> ToNative(std::u16string_view path);

/// The absolute form that the engine understands: "/data/city.rni" becomes "C:\data\city.rni". Throws what
/// std::filesystem throws for a name that is not UTF-8.
inline std::u16string FromNative(const std::filesystem::path& path) {
    std::u16string text = u"C:" + std::filesystem::absolute(path).lexically_normal().u16string();
    for (char16_t& unit : text)
        if (unit == u'/') unit = u'\\';
    return text;
}

/// Lets a drive letter stand for a folder of this system; no folder removes the letter.
void MapDrive(char letter, const std::filesystem::path& folder);

/// Whether there is a file or folder of this name. Throws CFileException when the system cannot tell, as in a
/// folder that this user may not enter.
bool Exists(std::u16string_view path);

/// The names of the folders in a folder, in unit order.
std::vector<std::u16string> ListFolders(std::u16string_view folder);

/// Gives a file another path on the same disk, in the place of one that may be there.
bool Rename(std::u16string_view from, std::u16string_view to);

/// Deletes a file or an empty folder.
bool Delete(std::u16string_view path);

/// The file of the running program. Empty when the system does not tell.
std::u16string ExecutablePath();

}  // namespace kt
}  // namespace platform
