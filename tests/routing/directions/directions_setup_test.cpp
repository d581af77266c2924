/*
 * Creates the setup of directions from descriptors and checks which fields, signposts and
 * landmarks come out. Most tests write just the part on driving directions, put together from
 * small pieces of XML. A setup holds values for everywhere and variants for locales: a locale
 * takes over what it does not set itself, while an empty list of landmarks in it removes them.
 * Signposts need a table on disk, which WriteSigns makes, and without it the whole setup is
 * refused.
 */
#include "routing/directions/directions_setup.h"

#include <cctype>
#include <sstream>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/table_writer.h"
#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"
#include "network/writer/landmarks_writer.h"
#include "platform/utf8.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

class DirectionsSetup : public testing::Test {
protected:
    /// `directions` is what the descriptor says of them.
    CDirSetupLocaleIm Read(const std::string& directions) {
        const CDescriptorReader reader(
            folder_.Write("city.rs", "<net:Routing><dd:DrivingDirections version=\"1.0\">" + directions +
                                         "</dd:DrivingDirections></net:Routing>"));
        return CreateDirSetup(CDirDataDescriptor(reader));
    }
    /// Maps attributes to fields that are called like them, in capitals.
    static std::string Map(std::string_view attributes) {
        std::string text = "<dd:AttributesMapping>";
        std::istringstream words{std::string(attributes)};
        for (std::string word; words >> word;) {
            // The attributes name and type get the fields NAME and TYPE, so a test can tell from a
            // field which attribute it came from.
            std::string field = word;
            for (char& letter : field)
                letter = static_cast<char>(std::toupper(letter));
            text += "<tgx:Param name=\"" + word + "\" value=\"" + field + "\"/>";
        }
        return text + "</dd:AttributesMapping>";
    }
    // The field numbers the signs from 1 to 3, which gives the 3 of maxSequence. Another name for
    // it makes a table without the field Sequence that the setup asks for.
    void WriteSigns(const char* numbers = "Sequence") {
        writer::Table signs;
        signs.SetBlocks(3, 3);
        signs.AddDecimals(numbers, {1, 2, 3}, 0);
        const std::vector<std::byte> file = writer::WriteTable(signs);
        // The rows are in signsq.tgx. The file signs.tgx, which the descriptors name, may be
        // empty.
        folder_.Write("signs.tgx", "");
        folder_.Write("signsq.tgx", file);
    }

    const TemporaryFolder folder_;
};

/// The fields of street names in the order of their parts, "-" where there is none, then shields, directions.
std::string Describe(const CDirSourceSetupI& streets) {
    std::string text;
    const auto add = [&text](const std::u16string& field) {
        text += field.empty() ? "- " : platform::ToUtf8(field) + " ";
    };
    for (const CDirSourceSetupI::NameFields& fields : streets.names) {
        for (const std::u16string& field : fields)
            add(field);
        text += "| ";
    }
    for (const std::u16string* field :
         {&streets.shieldType, &streets.shield, &streets.directionAlong, &streets.directionAgainst})
        add(*field);
    // The text ends with a space, which goes. It is never empty here, as the four fields above add
    // something even when they are empty.
    text.pop_back();
    return text;
}

TEST_F(DirectionsSetup, KnowsTheFieldsOfStreets) {
    // The six places of a name are prefix, pretype, name, type, suffix and direction. Numbered
    // names count on without a gap: name3 is left out because there is no name2. A shield alone
    // stands in the second place of the last part, but moves to the first, the type, when
    // shield_num is there too. A dir_ft_fld without dir_tf_fld is ignored.
    const struct {
        const char* attributes;
        const char* setup;
    } cases[] = {
        {"", "- - - -"},
        {"name type", "- - NAME TYPE - - | - - - -"},
        {"name name1 prefix1 name3", "- - NAME - - - | PREFIX1 - NAME1 - - - | - - - -"},
        {"prefix pretype name type suffix direction", "PREFIX PRETYPE NAME TYPE SUFFIX DIRECTION | - - - -"},
        {"shield", "- SHIELD - -"},
        {"shield_num", "- SHIELD_NUM - -"},
        {"shield shield_num", "SHIELD SHIELD_NUM - -"},
        {"dir_ft_fld", "- - - -"},
        {"dir_ft_fld dir_tf_fld", "- - DIR_FT_FLD DIR_TF_FLD"},
        {"dir_ft_fld dir_tf_fld name name1 direction1",
         "- - NAME - - - | - - NAME1 - - DIRECTION1 | - - - -"},
    };
    for (const auto& [attributes, setup] : cases)
        EXPECT_EQ(Describe(Read(Map(attributes)).everywhere.streets), setup) << attributes;
}

TEST_F(DirectionsSetup, DiffersByLocale) {
    WriteSigns();
    // The table is declared as Signs and asked for as signs, so the case of ids does not matter.
    // Of the two entries for French in Switzerland the first counts: the second names a table that
    // is not declared, and the setup is created all the same.
    const CDirSetupLocaleIm setup = Read(
        "<dd:Tables><tgx:TableDef id=\"Signs\" href=\"signs.tgx\"/></dd:Tables>" + Map("length time name") +
        R"(<dd:Landmarks><dd:Landmark type="signposts"><tgx:Param name="table" value="signs"/></dd:Landmark>
            <dd:Landmark type="crossadminborder"><tgx:Param name="netattribute" value="BORDER"/></dd:Landmark>
           </dd:Landmarks>
           <dd:Locales><dd:Locale language="de" country="AT"><dd:Landmarks/></dd:Locale>
            <dd:Locale language="fr" country="CH">)" +
        Map("name type") +
        R"(</dd:Locale>
            <dd:Locale language="FR" country="ch"><dd:Landmarks><dd:Landmark type="signposts">
             <tgx:Param name="table" value="missing"/></dd:Landmark></dd:Landmarks></dd:Locale></dd:Locales>)");
    EXPECT_EQ(setup.everywhere.lengthAttribute, u"LENGTH");
    EXPECT_EQ(setup.everywhere.timeAttribute, u"TIME");
    EXPECT_EQ(setup.everywhere.streets.crossAdminBorder, u"BORDER");
    ASSERT_TRUE(setup.everywhere.signPosts);
    EXPECT_EQ(setup.everywhere.signPosts->maxSequence, 3u);

    const CDirSetupI& austrian = setup.SelectLocale({u"de", u"AT"});
    EXPECT_EQ(Describe(austrian.streets), "- - NAME - - - | - - - -");
    // The empty list of landmarks takes the signposts away, while the names, which this locale
    // does not mention, stay.
    EXPECT_FALSE(austrian.signPosts);
    const CDirSetupI& swiss = setup.SelectLocale({u"fr", u"CH"});
    EXPECT_EQ(Describe(swiss.streets), "- - NAME TYPE - - | - - - -");
    EXPECT_EQ(swiss.lengthAttribute, u"LENGTH") << "no directions could be given without it";
    EXPECT_EQ(swiss.timeAttribute, u"TIME");
    EXPECT_EQ(swiss.signPosts, setup.everywhere.signPosts) << "those of the first such locale";
}

TEST_F(DirectionsSetup, LeavesOutLandmarksThatALocaleLacks) {
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    // The landmarks and road splits are added to a dataset, so it must have been written before.
    writer::AddLandmarks(folder_.Native(), {{.type = "JG", .text = "Mill", .stretch = {}}});
    writer::AddRoadSplits(folder_.Native(), {{1, {}, {{1}, {2}}}});
    writer::InsertText(
        folder_.Native() / "city.rs", "<dd:DrivingDirections version=\"1.0\">",
        R"(<dd:Locales><dd:Locale language="de" country="AT"><dd:Landmarks/></dd:Locale></dd:Locales>)");
    const CDescriptorReader reader(folder_.Path("city.rs"));
    const CDirSetupLocaleIm setup = CreateDirSetup(CDirDataDescriptor(reader));
    EXPECT_TRUE(setup.everywhere.roadSplits);
    EXPECT_FALSE(setup.everywhere.landmarks.empty());
    const CDirSetupI& austrian = setup.SelectLocale({u"de", u"AT"});
    // Road splits go together with the landmarks, so one empty list removes both.
    EXPECT_FALSE(austrian.roadSplits);
    EXPECT_TRUE(austrian.landmarks.empty());
}

TEST_F(DirectionsSetup, IsRefusedWithoutTheSignsThatItNames) {
    const std::string signs =
        R"(<dd:Landmarks><dd:Landmark type="signposts"><tgx:Param name="table" value="signs"/></dd:Landmark></dd:Landmarks>)";
    const std::string table = R"(<dd:Tables><tgx:TableDef id="signs" href="signs.tgx"/></dd:Tables>)";
    // The steps build on each other. First the table is not declared, then signsq.tgx is missing
    // although signs.tgx is there, then it lacks its field, and at last it is complete.
    folder_.Write("signs.tgx", "");
    EXPECT_THROW(Read(signs), CException);
    EXPECT_EQ(GetFailure([&] { Read(table + signs); }).source, folder_.Path("signsq.tgx"));
    WriteSigns("Order");
    const CXJExceptionI failure = GetFailure([&] { Read(table + signs); });
    EXPECT_EQ(failure.source, folder_.Path("signsq.tgx"));
    EXPECT_EQ(failure.message, u"This table lacks the field Sequence");
    WriteSigns();
    EXPECT_TRUE(Read(table + signs).everywhere.signPosts);
}

}  // namespace
