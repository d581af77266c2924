#include "framework/paths/ini_file.h"

#include <algorithm>
#include <mutex>

#include "framework/object/error.h"
#include "framework/paths/ini_parser.h"
#include "framework/text/utf16.h"
#include "platform/file_status.h"

namespace {

class IniCache {
public:
    /// Runs `query` on the parsed file while no other thread can change it. Not called for a missing file.
    template <class Query>
    void Ask(std::u16string_view path, Query query) {
        const std::lock_guard lock(mutex_);
        TryRun([&] {
            if (const ParsedIni* ini = FindOrLoad(path)) query(*ini);
        });
    }

private:
    static constexpr size_t kMaxFiles = 100;

    struct File {
        std::u16string path;
        decltype(FileStatus::version) version;
        uint32_t uses;
        ParsedIni ini;
    };

    const ParsedIni* FindOrLoad(std::u16string_view path) {
        // Taken before parsing: a change that comes in between is noticed by the next query.
        const auto status = GetFileStatus(path);
        const auto known = std::ranges::find(files_, path, &File::path);
        uint32_t uses = 1;
        if (known != files_.end()) {
            uses += known->uses;
            if (status && status->version == known->version) {
                known->uses = uses;
                return &known->ini;
            }
            files_.erase(known);
        }
        auto parsed = status ? ParseIniFile(path) : std::nullopt;
        if (!parsed) return nullptr;
        if (files_.size() >= kMaxFiles) files_.erase(std::ranges::min_element(files_, {}, &File::uses));
        files_.push_back({std::u16string(path), status->version, uses, std::move(*parsed)});
        return &files_.back().ini;
    }

    std::mutex mutex_;
    std::vector<File> files_;
};

IniCache& Cache() {
    static IniCache& cache = *new IniCache;
    return cache;
}

/// The same for one section.
template <class Query>
void AskSection(std::u16string_view section, std::u16string_view path, Query query) {
    Cache().Ask(path, [&](const ParsedIni& ini) {
        if (const auto* found = ini.Find(section)) query(*found);
    });
}

}  // namespace

CMyString GetProfileString(std::u16string_view section, std::u16string_view key, std::u16string_view path) {
    CMyString value;
    AskSection(section, path, [&](const ParsedIni::Section& found) { value = found.Find(key); });
    return value;
}

std::vector<CMyString> GetProfileSection(std::u16string_view section, std::u16string_view path) {
    std::vector<CMyString> lines;
    AskSection(section, path, [&](const ParsedIni::Section& found) {
        for (const CMyString& key : found.keys)
            lines.push_back(key + u"=" + found.Find(key));
    });
    return lines;
}

std::vector<CMyString> GetProfileKeyNames(std::u16string_view section, std::u16string_view path) {
    std::vector<CMyString> names;
    AskSection(section, path, [&](const ParsedIni::Section& found) { names = found.keys; });
    return names;
}

std::vector<CMyString> GetProfileSectionNames(std::u16string_view path) {
    std::vector<CMyString> names;
    Cache().Ask(path, [&](const ParsedIni& ini) { names = ini.sectionNames; });
    return names;
}

bool CIniKeyReader::Decode(std::u16string_view key, std::span<char16_t> output) {
    StrCopyBounded(output, GetProfileString(section_, key, path_));
    return !output.empty() && output[0] != u'\0';
}
