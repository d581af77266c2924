/*
 * Checks that turn weights are read from an ini file, with 30,5 as 30.5, and that defaults replace
 * missing entries or a missing file.
 */
#include "costs/turns/turn_weights.h"

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

namespace {

TEST(TurnWeights, AreReadFromAnIniFile) {
    const TemporaryFolder folder;
    const std::u16string path = folder.Write("turns.ini", "[TurnWeights]\r\nRightTurn=6\r\nUTurn=30,5\r\n");
    EXPECT_EQ(LoadTurnWeights(path), (CTurnWeightsI{0, 10, 6, 30.5F, 0}));
    EXPECT_EQ(LoadTurnWeights(folder.Path("missing.ini")), (CTurnWeightsI{0, 10, 5, 15, 0}));
}

}  // namespace
