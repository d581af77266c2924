/*
 * Checks how the GUID of a kind and a stream of packed parameters become a key encoder. The
 * fixture opens a table with the fields ID and Speed, and each test writes parameters bit by bit
 * and hands them over with that table's header. The header is what the field GUIDs are looked up
 * in, so an encoder knows its field by index. Parameters that do not fit give a null encoder, not
 * an exception.
 */
#include "blockdb/index/encoders/encoder_kinds.h"

#include <string>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"
#include "values/row.h"

namespace {

using namespace encoder_kinds;

class EncoderKinds : public testing::Test {
protected:
    static std::vector<std::byte> MakeTable() {
        writer::Table table;
        table.SetBlocks(1, 1);
        table.AddIntegers("ID", {1});
        table.AddIntegers("Speed", {50});
        return writer::WriteTable(table);
    }

    // The stream holds the parameters alone, so they must be written in exactly the order in which
    // the kind reads them.
    std::unique_ptr<CEncFormula> Create(const GUID& kind, const writer::BitWriter& parameters,
                                        uint32_t keySizeCode = 0) {
        CCompStream stream(MakeMemorySource(parameters.GetBytes()));
        return CreateEncoderFromParams(keySizeCode, writer::kUtf8, kind, stream, database_->GetHeader());
    }

    // Must stay above database_: members are initialised in the order of their declaration, and
    // the table is opened from these bytes.
    const std::vector<std::byte> file_ = MakeTable();
    const CMyUnkPtr<CKTLLDatabaseXI> database_ = OpenTable(file_);
};

TEST_F(EncoderKinds, MakeFormulasOfTheirParameters) {
    struct Case {
        GUID kind;
        std::vector<std::pair<uint32_t, uint32_t>> numbers;  // with the bits of their groups
        uint32_t keySizeCode;
        std::u16string_view formula;
    };
    const Case cases[]{
        {kNumber, {}, 0, uR"("$Input")"},
        {kNumberText, {}, 0, uR"(StrToInt("$Input"))"},
        {kSoundex, {}, 2, uR"(SndxFix("$Input", 'CENSUS-16'))"},
        {kSoundex, {}, 3, uR"(SndxFix("$Input", 'CENSUS-32'))"},
        {kDigitsByLength, {{100'000, 15}}, 0, uR"(VarSL(100000, "$Input"))"},
        {kDigits, {{3, 7}, {25'000, 15}}, 0, uR"(FixSL(3, 25000, "$Input"))"},
        {kPostcode, {}, 0, uR"(PostalCode("$Input"))"},
        {kCharacterCode, {{4, 7}}, 0, uR"(CharCode("$Input", 4))"},
    };
    for (const Case& each : cases) {
        writer::BitWriter parameters;
        // The GUID of the field comes before the numbers of the kind; FieldId(1) is Speed, the
        // field at index 1.
        parameters.WriteGuid(writer::FieldId(1));
        for (const auto& [number, groupBits] : each.numbers)
            parameters.WriteVarUInt(number, groupBits);
        const auto encoder = Create(each.kind, parameters, each.keySizeCode);
        ASSERT_TRUE(encoder);
        EXPECT_EQ(encoder->GetText(), each.formula);
        EXPECT_EQ(encoder->GetFieldIndex(), 1u);
    }
}

TEST_F(EncoderKinds, ReadFormulasOfTheIndex) {
    // A formula comes with the names it may use: here one name with the GUID of its field, then
    // the text.
    const auto create = [&](std::string_view formula) {
        writer::BitWriter parameters;
        parameters.WriteVarUInt(1, 7);
        parameters.WriteText("Speed");
        parameters.WriteGuid(writer::FieldId(1));
        parameters.WriteText(formula);
        return Create(kFormula, parameters);
    };
    const auto encoder = create("House($number) + SPEED");
    ASSERT_TRUE(encoder);
    EXPECT_EQ(encoder->GetText(), u"House($number) + SPEED");
    // Such an encoder has no single input field; it lists the fields its formula names, and SPEED
    // finds Speed in spite of its case.
    EXPECT_FALSE(encoder->GetFieldIndex());
    EXPECT_EQ(encoder->GetFields(), std::vector<uint32_t>{1});
    const auto number = [](std::u16string_view) { return CRDataType(int32_t{17}); };
    Row record({int32_t{1}, int32_t{50}});
    ASSERT_TRUE(encoder->BindFields(CID2Pos({0, 1})));
    // House(17) is 16, and the record has 50 at the position of field 1, which makes 66.
    EXPECT_EQ(encoder->CalcRecordKeys(record, number), std::vector<uint64_t>{66});
    // An undeclared name, an open parenthesis and an empty text are each refused when the encoder
    // is made.
    EXPECT_FALSE(create("House($number) + Lanes"));
    EXPECT_FALSE(create("House($number"));
    EXPECT_FALSE(create(""));
}

TEST_F(EncoderKinds, NeedAKnownKindAndField) {
    writer::BitWriter parameters;
    parameters.WriteGuid(writer::FieldId(2));
    // The table has fields 0 and 1 only, so a known kind does not help; below, a good field does
    // not help an unknown kind.
    EXPECT_FALSE(Create(kNumber, parameters));
    writer::BitWriter known;
    known.WriteGuid(writer::FieldId(1));
    EXPECT_FALSE(Create(kNoGuid, known));
}

}  // namespace
