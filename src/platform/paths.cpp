#include "platform/paths.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <map>
#include <memory>
#include <mutex>

#include <dirent.h>
#include <unicode/uchar.h>
#include <unicode/ustring.h>
#include <unistd.h>

#include "platform/file_error.h"
#include "platform/last_error.h"
#include "platform/utf8.h"

namespace platform {
inline namespace kt {
namespace {

namespace fs = std::filesystem;

struct DriveTable {
    std::mutex mutex;
    std::map<char16_t, fs::path> folders{{u'C', "/"}};
};

DriveTable& Drives() {
    static DriveTable& table = *new DriveTable;
    return table;
}

constexpr char16_t UpperLetter(char16_t letter) {
    return letter >= u'a' && letter <= u'z' ? static_cast<char16_t>(letter - u'a' + u'A') : letter;
}

constexpr bool IsSeparator(char16_t unit) {
    return unit == u'\\' || unit == u'/';
}

struct Start {
    fs::path drive;   ///< the folder that ".." cannot leave
    fs::path folder;  ///< inside the drive
};

/// Where a path starts; takes the drive off it.
std::optional<Start> TakeStart(std::u16string_view& path) {
    const bool hasDrive = path.size() >= 2 && path[1] == u':';
    if (hasDrive) {
        const char16_t letter = UpperLetter(path[0]);
        path.remove_prefix(2);
        if (path.empty() || !IsSeparator(path[0])) return std::nullopt;
        DriveTable& table = Drives();
        const std::lock_guard lock(table.mutex);
        const auto drive = table.folders.find(letter);
        return drive == table.folders.end() ? std::nullopt : std::optional(Start{drive->second, "/"});
    }
    if (path.empty()) return std::nullopt;
    if (!IsSeparator(path[0])) {
        std::error_code error;
        const fs::path current = fs::current_path(error);
        return error ? std::nullopt : std::optional(Start{"/", current});
    }
    // This system takes "//data" for "/data", and so do the scripts that write it.
    const bool isNetworkPath = path[0] == u'\\' && path.size() >= 2 && IsSeparator(path[1]);
    return isNetworkPath ? std::nullopt : std::optional(Start{"/", "/"});
}

/// Also true where the system cannot tell: opening the file will show why.
bool IsThere(const fs::path& path) {
    std::error_code error;
    return fs::symlink_status(path, error).type() != fs::file_type::not_found;
}

/// None for a name that is not UTF-8, which no path of the engine can mean.
std::optional<std::u16string> TextOf(const fs::path& name) {
    try {
        return name.u16string();
    } catch (const fs::filesystem_error&) {
        return std::nullopt;
    }
}

/// Calls `visit` with the names in a folder, if it can be read. The library's iterators would end the process
/// when memory is refused.
template <class Visit>
void VisitNames(const std::string& folder, Visit visit) {
    const auto close = [](DIR* opened) { closedir(opened); };
    const std::unique_ptr<DIR, decltype(close)> opened(opendir(folder.c_str()), close);
    errno = opened ? 0 : errno;
    while (const dirent* entry = opened ? readdir(opened.get()) : nullptr) {
        if (const auto name = TextOf(entry->d_name); name && name != u"." && name != u"..") visit(*name);
        errno = 0;
    }
    SetLastErrorFromErrno(errno, folder.c_str());
    ThrowIfMayPass(TextOf(folder).value_or(u""));
}

/// The name in the folder that equals the wanted one but for case, the first in unit order.
std::optional<fs::path> FindNoCase(const fs::path& folder, const fs::path& wanted) {
    const auto wantedText = TextOf(wanted);
    if (!wantedText) return std::nullopt;
    std::optional<std::u16string> best;
    VisitNames(folder, [&](const std::u16string& name) {
        const bool isLike = u_strcasecmp(name.c_str(), wantedText->c_str(), U_FOLD_CASE_DEFAULT) == 0;
        if (isLike && (!best || name < *best)) best = name;
    });
    return best ? std::optional<fs::path>(*best) : std::nullopt;
}

/// Replaces each name that is missing as written by its match. What has no match stays as it is: a new file
/// keeps the name given.
fs::path MatchNoCase(const fs::path& drive, const fs::path& names) {
    fs::path found = drive;
    for (const fs::path& name : names) {
        const bool search = !name.empty() && !IsThere(found / name);
        found /= search ? FindNoCase(found, name).value_or(name) : name;
    }
    return found;
}

}  // namespace

std::optional<std::string> ToNative(std::u16string_view path) {
    const bool isText = path.find(u'\0') == path.npos;
    const auto start = isText ? TakeStart(path) : std::nullopt;
    if (!start) {
        SetLastError(kErrorPathNotFound);
        return std::nullopt;
    }
    std::string inside = ToUtf8(path);
    std::ranges::replace(inside, '\\', '/');
    // Normalised before it is joined to the drive, so that ".." cannot leave it.
    const fs::path names = (start->folder / inside).lexically_normal().relative_path();
    const fs::path exact = start->drive / names;
    return IsThere(exact) ? exact.string() : MatchNoCase(start->drive, names).string();
}

void MapDrive(char letter, const fs::path& folder) {
    const char16_t drive = UpperLetter(static_cast<unsigned char>(letter));
    DriveTable& table = Drives();
    const std::lock_guard lock(table.mutex);
    if (folder.empty()) {
        table.folders.erase(drive);
    } else {
        table.folders[drive] = fs::absolute(folder);
    }
}

bool Exists(std::u16string_view path) {
    const auto native = ToNative(path);
    if (!native) return false;
    const bool exists = access(native->c_str(), F_OK) == 0;
    SetLastErrorFromErrno(exists ? 0 : errno, native->c_str());
    if (exists) return true;
    ThrowIfMayPass(path);
    if (GetLastError() == kErrorAccessDenied) throw LastFileError(path);
    return false;
}

std::vector<std::u16string> ListFolders(std::u16string_view folder) {
    std::vector<std::u16string> names;
    const std::optional<std::string> native = ToNative(folder);
    if (!native) return names;
    VisitNames(*native, [&](const std::u16string& name) {
        std::error_code error;
        if (fs::is_directory(fs::path(*native) / name, error)) names.push_back(name);
    });
    std::ranges::sort(names);
    return names;
}

bool Rename(std::u16string_view from, std::u16string_view to) {
    const auto source = ToNative(from);
    const auto target = source ? ToNative(to) : std::nullopt;
    if (!target) return false;
    const bool renamed = rename(source->c_str(), target->c_str()) == 0;
    SetLastErrorFromErrno(renamed ? 0 : errno, target->c_str());
    return renamed;
}

bool Delete(std::u16string_view path) {
    const auto native = ToNative(path);
    if (!native) return false;
    std::error_code error;
    const bool deleted = fs::remove(*native, error);
    SetLastErrorFromErrno(deleted ? 0 : error ? error.value() : ENOENT, native->c_str());
    return deleted;
}

std::u16string ExecutablePath() {
    try {
        return FromNative(fs::read_symlink("/proc/self/exe"));
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

}  // namespace kt
}  // namespace platform
