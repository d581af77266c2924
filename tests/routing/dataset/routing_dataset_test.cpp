/*
 * Reads whole routing datasets and checks what comes of settings that are present, absent or
 * broken. The tests ask the fixture for a copy of one of the two descriptors with a few words
 * replaced; it opens the network from that copy and reads the dataset with both. Complaints go to
 * the developer lines, which a test must start to collect before it reads.
 */
#include "routing/dataset/routing_dataset.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

namespace {

/// Two levels, in both forms.
class RoutingDataset : public testing::Test {
protected:
    RoutingDataset() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                              writer::NumberNetwork(writer::MakeUpperNine())});
    }
    /// Opens a copy of a descriptor that has other words in one place.
    SRoutingDataset Read(const std::string& file, std::string_view place, std::string_view words) {
        std::string text = folder_.Read(file);
        // The place must occur in the text: otherwise find gives npos and replace throws. Two
        // empty strings leave the copy as it is.
        text.replace(text.find(place), place.size(), words);
        const std::u16string path = folder_.Write("changed" + file, text);
        // The network is a member so that it outlives this call; the next call replaces it.
        network_.emplace(SNetworkOptions{.path = path});
        return ReadRoutingDataset(*network_, path);
    }

    const TemporaryFolder folder_;
    std::optional<CStreetsNetDataSourceI> network_;
};

TEST_F(RoutingDataset, SaysWhenSearchesLeaveALevel) {
    // Names of parameters match whatever their case, and a value that is no number comes out as 0.
    // Only the first place in the text is replaced, so the second level keeps its limit of 10000.
    const struct {
        const char* file;
        const char* place;
        const char* params;
    } cases[] = {
        {"city.rs", "<net:Params>",
         "<net:Params><tgx:Param name=\"areamax\" value=\"50\"/><tgx:Param name=\"ExitsMin\" value=\"x\"/>"},
        {"city.rni", "[Level1]\r\n", "[Level1]\r\nAreaMax=50\r\nExitsMin=x\r\n"},
    };
    for (const auto& [file, place, params] : cases) {
        const std::vector<SSolverLevelParams> levels = Read(file, place, params).searchParams;
        ASSERT_EQ(levels.size(), 2u);
        EXPECT_EQ(levels[0].areaMin, 300u);
        EXPECT_EQ(levels[0].areaMax, 50u);
        EXPECT_EQ(levels[0].exitsMin, 0u);
        EXPECT_EQ(levels[1].areaMax, 10000u);
    }
}

TEST_F(RoutingDataset, KnowsItsCoordinatesFromWhereverTheyAreTold) {
    const std::u16string told = Read("city.rni", "[General]", "[General]").spatialReference;
    EXPECT_FALSE(told.empty());
    // The file must have its new name before the second Read, whose descriptor names town.prj.
    std::filesystem::rename(folder_.Native() / "streets.prj", folder_.Native() / "town.prj");
    EXPECT_EQ(Read("city.rni", "streets.prj", "town.prj").spatialReference, told);
}

TEST_F(RoutingDataset, TellsOfABrokenDocumentOnce) {
    // The network and ReadRoutingDataset are both given the file without its end tag, yet only one
    // line may tell of it.
    DeveloperLines lines;
    const SRoutingDataset dataset = Read("city.rs", "</net:Routing>", "");
    const std::string errors = lines.TakeErrors();
    EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << errors;
    EXPECT_FALSE(dataset.directionsSetup.everywhere.lengthAttribute.empty());
}

TEST_F(RoutingDataset, SaysWhyThereAreNoPreferences) {
    folder_.Write("sound.txt", "1\r\nSpeeds\r\n1\r\nSensitivities\r\n1\r\n");
    folder_.Write("short.txt", "2\r\nSpeeds\r\n1 1\r\nSensitivities\r\n1\r\n");
    const struct {
        const char* entry;
        bool hasPreferences;
        const char* complaint;
    } cases[] = {{"", false, ""},
                 {"PrefTable=sound.txt\r\n", true, ""},
                 {"PrefTable=short.txt\r\n", false,
                  "short.txt: This table of preferences lacks some of its numbers\n"},
                 {"PrefTable=none.txt\r\n", false, "none.txt: There is no such file\n"}};
    for (const auto& [entry, hasPreferences, complaint] : cases) {
        DeveloperLines lines;
        const SRoutingDataset dataset =
            Read("city.rni", "[General]\r\n", "[General]\r\n" + std::string(entry));
        EXPECT_EQ(bool{dataset.preferences}, hasPreferences) << entry;
        const std::string errors = lines.TakeErrors();
        // A complaint begins with the name of a file, so joining it to the folder gives the full
        // path and then the message.
        EXPECT_EQ(errors, *complaint ? (folder_.Native() / complaint).string() : "");
    }
    EXPECT_TRUE(Read("city.rs", "", "").preferences);
    // Only the first highway in the text becomes a ferry, which is enough to leave no preferences.
    EXPECT_FALSE(Read("city.rs", "\"highway\"", "\"ferry\"").preferences) << "there are no fast roads";
}

}  // namespace
