/*
 * Runs the ktroute program in a shell, as a user would, and compares its exit code and its words
 * with what is expected. Each test writes a small dataset into a temporary folder, often changes
 * or damages a file of it, and passes the path to RunHost, which returns the text of both output
 * streams. Every run is a new process and sees the files as they are then, so within a test a
 * change holds for all later runs unless it is undone.
 */
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>
#include <optional>
#include <regex>
#include <sstream>
#include <utility>
#include <vector>

#include <gtest/gtest.h>
#include <sys/wait.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "support/temporary_folder.h"

namespace {

// The text mixes standard output and standard error. The code is that of the last command of the
// shell, so with a pipe in the arguments it is not the program's own.
struct Output {
    std::string text;
    int exitCode;
};

/// A path as one word of the shell, though it may have blanks.
std::string Quote(const std::filesystem::path& path) {
    // Single quotes keep the shell from reading blanks, dollar signs and the like. The path must
    // have no single quote itself, which would end the word early.
    return "'" + path.string() + "'";
}

/// The host program's output, with what it says of errors. The shell runs `before` first.
Output RunHost(const std::string& arguments, const std::string& before = {},
               const std::string& locale = "en_US") {
    // The link leads to the running test binary, so ktroute has to lie in the same folder as the
    // tests, whatever the working directory is.
    const std::filesystem::path program =
        std::filesystem::read_symlink("/proc/self/exe").replace_filename("ktroute");
    // The arguments are shell text and may hold pipes and redirections. "2>&1" has to stand before
    // them: a later ">/dev/full" then moves standard output only, and errors still reach the pipe
    // that is read here. `before` needs its own "; " at the end, or it would run into the
    // assignment of LC_ALL.
    FILE* const output =
        popen((before + "LC_ALL=" + locale + " " + Quote(program) + " 2>&1 " + arguments).c_str(), "r");
    std::string text;
    // The character stays an int until it is compared, as a char could not tell the byte 255 from
    // EOF. Reading to the end before pclose lets the program finish its output, however long it
    // is.
    for (int c = fgetc(output); c != EOF; c = fgetc(output))
        text += static_cast<char>(c);
    // pclose waits for the shell and returns a wait status, from which WEXITSTATUS takes the exit
    // code.
    return {text, WEXITSTATUS(pclose(output))};
}

// The codes fall into three groups: 0 for an answer, 1 where the network, the place or the output
// fails, and 2 where the arguments themselves make no sense.
TEST(HostProgram, FindsARouteOrSaysWhatIsWrong) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    const std::string dataset = folder.Native().string();
    const std::string network = Quote(dataset + "/city.rs");
    // A name of 250 bytes still fits the 255 that Linux file systems commonly allow, so the
    // dataset can be written there. It is the longer path of streets.tgx inside it that the
    // program then complains of, not that of the descriptor.
    const std::string deep = dataset + '/' + std::string(250, 'd');
    std::filesystem::create_directory(deep);
    writer::WriteDataset(deep, {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    // With its ending this name has 259 bytes, more than such file systems allow. The file is
    // never created, only asked for.
    const std::string endless = dataset + '/' + std::string(256, 'd') + ".rs";
    // It begins with the colon because the path goes before it, once with a slash at the end and
    // once without.
    const std::string noNetwork =
        ": Datasets are opened by their descriptors, which are files of the kinds .rs and .rni\n";
    // The whole output has to match. In the case with sed, everything from the first "[[" of a
    // line to its last "]]" becomes [OUTLINE], so only the frame of the areas is compared here. It
    // also shows that minutes are given rising, as 0.5,60, while the areas come largest first.
    // Writing to /dev/full fails as on a full disk.
    const struct {
        std::string arguments;
        int exitCode;
        std::string text;
    } cases[] = {
        {network + " 10.01171875,50 10.00390625,50.015625", 0,
         "1. Start on Low Street\n2. Turn right onto West Road\n3. Turn right onto Ring Road\n4. Arrive\n"
         "1.78 miles, 0:02:13\n"},
        {"--minutes 0.5,60 " + network + " 10.0078125,50 | sed 's/\\[\\[.*]]/[OUTLINE]/'", 0,
         R"({"type":"FeatureCollection","features":[
{"type":"Feature","properties":{"minutes":60},"geometry":{"type":"Polygon","coordinates":[OUTLINE]}},
{"type":"Feature","properties":{"minutes":0.5},"geometry":{"type":"Polygon","coordinates":[OUTLINE]}}
]}
)"},
        {network + " 10.01171875,50 11,50", 1,
         "ktroute: no street lies within 250 m of 11,50 (longitude comes first)\n"},
        {"", 2, "ktroute: usage: ktroute NETWORK X,Y X,Y... or ktroute --minutes 5,10 NETWORK X,Y\n"},
        {"--hours 1 " + network + " 10,50", 2,
         "ktroute: usage: ktroute NETWORK X,Y X,Y... or ktroute --minutes 5,10 NETWORK X,Y\n"},
        {network + " 10,50", 2, "ktroute: a route needs two points or more\n"},
        {"--minutes 5 " + network + " 10,50 10,51", 2, "ktroute: areas need one point\n"},
        {"--minutes 10,5 " + network + " 10,50", 2, "ktroute: \"10,5\" are no rising minutes such as 5,10\n"},
        {"--minutes 5,5 " + network + " 10,50", 2, "ktroute: \"5,5\" are no rising minutes such as 5,10\n"},
        {"--minutes 5, " + network + " 10,50", 2, "ktroute: \"5,\" are no rising minutes such as 5,10\n"},
        {network + " 10 50", 2, "ktroute: \"10\" is no point such as 9.52,47.14\n"},
        {network + " 10, 50", 2, "ktroute: \"10,\" is no point such as 9.52,47.14\n"},
        {network + " 10E,50N", 2, "ktroute: \"10E,50N\" is no point such as 9.52,47.14\n"},
        {network + " 10,50 nan,50", 2, "ktroute: \"nan,50\" is no point such as 9.52,47.14\n"},
        {"missing.rs 10,50 10,51", 1, "ktroute: there is no file missing.rs\n"},
        {Quote(dataset) + " 10,50 10,51", 1,
         "ktroute: " + dataset + " cannot be opened as a network\n" + dataset + noNetwork},
        {Quote(dataset + "/") + " 10,50 10,51", 1,
         "ktroute: " + dataset + "/ cannot be opened as a network\n" + dataset + '/' + noNetwork},
        {Quote(deep + "/city.rs") + " 10,50 10,51", 1,
         "ktroute: " + deep + "/city.rs cannot be opened as a network\n" + deep +
             "/streets.tgx: The path is too long\n"},
        {Quote(deep + "/city.rni") + " 10,50 10,51", 1,
         "ktroute: " + deep + "/city.rni cannot be opened as a network\n" + deep +
             "/streets.tgx: The path is too long\n"},
        {Quote(endless) + " 10,50 10,51", 1,
         "ktroute: " + endless + " cannot be opened as a network\n" + endless + ": The path is too long\n"},
        {network + " 10.01171875,50 10.00390625,50.015625 >/dev/full", 1,
         "ktroute: the output cannot be written\n"},
        {"--minutes 1 " + network + " 10.01171875,50 >/dev/full", 1,
         "ktroute: the output cannot be written\n"},
    };
    for (const auto& [arguments, exitCode, text] : cases) {
        const Output output = RunHost(arguments);
        EXPECT_EQ(output.exitCode, exitCode) << arguments;
        EXPECT_EQ(output.text, text) << arguments;
    }
    // The shell edits the file in place before the program starts, and the edit stays. So this has
    // to follow the cases above, which expect times. The bars delimit the pattern because it has a
    // slash of its own.
    const std::string withoutTimes =
        "sed -i 's|<Attribute name=\"TIME\"/>||' " + Quote(folder.Native() / "city.xml") + "; ";
    const Output untimed = RunHost(network + " 10.01171875,50 10.00390625,50.015625", withoutTimes);
    // The same route gave "1.78 miles, 0:02:13" above. The line break on either side makes sure
    // that the length stands alone on its line.
    EXPECT_TRUE(untimed.text.ends_with("\n1.78 miles\n")) << untimed.text;
}

// The outlines are read back from the printed text, so this also covers how their numbers are
// written.
TEST(HostProgram, ClosesOutlinesOfAreasCounterclockwise) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    const Output areas =
        RunHost("--minutes 0.1,0.2,0.3 " + Quote(folder.Native() / "city.rs") + " 10.0078125,50");
    EXPECT_EQ(areas.exitCode, 0);
    std::map<std::string, double> easternmost;
    // A dot matches no line break, so each line with an area gives one match of its own. The first
    // group is the minutes, the second the corners without the three outer brackets on both sides.
    const std::regex areaPattern(R"re("minutes":([0-9.]+).*\[\[\[(.*)]]])re");
    for (std::sregex_iterator area(areas.text.begin(), areas.text.end(), areaPattern), end; area != end;
         ++area) {
        std::vector<std::pair<double, double>> outline;
        // From "10.01,50],[10.02,50" the loop reads 10.01, the comma and 50, skips the three
        // characters "],[" and goes on with 10.02. After the last corner nothing is left, so the
        // next reading fails and ends the loop.
        std::istringstream corners(area->str(2));
        char comma = 0;
        for (double x = 0, y = 0; corners >> x >> comma >> y; corners.ignore(3))
            outline.emplace_back(x, y);
        // A closed ring has at least a triangle's three corners and the first one again. This also
        // keeps front() and back() below from an empty outline.
        ASSERT_GE(outline.size(), 4u) << areas.text;
        EXPECT_EQ(outline.front(), outline.back()) << "not closed";
        double size = 0;
        // The sum is twice the area, positive if the corners run counterclockwise. For the unit
        // square (0,0), (1,0), (1,1), (0,1), (0,0) the terms are 0, 0, 2 and 0.
        for (size_t i = 1; i < outline.size(); ++i)
            size += (outline[i - 1].first - outline[i].first) * (outline[i - 1].second + outline[i].second);
        EXPECT_GT(size, 0) << "clockwise";
        // Pairs compare by their first number, so the greatest one has the greatest longitude. The
        // key is the text of the minutes as printed.
        easternmost[area->str(1)] = std::ranges::max(outline).first;
    }
    // 83 m, 167 m and 250 m away.
    ASSERT_EQ(easternmost.size(), 3u) << areas.text;
    // At latitude 50 a degree of longitude is about 71.7 km. So 10.008977 lies 0.0011645 degrees
    // or 83 m east of the start, which is 6 seconds at 50 km/h. The tolerance is about 7 cm.
    EXPECT_NEAR(easternmost["0.1"], 10.008977, 1e-6);
    EXPECT_NEAR(easternmost["0.2"], 10.010142, 1e-6);
    EXPECT_NEAR(easternmost["0.3"], 10.011306, 1e-6);
}

// The level above has fast roads only, and none of them near the north-eastern corner.
TEST(HostProgram, ReachesAllStreetsOfLargeAreas) {
    const TemporaryFolder folder;
    const writer::Network town = writer::MakeGrid(105, 105, 1);
    // Both levels come from the same town, and the dataset gets the detailed one first.
    writer::WriteDataset(folder.Native(),
                         {writer::NumberNetwork(town), writer::NumberNetwork(writer::MakeUpperLevel(town))});
    // The corner looked for is about 58 km east and 90 km north of the start. Along a grid, 1000
    // minutes are enough for that even at 9 km/h, so time cannot be what keeps the area from it.
    const Output area = RunHost("--minutes 1000 " + Quote(folder.Native() / "city.rs") + " 10,50");
    EXPECT_NE(area.text.find("[10.8125,50.8125]"), area.text.npos) << area.text;
}

TEST(HostProgram, TellsLengthsAndTimesAsPeopleDo) {
    const TemporaryFolder folder;
    // Streets name their ends by places in the list of junctions. With 0.04 as the last value, 644
    // m take 16 hours 6 minutes, which is 40 m an hour. That brings the whole trip beyond a day,
    // where hours have to go on counting: 41:08:46.
    const writer::Network town{
        .junctions = {{10, 50}, {10.01, 50}, {10.01, 50.01}},
        .streets = {{0, 1, {}, "Low Road", false, 0.04}, {1, 2, {}, "Hill St.", false, 0.04}}};
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(town)});
    const std::string start = Quote(folder.Native() / "city.rs") + " 10.001,50";
    // The stop in the middle ends one part of the route and starts another, hence the second
    // "Start on" on the same street. The locale en_AU turns miles into kilometres.
    EXPECT_EQ(RunHost(start + " 10.005,50 10.0101,50.009", "", "en_AU").text,
              "1. Start on Low Road\n2. Arrive\n3. Start on Low Road\n4. Turn left onto Hill St.\n5. Arrive\n"
              "1.65 km, 41:08:46\n");
    // The copied files change the wording of the directions, so the run with the plain wording has
    // to come first.
    folder.CopyFrom(SAMPLE_DIRECTIONS);
    // The last stop lies 0.0001 degrees east of Hill St., which the route follows north, so it is
    // on the right. The parts add up: 16:06 and 25:03 make 41:09.
    EXPECT_EQ(RunHost(start + " 10.0101,50.009", "", "en_AU").text,
              "1. Start on Low Road, heading east. Drive 644 m, 16 hours 6 minutes\n"
              "2. Turn left onto Hill St. Drive 1.0 km, 25 hours 3 minutes\n"
              "3. Arrive, on the right\nTotal: 1.6 km, 41 hours 9 minutes\n");
}

TEST(HostProgram, TurnsOnTheSpotWhereThatSavesMinutes) {
    const TemporaryFolder folder;
    // The ban forbids going from street 0, Low Street, into street 1, Mill Lane, where the
    // destination lies. What remains is to go round by Church Lane and Hill Road, or to drive High
    // Street to its end, turn there and come back.
    writer::Network town{.junctions = {{10, 50}, {10.01, 50}, {10.01, 50.01}, {10.02, 50}, {10.02, 50.01}},
                         .streets = {{0, 1, {}, "Low Street"},
                                     {1, 2, {}, "Mill Lane"},
                                     {1, 3, {}, "High Street"},
                                     {3, 4, {}, "Church Lane"},
                                     {4, 2, {}, "Hill Road"}},
                         .bans = {{0, 1}}};
    // It takes the town by reference and writes the dataset anew on each call, so changes to the
    // town below count from the next call on.
    const auto tell = [&] {
        writer::WriteDataset(folder.Native(), {writer::NumberNetwork(town)});
        return RunHost(Quote(folder.Native() / "city.rs") + " 10.005,50 10.01,50.001").text;
    };
    // Turning back would take 1.18 miles and 0:02:16, yet the way round with 2.43 miles and
    // 0:04:41 is preferred. Saving less than two and a half minutes does not justify a turn on the
    // spot.
    EXPECT_EQ(tell(),
              "1. Start on Low Street\n2. Continue onto High Street\n3. Turn left onto Church Lane\n"
              "4. Turn left onto Hill Road\n5. Turn left onto Mill Lane\n6. Arrive\n2.43 miles, 0:04:41\n");
    const char* const turning =
        "1. Start on Low Street\n2. Continue onto High Street\n3. Turn right onto Mill Lane\n4. Arrive\n"
        "1.18 miles, 0:02:16\n";
    // This moves the last junction about 11 km to the north, so Church Lane and Hill Road together
    // add some 22 km to the way round.
    town.junctions.back() = {10.02, 50.1};
    EXPECT_EQ(tell(), turning) << "the other way is too long";
    // Streets 3 and 4 both end at the last junction, so they have to go along with it before the
    // dataset is written again. High Street is a dead end then.
    town.junctions.pop_back();
    town.streets.resize(3);
    EXPECT_EQ(tell(), turning) << "there is no other way";
}

// The faults get worse step by step: directions that lack something, then none at all, and at last
// a network that is not opened.
TEST(HostProgram, TellsAuthorsOfStylesWhyThereAreNoDirections) {
    const TemporaryFolder folder;
    // Nothing joins Island Road to the other two streets, so a route from Low Street to it cannot
    // exist.
    const writer::Network town{
        .junctions = {{10, 50}, {10.01, 50}, {10.02, 50}, {10.03, 50}, {10.04, 50}},
        .streets = {{0, 1, {}, "Low Street"}, {1, 2, {}, "High Street"}, {3, 4, {}, "Island Road"}}};
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(town)});
    const std::string network = (folder.Native() / "city.rs").string();
    // Only the first occurrence is replaced. The assertion leaves just this function, which
    // therefore returns nothing, and the test goes on after a failure.
    const auto change = [&](const char* file, std::string_view place, std::string_view replacement) {
        std::string text = folder.Read(file);
        const size_t start = text.find(place);
        ASSERT_NE(start, text.npos) << place;
        folder.Write(file, text.replace(start, place.size(), replacement));
    };
    const std::string route = Quote(network) + " 10.001,50 10.019,50";

    // The nameless style that the next change inserts is never taken out, so this complaint comes
    // back in the later expectations.
    const std::string unnamed =
        (folder.Native() / "city.xml").string() + " :/Settings/Styles/Style: Attribute \"id\" is absent.\n";
    change("city.xml", "<Settings>", "<Settings><Style/>");
    const std::string nowhere = RunHost(Quote(network) + " 10.001,50 10.039,50").text;
    EXPECT_TRUE(nowhere.starts_with("ktroute: there are no directions\n")) << nowhere;
    EXPECT_TRUE(nowhere.ends_with("\nThere is no way between stops 1 and 2\n")) << nowhere;
    // The first NAME belongs to the phrase for departures. So only step 1 loses its street, while
    // step 2 still says "onto High Street".
    change("resources.xml", "NAME", "NMAE");
    EXPECT_EQ(RunHost(route).text,
              "1. Start\n2. Continue onto High Street\n3. Arrive\n0.80 miles, 0:01:32\n"
              "ktroute: the directions may lack something\n" +
                  unnamed + "sDepart: <Attributes> lacks \"NMAE\" in the phrase \"{Start} ({ on } NMAE)\"\n");
    // The earlier misspelling is put right first, so that the next output tells of the wrong token
    // alone. Unlike an unknown attribute, an unknown token costs all the directions.
    change("resources.xml", "NMAE", "NAME");
    change("resources.xml", "#TurnWord", "#Turnword");
    EXPECT_EQ(RunHost(route).text,
              "ktroute: there are no directions\n" + unnamed +
                  "sTurn: The style lacks a token for \"#Turnword\" in the phrase \"#Turnword ({ onto } "
                  "NAME)\"\n");
    // A bare ampersand is not well-formed XML, so the file as a whole cannot be parsed, and the
    // complaint gives a line instead of a phrase.
    change("resources.xml", "{Start}", "{Start & go}");
    const std::string faults = RunHost(route).text;
    EXPECT_NE(faults.find("/resources.xml: In line 2: "), std::string::npos) << faults;
    // This value belongs to the description of the network and not to a style, so the network
    // itself is refused.
    change("city.xml", "eRTStop", "eRTStops");
    const Output refused = RunHost(route);
    EXPECT_TRUE(refused.text.starts_with("ktroute: " + network + " cannot be opened as a network\n"))
        << refused.text;
    EXPECT_NE(
        refused.text.find("/Recognizer: Cannot convert value: \"eRTStops\". These fit: eRTSimple, eRTStop, "),
        std::string::npos)
        << refused.text;
}

/// With FOLDER in the place of its path.
std::string HideFolder(std::string text, const TemporaryFolder& folder) {
    // The expected texts are written before the folder exists and cannot know its path. The search
    // begins anew after each replacement, until no occurrence is left.
    const std::string name = folder.Native().string();
    for (size_t at = text.find(name); at != text.npos; at = text.find(name))
        text.replace(at, name.size(), "FOLDER");
    return text;
}

TEST(HostProgram, NamesWhatIsMisspelt) {
    // In each case the first occurrence of `word` in `file` gives way to `misspelt`, and then
    // `network` is opened. The two files may differ: a fault in streets.prj is tried through both
    // descriptors. The complaint leaves out the folder before it and the line break after it,
    // which the comparison adds.
    const struct {
        std::string network;
        std::string file;
        std::string_view word;
        std::string_view misspelt;
        std::string complaint;
    } cases[] = {
        {"city.rs", "city.rs", "streets.NAME", "streets.NMAE",
         "city.rs: The formula of NAME names what there is not, or its parentheses do not match. Fields need "
         "the names of their tables, and values behind WHERE need quotes. The formula is \"streets.NMAE\""},
        {"city.rs", "city.rs", "CLASS = &quot;0&quot;", "CLASS = 0",
         "city.rs: The streets cannot be sorted by a condition that names a field that there is not, or is "
         "not "
         "written as CLASS = \"1\". The condition is \"CLASS = 0\""},
        {"city.rs", "streets.prj", "DATUM", "DATM",
         "streets.prj: The coordinate system cannot be read from \"DATM\" on"},
        {"city.rni", "streets.prj", "DATUM", "DATM",
         "streets.prj: The coordinate system cannot be read from \"DATM\" on"},
        {"city.rni", "streets.prj", "D_WGS_1984", "WGS",
         "city.rni: The coordinate system of ProjectionDesc is none that the engine knows"},
        {"city.rni", "fields.ini", "\nName=", "\nNme=", "fields.ini [Level1]: There is no Name"},
        {"city.rni", "fields.ini", "D NAME", "D NMAE",
         "fields.ini [Level1]: Name: \"NMAE\" is no field of the streets"},
        {"city.rni", "generator.ini", "Level1=RoadGroup", "Level1=RoadGrup",
         "city.rni: The streets cannot be sorted by a condition that names a field that there is not, or is "
         "not "
         "written as CLASS = \"1\". The condition is \"RoadGrup = \"1\"\""},
        {"city.rni", "generator.ini", "GROUP_ID", "GRUP_ID",
         "generator.ini: There is no generator GROUP_ID_GENERATOR"},
    };
    for (const auto& [network, file, word, misspelt, complaint] : cases) {
        // A folder for each case keeps the faults from adding up.
        const TemporaryFolder folder;
        writer::WriteDataset(folder.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        std::string text = folder.Read(file);
        // Without the word, replace would throw because of the position npos. A failure here ends
        // the whole test, with the cases that are left.
        ASSERT_NE(text.find(word), text.npos) << word;
        folder.Write(file, text.replace(text.find(word), word.size(), misspelt));
        const Output output = RunHost(Quote(folder.Native() / network) + " 10,50 10.01,50");
        EXPECT_EQ(
            HideFolder(output.text, folder),
            "ktroute: FOLDER/" + network + " cannot be opened as a network\nFOLDER/" + complaint + "\n");
    }
}

TEST(HostProgram, NamesWhatIsMissing) {
    const struct {
        std::string file;
        std::string complaint;
        // Without a number the file is removed, otherwise it is cut to this many bytes. The place
        // in the file decides when the loss is noticed: with 600 bytes streets.tgx fails on
        // opening, with 700 only when a point is put on a street.
        std::optional<size_t> bytesLeft{};
        std::string place = "10,50";
    } cases[] = {
        {"city.xml",
         "FOLDER/city.rs cannot be opened as a network\nFOLDER/city.xml: There is no such file\n"},
        {"net0.wt2",
         "FOLDER/city.rs cannot be opened as a network\nFOLDER/net0.wt2: There is no such file\n"},
        {"streets.tgx",
         "FOLDER/city.rs cannot be opened as a network\n"
         "FOLDER/streets.tgx: This file cannot be read, or ends too early\n",
         600},  // in the list of its blocks
        {"streets.tgx",
         "10,50 cannot be put on a street\n"
         "FOLDER/streets.tgx: This file cannot be read, or ends too early\n"
         "The lines of the streets cannot be read\n",
         700},
        {"streets.tgi",
         "no street lies within 250 m of 11,50 (longitude comes first)\n"
         "FOLDER/streets.tgi: This file cannot be read, or ends too early\n",
         20, "11,50"},
    };
    for (const auto& [file, complaint, bytesLeft, place] : cases) {
        const TemporaryFolder folder;
        writer::WriteDataset(folder.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        // resize_file would lengthen a shorter file with zeros, so the numbers have to stay below
        // the sizes of the files as written.
        if (bytesLeft)
            std::filesystem::resize_file(folder.Native() / file, *bytesLeft);
        else
            ASSERT_TRUE(std::filesystem::remove(folder.Native() / file));
        const Output output = RunHost(Quote(folder.Native() / "city.rs") + " " + place + " 10.01,50");
        EXPECT_EQ(HideFolder(output.text, folder), "ktroute: " + complaint) << file;
    }
}

// A folder in the place of a file is refused as one without permission.
TEST(HostProgram, NamesWhatItMayNotRead) {
    // Only the first entry spells out its type. The loop takes the type of the list from it, and
    // the other entries are converted to it.
    for (const auto& [network, file] : {std::pair("city.rni", "city.rni"),
                                        {"city.rni", "fields.ini"},
                                        {"city.rni", "generator.ini"},
                                        {"city.rni", "streets.prj"},
                                        {"city.rs", "streets.prj"},
                                        {"city.rs", "city.xml"},
                                        {"city.rs", "net0.tpc"}}) {
        const TemporaryFolder folder;
        writer::WriteDataset(folder.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        // The file has to go first, as no folder can be created under a name that is taken.
        // Reading a folder as a file fails for root too, whom permissions would not stop.
        std::filesystem::remove(folder.Native() / file);
        std::filesystem::create_directory(folder.Native() / file);
        const Output output = RunHost(Quote(folder.Native() / network) + " 10,50 10.01,50");
        EXPECT_EQ(HideFolder(output.text, folder),
                  "ktroute: FOLDER/" + std::string(network) + " cannot be opened as a network\nFOLDER/" +
                      file + ": This is no file, or there is no permission to read it or enter its folder\n");
    }
}

TEST(HostProgram, OutlivesALackOfMemory) {
    constexpr int kEndedByLoader = 127;  // the system's own, when it finds no memory for a library
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    const std::string route = Quote(folder.Native() / "city.rs") + " 10,50 10.01,50";
    // The limit is in kilobytes of address space. It holds for the shell of this one run and the
    // program it starts, not for the tests.
    const auto run = [&](int kilobytes) {
        return RunHost(route, "ulimit -v " + std::to_string(kilobytes) + "; ");
    };
    // This is 1 GiB. If the program fails even with that, there is no working limit to search down
    // from.
    int enough = 1 << 20;
    if (run(enough).exitCode != 0) GTEST_SKIP() << "sanitizers need more";
    // This halves its way to about the smallest limit that works. `enough` goes down only after a
    // run has succeeded with the lower value, so it is always a limit that worked. The last step
    // is 128 kB.
    for (int step = enough / 2; step > 100; step /= 2)
        if (run(enough - step).exitCode == 0) enough -= step;
    // Thirty runs, from the limit found to 1450 kB below it, let the memory run out at different
    // points of the work.
    for (int missing = 0; missing < 1500; missing += 50) {
        const Output output = run(enough - missing);
        if (output.exitCode == kEndedByLoader) continue;
        // Both finding the route and reporting a failure are fine here.
        EXPECT_LE(output.exitCode, 1) << missing << " kB less: " << output.text;
    }
}

}  // namespace
