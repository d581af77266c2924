#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/paths/key_decoder.h"
#include "framework/text/my_string.h"

// Queries of ini files. Parsed files are kept until they change, so a query costs a look at the file's time.
// What cannot be read has no sections. Any thread may ask.

/// The value of a key, with its quotes if it has any. Empty when the key is missing.
CMyString GetProfileString(std::u16string_view section, std::u16string_view key, std::u16string_view path);
/// The keys of a section with their values, "key=value" each, in file order.
std::vector<CMyString> GetProfileSection(std::u16string_view section, std::u16string_view path);
std::vector<CMyString> GetProfileKeyNames(std::u16string_view section, std::u16string_view path);
std::vector<CMyString> GetProfileSectionNames(std::u16string_view path);

/// Answers the keys of one section.
class CIniKeyReader : public CKeyDecoderI {
public:
    CIniKeyReader(std::u16string path, std::u16string section)
        : path_(std::move(path)), section_(std::move(section)) {}

    bool Decode(std::u16string_view key, std::span<char16_t> output) override;

private:
    std::u16string path_;
    std::u16string section_;
};
