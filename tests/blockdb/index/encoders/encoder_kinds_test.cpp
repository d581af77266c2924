#include "blockdb/index/encoders/encoder_kinds.h"

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"

namespace {

TEST(EncoderKinds, BindTheirField) {
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddIntegers("ID", {1});
    table.AddIntegers("Speed", {50});
    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto database = OpenTable(file);

    const auto create = [&](const GUID& kind, const GUID& field) {
        writer::BitWriter bits;
        bits.WriteGuid(field);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        return CreateEncoderFromParams(0, writer::kUtf8, kind, stream, database->GetHeader());
    };
    const auto encoder = create(encoder_kinds::kNumber, writer::FieldId(1));
    ASSERT_TRUE(encoder);
    EXPECT_EQ(encoder->GetFieldIndex(), 1u);
    EXPECT_EQ(encoder->GetText(), uR"("$Input")");
    EXPECT_FALSE(create(encoder_kinds::kNumber, writer::FieldId(2)));
    EXPECT_FALSE(create(kNoGuid, writer::FieldId(1)));
}

}  // namespace
