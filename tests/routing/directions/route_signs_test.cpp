/*
 * Builds routes over a small dataset with signs and compares the texts of the turns, to see which
 * sign is told, in which language, and what happens when the files of the signs are damaged. The
 * fixture writes the dataset into a folder of its own, and the tests change its descriptor,
 * settings or tables with Insert and Write. Tell then solves the way and joins the texts. Files
 * are changed before a router is opened on them.
 */
#include <filesystem>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/table_writer.h"
#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/signs_writer.h"
#include "platform/utf8.h"
#include "routing/router/router.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

/// The network of nine junctions with signs, and a way along three of its roads.
class RouteSigns : public testing::Test {
protected:
    // Streets given with `true` are passed against their record: the way leaves street 0 westwards
    // and turns into 6, which fits Exit 1 alone. Exit 2 is for going straight on to 7, Exit 3 for
    // coming from 7, and Exit 4 lies past the last stop, which is halfway along street 3.
    RouteSigns() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        // The first one stands where the route turns right, the others for who comes or goes another way.
        writer::AddSigns(folder_.Native(), {{"Exit 1", {0, true}, {6}, "York", "A1", "North"},
                                            {"Exit 2", {6}, {7}},
                                            {"Exit 3", {7, true}, {2}},
                                            {"Exit 4", {3, true}, {11}}});
    }

    // Puts the text before the first occurrence of the place. If the file does not have it, find
    // returns npos and std::string::insert throws std::out_of_range, so a changed template cannot
    // go unnoticed.
    void Insert(const char* file, std::string_view place, std::string_view added) {
        std::string text = folder_.Read(file);
        folder_.Write(file, text.insert(text.find(place), added));
    }
    /// What directions say of turns.
    std::string Tell(CRouterI& router) {
        // Set on each call, also for a router that is asked several times.
        router.ChangeCosts().SetImpedance(u"Length");
        std::vector<CRtStop> stops;
        // From a quarter of street 0 to the middle of street 3, which leads over 6 and 2 with two
        // turns to the right.
        for (const auto& [street, percent] : {std::pair(0u, 25.0F), {3u, 50.0F}})
            stops.push_back({.flag = CRtFlag{.record = street, .percent = percent}});
        std::string texts;
        // Items of other kinds are passed over. A turn without a line of text makes at(0) throw.
        for (const CDirItemI& item : router.BuildDirections(stops, router.Solve(stops).value()).items)
            if (item.kind == ItemKind::maneuver) texts += platform::ToUtf8(item.text.lines.at(0).text) + "; ";
        return texts;
    }
    // Opens a new router for each call, so that files changed in between are read anew.
    std::string Tell() {
        CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
        return Tell(router);
    }

    // GoogleTest builds the fixture anew for each test, so changes to these files do not reach the
    // other tests.
    const TemporaryFolder folder_;
};

TEST_F(RouteSigns, AreReadOutInTheLanguageOfTheDriver) {
    // The German names lie in a table of their own and are joined over the English ones: a street
    // called West Road gets Weststraße.
    writer::Table names;
    names.SetBlocks(3, 2);
    names.AddTexts("NAME", {"West Road", "Mid Street", "Low Street"});
    names.AddTexts("GERMAN", {"Weststraße", "Mittelweg", "Unterweg"});
    folder_.Write("names.tgx", writer::WriteTable(names));
    Insert("city.rs", "<net:Hierarchy>",
           R"(<net:Tables><tgx:TableDef id="Names" href="names.tgx"/></net:Tables>)");
    Insert(
        "city.rs", "</tgx:Fields>",
        R"(<tgx:FieldDef name="GERMAN" type="String" value="Names.GERMAN WHERE Names.NAME = streets.NAME"/>)");
    // In this locale the name of a street is read from GERMAN.
    Insert("city.rs", "</dd:DrivingDirections>",
           R"(<dd:Locales><dd:Locale language="de" country="DE"><dd:AttributesMapping>
              <tgx:Param name="length" value="Length"/><tgx:Param name="time" value="Time"/>
              <tgx:Param name="name" value="GERMAN"/></dd:AttributesMapping></dd:Locale></dd:Locales>)");
    const char* const english =
        "Turn right onto West Road at Exit 1 to York by A1 North; Turn right onto Mid Street; ";
    // The phrases may be those of a country or of the whole language.
    for (const std::string language : {"de-DE", "de"}) {
        // Each round has its own folder, so that phrases in de-DE cannot help out when only de is
        // there.
        const TemporaryFolder settings;
        for (const char* file : {"city.xml", "resources.xml"})
            settings.Write(file, folder_.Read(file));
        // A part in parentheses is dropped when its token has nothing to tell: the first turn has
        // all four parts, while the second, without a sign, is only "Rechts auf Mittelweg".
        settings.Write(language + "/resources.xml",
                       "<Directions><Language id=\"" + language + R"(" description="Deutsch"><Strings>
        <String id="sDepart">{Start}</String><String id="sArrive">{Ziel}</String><String id="sOn">{Weiter}</String>
        <String id="sTurn">#TurnWord ({ auf } NAME) ({, } #SignpostExit) ({ nach } #Destination) ({, } #Branch)</String>
        <String id="sRight">{Rechts}</String><String id="sLeft">{Links}</String>
        <String id="SignText">#String(0)</String></Strings></Language></Directions>)");
        CRouterI router(folder_.Path("city.rs"), settings.Path("city.xml"));
        // The same router is asked before, during and after the German locale, so a locale must
        // leave nothing behind when it is changed back.
        EXPECT_EQ(Tell(router), english);
        ASSERT_TRUE(router.GetDirectionsGenerator().SetLocale({u"de", u"DE"}));
        EXPECT_EQ(Tell(router), "Rechts auf Weststraße, Exit 1 nach York, A1 North; Rechts auf Mittelweg; ")
            << language;
        ASSERT_TRUE(router.GetDirectionsGenerator().SetLocale({u"en", u"US"}));
        EXPECT_EQ(Tell(router), english);
    }
}

TEST_F(RouteSigns, MayBeOthersInALocale) {
    const TemporaryFolder local;
    // The second dataset has the same streets, so its signs point at records that exist in the
    // first one as well.
    writer::WriteDataset(local.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    writer::AddSigns(local.Native(), {{"Gate 4", {3, true}, {11}}, {"Gate 1", {0, true}, {6}, "Selby"}});
    // The prefix turns signs.tgx into localsigns.tgx, the name that the descriptor gets below. All
    // three files take it, so that their names still match each other.
    for (const char* file : {"signs.tgx", "signsq.tgx", "signs.prj"})
        folder_.Write(std::string("local") + file, local.Read(file));
    Insert("city.rs", "</dd:Tables>", R"(<tgx:TableDef id="local" href="localsigns.tgx"/>)");
    Insert("city.rs", "</dd:DrivingDirections>",
           R"(<dd:Locales><dd:Locale language="en" country="US"><dd:Landmarks><dd:Landmark type="signposts">
              <tgx:Param name="table" value="local"/></dd:Landmark></dd:Landmarks></dd:Locale></dd:Locales>)");
    // Gate 1 has no branch, so the part with "by" is missing, and Exit 1 is not told beside it.
    EXPECT_EQ(Tell(), "Turn right onto West Road at Gate 1 to Selby; Turn right onto Mid Street; ");
}

TEST_F(RouteSigns, NameTheNearestExit) {
    // Streets serve as exits here, each at its first point.
    Insert("city.rs", "</dd:Tables>", R"(<tgx:TableDef id="places" href="streets.tgx"/>)");
    Insert("city.rs", "</dd:Landmarks>",
           R"(<dd:Landmark type="exits"><tgx:Param name="table" value="places"/>)"
           R"(<tgx:Param name="format" value="%a&lt;'NAME'&gt;"/></dd:Landmark>)");
    Insert("city.xml", "</Tokens>",
           R"(<Token id="EnterPoint" type="eTTSystem"><Param name="DataSource" value="exits"/>)"
           R"(<Param name="MaxDistance" value="0.01"/></Token>)");
    // The new part goes before the sign, hence "near Low Street at Exit 1".
    Insert("resources.xml", " ({ at } #SignpostExit)", " ({ near } #EnterPoint)");
    // Streets 0 and 6 both begin at the first turn; the name told is that of street 0.
    EXPECT_EQ(Tell(),
              "Turn right onto West Road near Low Street at Exit 1 to York by A1 North; "
              "Turn right onto Mid Street near Mid Street; ");
}

TEST_F(RouteSigns, MayBeUnreadable) {
    const std::string signs = folder_.Read("signs.tgx");
    const std::string signedStreets = folder_.Read("signsq.tgx");
    // Tell opens a new router, so the code may come from opening the dataset as well as from
    // telling the way.
    const auto getError = [&] { return GetFailure([&] { Tell(); }).code; };
    // What is written on signs is only left out.
    for (const size_t length : {size_t{0}, size_t{100}, signs.size() / 2}) {
        folder_.Write("signs.tgx", signs.substr(0, length));
        EXPECT_EQ(Tell(), "Turn right onto West Road; Turn right onto Mid Street; ") << length;
    }
    std::filesystem::remove(folder_.Native() / "signs.tgx");
    EXPECT_EQ(getError(), kXJFileNotFound) << "the descriptor names it";
    // The removed table must be back, or its kXJFileNotFound would hide the results below.
    folder_.Write("signs.tgx", signs);

    // Without the streets along which signs point, a dataset cannot be opened.
    for (const size_t length : {size_t{0}, size_t{100}, signedStreets.size() / 2}) {
        folder_.Write("signsq.tgx", signedStreets.substr(0, length));
        EXPECT_EQ(getError(), kXJFileError) << length;
    }
    std::filesystem::remove(folder_.Native() / "signsq.tgx");
    EXPECT_EQ(getError(), kXJFileNotFound);
}

TEST_F(RouteSigns, AreLeftOutWhereTheirRowsCannotBeRead) {
    const std::string sound = folder_.Read("signsq.tgx");
    int withoutSigns = 0;
    for (size_t byte = 0; byte < sound.size(); byte += 3) {
        // One byte is changed at a time, always in a fresh copy.
        std::string damaged = sound;
        damaged[byte] = '\x7F';
        folder_.Write("signsq.tgx", damaged);
        std::optional<CRouterI> router;
        // The damage may keep the dataset from opening, which is allowed. Once it is open, telling
        // the way must not fail, whatever the rows hold.
        if (!TryRun([&] { router.emplace(folder_.Path("city.rs"), folder_.Path("city.xml")); })) continue;
        std::string told;
        EXPECT_TRUE(TryRun([&] { told = Tell(*router); })) << byte;
        withoutSigns += told == "Turn right onto West Road; Turn right onto Mid Street; ";
    }
    // In more than five rounds the dataset must have opened and lost its signs, or the loop would
    // have checked next to nothing.
    EXPECT_GT(withoutSigns, 5);
}

}  // namespace
