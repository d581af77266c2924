/*
 * Checks the parser that turns the text of a projection file into an SPrjDescription. Parse writes
 * each text to a temporary file first, because ParsePrjText takes a path, and CodeOf turns a
 * refusal into its error code. Most cases are one of the two constant texts with a single piece
 * exchanged by Replaced, so a failure points to that piece. Two tests run in another locale, since
 * both the decoding of bytes and the comparison of names could depend on it.
 */
#include "projections/projection_text.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "projections/prj_text.h"
#include "support/failure.h"
#include "support/in_locale.h"
#include "support/temporary_folder.h"

namespace {

const std::string kGeographic =
    R"(GEOGCS["WGS84",DATUM["WGS84",SPHEROID["WGS84",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],)"
    R"(UNIT["Degree",0.0174532925199433]])";

// False_Easting stands here twice, with different case and value, so that a lookup has to choose.
const std::string kProjected = "PROJCS[\"Map of it\"," + kGeographic +
                               R"(,PROJECTION["Albers"],PARAMETER["False_Easting",1.5],)"
                               R"(PARAMETER["FALSE_EASTING",-2e3],UNIT["Foot_US",0.304800609601219]])";

SPrjDescription Parse(const std::string& text) {
    const TemporaryFolder folder;
    return ParsePrjText(folder.Write("x.prj", text));
}

/// The code of the failure, 0 without one.
int32_t CodeOf(const std::string& text) {
    return GetFailure([&] { Parse(text); }).code;
}

// Changes the first occurrence only: "WGS84" in quotes is the name of the system, not the datum.
// The part must occur, as replace throws std::out_of_range for a position that find did not find.
std::string Replaced(std::string text, std::string_view part, std::string_view by) {
    return text.replace(text.find(part), part.size(), by);
}

// Ties the writer used by other tests to a text written by hand.
TEST(PrjTextWriter, WritesTheTextOfTheStandardDataset) {
    EXPECT_EQ(PrjText(GeographicPrj()), kGeographic);
}

TEST(ProjectionText, DescribesAGeographicSystem) {
    const SPrjDescription description = Parse(kGeographic);
    EXPECT_EQ(description.datum, u"WGS84");
    EXPECT_EQ(description.spheroid, u"WGS84");
    EXPECT_EQ(description.semiMajorAxis, 6378137.0);
    EXPECT_EQ(description.primeMeridian, 0.0);
    EXPECT_FALSE(description.projected);
    // Without a map the unit is the angular one of the geographic system.
    EXPECT_EQ(description.GetUnitInfo(), (SCSUnitInfo{SCSUnitInfo::angular, 0.0174532925199433}));
}

TEST(ProjectionText, DescribesAMapWithItsParameters) {
    const SPrjDescription description = Parse(kProjected);
    ASSERT_TRUE(description.projected);
    EXPECT_EQ(description.projected->projection, u"Albers");
    EXPECT_EQ(description.GetParameter(u"false_easting"), -2000.0);  // the last one of a name counts
    EXPECT_FALSE(description.GetParameter(u"false_northing"));
    // A map answers with its own linear unit, not with the degree of the system inside it.
    EXPECT_EQ(description.GetUnitInfo(), (SCSUnitInfo{SCSUnitInfo::linear, 0.304800609601219}));
}

TEST(ProjectionText, ReadsOtherBracketsQuotesAndSpaces) {
    std::string text = kGeographic;
    for (char& byte : text)
        byte = byte == '[' ? '(' : byte == ']' ? ')' : byte == '"' ? '\'' : byte;
    EXPECT_EQ(Parse(text).datum, u"WGS84");
    EXPECT_EQ(Parse(Replaced(kGeographic, ",PRIMEM[", " ,\r\n  PRIMEM [ ")).datum, u"WGS84");
    // An empty datum name is accepted, unlike an empty unit name, which is refused below.
    EXPECT_EQ(Parse(Replaced(kGeographic, "DATUM[\"WGS84\"", "DATUM[\"\"")).datum, u"");
    // Reading ends with the bracket that closes the system; even an unfinished clause after it
    // does no harm.
    EXPECT_EQ(Parse(kGeographic + ",AXIS[").datum, u"WGS84");
    // Zero bytes before the text count as blanks.
    EXPECT_EQ(Parse(std::string(3, '\0') + kGeographic).datum, u"WGS84");
}

TEST(ProjectionText, RefusesEverythingElse) {
    // A text that stops too early has a code of its own; a wrong keyword, clause, name or number
    // gives kXJUnexpected. That includes 1e999, which no double can hold, and brackets inside a
    // quoted name.
    const struct {
        std::string text;
        int32_t code;
    } cases[] = {
        {"", kXJDataEnded},
        {kGeographic.substr(0, kGeographic.size() - 1), kXJDataEnded},
        {kGeographic.substr(0, 40), kXJDataEnded},
        {Replaced(kGeographic, "GEOGCS", "geogcs"), kXJUnexpected},
        {"\xEF\xBB\xBF" + kGeographic, kXJUnexpected},
        {Replaced(kGeographic, "]],PRIMEM", "],TOWGS84[0,0,0]],PRIMEM"), kXJUnexpected},
        {Replaced(kGeographic, "]]", "],AUTHORITY[\"E\",\"1\"]]"), kXJUnexpected},
        {Replaced(kGeographic, "298.257223563", "0"), kXJUnexpected},
        {Replaced(kGeographic, "6378137.0", "-1"), kXJUnexpected},
        {Replaced(kGeographic, "6378137.0", "wide"), kXJUnexpected},
        {Replaced(kGeographic, "6378137.0", "1e999"), kXJUnexpected},
        {Replaced(kGeographic, "\"WGS84\"", "\"WGS(84)\""), kXJUnexpected},
        {Replaced(kGeographic, "0.0]", "180.5]"), kXJUnexpected},
        {Replaced(kGeographic, "\"Degree\"", "\"\""), kXJUnexpected},
        {Replaced(kGeographic, "0.0174532925199433", "0"), kXJUnexpected},
        {Replaced(kProjected, "GEOGCS", "GEOCCS"), kXJUnexpected},
        {Replaced(kProjected, ",UNIT[\"Foot_US\",0.304800609601219]", ""), kXJUnexpected},
    };
    for (const auto& [text, code] : cases)
        EXPECT_EQ(CodeOf(text), code) << text;
}

TEST(ProjectionText, IsThereForOthersAsItStands) {
    const TemporaryFolder folder;
    // The length 11 is given because the literal has a zero byte inside, where a plain C string
    // would end. That byte comes back as a blank, and the line end is kept.
    EXPECT_EQ(ReadPrjFileText(folder.Write("x.prj", {"GEOGCS [\0\r\n", 11})), u"GEOGCS [ \r\n");
}

TEST(ProjectionText, MayHave11263Bytes) {
    std::string text = kGeographic;
    // The blanks after the system count toward the limit, so one more makes a valid text fail.
    text.resize(11263, ' ');
    EXPECT_EQ(CodeOf(text), 0);
    text += ' ';
    EXPECT_EQ(CodeOf(text), kXJMalformed);
    const TemporaryFolder folder;
    EXPECT_THROW(ParsePrjText(folder.Path("missing.prj")), CFileException);
}

TEST(ProjectionText, MayHaveLongCharactersAnywhere) {
    InLocale("ja_JP", [] {
        const std::string japanese = Replaced(kGeographic, "DATUM[\"WGS84", "DATUM[\"\x93\xFA\x96\x7B");
        // The datum name starts 22 bytes into the text. With 999 blanks its second character lies
        // on bytes 1023 and 1024 counted from 0, with 1001 its first one does, and with 1000 and
        // 1002 a character starts exactly at 1024.
        for (const size_t blanks : {999, 1000, 1001, 1002})  // a character across byte 1024
            EXPECT_EQ(Parse(std::string(blanks, ' ') + japanese).datum, u"日本") << blanks;
    });
}

// In Turkish the small letter of "I" is another one than elsewhere.
TEST(ProjectionText, FindsParametersInEveryLocale) {
    InLocale("tr_TR", [] { EXPECT_EQ(Parse(kProjected).GetParameter(u"False_Easting"), -2000.0); });
}

}  // namespace
