#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// A table of a language file, such as the long forms of abbreviations.
struct CDirConfigMapI {
    /// Ignores letter case; null without such a key.
    const std::u16string* Find(std::u16string_view key) const;

    std::vector<std::pair<std::u16string, std::u16string>> pairs{};
    std::optional<std::u16string> defaultValue{};
};

/// The phrases of one language.
struct CDirConfigResourceI {
    /// Null without such a phrase.
    const std::u16string* GetString(std::u16string_view id) const;

    std::u16string id{};
    std::map<std::u16string, std::u16string, std::less<>> strings{};
    std::map<std::u16string, CDirConfigMapI, std::less<>> lookupMappings{};
};

/// The languages of the directions settings: a default one, and others in files of the same name, each in a
/// folder beside it that has the name of the language. A file is read when its language is first asked for.
class CDirLanguagesI {
public:
    explicit CDirLanguagesI(std::u16string_view defaultFile) : defaultFile_(defaultFile) { Reload(); }

    /// Forgets what was read and looks for the files. There are no languages when the default one cannot be
    /// told.
    void Reload();
    /// In the order in which they were found, the default one last.
    const std::vector<std::u16string>& GetLanguageIds() const { return ids_; }
    // Null without such a language, and when its file cannot be read; the next request tries again.
    const CDirConfigResourceI* GetLanguageById(std::u16string_view id);
    const CDirConfigResourceI* GetDefaultLanguage() {
        return ids_.empty() ? nullptr : GetLanguageById(ids_.back());
    }

private:
    struct LanguageFile {
        std::u16string path;
        std::optional<CDirConfigResourceI> language{};
    };

    std::u16string defaultFile_;
    std::map<std::u16string, LanguageFile, std::less<>> files_{};
    std::vector<std::u16string> ids_{};
};
