/*
 * Checks conversions between code pages and Unicode forms, the test for UTF-8, and the code page
 * that a thread takes from its locale. A converter either opens a page by name or falls back to
 * that of the thread. Input that cannot be converted gives replacement characters instead of an
 * error.
 */
#include "framework/text/code_page.h"

#include <gtest/gtest.h>

#include "framework/text/text_context.h"
#include "support/in_locale.h"

namespace {

CStlocConv Converter(const char* name) {
    CStlocConv converter;
    EXPECT_TRUE(converter.Open(name));
    return converter;
}

TEST(CodePage, Converts) {
    // The A is written as \x41 because a plain A would be read as one more digit of the escape
    // before it.
    EXPECT_EQ(Converter("windows-1252").ToUnicode("\xE9\x41"), u"éA");
    // The last character takes two units in UTF-16 but gives a single question mark.
    EXPECT_EQ(Converter("windows-1252").FromUnicode(u"éЖ𝄞"), "\xE9??");
    EXPECT_EQ(Converter("UTF-8").ToUnicode("a\xF0\x9D\x84\x9E\xFF"), u"a𝄞\uFFFD");
    EXPECT_EQ(Converter("UTF-8").FromUnicode(std::u16string(100, u'€')).size(), 300u);
    EXPECT_EQ(Converter("UTF-8").ToUnicode({}), u"");
}

TEST(CodePage, UnicodeForms) {
    EXPECT_EQ(Utf8ToUtf16("a\xF0\x9D\x84\x9E"), u"a𝄞");
    // One bad byte spoils the whole text, which becomes a question mark for each of its three
    // bytes.
    EXPECT_EQ(Utf8ToUtf16("ab\xFF"), u"???");
    EXPECT_EQ(Utf32ToUtf16(U"a𝄞𝄞𝄞"), u"a𝄞𝄞𝄞");  // longer than its source
    // The first value above the highest code point, 0x10FFFF.
    EXPECT_EQ(Utf32ToUtf16(std::u32string(2, char32_t{0x110000})), u"??");
}

TEST(CodePage, TellsUtf8) {
    for (const char* text : {"", "Main Street", "\xC3\x84ule\xE2\x82\xAC\xF0\x9D\x84\x9E"})
        EXPECT_TRUE(LooksLikeUtf8(text)) << text;
    // The last text holds DF 92, which is a well-formed pair in UTF-8, so being well-formed is not
    // enough.
    for (const char* text :
         {"Caf\xE9", "\xC4ule", "\xC3", "\xC0\x80", "\xED\xA0\x80", "Wei\xDF\x92sche Gasse"})
        EXPECT_FALSE(LooksLikeUtf8(text)) << testing::PrintToString(text);
}

TEST(CodePage, FallsBackToThatOfTheThread) {
    CStlocConv converter;
    EXPECT_TRUE(converter.SetCodePage("UTF-8"));
    EXPECT_TRUE(converter.SetCodePage("utf-8"));
    EXPECT_EQ(converter.ToUnicode("\xC3\xA9"), u"é");
    EXPECT_TRUE(converter.SetCodePage(""));
    // E9 alone is not valid UTF-8, so the é shows that the converter has left that page.
    EXPECT_EQ(converter.ToUnicode("\xE9"), u"é");
    EXPECT_FALSE(converter.SetCodePage("no such page"));
    EXPECT_EQ(converter.ToUnicode("\xE9"), u"é");
}

TEST(CodePage, ThreadsFollowTheirLocale) {
    const std::pair<const char*, const char*> cases[] = {
        {"en_US", "windows-1252"}, {"ru_RU", "windows-1251"}, {"pl_PL", "windows-1250"},
        {"tr_TR", "windows-1254"}, {"ja_JP", "windows-932"},  {"zh_TW", "windows-950"},
        {"hi_IN", "windows-1252"},  // never had a code page
    };
    for (const auto& [locale, codePage] : cases)
        InLocale(locale, [page = codePage] { EXPECT_EQ(GetThreadLocaleContext()->codePageName, page); });
    // A converter that was never opened uses the page of the thread, where C6 is Ж; in
    // windows-1252 it would be Æ.
    InLocale("ru_RU", [] { EXPECT_EQ(CStlocConv().ToUnicode("\xC6"), u"Ж"); });
    InLocale("de_CH", [] {
        EXPECT_EQ(GetThreadLocaleContext()->language, "de");
        EXPECT_EQ(GetThreadLocaleContext()->country, "CH");
    });
}

}  // namespace
