/*
 * Reads solver parameters back from a two-level dataset whose descriptor was edited as text, once
 * as "city.rs" and once as "city.rni". Both forms must give the same values for each level.
 */
#include "routing/router/solver_params.h"

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "support/temporary_folder.h"

namespace {

TEST(SolverParams, ComeFromTheDescriptor) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                                           writer::NumberNetwork(writer::MakeUpperNine())});
    // `place` has to occur in the file, because `replace` throws if `find` gives npos. `file + 4`
    // skips "city", so "city.rs" is saved as "changed.rs".
    const auto change = [&](const char* file, std::string_view place, std::string_view text) {
        std::string description = folder.Read(file);
        description.replace(description.find(place), place.size(), text);
        folder.Write(std::string("changed") + (file + 4), description);
    };
    change(
        "city.rs", "</net:Params>",
        "<tgx:Param name=\"areamax\" value=\"50\"/><tgx:Param name=\"ExitsMin\" value=\"x\"/></net:Params>");
    change("city.rni", "[Level1]\r\n", "[Level1]\r\nAreaMax=50\r\nExitsMin=x\r\n");
    CNetworkDatasetCache datasets;
    for (const char* file : {"changed.rs", "changed.rni"}) {
        const std::u16string path = folder.Path(file);
        const std::vector<SSolverLevelParams> levels = ReadSolverParams(*datasets.Open(path), path);
        ASSERT_EQ(levels.size(), 2u);
        EXPECT_EQ(levels[0].areaMin, 300u);
        EXPECT_EQ(levels[0].areaMax, 50u);
        // The text "x" is no number and reads as 0. The second level keeps 10000, as both edits go
        // into the first.
        EXPECT_EQ(levels[0].exitsMin, 0u);
        EXPECT_EQ(levels[1].areaMax, 10000u);
    }
}

}  // namespace
