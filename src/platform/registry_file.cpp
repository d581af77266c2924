/*
 * Saves the registry as lines of text and loads it again. Saving walks the tree from each root,
 * builds the whole text in memory and writes it to a second file that is then renamed over the old
 * one. Loading parses the whole text into a list of entries before it changes the registry, so a
 * malformed file changes nothing. Loaded entries are merged into what is there: equal names are
 * overwritten, others stay.
 */
#include "platform/registry_file.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include <unicode/unistr.h>

#include "platform/exceptions.h"
#include "platform/file.h"
#include "platform/file_error.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/utf8.h"

// A line for each key, followed by one for each of its values. Texts are UTF-8 in quotes, with a backslash
// before quotes and backslashes, and "\n" and "\r" for line ends:
//
//     key "HKEY_LOCAL_MACHINE\\SOFTWARE\\Example"
//     text "Folder" "D:\\maps"
//     number "Count" 5
//     bytes "Mask" 00ff

namespace platform {
inline namespace kt {
namespace {

namespace fs = std::filesystem;

// Works on UTF-8 bytes, which is sound because the bytes of a longer character are all above 127
// and never look like a quote, backslash or line end. An escaped line end cannot be confused with
// a backslash followed by "n", since that backslash is doubled.
std::string Quote(std::u16string_view text) {
    std::string quoted = "\"";
    for (const char unit : ToUtf8(text)) {
        if (unit == '"' || unit == '\\') quoted += '\\';
        quoted += unit == '\n' ? "\\n" : unit == '\r' ? "\\r" : std::string(1, unit);
    }
    return quoted + '"';
}

std::string Describe(const std::u16string& name, const RegistryValue& value) {
    if (const auto* text = std::get_if<std::u16string>(&value))
        return "text " + Quote(name) + ' ' + Quote(*text);
    if (const auto* number = std::get_if<uint32_t>(&value))
        return "number " + Quote(name) + ' ' + std::to_string(*number);
    std::string line = "bytes " + Quote(name) + ' ';
    // Two digits for each byte, the high half first: 0xa7 gives 10 by the shift of 4, then 7, so
    // "a7". The parser relies on this fixed width.
    for (const std::byte byte : std::get<std::vector<std::byte>>(value))
        for (const int shift : {4, 0})
            line += "0123456789abcdef"[std::to_integer<size_t>(byte) >> shift & 15];
    return line;
}

// Writes a key before its values and children, because the parser assigns value lines to the key
// line before them. The recursion goes no deeper than kMaxRegistryLevels.
void AppendKey(std::string& file, const RegistryKey& key, const std::u16string& path) {
    file += "key " + Quote(path) + '\n';
    // The lock is not held between listing and reading, so an entry may vanish in between and is
    // then left out.
    for (const std::u16string& name : ListRegistryValues(key))
        if (const auto value = GetRegistryValue(key, name)) file += Describe(name, *value) + '\n';
    for (const std::u16string& name : ListRegistryKeys(key))
        if (const RegistryKey child = OpenRegistryKey(key, name)) AppendKey(file, child, path + u'\\' + name);
}

/// Takes a file apart; anything unexpected throws.
class Parser {
public:
    // One line of the file. The path is what follows the root's name, either empty or with its
    // leading backslash, which the registry's walk skips. A key line has no value.
    struct Entry {
        RegistryRoot root;
        std::u16string path;
        std::optional<std::pair<std::u16string, RegistryValue>> value;
    };

    // Keeps views, so text and path must outlive the parser. The entries own their strings and may
    // be used after it is gone.
    Parser(std::string_view text, std::u16string_view path) : rest_(text), path_(path) {}

    std::vector<Entry> Run() {
        std::vector<Entry> entries;
        while (!rest_.empty()) {
            if (Take("key ")) {
                entries.push_back(ReadKey());
            } else {
                // A value needs a key line somewhere before it.
                Check(!entries.empty());
                // The value takes root and path from the entry before it, which may itself be a
                // value; so the last key is passed along.
                entries.push_back({entries.back().root, entries.back().path, ReadValue()});
            }
            // The last line needs its line end too, so a file cut off within a line is refused.
            Check(Take("\n"));
        }
        return entries;
    }

private:
    void Check(bool condition) const {
        if (!condition) throw CArchiveException(CArchiveException::badIndex, std::u16string(path_));
    }
    // Consumes the start if it matches and otherwise leaves the text alone, so callers can try one
    // alternative after another.
    bool Take(std::string_view start) {
        if (!rest_.starts_with(start)) return false;
        rest_.remove_prefix(start.size());
        return true;
    }

    Entry ReadKey() {
        const std::u16string path = ReadQuoted();
        // Each level below the root has a backslash before it: "HKEY_USERS\A\B" has two. With this
        // check CreateRegistryKey cannot return null for depth while loading.
        Check(static_cast<size_t>(std::ranges::count(path, u'\\')) <= kMaxRegistryLevels);
        const size_t nameUnits = std::min(path.find(u'\\'), path.size());
        // The root's name must match in case as well, unlike the names below it.
        const auto* root =
            std::ranges::find(kRegistryRoots, path.substr(0, nameUnits), &NamedRegistryRoot::name);
        Check(root != std::end(kRegistryRoots));
        return {root->root, path.substr(nameUnits), std::nullopt};
    }
    std::pair<std::u16string, RegistryValue> ReadValue() {
        const bool isText = Take("text ");
        const bool isNumber = !isText && Take("number ");
        // "bytes " is tried only if neither other word was taken.
        Check(isText || isNumber || Take("bytes "));
        std::u16string name = ReadQuoted();
        Check(Take(" "));
        if (isText) return {std::move(name), ReadQuoted()};
        // The number is everything up to the line end, so trailing characters make it fail.
        if (isNumber) return {std::move(name), ReadNumber(rest_.find('\n'), 10)};
        std::vector<std::byte> bytes;
        // Takes two digits at a time, none for an empty value. An odd digit count pulls the line
        // end into the last pair and fails, and at the end of the text the empty piece fails,
        // which ends the loop.
        while (!rest_.starts_with('\n'))
            bytes.push_back(static_cast<std::byte>(ReadNumber(2, 16)));
        return {std::move(name), std::move(bytes)};
    }

    uint32_t ReadNumber(size_t digits, int base) {
        const std::string_view text = rest_.substr(0, digits);
        uint32_t number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
        // The whole piece must be digits and fit in 32 bits: "12x" and "4294967296" both throw.
        Check(error == std::errc() && end == text.data() + text.size());
        rest_.remove_prefix(text.size());
        return number;
    }
    std::u16string ReadQuoted() {
        Check(Take("\""));
        std::string text;
        // A backslash is taken together with the character after it, so an escaped quote never
        // reaches this test as the closing one.
        while (!Take("\"")) {
            const bool isEscaped = Take("\\");
            Check(!rest_.empty());
            const char unit = rest_.front();
            rest_.remove_prefix(1);
            // Any other escaped character stands for itself, which covers quotes and backslashes.
            text += isEscaped && unit == 'n' ? '\n' : isEscaped && unit == 'r' ? '\r' : unit;
        }
        const icu::UnicodeString wide = icu::UnicodeString::fromUTF8(text);
        // Built with the length, so a zero character inside the text does not cut it short.
        return {wide.getBuffer(), static_cast<size_t>(wide.length())};
    }

    std::string_view rest_;
    std::u16string_view path_;
};

/// The file itself, where the path is that of a link.
std::u16string FollowLinks(std::u16string_view path) {
    std::error_code error;
    // canonical fails for a file that does not exist yet and leaves the result empty; the path is
    // then used as given. For a link, the later rename replaces its target and the link stays.
    const fs::path file = fs::canonical(ToNative(path).value_or(""), error);
    return file.empty() ? std::u16string(path) : FromNative(file);
}

/// Gives a new file the rights of the one whose place it takes, if there is one.
void CopyRights(std::u16string_view from, std::u16string_view to) {
    // Errors are ignored here: a save goes on even if the rights cannot be carried over.
    std::error_code error;
    const fs::file_status old = fs::status(ToNative(from).value_or(""), error);
    if (fs::exists(old)) fs::permissions(ToNative(to).value_or(""), old.permissions(), error);
}

}  // namespace

void SaveRegistry(std::u16string_view path) {
    std::string text;
    for (const auto& [name, root] : kRegistryRoots)
        AppendKey(text, GetRegistryRoot(root), std::u16string(name));
    // The old file stays until the new one is complete, which it never gets on a full disk.
    const std::u16string file = FollowLinks(path);
    // Lies in the same folder as the target, since a rename works only within one file system.
    const std::u16string newPath = file + u".new";
    try {
        CFile newFile(newPath, CFile::writeOnly | CFile::create);
        CopyRights(file, newPath);
        newFile.Write(text.data(), text.size());
        newFile.Flush();
        newFile.Close();
        // Rename reports failure by its result and the last error; throwing here sends it through
        // the same cleanup as a failed write.
        if (!Rename(newPath, file)) throw LastFileError(path);
    } catch (const CFileException&) {
        // Delete sets the last error anew, so after a failed save callers must go by the
        // exception.
        Delete(newPath);
        throw;
    }
}

void LoadRegistry(std::u16string_view path) {
    CFile file(path, CFile::readOnly);
    std::string text(file.GetLength(), '\0');
    // Cut to what was really read, or leftover zero characters would reach the parser.
    text.resize(file.Read(text.data(), text.size()));
    for (Parser::Entry& entry : Parser(text, path).Run()) {
        // Creating opens a key that is already there, so value lines find the key of their key
        // line again.
        const RegistryKey key = CreateRegistryKey(GetRegistryRoot(entry.root), entry.path);
        if (entry.value) SetRegistryValue(key, entry.value->first, std::move(entry.value->second));
    }
}

}  // namespace kt
}  // namespace platform
