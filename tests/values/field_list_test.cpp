/*
 * Checks that column numbers are found at their positions and that splitting a list of names drops
 * blanks and empty entries.
 */
#include "values/records/field_list.h"

#include <gtest/gtest.h>

namespace {

TEST(FieldList, KnowsWhereFieldsStand) {
    const CID2Pos positions({5, 7, 9});
    EXPECT_EQ(positions.Find(9), 2u);
    EXPECT_EQ(positions.Find(5), 0u);
    EXPECT_EQ(positions.Find(4), std::nullopt);
}

TEST(FieldList, SplitsNames) {
    EXPECT_EQ(SplitFieldList(u" A, B,,C"), (std::vector<std::u16string>{u"A", u"B", u"C"}));
}

}  // namespace
