#include "framework/text/code_page.h"

#include <array>

#include <gtest/gtest.h>

#include "framework/text/text_context.h"
#include "support/in_locale.h"

namespace {

CStlocConv Converter(const char* name) {
    CStlocConv converter;
    EXPECT_TRUE(converter.Open(name));
    return converter;
}

TEST(CodePage, ToUnicodeKeepsToItsRoom) {
    const CStlocConv latin = Converter("windows-1252");
    std::array<char16_t, 3> units{u'x', u'x', u'x'};
    EXPECT_EQ(latin.ToUnicode(units, "\xE9\x41"), ConvertResult::done);
    EXPECT_EQ(std::u16string(units.data()), u"éA");

    units.fill(u'x');
    EXPECT_EQ(latin.ToUnicode(std::span(units).first(2), "\xE9\x41"), ConvertResult::tooSmall);
    EXPECT_EQ(units, (std::array<char16_t, 3>{u'é', u'\0', u'x'}));

    units.fill(u'x');
    EXPECT_EQ(latin.ToUnicode(std::span(units).first(0), "\xE9"), ConvertResult::tooSmall);
    EXPECT_EQ(units[0], u'x');

    EXPECT_EQ(std::u16string(latin.ToUnicodeText(units, "abc")), u"??");
}

TEST(CodePage, ACutTextEndsWithAWholeCharacter) {
    std::array<char16_t, 3> units;
    const char* clef = "a\xF0\x9D\x84\x9E";  // a𝄞
    EXPECT_EQ(Converter("UTF-8").ToUnicode(units, clef), ConvertResult::tooSmall);
    EXPECT_EQ(std::u16string(units.data()), u"a");
    units.fill(u'x');
    EXPECT_EQ(Utf8ToUtf16(units, clef), ConvertResult::tooSmall);
    EXPECT_EQ(std::u16string(units.data()), u"a");
    units.fill(u'x');
    EXPECT_EQ(Utf32ToUtf16(units, U"a𝄞"), ConvertResult::tooSmall);
    EXPECT_EQ(std::u16string(units.data()), u"a");
}

TEST(CodePage, UnknownCharactersBecomeQuestionMarks) {
    std::array<char, 4> bytes;
    EXPECT_EQ(Converter("windows-1252").FromUnicode(bytes, u"éЖ"), ConvertResult::done);
    EXPECT_STREQ(bytes.data(), "\xE9?");

    std::array<char16_t, 8> units;
    EXPECT_EQ(Utf8ToUtf16(units, "ab\xFF"), ConvertResult::failed);
    EXPECT_EQ(std::u16string(units.data()), u"???");
    EXPECT_EQ(Utf32ToUtf16(units, std::u32string(2, char32_t{0x110000})), ConvertResult::failed);
    EXPECT_EQ(std::u16string(units.data()), u"??");
}

TEST(CodePage, Lengths) {
    uint32_t length = 0;
    EXPECT_TRUE(Converter("UTF-8").GetUnicodeLength("a\xF0\x9D\x84\x9E", length));
    EXPECT_EQ(length, 3u);
    EXPECT_TRUE(Converter("UTF-8").GetBytesLength(u"a𝄞", length));
    EXPECT_EQ(length, 5u);
}

TEST(CodePage, SwitchingKeepsTheSameConverterAndFallsBackToTheThread) {
    CStlocConv converter;
    EXPECT_TRUE(converter.SetCodePage("UTF-8"));
    EXPECT_TRUE(converter.SetCodePage("utf-8"));
    EXPECT_STREQ(converter.GetCodePageName(), "UTF-8");
    EXPECT_TRUE(converter.SetCodePage(""));
    EXPECT_STREQ(converter.GetCodePageName(), "windows-1252");
    EXPECT_FALSE(converter.SetCodePage("no such page"));
    EXPECT_EQ(converter.Decode("\xE9"), u"é");
}

TEST(CodePage, ThreadsFollowTheirLocale) {
    const std::pair<const char*, const char*> cases[] = {
        {"en_US", "windows-1252"}, {"ru_RU", "windows-1251"}, {"pl_PL", "windows-1250"},
        {"tr_TR", "windows-1254"}, {"ja_JP", "windows-932"},  {"zh_TW", "windows-950"},
        {"hi_IN", "windows-1252"},  // never had a code page
    };
    for (const auto& [locale, codePage] : cases)
        InLocale(locale, [page = codePage] { EXPECT_EQ(GetThreadLocaleContext()->codePageName, page); });
    InLocale("ru_RU", [] { EXPECT_EQ(CStlocConv().Decode("\xC6"), u"Ж"); });

    InLocale("de_CH", [] {
        const auto names = GetThreadLocaleNames();
        ASSERT_TRUE(names);
        EXPECT_EQ(names->name, u"de_CH");
        EXPECT_EQ(names->language, u"de");
        EXPECT_EQ(names->country, u"CH");
        EXPECT_EQ(names->variant, u"");
        EXPECT_EQ(names->codePage, u"windows-1252");
    });
}

TEST(CodePage, NamesAndBlanks) {
    EXPECT_EQ(CodePageNameCompare("windows-1252", "WINDOWS-1252"), 0);
    EXPECT_NE(CodePageNameCompare("windows-1252", "windows-1251"), 0);
    for (char blank : {' ', '\t', '\xA0'})
        EXPECT_TRUE(IsSpaceA(blank));
    for (char other : {'\x1F', 'a', '\xE9'})
        EXPECT_FALSE(IsSpaceA(other));
}

}  // namespace
