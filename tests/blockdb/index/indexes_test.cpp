#include "blockdb/index/indexes.h"

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "support/temporary_folder.h"

namespace {

std::string Text(const std::vector<std::byte>& file) {
    return {reinterpret_cast<const char*>(file.data()), file.size()};
}

TEST(Indexes, AreThoseOfTheDescriptorThatCanBeRead) {
    writer::Table table;
    table.SetBlocks(3, 3);
    table.AddIntegers("A", {5, 7, 5});
    table.AddIntegers("B", {1, 1, 2});
    const std::vector<std::byte> file = writer::WriteTable(table);

    const TemporaryFolder folder;
    folder.Write("indexes/a.idx", Text(writer::WriteAttributeIndex(writer::IndexNumbers(0, {5, 7, 5}))));
    folder.Write("broken.idx", "no index");
    const std::string paths[] = {"missing.idx", "broken.idx", "indexes/a.idx"};
    const std::u16string descriptor = folder.Write("streets.idi", writer::WriteIndexDescriptor(paths));

    const auto database = OpenTable(file, {.indexPath = descriptor});
    CKTIndexI* index = database->GetIndexes()->FindFieldIndex(0);
    ASSERT_TRUE(index);
    const auto hits = index->Evaluate(ClauseKind::equal, std::vector<CRDataType>{int32_t{7}});
    ASSERT_TRUE(hits);
    EXPECT_EQ(hits->blocks[0].records.front(), 1u);
    EXPECT_FALSE(database->GetIndexes()->FindFieldIndex(1));
}

}  // namespace
