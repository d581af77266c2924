#include "blockdb/storage/database/database.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/table_writer.h"

namespace {

TEST(Database, OpensWithoutFieldsAndBlocks) {
    std::vector<std::byte> expected;
    for (const int byte : {0x32, 0x58, 0x47, 0x54, 0x00, 0x02, 0x00, 0x00})  // "TGX2", 512
        expected.push_back(static_cast<std::byte>(byte));
    expected.insert(expected.end(), 16, std::byte{0xFF});           // no id
    for (const int byte : {0xFF, 0x01, 0x00, 0x00, 0x1E, 0x00, 0})  // UTF-8, tags at 30, none
        expected.push_back(static_cast<std::byte>(byte));
    EXPECT_EQ(writer::WriteContainer({}, {}), expected);

    const auto database = OpenTable(expected);
    EXPECT_EQ(database->GetVisibleFieldCount(), 0u);
    EXPECT_EQ(database->GetDirectAccess()->GetBlockCount(), 0u);
    EXPECT_FALSE(database->GetDataId());
    EXPECT_FALSE(database->GetBlockSet(1)->GetBlock(0));
}

TEST(Database, ReadsOneNumber) {
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddIntegers("N", {42});
    const std::vector<std::byte> file = writer::WriteTable(table);
    EXPECT_EQ(ShowRecord(*OpenTable(file)->GetBlockSet(1)->GetBlock(0), 0), "42");
}

TEST(Database, ReadsStreets) {
    const writer::Network network{.junctions = {{10, 50}, {10.5, 50}, {10.5, 50.25}},
                                  .streets = {{.from = 0, .to = 1, .name = "Low Street"},
                                              {.from = 1, .to = 2, .via = {{11, 50.125}}, .kmh = 30},
                                              {.from = 2, .to = 0, .name = "Back Lane"}}};
    const std::vector<std::byte> file = writer::WriteTable(writer::MakeStreetTable(network, 2));
    const auto blocks = OpenTable(file)->GetBlockSet(1);
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(0), 0), "10485760,52428800 11010048,52428800; Low Street; 3; 50");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(0), 1),
              "11010048,52428800 11534336,52559872 11010048,52690944; ; 3; 30");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(1), 0), "11010048,52690944 10485760,52428800; Back Lane; 3; 50");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(1), 1), "no record");
}

}  // namespace
