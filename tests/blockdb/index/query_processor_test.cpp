/*
 * Runs conditions over one table of twelve records and compares the object ids that come back with
 * expected lists. The fixture writes the table and its index files, Open turns them into a
 * database with indexes and a query processor, and Show flattens the blocks of a browser into ids,
 * or into the word "fails" when an exception ends the query. The main test repeats one list of
 * cases under five index set-ups. The others cover limits from earlier results, skipping, object
 * ids, stored queries and very long lists.
 */
#include "blockdb/index/query_processor.h"

#include <chrono>
#include <string>
#include <vector>

#include <gtest/gtest.h>
#include <pthread.h>

#include "blockdb/index/indexes.h"
#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "support/temporary_folder.h"

namespace {

/// An index over the values of a column. One that is not exact finds their neighbours, too.
class ColumnIndex final : public CKTIndexI {
public:
    ColumnIndex(CKTLLDatabaseXI& database, uint32_t field, bool isExact)
        : database_(database), field_(field), isExact_(isExact) {}

    std::optional<uint32_t> GetFieldIndex() const override { return field_; }
    // Goes through all blocks and compares stored and wanted values by the text that Show gives
    // for them. It answers equality alone; nullopt for any other clause leaves the processor to
    // find the records without this index.
    std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) override {
        if (clause != ClauseKind::equal) return std::nullopt;
        SIndexHits hits{.blocks = {}, .isExact = isExact_};
        const auto blocks = database_.GetBlockSet(1);
        for (uint32_t number = 0; number < database_.GetRecords().GetBlockCount(); ++number) {
            const auto records = blocks->GetBlock(number)->CreateRecordSet(std::array{field_});
            bool wasFound = false;
            for (uint32_t index = 0; index < records->GetRecordCount(); ++index) {
                const CRDataType* stored = records->GetRecord(index)->GetValue(0);
                const bool isFound = std::ranges::any_of(
                    values, [&](const CRDataType& value) { return Show(stored) == Show(&value); });
                // An inexact index also reports the record after a match, so the processor has to
                // test the hits again. For NUMBER = 6, block 1 holds 5, 6, 5, 7, 0: places 1 and 2
                // are reported, and only place 1 is right.
                if (isFound || (wasFound && !isExact_)) hits.blocks.AddRecord(number, index);
                wasFound = isFound;
            }
        }
        return hits;
    }

private:
    CKTLLDatabaseXI& database_;
    uint32_t field_;
    bool isExact_;
};

/// A database with its indexes.
struct Streets {
    Streets(CMyUnkPtr<CKTLLDatabaseXI> opened, std::u16string_view indexPath)
        : database(std::move(opened)), indexes(CKTIndexesI::Load(*database, indexPath)) {}

    // The order of these members matters, as they are initialised in it: the indexes are loaded
    // from the database, and the query processor is built from both.
    CMyUnkPtr<CKTLLDatabaseXI> database;
    CKTIndexesI indexes;
    CKTQueryProcessorI queries{*database, indexes};
};

// The first three load no index file; exact and inexact then add a ColumnIndex for each of the
// four columns. The last two load the descriptors that the fixture writes, with keys of 32 and of
// 64 bits.
enum class Indexes { none, exact, inexact, files, wideFiles };

/// Twelve streets in blocks of 0, 5, 0, 5 and 2, and their object ids.
class QueryTest : public testing::Test {
protected:
    // These are field numbers, so they must follow the order in which the constructor adds the
    // columns. The object id comes after them as field 4.
    enum Field : uint32_t { kName, kNumber, kSpeed, kLanes };

    QueryTest() {
        writer::Table table;
        // The empty blocks make ids and block numbers drift apart: block 1 holds the ids 0 to 4,
        // block 3 holds 5 to 9, and block 4 holds 10 and 11.
        table.recordCounts = {0, 5, 0, 5, 2};
        table.AddTexts("NAME", {"Main Street", "Low Road", "main street", "Ring", "Ring", "", "Low Road",
                                "Mill Lane", "Ring", "O'Hara", "Main Street", "East"});
        const std::vector<int32_t> numbers{5, 6, 5, 7, 0, -1, 5, 100000, 7, 5, 6, 5};
        table.AddIntegers("NUMBER", numbers);
        table.AddDecimals("SPEED", {50, 30, 50, 7.5, 100, 50, 30, 50, 50, 7.5, 0, 50}, 1);
        // The last argument marks a missing value, so records 2 and 7 have no LANES.
        table.AddIntegers("LANES", {1, 2, -9, 2, 1, 2, 3, -9, 2, 1, 2, 2}, -9);
        file_ = writer::WriteTable(table);
        WriteIndexes("32", writer::IndexNumbers(kNumber, numbers, 32));
        WriteIndexes("64", writer::IndexNumbers(kNumber, numbers, 64));
    }

    std::unique_ptr<Streets> Open(Indexes indexes = Indexes::none) const {
        const std::u16string indexPath = indexes == Indexes::files       ? folder_.Path("32.idi")
                                         : indexes == Indexes::wideFiles ? folder_.Path("64.idi")
                                                                         : u"";
        auto streets = std::make_unique<Streets>(OpenTable(file_, {.objectIdName = u"ID"}), indexPath);
        // The query processor already exists at this point and has to notice indexes that are
        // added later.
        if (indexes == Indexes::exact || indexes == Indexes::inexact)
            for (const uint32_t field : {kName, kNumber, kSpeed, kLanes})
                streets->indexes.Add(
                    std::make_unique<ColumnIndex>(*streets->database, field, indexes == Indexes::exact));
        return streets;
    }

    /// Writes indexes of the numbers, an exact one and one that is not, and the queries that they answer.
    void WriteIndexes(const std::string& name, writer::AttributeIndex exact) {
        // The two indexes need ids of their own, because a stored query names the index that
        // answers it by id.
        exact.header.id = "00000000-0000-0000-0000-000000000001"_guid;
        writer::AttributeIndex inexact = exact;
        inexact.header.id = "00000000-0000-0000-0000-000000000002"_guid;
        inexact.form.isExact = false;
        const std::string names[]{name + "exact.idx", name + "inexact.idx"};
        folder_.Write(names[0], writer::WriteAttributeIndex(exact));
        folder_.Write(names[1], writer::WriteAttributeIndex(inexact));
        // No index has the id of the first query, so that query is dropped on loading. The other
        // two become the stored queries 0 and 1.
        const writer::StoredQuery queries[]{
            {"NUMBER = $Input", "00000000-0000-0000-0000-000000000003"_guid},
            {"NUMBER = $Input", exact.header.id},
            {"NUMBER = $Input AND SPEED = $Speed", inexact.header.id},
        };
        folder_.Write(name + ".idi", writer::WriteIndexDescriptor(names, queries));
    }

    std::vector<std::byte> file_;
    TemporaryFolder folder_;
};

/// The object ids of the records that a query selects.
template <class Query>
std::string Show(const Streets& streets, Query query) {
    CKTLLDatabaseXI& database = *streets.database;
    std::string ids;
    try {
        CKTFltrBlockIDBrowser browser = query(streets.queries, database.GetBlockSet(1));
        const auto add = [&](uint32_t block, uint32_t index) {
            const uint32_t id = *database.GetRecords().MakeId({block, index});
            ids += (ids.empty() ? "" : " ") + std::to_string(id);
        };
        while (const std::optional<CKTBrowsedBlock> block = browser.Next()) {
            // A full block is expanded from its record count, for block 3 to the places 0 to 4 and
            // so to the ids 5 to 9. For a block that is not full the count is 0, and the list of
            // records below supplies the places.
            const uint32_t all = block->isFull ? database.GetRecords().GetRecordCount(block->blockId) : 0;
            for (uint32_t index = 0; index < all; ++index)
                add(block->blockId, index);
            for (const uint32_t index : block->records)
                add(block->blockId, index);
        }
    } catch (const CException&) {
        // Ids collected before the exception are dropped, so a query that breaks off halfway looks
        // the same as one that never starts.
        return "fails";
    }
    return ids;
}

std::string Select(const Streets& streets, std::u16string_view condition,
                   const CKTBrowsedBlocks* within = nullptr) {
    return Show(streets, [&](const CKTQueryProcessorI& processor, CMyUnkPtr<CKTBlockSetI> blocks) {
        return processor.Query(condition, std::move(blocks), within);
    });
}

// A condition and the ids it selects, in the order in which the browser gives them, or "fails".
struct Case {
    std::u16string_view condition;
    std::string_view records;
};

void Check(const Streets& streets, std::span<const Case> cases) {
    for (const auto& [condition, records] : cases)
        EXPECT_EQ(Select(streets, condition), records) << std::string(condition.begin(), condition.end());
}

TEST_F(QueryTest, SelectsTheSameRecordsWithAndWithoutIndexes) {
    // Some cases guard the borders between types. 5.7 must not be cut to 5, while
    // 6.999999999999999 is close enough to count as 7. 4294967295 has the same 32 bits as -1 and
    // must not find record 5. Text against a number fails even when another entry of the IN list
    // would match. NUMBER - 5 is a condition that holds where the result is not zero, but a bare
    // column or constant fails. An unknown column fails even beside 1 = 1.
    const Case cases[]{
        {u"NUMBER = 5", "0 2 6 9 11"},
        {u"number = 5.0", "0 2 6 9 11"},
        {u"NUMBER = 5.7", ""},
        {u"NUMBER = 6.999999999999999", "3 8"},
        {u"NUMBER <> 5.7 AND ID < 3", "0 1 2"},
        {u"5 = NUMBER", "0 2 6 9 11"},
        {u"NUMBER = -1", "5"},
        {u"NUMBER = 4294967295", ""},
        {u"NUMBER <> -1 AND ID < 7", "0 1 2 3 4 6"},
        {u"NUMBER <> 4294967295 AND ID < 3", "0 1 2"},
        {u"NUMBER <> 5", "1 3 4 5 7 8 10"},
        {u"NOT NUMBER = 5", "1 3 4 5 7 8 10"},
        {u"NUMBER = 5 AND NOT (NAME = 'Low Road' OR SPEED = 7.5)", "0 2 11"},
        {u"NUMBER < 5", "4 5"},
        {u"5 < NUMBER", "1 3 7 8 10"},
        {u"NUMBER BETWEEN 6 AND 7", "1 3 8 10"},
        {u"NUMBER IN (7, 8, 6, 7)", "1 3 8 10"},
        {u"NUMBER NOT IN (5, 7)", "1 4 5 7 10"},
        {u"NUMBER IN (-1, 100000, 5000000000)", "5 7"},
        {u"NUMBER IN (5, 'a')", "fails"},
        {u"NUMBER IN ('a', 5)", "fails"},
        {u"NUMBER IN ()", "fails"},
        {u"NUMBER = '5'", "fails"},
        {u"NUMBER + 1 = 8", "3 8"},
        {u"-NUMBER = 1", "5"},
        {u"NUMBER = SPEED", ""},
        {u"NUMBER = 2 + 3", "0 2 6 9 11"},
        {u"SPEED = 7.5", "3 9"},
        {u"SPEED IN (7.5, 100.0)", "3 4 9"},
        {u"NAME = 'Main Street'", "0 10"},
        {u"NAME = CONCAT('Low ', 'Road')", "1 6"},
        {u"UPPER(NAME) = 'MAIN STREET' AND NUMBER = 5", "0 2"},
        {u"UPPER(NAME) IN ('RING', 'EAST')", "3 4 8 11"},
        {u"NAME LIKE 'M%'", "0 7 10"},
        {u"NAME = 'O''Hara'", "9"},
        {u"NAME < 'F'", "5 11"},
        {u"NAME = 5", "fails"},
        {u"LANES = 1", "0 4 9"},
        {u"LANES IS NULL", "2 7"},
        {u"LANES IS NOT NULL AND NUMBER = 5", "0 6 9 11"},
        {u"NOT LANES = 2", "0 2 4 6 7 9"},
        {u"NUMBER = 5 AND TRUE", "0 2 6 9 11"},
        {u"NUMBER = 5 AND 1 = 2", ""},
        {u"1 = 1 AND NUMBER = 7", "3 8"},
        {u"1 = 1", "0 1 2 3 4 5 6 7 8 9 10 11"},
        {u"NUMBER - 5", "1 3 4 5 7 8 10"},
        {u"'a' = 5", "fails"},
        {u"'a' < 'b'", "fails"},
        {u"NUMBER", "fails"},
        {u"TRUE", "fails"},
        {u"5", "fails"},
        {u"COLOUR = 5", "fails"},
        {u"COLOUR LIKE 'r%' OR 1 = 1", "fails"},
        {u"NUMBER = $Input", "fails"},
        {u"NUMBER =", "fails"},
        {u"", "fails"},
    };
    for (const auto& [indexes, name] : {std::pair{Indexes::none, "none"},
                                        {Indexes::exact, "exact"},
                                        {Indexes::inexact, "not exact"},
                                        {Indexes::files, "files"},
                                        {Indexes::wideFiles, "files with keys of 64 bits"}}) {
        SCOPED_TRACE(name);
        Check(*Open(indexes), cases);
    }
}

TEST_F(QueryTest, CountsAMissingValueAsDifferentOnlyWithAnExactIndex) {
    // Records 2 and 7 lack a value. Without an index the comparison leaves them out; with an exact
    // one the answer is each record outside the hits for 2, which are 1, 3, 5, 8, 10 and 11. The
    // results differ, so this condition cannot join the shared list of cases.
    EXPECT_EQ(Select(*Open(), u"LANES <> 2"), "0 4 6 9");
    EXPECT_EQ(Select(*Open(Indexes::exact), u"LANES <> 2"), "0 2 4 6 7 9");
}

TEST_F(QueryTest, IgnoresLetterCaseWhenAsked) {
    for (const Indexes indexes : {Indexes::none, Indexes::exact}) {
        const auto streets = Open(indexes);
        // ColumnIndex compares letters exactly and would find nothing for 'MAIN STREET'. The
        // processor therefore must not rely on it for texts once case is ignored.
        streets->queries.SetCaseSensitive(false);
        EXPECT_EQ(Select(*streets, u"NAME = 'MAIN STREET'"), "0 2 10");
        EXPECT_EQ(Select(*streets, u"NUMBER = 6"), "1 10");
    }
}

TEST_F(QueryTest, SelectsWithinOtherResults) {
    // Allows the id 3, at place 3 of block 1, and the whole of block 3 with the ids 5 to 9. Of the
    // records with NUMBER 5 or 6, only 6 and 9 lie inside.
    CKTBrowsedBlocks within;
    within.AddRecord(1, 3);
    within.AddBlock(3);
    for (const Indexes indexes : {Indexes::none, Indexes::exact}) {
        const auto streets = Open(indexes);
        EXPECT_EQ(Select(*streets, u"NUMBER = 7", &within), "3 8");
        EXPECT_EQ(Select(*streets, u"NUMBER IN (5, 6)", &within), "6 9");
    }
}

TEST_F(QueryTest, SkipsToBlocksAndStartsAgain) {
    const auto streets = Open();
    auto browser = streets->queries.Query(u"NUMBER = 5", streets->database->GetBlockSet(1));
    // SkipTo only moves forward: after block 2 was given, asking for 1 yields the next block, 3.
    // Blocks without hits are delivered as well, such as block 2, which is empty.
    EXPECT_EQ(browser.SkipTo(2)->blockId, 2u);
    const std::optional<CKTBrowsedBlock> block = browser.SkipTo(1);
    EXPECT_EQ(block->blockId, 3u);
    EXPECT_EQ(std::vector(block->records.begin(), block->records.end()), (std::vector{1u, 4u}));
    // Block 4 is the last, so this skip uses the browser up, and Next stays empty until Reset
    // returns to block 0.
    EXPECT_FALSE(browser.SkipTo(5));
    EXPECT_FALSE(browser.Next());
    browser.Reset();
    EXPECT_EQ(browser.Next()->blockId, 0u);
}

TEST_F(QueryTest, FindsObjectIds) {
    const auto streets = Open();
    // The last id is 11, so 12 is the first that must not be found. 0.07 * 100 is slightly more
    // than 7 as a double and still counts as 7, whereas -4294967289, whose lower 32 bits are 7,
    // does not. A limit with a fraction lies between two ids: both > 9.5 and >= 9.5 start at 10.
    // IN gives the ids in ascending order, and one that is listed twice comes back twice.
    const Case cases[]{
        {u"ID = 7", "7"},
        {u"ID = 7.5", ""},
        {u"ID = 0.07 * 100", "7"},
        {u"ID = -4294967289", ""},
        {u"ID = 12", ""},
        {u"ID IN (11, 3000000000, 4, 12, -1)", "4 11"},
        {u"ID IN (7, 3, 7)", "3 7 7"},
        {u"ID <> 7 AND ID >= 5", "5 6 8 9 10 11"},
        {u"ID > 9", "10 11"},
        {u"ID > 9.5", "10 11"},
        {u"ID >= 9.5", "10 11"},
        {u"ID < 2", "0 1"},
        {u"ID <= 1.5", "0 1"},
        {u"ID < 1.5", "0 1"},
        {u"ID < 0", ""},
        {u"ID > 11", ""},
        {u"ID >= -1", "0 1 2 3 4 5 6 7 8 9 10 11"},
        {u"ID < 5000000000", "0 1 2 3 4 5 6 7 8 9 10 11"},
    };
    Check(*streets, cases);
    // Field 4, the object id, has an index although no file was loaded. For a text it gives no
    // answer instead of throwing.
    const std::vector<CRDataType> text{CMyString(u"7")};
    EXPECT_FALSE(streets->indexes.FindFieldIndex(4)->Evaluate(ClauseKind::equal, text));
}

TEST_F(QueryTest, RunsStoredQueries) {
    const auto streets = Open(Indexes::files);
    ASSERT_EQ(streets->indexes.GetStoredQueries().size(), 2u);
    const auto run = [&](uint32_t id, std::optional<CRDataType> input,
                         const CKTBrowsedBlocks* within = nullptr) {
        // Each name other than $Input gets 7.5, which is what $Speed needs. An input of nullopt
        // means that the parameter has no value, and the query then fails.
        const auto parameter = [&](std::u16string_view name) {
            return name == u"$Input" ? input : std::optional<CRDataType>(7.5);
        };
        return Show(*streets, [&](const CKTQueryProcessorI& processor, CMyUnkPtr<CKTBlockSetI> blocks) {
            return processor.RunStoredQuery(id, parameter, std::move(blocks), within);
        });
    };
    EXPECT_EQ(run(0, int32_t{5}), "0 2 6 9 11");
    EXPECT_EQ(run(0, int32_t{8}), "");
    EXPECT_EQ(run(0, 5.5), "");
    EXPECT_EQ(run(0, std::nullopt), "fails");
    // Query 1 also compares SPEED with 7.5. Of the records with NUMBER 5, only 9 has that speed,
    // although the index that answers the query is inexact and covers just the number.
    EXPECT_EQ(run(1, int32_t{5}), "9");
    EXPECT_EQ(run(2, int32_t{5}), "fails");
    CKTBrowsedBlocks within;
    within.AddBlock(3);
    EXPECT_EQ(run(0, int32_t{5}, &within), "6 9");
}

/// Runs a function where deep recursion cannot go unnoticed.
template <class Function>
void RunOnSmallStack(Function function) {
    constexpr size_t kStackBytes = 256 * 1024;
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    // On failure the assertion returns from this function, which works only because the function
    // returns void.
    ASSERT_EQ(pthread_attr_setstacksize(&attributes, kStackBytes), 0);
    // A lambda without captures converts to the plain function pointer that pthread_create takes,
    // so the function to run travels through the argument.
    const auto run = [](void* argument) -> void* {
        (*static_cast<Function*>(argument))();
        return nullptr;
    };
    pthread_t thread{};
    ASSERT_EQ(pthread_create(&thread, &attributes, run, &function), 0);
    // The thread uses the function through a pointer to this frame, so it has to end before the
    // frame does.
    pthread_join(thread, nullptr);
    pthread_attr_destroy(&attributes);
}

TEST_F(QueryTest, AnswersLongLists) {
    // The first entry has the bits of -1 and must not find record 5, whose NUMBER is -1.
    std::u16string list = u" IN (4294967295";
    for (uint32_t i = 0; i < 100'000; ++i) {
        // 7919 shares no factor with 100,000, so the remainders are all different and out of
        // order: 0, 7919, 15838 and so on. The largest product is about 792 million and fits 32
        // bits. None of these numbers is in the table, which leaves the 7 at the end as the only
        // hit.
        const std::string number = std::to_string(1'000'000'000 + i * 7919 % 100'000);
        list.append(u", ").append(number.begin(), number.end());
    }
    list += u", 7)";
    const auto start = std::chrono::steady_clock::now();
    RunOnSmallStack([&] {
        const auto streets = Open();
        EXPECT_EQ(Select(*streets, u"ID" + list), "7");
        EXPECT_EQ(Select(*streets, u"NUMBER" + list), "3 8");
    });
    // Far above what they need, and below what grows with the square of their length.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

}  // namespace
