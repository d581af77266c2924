/*
 * Checks the phonetic codes of names under several named sets of rules. A code is a string of
 * bytes, shown here in hexadecimal, and it can also be had as a number. The -16 and -32 rules
 * limit a code to two or four bytes, while the -L rules let it grow with the name. Names of rules
 * are case-sensitive.
 */
#include "blockdb/index/encoders/soundex.h"

#include <string>

#include <gtest/gtest.h>

namespace {

/// The bytes of a code in hexadecimal.
std::string Code(std::u16string_view name, std::u16string_view rules) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    const std::optional<std::u16string> bytes = SoundexBytes(name, rules);
    if (!bytes) return "unknown rules";
    std::string text;
    // Each unit of the string carries one byte, so both halves index the sixteen digits without
    // running past them.
    for (const char16_t byte : *bytes) {
        text += kDigits[byte / 16];
        text += kDigits[byte % 16];
    }
    return text;
}

TEST(Soundex, CodesNames) {
    struct Case {
        std::u16string_view rules;
        std::u16string_view name;
        std::string_view code;
    };
    constexpr std::u16string_view kEveryLetter = u"Quick wafting zephyrs vex bold Jim 30125678";
    constexpr std::u16string_view kAccents = u"Ça brûle: où naît l'Âne Dürr, Þór ou Señor Œuf-Šťáva?";
    const Case cases[]{
        {u"CENSUS-16", u"Robert", "64E6"},
        {u"CENSUS-16", u"Rupert", "64E6"},
        {u"CENSUS-16", u"Pfister", "253C"},   // F sounds like the P before it,
        {u"CENSUS-16", u"Ashcraft", "012C"},  // and C like S, but there is a vowel or H between them
        {u"CENSUS-16", u"8th", "A180"},
        {u"CENSUS-16", u"Lee", "60"},
        {u"CENSUS-16", u"東京", "E8"},
        {u"CENSUS-16", u"", ""},
        {u"CENSUS-32", u"Christopherson-Kent", "432672A0"},
        {u"CENSUS-L", u"Christopherson-Kent", "432672BD56"},

        {u"CENSUS-16", u"Çedille", "E9C0"},
        {u"CENSUS-EUR-16", u"Çedille", "41C0"},
        {u"CENSUS-EUR-16", u"Straße", "45E4"},
        {u"CENSUS-EUR-16", u"\u008Akoda", "4580"},
        {u"CENSUS-EUR-32", u"Österreicher", "153CB0"},
        {u"CENSUS-EUR-L", u"Müller", "3A60"},

        {u"EXT-FR-16", u"Robert", "36CB"},
        {u"EXT-FR-16", u"Lloyd", "28D8"},
        {u"EXT-FR-32", u"École maternelle", "094FD66B"},
        {u"EXT-FR-L", u"François", "30D8"},
        {u"EXT-FR-L", u"Commandant", "16D758"},

        // All letters, digits and accents.
        {u"CENSUS-L", kEveryLetter, "5972EAE8E5CAE63EAF7562"},
        {u"CENSUS-EUR-L", kEveryLetter, "5972EAE8E5CAE63EAF7562"},
        {u"EXT-FR-L", kEveryLetter, "692E5DDE33399DB7F5FFFFFFE0"},
        {u"CENSUS-L", kAccents, "EB9DE7F7BF3DEFEFBF5F73CF"},
        {u"CENSUS-EUR-L", kAccents, "439D3FAFCF7BDDEFD5DCF3C0"},
        {u"EXT-FR-L", kAccents, "1BB2FFFEBEFDEF9FFF3FCE7F3FFE78"},

        {u"census-16", u"Robert", "unknown rules"},
    };
    for (const Case& each : cases)
        EXPECT_EQ(Code(each.name, each.rules), each.code) << each.code;
}

// A code fills its number from the top, so the one byte 60 of Lee becomes 0x6000 or 0x60000000.
// CENSUS-L codes are cut after four bytes: 432672BD56 leaves 0x432672BD. An empty name gives 0,
// but unknown rules give no number.
TEST(Soundex, MakesNumbersOfSixteenOrThirtyTwoBits) {
    EXPECT_EQ(SoundexNumber(u"Lee", u"CENSUS-16"), 0x6000u);
    EXPECT_EQ(SoundexNumber(u"Lee", u"CENSUS-32"), 0x60000000u);
    EXPECT_EQ(SoundexNumber(u"Christopherson-Kent", u"CENSUS-L"), 0x432672BDu);
    EXPECT_EQ(SoundexNumber(u"", u"CENSUS-16"), 0u);
    EXPECT_FALSE(SoundexNumber(u"Lee", u"LEE"));
}

}  // namespace
