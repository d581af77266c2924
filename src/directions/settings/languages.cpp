#include "directions/settings/languages.h"

#include <algorithm>

#include "directions/settings/document_form.h"
#include "directions/settings/settings_document.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "platform/paths.h"

namespace {

std::u16string TextOf(const XmlElement& element) {
    return std::u16string(element.text.value_or(u""));
}

CDirConfigMapI ReadMapping(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const CDirConfigDOMParserIm::Scope scope(parser, u"Pair");
    CDirConfigMapI mapping;
    for (const XmlElement& child : element.Children()) {
        if (child.name == u"Value")
            mapping.pairs.emplace_back(parser.ReadRequiredAttribute(child, u"key"), TextOf(child));
        else if (child.name == u"DefaultValue")
            mapping.defaultValue = TextOf(child);
    }
    return mapping;
}

void ReadStrings(CDirConfigDOMParserIm& parser, const XmlElement& strings, CDirConfigResourceI& language) {
    const CDirConfigDOMParserIm::Scope scope(parser, u"Strings");
    for (const XmlElement& child : strings.Children()) {
        if (child.name != u"String" && child.name != u"LookupMapping") continue;
        const CDirConfigDOMParserIm::Scope item(parser, child.name);
        std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        if (child.name == u"String")
            language.strings.insert_or_assign(std::move(id), TextOf(child));
        else
            language.lookupMappings.insert_or_assign(std::move(id), ReadMapping(parser, child));
    }
}

}  // namespace

const std::u16string* CDirConfigMapI::Find(std::u16string_view key) const {
    const auto found =
        std::ranges::find_if(pairs, [&](const auto& pair) { return StrEqualNoCase(pair.first, key); });
    return found == pairs.end() ? nullptr : &found->second;
}

const std::u16string* CDirConfigResourceI::GetString(std::u16string_view stringId) const {
    const auto found = strings.find(stringId);
    return found == strings.end() ? nullptr : &found->second;
}

CDirConfigResourceI ParseLanguage(std::u16string_view path, bool isDefault) {
    CDirConfigDOMParserIm parser;
    const XmlElement& root = parser.OpenDocument(path);
    CheckForm(path, root);
    const XmlElement& element = parser.GetRequiredChild(root, u"Language");
    const CDirConfigDOMParserIm::Scope scope(parser, u"Language");
    CDirConfigResourceI language{.isDefault = isDefault, .id = parser.ReadRequiredAttribute(element, u"id")};
    language.description = element.FindAttribute(u"description").value_or(u"");
    for (const XmlElement& child : element.Children())
        if (child.name == u"Strings") ReadStrings(parser, child, language);
    return language;
}

std::u16string ReadLanguageId(std::u16string_view path) {
    CDirConfigDOMParserIm parser;
    const XmlElement& language = parser.GetRequiredChild(parser.OpenDocument(path), u"Language");
    const CDirConfigDOMParserIm::Scope scope(parser, u"Language");
    return parser.ReadRequiredAttribute(language, u"id");
}

CDirLanguagesI::CDirLanguagesI(std::u16string_view defaultFile) {
    CDirConfigDOMParserIm::Try([&] {
        std::u16string defaultId = ReadLanguageId(defaultFile);
        const std::u16string_view folder = GetFolder(defaultFile);
        for (std::u16string& id : platform::ListFolders(folder)) {
            std::u16string path = CombinePath(CombinePath(folder, id), GetFileName(defaultFile));
            if (!platform::Exists(path)) continue;
            files_.insert_or_assign(id, LanguageFile{std::move(path)});
            ids_.push_back(std::move(id));
        }
        files_.insert_or_assign(defaultId, LanguageFile{std::u16string(defaultFile)});
        ids_.push_back(std::move(defaultId));
    });
}

const CDirConfigResourceI* CDirLanguagesI::Load(std::u16string_view id, bool isDefault) {
    const auto found = files_.find(id);
    if (found == files_.end()) return nullptr;
    std::optional<CDirConfigResourceI>& language = found->second.language;
    if (!language)
        CDirConfigDOMParserIm::Try([&] { language = ParseLanguage(found->second.path, isDefault); });
    return language ? &*language : nullptr;
}
