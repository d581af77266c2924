/*
 * Writes small dBASE files from rows of text, opens them as tables and compares what comes back,
 * mostly as the joined text of a column. The first tests cover the table itself: field types,
 * blocks, record ids, queries and damaged bytes. The later ones put the speed editor and the time
 * zone reader on such a table, or on a MemoryTable where a column needs a null text, a double or a
 * damaged field.
 */
#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "support/failure.h"
#include "support/temporary_folder.h"
#include "tables/dbf_writer.h"
#include "tables/speed_table.h"
#include "tables/table_factory.h"
#include "tables/time_zones.h"
#include "tables/town.h"
#include "tables/xbase/xbase_table.h"
#include "values/memory_table.h"

namespace {

using Rows = std::vector<std::vector<std::string>>;

CMyUnkPtr<CxBaseCommonDatabase> Open(std::string_view bytes) {
    const TemporaryFolder disk;  // what is open can be read when it is deleted
    return MakeCounted<CxBaseCommonDatabase>(OpenCachedFile(disk.Write("x.dbf", bytes), CFile::readOnly));
}

TEST(XBase, ReadsFieldsByTheirLetterAndLength) {
    struct Case {
        DbfField field;
        const char* text;
        CDFieldType::Type type;
        const char* shown;
    };
    // The type follows the declared letter, length and decimals, not the text: an 'N' of length 11
    // is INT32 even when it holds 99999999999, which is still shown in full, while length 12 gives
    // FixedPt. Stars and blanks read as null, but "x" reads as 0, and "30 km" keeps its leading
    // number. Digits beyond the declared decimals are rounded, so 1.239 becomes 1.24. A 'D' of
    // length 8 is a date and one of length 14 a time; impossible days such as 20230229 and texts
    // that are too short give null.
    const Case kCases[] = {
        {{"a", 'C', 8}, "  Main ", CDFieldType::String, "Main"},
        {{"a", 'C', 8}, "", CDFieldType::String, ""},
        {{"a", 'C', 8}, "Caf\xE9", CDFieldType::String, "Caf\xC3\xA9"},
        {{"a", 'C', 8}, "Caf\xC3\xA9", CDFieldType::String, "Caf\xC3\xA9"},
        {{"a", 'L', 1}, "T", CDFieldType::String, "T"},
        {{"a", 'N', 11}, "  -42", CDFieldType::INT32, "-42"},
        {{"a", 'N', 11}, "99999999999", CDFieldType::INT32, "99999999999"},
        {{"a", 'N', 5}, "*****", CDFieldType::INT32, "null"},
        {{"a", 'F', 5}, "", CDFieldType::INT32, "null"},
        {{"a", 'N', 12}, "4000000000", CDFieldType::FixedPt, "4000000000"},
        {{"a", 'N', 5, 2}, "12.5", CDFieldType::FixedPt, "12.5"},
        {{"a", 'N', 3, 2}, ".25", CDFieldType::FixedPt, "0.25"},
        {{"a", 'N', 6, 2}, "1.239", CDFieldType::FixedPt, "1.24"},
        {{"a", 'N', 6, 2}, "30 km", CDFieldType::FixedPt, "30"},
        {{"a", 'N', 5, 2}, "x", CDFieldType::FixedPt, "0"},
        {{"a", 'F', 19, 11}, "4.29496729600e+009", CDFieldType::FixedPt, "4294967296"},
        {{"a", 'N', 24, 15}, "4294967296.5000000000000", CDFieldType::FixedPt, "4294967296.5"},
        {{"a", 'D', 8}, "20240229", CDFieldType::Date, "2/29/24"},
        {{"a", 'D', 8}, "20230229", CDFieldType::Date, "null"},
        {{"a", 'D', 8}, "20241301", CDFieldType::Date, "null"},
        {{"a", 'D', 8}, "19", CDFieldType::Date, "null"},
        {{"a", 'D', 8}, "00000000", CDFieldType::Date, "null"},
        {{"a", 'D', 14}, "20240229235959", CDFieldType::Time, "2/29/24, 11:59:59\xE2\x80\xAFPM"},
        {{"a", 'D', 14}, "20240229240000", CDFieldType::Time, "null"},
        {{"a", 'D', 14}, "20240229", CDFieldType::Time, "null"},
    };
    for (const Case& test : kCases) {
        SCOPED_TRACE(std::string(1, test.field.letter) + ' ' + test.text);
        const auto table = Open(WriteDbf({test.field}, {{test.text}}));
        EXPECT_EQ(table->GetFieldInfo(0)->type.type, test.type);
        EXPECT_EQ(ShowColumn(*table, 0, 0), test.shown);
    }
    // The two UTF-8 bytes of the umlaut in the field name must come back as one UTF-16 unit.
    EXPECT_EQ(Open(WriteDbf({{"H\xC3\xB6he"}}, {{"x"}}))->GetFieldInfo(0)->name, u"H\u00F6he");
}

TEST(XBase, DealsItsRecordsOutToBlocks) {
    // A block takes 1000 records: 2000 fill two exactly, with no empty third block behind them,
    // and 2500 leave 500 for the last.
    const struct {
        size_t records;
        uint32_t blocks;
        uint32_t inLast;
    } kCases[] = {{7, 1, 7}, {2000, 2, 1000}, {2500, 3, 500}};
    for (const auto& test : kCases) {
        Rows rows;
        for (size_t i = 0; i < test.records; ++i)
            rows.push_back({std::to_string(i)});
        const auto table = Open(WriteDbf({{"N", 'N', 6}}, rows));
        EXPECT_EQ(table->GetBlockCount(), test.blocks);
        const uint32_t field = 0;
        const auto last = table->GetBlock(test.blocks - 1, {&field, 1});
        EXPECT_EQ(last->GetRecordCount(), test.inLast);
        // Ids run on through the blocks. Of 2500 records the last is at place 499 of block 2 and
        // has the id 2499, which is also the number stored in its field.
        const uint32_t id = table->MakeRecordID({test.blocks - 1, test.inLast - 1}).value();
        EXPECT_EQ(id, test.records - 1);
        EXPECT_EQ(*last->GetRecord(test.inLast - 1)->GetValue(0)->Get<int32_t>(), static_cast<int32_t>(id));
        EXPECT_EQ(table->CrackRecordID(id), (SRecordPlace{test.blocks - 1, test.inLast - 1}));
        // One record past the end, one block past the end and an empty list of fields each give
        // nothing instead of failing.
        EXPECT_FALSE(last->GetRecord(test.inLast));
        EXPECT_FALSE(table->GetBlock(test.blocks, {&field, 1}));
        EXPECT_FALSE(table->GetBlock(0, {}));
    }
}

TEST(XBase, FindsRecordsByACondition) {
    const auto table = Open(WriteDbf({{"Name", 'C', 8}, {"Speed", 'N', 3}},
                                     {{"slow", "30"}, {"fast", "90"}, {"faster", "120"}, {"walk", "5"}}));
    // The filter finds the field "Speed" although it is written in lower case. Records 1 and 2
    // match, with speeds 90 and 120.
    const auto found = table->QueryRecords({.filter = u"speed > 50"});
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Next(), (SRecordPlace{0, 1}));
    // SkipTo returns the given place itself if it matches and moves past it, so the following Next
    // finds nothing until Reset.
    EXPECT_EQ(found->SkipTo({0, 2}), (SRecordPlace{0, 2}));
    EXPECT_FALSE(found->Next());
    found->Reset();
    EXPECT_EQ(found->SkipTo({0, 2}), (SRecordPlace{0, 2}));
    // A filter without matches still gives a result, whose first Next is empty. An unknown field,
    // an incomplete condition or a rectangle gives no result at all.
    EXPECT_FALSE(table->QueryRecords({.filter = u"speed > 500"})->Next());
    EXPECT_EQ(table->QueryRecords({})->SkipTo({0, 3}), (SRecordPlace{0, 3})) << "all records";
    EXPECT_FALSE(table->QueryRecords({.filter = u"weight > 5"}));
    EXPECT_FALSE(table->QueryRecords({.filter = u"speed >"}));
    EXPECT_FALSE(table->QueryRecords({.filter = u"speed > 5", .rectangle = SGeoExtent{}}));
}

TEST(XBase, ReadsADamagedTableAgain) {
    const TemporaryFolder disk;
    const std::string whole = WriteDbf({{"Speed", 'N', 3}}, {{"30"}});
    // The replacement has the same length as the number, so the header and the record layout stay
    // valid and only the value is unreadable.
    const auto table = OpenTable(disk.Write("x.dbf", std::string(whole).replace(whole.find("30"), 2, "??")));
    EXPECT_EQ(ShowColumn(*table, 0, 0), "0");
    disk.Write("x.dbf", whole);
    // The file was rewritten under the open table; once the caches are released, the next read
    // must show the new bytes.
    table->ReleaseCaches();
    EXPECT_EQ(ShowColumn(*table, 0, 0), "30");
}

/// Every byte of a small table changed, and the table cut everywhere: it is refused or read within bounds.
TEST(XBase, SurvivesDamage) {
    const std::string whole = WriteDbf({{"A", 'C', 3}, {"B", 'N', 4, 1}}, {{"x", "1.5"}, {"y", "2.5"}});
    // The texts are not compared, because a changed byte may leave a readable table with other
    // contents.
    const auto tryToRead = [&](const std::string& bytes) {
        TryRun([&] {
            const auto table = Open(bytes);
            for (uint32_t field = 0; field < table->GetFieldCount(); ++field)
                ShowColumn(*table, 0, field);
        });
    };
    for (size_t at = 0; at < whole.size(); ++at) {
        // Zero and 0xFF are the ends of a byte's range, 0x7F is the largest signed value, and 0x0D
        // ends the field list in a dBASE header.
        for (const char value : {'\0', '\x0D', '\x7F', '\xFF'}) {
            std::string damaged = whole;
            damaged[at] = value;
            tryToRead(damaged);
        }
        tryToRead(whole.substr(0, at));
    }
    EXPECT_THROW(Open(WriteDbf({{"A", 'C', 3}}, {})), CException) << "no records";
    // One byte follows the records. Without it both records are still whole; cutting two bytes
    // also takes the end of the second record.
    EXPECT_NO_THROW(Open(whole.substr(0, whole.size() - 1))) << "no mark behind the records";
    EXPECT_THROW(Open(whole.substr(0, whole.size() - 2)), CException) << "half a record";
}

TEST(SpeedTable, ShowsTheSpeedsThatWereSet) {
    // The speeds are texts here, one with a decimal comma, and both notations must be read.
    const auto source = Open(WriteDbf({{"ID", 'N', 2}, {"NAME", 'C', 8}, {"Speed", 'C', 8}},
                                      {{"1", "city", "31,5"}, {"2", "highway", "70.0"}}));
    const auto speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(source);
    ASSERT_EQ(speeds->GetGroupCount(), 2u);
    EXPECT_EQ(speeds->GetSpeed(0), 31.5F);
    EXPECT_EQ(speeds->GetName(1), u"highway");
    // The table has no query field, so there is no query, and group 2 is past the end for reading
    // as well as for setting.
    EXPECT_FALSE(speeds->GetQuery(0));
    EXPECT_FALSE(speeds->GetSpeed(2));
    EXPECT_FALSE(speeds->SetSpeed(2, 1));

    // The order of the list decides the order of the values, so value 0 of a record is the speed
    // and value 1 the id.
    const uint32_t fields[] = {2, 0};
    const auto before = speeds->GetBlock(0, fields);
    EXPECT_TRUE(speeds->SetSpeed(1, 0.5));
    // This block was fetched before SetSpeed and must keep the old 70, while blocks fetched
    // afterwards show 0.5.
    EXPECT_EQ(*before->GetRecord(1)->GetValue(0)->Get<double>(), 70.0);
    EXPECT_EQ(ShowColumn(*speeds, 0, 2), "31.5 0.5");
    EXPECT_EQ(ShowColumn(*speeds, 0, 0), "1 2");

    EXPECT_THROW(MakeCounted<CRoadGroupsSpeedInfoEditor>(Open(WriteDbf({{"name", 'C', 8}}, {{"city"}}))),
                 CException);
}

TEST(SpeedTable, ReadsOnlyTheFieldsThatAreNeeded) {
    const std::vector<CAttField> fields{{u"name", 0, {.type = CDFieldType::String}},
                                        {u"speed", 1, {.type = CDFieldType::FLOAT64}},
                                        {u"changed", 2, {.type = CDFieldType::Date}},
                                        {u"id", 3, {.type = CDFieldType::INT32}}};
    const auto table = MakeCounted<MemoryTable>(
        fields, std::vector<MemoryTable::Rows>{{{CMyString(u"city"), 30.0, SDate{}, 7}}});
    // Must be set before the editor is made: its constructor has to get by without the date
    // column. Asking for that column later gives no block.
    table->damagedField = 2;
    const auto speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(table);
    EXPECT_EQ(speeds->GetSpeed(0), 30.0F);
    EXPECT_EQ(ShowColumn(*speeds, 0, 3), "7");
    EXPECT_FALSE(speeds->GetBlock(0, {&*table->damagedField, 1}));
}

TEST(SpeedTable, NamesGroupsByNumbers) {
    const auto speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(
        Open(WriteDbf({{"Name", 'N', 2}, {"Speed", 'N', 3}}, {{"1", "30"}, {"2", "70"}})));
    // A numeric name field is turned into text.
    EXPECT_EQ(speeds->GetName(1), u"2");
}

TEST(SpeedTable, ReadsTextsAsStreetDatabasesMayStoreThem) {
    const CRDataType null(CRDataType::String);
    const std::vector<CAttField> fields{{u"name", 0, {.type = CDFieldType::String}},
                                        {u"speed", 1, {.type = CDFieldType::FLOAT64}},
                                        {u"query", 2, {.type = CDFieldType::String}}};
    // A null in an existing query field reads as an empty text, unlike a table without that field,
    // which has no query. A null name does not keep the speed from being read, and blanks behind a
    // name are dropped.
    const auto speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(MakeCounted<MemoryTable>(
        fields, std::vector<MemoryTable::Rows>{{{null, 50.0, null}, {CMyString(u"city  "), 30.0, null}}}));
    EXPECT_EQ(speeds->GetSpeed(0), 50.0F);
    EXPECT_EQ(speeds->GetQuery(0), u"");
    EXPECT_EQ(speeds->GetName(1), u"city");
}

TEST(TimeZones, AreFoundByTheirId) {
    const std::vector<DbfField> fields{
        {"zone_id", 'N', 6, 1}, {"shift", 'N', 16, 12}, {"MSTimeZone", 'C', 30}};
    // Ids lose their fraction towards zero: 12.9 is found as 12 and -3.5 as -3, which callers pass
    // converted to unsigned.
    const auto table = Open(
        WriteDbf(fields, {{"12.9", "0.041666666667", "W. Europe Standard Time"}, {"-3.5", "-0.25", ""}}));
    const CTimeZoneReader zones(*table);
    EXPECT_EQ(zones.GetShift(12), 0.041666666667);
    EXPECT_EQ(zones.GetShift(static_cast<uint32_t>(-3)), -0.25);
    EXPECT_FALSE(zones.GetShift(13));

    // In order: an id that occurs twice, no field named "shift", a shift that is a date, a number
    // too large for a double, and a number with text behind it. Each must fail with the same code.
    const struct {
        std::vector<DbfField> fields;
        Rows rows;
    } kFaults[] = {
        {{{"zone_id", 'N', 3}, {"shift", 'N', 3}}, {{"7", "0"}, {"7", "1"}}},
        {{{"zone_id", 'N', 3}, {"shifts", 'N', 3}}, {{"7", "0"}}},
        {{{"zone_id", 'N', 3}, {"shift", 'D', 8}}, {{"7", "20240101"}}},
        {{{"zone_id", 'N', 3}, {"shift", 'C', 5}}, {{"7", "1e999"}}},
        {{{"zone_id", 'N', 3}, {"shift", 'C', 5}}, {{"7", "1 h"}}},
    };
    for (const auto& fault : kFaults) {
        const auto damaged = Open(WriteDbf(fault.fields, fault.rows));
        const CXJExceptionI error = GetFailure([&] { CTimeZoneReader zonesOf(*damaged); });
        EXPECT_EQ(error.code, kXJMissing);
    }
}

TEST(TimeZones, MayHaveNumbersInTexts) {
    // Text fields follow the same rule for ids, and a shift may have a decimal comma.
    const auto table =
        Open(WriteDbf({{"zone_id", 'C', 6}, {"shift", 'C', 6}}, {{"12.9", "0.25"}, {"-3", "-0,25"}}));
    const CTimeZoneReader zones(*table);
    EXPECT_EQ(zones.GetShift(12), 0.25);
    EXPECT_EQ(zones.GetShift(static_cast<uint32_t>(-3)), -0.25);
}

TEST(SettingsTables, TakeTheLastOfTwoFieldsWithOneName) {
    const auto speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(
        Open(WriteDbf({{"name", 'C', 4}, {"speed", 'N', 3}, {"Speed", 'N', 3}}, {{"city", "30", "50"}})));
    EXPECT_EQ(speeds->GetSpeed(0), 50.0F);
    const auto zones =
        Open(WriteDbf({{"zone_id", 'N', 3}, {"shift", 'N', 3}, {"SHIFT", 'N', 3}, {"ZONE_ID", 'N', 3}},
                      {{"1", "2", "3", "4"}}));
    // Names are compared without regard to case, so the third field supplies the shift 3 and the
    // fourth the id 4; the first two are ignored.
    EXPECT_EQ(CTimeZoneReader(*zones).GetShift(4), 3.0);
}

}  // namespace
