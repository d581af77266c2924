/*
 * Finds the language files and reads them on demand. Reload fills files_ with a path for each id,
 * and ids_ with their order; GetLanguageById parses a file at the first request and keeps the
 * result in the same entry. ParseLanguage hands the phrases to ReadStrings, which hands tables to
 * ReadMapping. Reload and GetLanguageById read under Try, so a faulty file means a missing
 * language, not an exception.
 */
#include "directions/settings/languages.h"

#include <algorithm>

#include "directions/settings/settings_document.h"
#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "platform/paths.h"

namespace {

std::u16string TextOf(const XmlElement& element) {
    return std::u16string(element.text.value_or(u""));
}

CDirConfigMapI ReadMapping(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigMapI mapping;
    const auto readValue = [&](const XmlElement& child) {
        const CDirConfigDOMParserIm::Scope scope(parser, u"Pair");
        mapping.pairs.emplace_back(parser.ReadRequiredAttribute(child, u"key"), TextOf(child));
    };
    const auto readDefault = [&](const XmlElement& child) { mapping.defaultValue = TextOf(child); };
    parser.ReadChildren(element, {{u"Value", readValue, u"key"}, {u"DefaultValue", readDefault}});
    return mapping;
}

void ReadStrings(CDirConfigDOMParserIm& parser, const XmlElement& strings, CDirConfigResourceI& language) {
    const CDirConfigDOMParserIm::Scope scope(parser, u"Strings");
    const auto readString = [&](const XmlElement& child) {
        const CDirConfigDOMParserIm::Scope item(parser, child.name);
        // Should an id come again, the later text replaces the earlier one.
        language.strings.insert_or_assign(parser.ReadRequiredAttribute(child, u"id"), TextOf(child));
    };
    const auto readMapping = [&](const XmlElement& child) {
        const CDirConfigDOMParserIm::Scope item(parser, child.name);
        std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        language.lookupMappings.insert_or_assign(std::move(id), ReadMapping(parser, child));
    };
    parser.ReadChildren(strings, {{u"String", readString, u"id"}, {u"LookupMapping", readMapping, u"id"}});
}

CDirConfigResourceI ParseLanguage(std::u16string_view path) {
    CDirConfigDOMParserIm parser;
    const XmlElement& element = parser.GetRequiredChild(parser.OpenDocument(path), u"Language");
    const CDirConfigDOMParserIm::Scope scope(parser, u"Language");
    CDirConfigResourceI language{.id = parser.ReadRequiredAttribute(element, u"id")};
    parser.FindAttribute(element, u"description");  // only people read it
    const auto read = [&](const XmlElement& strings) { ReadStrings(parser, strings, language); };
    parser.ReadChildren(element, {{u"Strings", read}});
    return language;
}

// Reads the id alone, so that Reload can name the default language without collecting its phrases.
std::u16string ReadLanguageId(std::u16string_view path) {
    CDirConfigDOMParserIm parser;
    const XmlElement& language = parser.GetRequiredChild(parser.OpenDocument(path), u"Language");
    const CDirConfigDOMParserIm::Scope scope(parser, u"Language");
    return parser.ReadRequiredAttribute(language, u"id");
}

}  // namespace

// Goes through the pairs in their order, so of the keys "St" and "ST" the first one wins for
// either spelling.
const std::u16string* CDirConfigMapI::Find(std::u16string_view key) const {
    const auto found =
        std::ranges::find_if(pairs, [&](const auto& pair) { return StrEqualNoCase(pair.first, key); });
    return found == pairs.end() ? nullptr : &found->second;
}

const std::u16string* CDirConfigResourceI::GetString(std::u16string_view stringId) const {
    const auto found = strings.find(stringId);
    return found == strings.end() ? nullptr : &found->second;
}

// Pointers from GetLanguageById end here, as they point into files_. Both lists are emptied before
// the default file is read: if its id cannot be told, nothing is added, and GetDefaultLanguage
// returns null.
void CDirLanguagesI::Reload() {
    files_.clear();
    ids_.clear();
    CDirConfigDOMParserIm::Try([&] {
        // The default language gets its id from within its file, the others from the names of
        // their folders.
        std::u16string defaultId = ReadLanguageId(defaultFile_);
        const std::u16string_view folder = GetFolder(defaultFile_);
        for (std::u16string& id : platform::ListFolders(folder)) {
            std::u16string path = CombinePath(CombinePath(folder, id), GetFileName(defaultFile_));
            // Nobody may enter some folders, such as "lost+found", which are no languages.
            if (!TryRun([&] { return platform::Exists(path); })) continue;
            // Copies the id, as the next line moves it away.
            files_.insert_or_assign(id, LanguageFile{std::move(path)});
            ids_.push_back(std::move(id));
        }
        // Has to come before the entry is replaced, while it still holds the path of the file in
        // the folder.
        if (const auto same = files_.find(defaultId); same != files_.end())
            ReportError(same->second.path, u"Nobody reads this file, as the default language has its id");
        files_.insert_or_assign(defaultId, LanguageFile{defaultFile_});
        // GetDefaultLanguage takes the last id, so nothing may be added behind this one.
        ids_.push_back(std::move(defaultId));
    });
}

const CDirConfigResourceI* CDirLanguagesI::GetLanguageById(std::u16string_view id) {
    const auto found = files_.find(id);
    if (found == files_.end()) return nullptr;
    std::optional<CDirConfigResourceI>& language = found->second.language;
    if (!language)
        CDirConfigDOMParserIm::Try([&] {
            language = ParseLanguage(found->second.path);
            // For a file in a folder, the folder's name counts and not the id inside. If the one
            // in "de" calls itself "fr", this is told only when "fr" is known as well; either way
            // the language is used under "de".
            if (language->id != id && files_.contains(language->id))
                ReportError(found->second.path,
                            u"Another language has the id \"" + language->id + u"\", too");
        });
    return language ? &*language : nullptr;
}
