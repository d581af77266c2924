#include "framework/paths/ini_parser.h"

#include <array>

#include "framework/files/text_file.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/letter_case.h"

namespace {

// Longer lines are parsed in pieces.
constexpr size_t kLineUnits = 1023;

class Parser {
public:
    void ParseLine(std::u16string_view line) {
        line = StrTrim(line);
        if (line.empty() || line[0] == u';') return;
        line[0] == u'[' ? OpenSection(line) : AddKey(line);
    }

    ParsedIni result;

private:
    void OpenSection(std::u16string_view line) {
        // Without its bracket the header names nothing, and the keys below it belong nowhere.
        section_ = nullptr;
        const size_t end = line.find(u']');
        if (end == line.npos) return;
        const std::u16string_view name = StrTrim(line.substr(1, end - 1));
        result.sectionNames.emplace_back(name);
        section_ = &(result.sections[UpperInvariant(name)] = {});
    }

    void AddKey(std::u16string_view line) {
        const size_t equals = line.find(u'=');
        if (!section_ || equals == line.npos) return;
        const std::u16string_view key = StrTrim(line.substr(0, equals));
        section_->keys.emplace_back(key);
        section_->values[UpperInvariant(key)] = StrTrim(line.substr(equals + 1));
    }

    ParsedIni::Section* section_ = nullptr;
};

}  // namespace

CMyString ParsedIni::Section::Find(std::u16string_view key) const {
    const auto value = values.find(UpperInvariant(key));
    return value == values.end() ? CMyString() : value->second;
}

const ParsedIni::Section* ParsedIni::Find(std::u16string_view name) const {
    const auto section = sections.find(UpperInvariant(name));
    return section == sections.end() ? nullptr : &section->second;
}

std::optional<ParsedIni> ParseIniFile(std::u16string_view path) {
    CStStdioFile file;
    if (!TryRun([&] { file.Open(path, CFile::readOnly | CFile::denyWrite); })) return std::nullopt;
    Parser parser;
    std::array<char16_t, kLineUnits> line;
    while (file.ReadLine(line))
        parser.ParseLine(line.data());
    return std::move(parser.result);
}
