/*
 * Writes street tables to a temporary folder and looks for street numbers in them through
 * CStreetRows, which answers with row numbers counted from 0. One test replaces the table behind
 * an open reader and resets it, the other stores the same two numbers in different column types.
 */
#include "directions/network/street_rows.h"

#include <gtest/gtest.h>

#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "support/temporary_folder.h"
#include "tables/table_factory.h"

namespace {

// What a disk or a share brought may have been wrong.
TEST(StreetRows, ReadTheirTableAnewAfterAReset) {
    const TemporaryFolder folder;
    // The index stays right when the rows change places, since it leads to the block and not to a
    // row in it. The replaced table can thus keep its index.
    writer::AttributeIndex index = writer::IndexNumbers(0, {7});
    index.form.namesRecords = false;  // but the one block
    folder.Write("signs.idx", writer::WriteAttributeIndex(index));
    const std::string indexes[] = {"signs.idx"};
    folder.Write("signs.idi", writer::WriteIndexDescriptor(indexes));
    const auto write = [&](const std::vector<int32_t>& streets) {
        writer::Table table;
        table.SetBlocks(streets.size(), 2);
        table.AddIntegers("EdgeFID", streets);
        return folder.Write("signs.tgx", writer::WriteTable(table));
    };
    constexpr const char16_t* kFields[]{u"EdgeFID"};
    CStreetRows rows(OpenStreetTable(write({7, 5})), kFields);
    EXPECT_EQ(rows.Find(0, {7}), std::vector<uint32_t>{0});
    // Same file name, rows swapped: street 7 moves from row 0 to row 1. The reset has to follow
    // the writing, so that the next search meets the new content.
    write({5, 7});
    rows.Reset();
    EXPECT_EQ(rows.Find(0, {7}), std::vector<uint32_t>{1});
}

TEST(StreetRows, FindStreetsHoweverTheirNumbersAreStored) {
    using writer::Table;
    const TemporaryFolder folder;
    constexpr const char16_t* kFields[]{u"EdgeFID"};
    // Lambdas without captures convert to one plain function type, which lets a single loop run
    // over them.
    for (const auto add : std::initializer_list<void (*)(Table&)>{
             [](Table& table) {
                 table.AddIntegers("EdgeFID", {5, 7});
             },
             [](Table& table) {
                 table.AddWideIntegers("EdgeFID", {5, 7});
             },
             [](Table& table) {
                 table.AddDecimals("EdgeFID", {5, 7}, 3);
             },
             [](Table& table) {
                 // The padding must neither hide the number from the search nor show up in the
                 // text that is read.
                 table.AddTexts("EdgeFID", {"5 ", "7 "});
             },
         }) {
        Table table;
        table.SetBlocks(2, 2);
        add(table);
        CStreetRows rows(OpenStreetTable(folder.Write("signs.tgx", writer::WriteTable(table))), kFields);
        EXPECT_EQ(rows.Find(0, {7}), std::vector<uint32_t>{1});
        EXPECT_EQ(rows.ReadInt32Field(1, 0), 7);
        EXPECT_EQ(rows.ReadTextField(1, 0), u"7");
    }
}

}  // namespace
