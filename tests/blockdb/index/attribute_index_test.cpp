/*
 * Builds index files in memory, opens them over a table and compares the answers with what the
 * files were given. Most tests look up through Find, whose text shows three kinds of answer:
 * record numbers alone are certain, a "?" at the end marks candidates, and "cannot tell" means
 * that the index gave no answer. A test that needs another table replaces table_ and database_
 * before it opens an index, since Open uses the database of that moment and Show the record counts
 * of table_.
 */
#include "blockdb/index/attribute_index.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numeric>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "support/damage.h"

namespace {

using writer::AttributeIndex;
using writer::IndexForm;
using writer::ListCoding;

/// A table of 12 records in three blocks, and an index of its one field.
class AttributeIndexTest : public testing::Test {
protected:
    // Sets how the expected texts number records: record 11 is index 1 of block 2, as 2 * 5 + 1.
    // The three blocks hold 5, 5 and 2 records.
    static constexpr uint32_t kRecordsPerBlock = 5;

    AttributeIndexTest() {
        table_.header.id = "00000001-0002-0003-0004-000000000005"_guid;
        table_.SetBlocks(values_.size(), kRecordsPerBlock);
        table_.AddIntegers("N", values_);
        file_ = writer::WriteTable(table_);
        database_ = OpenTable(file_);
    }

    CKTIndexImpl2 Open(const std::vector<std::byte>& index) {
        return CKTIndexImpl2(std::make_unique<CCompStream>(MakeMemorySource(index)), *database_);
    }

    /// The records found, and "?" when they are only candidates.
    std::string Show(const std::optional<SIndexHits>& hits) {
        if (!hits) return "cannot tell";
        std::string text;
        const auto add = [&](uint32_t block, uint32_t index) {
            text += (text.empty() ? "" : " ") + std::to_string(block * kRecordsPerBlock + index);
        };
        for (size_t i = 0; i < hits->blocks.GetCount(); ++i) {
            const CKTBrowsedBlock block = hits->blocks[i];
            for (const uint32_t index : block.records)
                add(block.blockId, index);
            // A full block comes without a list of its records, so they are counted out from the
            // table: block 2 adds 10 and 11.
            const uint32_t all = block.isFull ? table_.recordCounts.at(block.blockId) : 0;
            for (uint32_t index = 0; index < all; ++index)
                add(block.blockId, index);
        }
        return text + (hits->isExact ? "" : "?");
    }
    std::string Find(CKTIndexImpl2& index, const std::vector<CRDataType>& values) {
        return Show(index.Evaluate(ClauseKind::equal, values));
    }

    const std::vector<int32_t> values_{5, 7, 5, 300, 70000, 7, 5, 0, 300, 65535, 1, 5};
    writer::Table table_;
    std::vector<std::byte> file_;
    CMyUnkPtr<CKTLLDatabaseXI> database_;
};

TEST_F(AttributeIndexTest, FindsRecordsByTheirValue) {
    const std::vector<std::byte> file = writer::WriteAttributeIndex(writer::IndexNumbers(0, values_));
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(index.GetFieldIndex(), 0u);

    struct Case {
        std::vector<CRDataType> values;
        const char* found;
    };
    // A value that is not whole is looked up by its whole part: 5.7 finds the records of 5, but as
    // candidates. One such value makes the entire answer uncertain, even beside an exact 1.0. A
    // null number is looked up as 0 and finds record 7, also without certainty. Values given twice
    // or in no order still show each record once, in ascending order.
    const Case cases[]{
        {{}, ""},
        {{int32_t{5}}, "0 2 6 11"},
        {{5.0}, "0 2 6 11"},
        {{SFixedPoint{70000, 0}}, "4"},
        {{int32_t{6}}, ""},
        {{int32_t{-5}}, "?"},
        {{uint32_t{300}, uint32_t{12}, uint32_t{7}, uint32_t{300}}, "1 3 5 8"},
        {{5.7}, "0 2 6 11?"},
        {{SFixedPoint{57, 1}, SFixedPoint{10, 1}}, "0 2 6 10 11?"},
        {{int32_t{0}}, "7"},
        {{CRDataType(CRDataType::INT32)}, "7?"},
        {{CMyString(u"five")}, "cannot tell"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Find(index, test.values), test.found);
    // No answer is not the same as an empty one, which would claim that no value is below 5, while
    // records 7 and 10 hold 0 and 1.
    EXPECT_FALSE(index.Evaluate(ClauseKind::less, std::vector<CRDataType>{int32_t{5}}));
}

/// Indexes of a few keys, the highest as wide as the form allows.
std::vector<std::pair<const char*, AttributeIndex>> MakeEveryForm() {
    // Shares its low 32 bits with key 5, so a reader that drops the upper ones would find the
    // records of 5 instead of record 4.
    constexpr uint64_t kWideKey = uint64_t{1} << 40 | 5;
    struct Form {
        const char* what;
        IndexForm form;
        uint64_t highestKey = 70000;
    };
    const Form forms[]{
        {"plain, 16 bits", {.keyBits = 16}, 65535},
        {"plain, 32 bits", {}},
        {"plain, 64 bits", {.keyBits = 64}, kWideKey},
        {"coded, 32 bits", {.isCoded = true}},
        {"coded, 64 bits", {.isCoded = true, .hasWideKeys = true}, kWideKey},
        {"plain with offsets", {.hasListOffsets = true}},
        {"coded with offsets", {.isCoded = true, .hasListOffsets = true}},
        {"coded lists", {.lists = ListCoding::coded}},
        {"lists of bits", {.hasListOffsets = true, .lists = ListCoding::bits}},
        {"plain lists of a coded file", {.isCoded = true, .lists = ListCoding::plain}},
    };
    std::vector<std::pair<const char*, AttributeIndex>> indexes;
    for (const Form& form : forms) {
        AttributeIndex index = writer::IndexNumbers(0, {});
        // An index block covers 100 keys: 0, 5, 6 and 99 lie in the first, 300 opens the fourth,
        // and the highest key follows after a wide gap.
        index.blockSize = 100;
        index.form = form.form;
        index.lists = {{0, {7}}, {5, {0, 2, 6, 11}}, {6, {1, 5}}, {99, {3}}, {300, {3, 8}}};
        index.lists[form.highestKey] = {4};
        indexes.emplace_back(form.what, std::move(index));
    }
    return indexes;
}

// Neither 32-bit payload can hold 2^40 + 5. A fixed-point number without decimals can, as its
// mantissa has 64 bits, and it is whole, so its answers can be certain.
CRDataType Number(uint64_t number) {
    return SFixedPoint{static_cast<int64_t>(number), 0};
}

TEST_F(AttributeIndexTest, ReadsEveryForm) {
    for (const auto& [form, source] : MakeEveryForm()) {
        SCOPED_TRACE(form);
        const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
        CKTIndexImpl2 index = Open(file);
        for (const auto& [key, list] : source.lists) {
            std::string expected;
            for (const uint32_t record : list)
                expected += (expected.empty() ? "" : " ") + std::to_string(record);
            EXPECT_EQ(Find(index, {Number(key)}), expected) << key;
            // The same place one index block further, where no key is listed. In the form of 16
            // bits, 65535 + 100 is 65635, which cut to 16 bits would be 99 and wrongly find record
            // 3.
            EXPECT_EQ(Find(index, {Number(key + 100)}), "") << key + 100;
        }
    }
}

TEST_F(AttributeIndexTest, NoByteCanDoHarm) {
    for (const auto& [form, source] : MakeEveryForm()) {
        SCOPED_TRACE(form);
        std::vector<CRDataType> keys{int32_t{1}};
        for (const auto& [key, list] : source.lists)
            keys.push_back(Number(key));
        Sweep(writer::WriteAttributeIndex(source), [&](const std::vector<std::byte>& file) {
            CKTIndexImpl2 index = Open(file);
            for (const int32_t number : {1, 5, 300, 65535, 70000}) {
                const auto records = index.FindRecords(number);
                // There may be no answer, but any place handed out must lie in the table.
                // recordCounts.at throws for a block that the table lacks.
                for (size_t i = 0; records && i < records->size(); ++i)
                    EXPECT_LT((*records)[i].index, table_.recordCounts.at((*records)[i].block));
            }
            Find(index, keys);
        });
    }
}

// Bits start anew with the same record for each list that follows.
TEST_F(AttributeIndexTest, ReadsListsOfBitsThatFollowEachOther) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    source.form.lists = ListCoding::bits;
    source.lists = {{1, {2, 3, 5}}, {2, {2}}, {3, {2, 11}}};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{1}}), "2 3 5");
    EXPECT_EQ(Find(index, {int32_t{2}}), "2");
    EXPECT_EQ(Find(index, {int32_t{3}}), "2 11");
}

// As that of a timetable without rows. Its file ends where the table of its index blocks would begin.
TEST_F(AttributeIndexTest, MayHaveNoKeys) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    source.form.isCoded = true;
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{5}}), "");
}

TEST_F(AttributeIndexTest, TakesListsOfBlocksForCandidates) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    source.form.namesRecords = false;
    // Key 5 names blocks 0 and 2 of the table, which hold records 0 to 4 and 10 to 11. Key 7 adds
    // block 1, and block 0, named by both, is shown once.
    source.lists = {{5, {0, 2}}, {7, {0, 1}}};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{5}}), "0 1 2 3 4 10 11?");
    EXPECT_EQ(Find(index, {int32_t{5}, int32_t{7}}), "0 1 2 3 4 5 6 7 8 9 10 11?");
    EXPECT_FALSE(index.FindRecords(5));
}

// As where the numbers of a table ascend, so that many index blocks name the same block of the table.
TEST_F(AttributeIndexTest, MayHaveManyIndexBlocksInOnePlace) {
    std::vector<int32_t> values(2000);
    std::iota(values.begin(), values.end(), 0);
    table_ = {.header = table_.header};
    table_.SetBlocks(values.size(), static_cast<uint32_t>(values.size()));
    table_.AddIntegers("N", values);
    file_ = writer::WriteTable(table_);
    database_ = OpenTable(file_);
    AttributeIndex source = writer::IndexNumbers(0, values);
    source.form = {.namesRecords = false, .isCoded = true};
    source.blockSize = 2;
    for (auto& [key, list] : source.lists)
        list = {0};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    // 2000 keys in blocks of 2 make 1000 index blocks, so on average each takes less than a byte.
    EXPECT_LT(file.size(), values.size() / source.blockSize);
    CKTIndexImpl2 index = Open(file);
    for (const auto& [key, blocks] : {std::pair(0, 1u), {1001, 1u}, {1999, 1u}, {2000, 0u}}) {
        const std::optional<SIndexHits> hits = index.Evaluate(ClauseKind::equal, std::array{CRDataType(key)});
        ASSERT_TRUE(hits) << key;
        EXPECT_EQ(hits->blocks.GetCount(), blocks) << key;
    }
}

// It files 256 of them together, whatever it says of itself.
TEST_F(AttributeIndexTest, TakesWhatHasRoomForOneKeyForCandidates) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    source.blockSize = 1;
    // Key 5 is looked up under 5 / 256 = 0. The list there may belong to any key from 0 to 255, so
    // its records are candidates at most.
    source.lists = {{0, {0, 1, 2}}};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{5}}), "0 1 2?");
    EXPECT_FALSE(index.FindRecords(5));
}

TEST_F(AttributeIndexTest, HandsOutRecordsInTheirStoredOrder) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    source.lists = {{5, {11, 0, 6}}};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    const auto records = index.FindRecords(5);
    ASSERT_TRUE(records);
    // Record 11 is block 2, index 1; 0 is block 0, index 0; 6 is block 1, index 1. FindRecords
    // keeps the order of the list, while Find below shows the records ascending.
    EXPECT_EQ(std::vector(records->begin(), records->end()),
              (std::vector<SRecordPlace>{{2, 1}, {0, 0}, {1, 1}}));
    EXPECT_TRUE(index.FindRecords(6)->empty());
    EXPECT_FALSE(index.FindRecords(0)) << "which may be records without a value";
    EXPECT_FALSE(index.FindRecords(-1)) << "which may be 4294967295";
    EXPECT_EQ(Find(index, {int32_t{5}}), "0 6 11");
}

TEST_F(AttributeIndexTest, AnswersStoredQueries) {
    AttributeIndex source = writer::IndexNumbers(0, values_);
    source.header.id = "00000009-0008-0007-0006-000000000005"_guid;
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(index.GetId(), source.header.id);
    // The stored query asks for its value by name, here "$Input". The outcome follows the rules
    // for a value handed over directly: 7.5 finds the records of 7 as candidates.
    const auto run = [&](const CRDataType& value) {
        return Show(index.Evaluate([&](std::u16string_view name) {
            return name == u"$Input" ? std::optional(value) : std::nullopt;
        }));
    };
    EXPECT_EQ(run(int32_t{7}), "1 5");
    EXPECT_EQ(run(7.5), "1 5?");
    EXPECT_EQ(Show(index.Evaluate([](std::u16string_view) { return std::nullopt; })), "cannot tell");
}

TEST_F(AttributeIndexTest, KeepsItsLastBlocksDecoded) {
    AttributeIndex source = writer::IndexNumbers(0, {});
    // Far enough apart for each key to have an index block of its own, so the number of a key's
    // block is also its record.
    constexpr int32_t kKeysApart = 1000;
    for (uint32_t i = 0; i < 5; ++i)
        source.lists[i * kKeysApart] = {i};
    int reads = 0;
    const auto open = [&](size_t decodedRecords) {
        auto file = std::make_unique<CountingSource>(writer::WriteAttributeIndex(source), reads);
        return CKTIndexImpl2(std::make_unique<CCompStream>(std::move(file), 3), *database_, decodedRecords);
    };
    // Reads are counted at the source, so an unchanged count shows that the block came from
    // memory. Its records must be right in both cases.
    const auto isReadBy = [&](CKTIndexImpl2& index, int32_t block) {
        const int before = reads;
        EXPECT_EQ(Find(index, {block * kKeysApart}), std::to_string(block));
        return reads > before;
    };
    CKTIndexImpl2 roomy = open(5);
    for (const bool isFirstTime : {true, false})
        for (const int32_t block : {0, 1, 2, 3, 4})
            EXPECT_EQ(isReadBy(roomy, block), isFirstTime) << block;

    // Even without room for any decoded record, four blocks are kept.
    CKTIndexImpl2 index = open(0);
    const auto isRead = [&](int32_t block) { return isReadBy(index, block); };
    for (const int32_t block : {0, 1, 2, 3})
        EXPECT_TRUE(isRead(block)) << block;
    for (const int32_t block : {3, 0, 2, 1})
        EXPECT_FALSE(isRead(block)) << block;
    // Block 0 was read first and is dropped for 4, although 3 was asked for longer ago: a lookup
    // does not renew a block. Block 1 is tried before 0, since reading 0 anew may push it out.
    EXPECT_TRUE(isRead(4));
    EXPECT_FALSE(isRead(1));
    EXPECT_TRUE(isRead(0));
}

TEST_F(AttributeIndexTest, RefusesFilesThatDoNotFit) {
    const auto opens = [&](const std::function<void(AttributeIndex&)>& change) {
        AttributeIndex source = writer::IndexNumbers(0, values_);
        change(source);
        const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
        return TryRun([&] { Open(file); });
    };
    EXPECT_TRUE(opens([&](AttributeIndex& source) { source.tableId = table_.header.id; }));
    EXPECT_FALSE(opens([](AttributeIndex& source) { source.tableId.data1 = 2; }));
    EXPECT_FALSE(opens([](AttributeIndex& source) { source.header.version = 511; }));
    EXPECT_FALSE(opens([](AttributeIndex& source) { source.header.magic = writer::kTableFile; }));
    EXPECT_FALSE(opens([](AttributeIndex& source) { source.encoder = kNoGuid; }));
}

// With keys of 32 bits, the numbers of index blocks still have room for longer ones.
TEST_F(AttributeIndexTest, MayHaveKeysOfMoreThan32Bits) {
    constexpr uint64_t kLongKey = uint64_t{9} << 32 | 3;
    AttributeIndex source = writer::IndexNumbers(0, values_);
    source.lists[kLongKey] = {4};
    source.lists[static_cast<uint64_t>(int64_t{-5})] = {3};
    const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{7}}), "1 5");
    EXPECT_EQ(Find(index, {static_cast<double>(kLongKey)}), "4?");
}

TEST_F(AttributeIndexTest, CannotTellWhereListsAreBad) {
    const auto find = [&](const std::function<void(AttributeIndex&)>& change) {
        AttributeIndex source = writer::IndexNumbers(0, values_);
        change(source);
        const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
        CKTIndexImpl2 index = Open(file);
        return Find(index, {int32_t{7}});
    };
    EXPECT_EQ(find([](AttributeIndex&) {}), "1 5");
    // The list of key 5 is spoilt while key 7 is asked for: one bad list leaves its whole index
    // block without an answer. A list may not be empty, and the 12 records end at 11, so 12 is out
    // of range.
    EXPECT_EQ(find([](AttributeIndex& source) { source.lists[5].clear(); }), "cannot tell");
    EXPECT_EQ(find([](AttributeIndex& source) { source.lists[5].push_back(12); }), "cannot tell");
    EXPECT_EQ(find([](AttributeIndex& source) { source.form.lists = static_cast<ListCoding>(3); }),
              "cannot tell");

    // The second of the keys 5 and 7 gets one that the index block has no room for.
    std::vector<std::byte> file = writer::WriteAttributeIndex(writer::IndexNumbers(0, {5, 7}));
    constexpr std::array<uint32_t, 2> kKeys{5, 7};
    const auto bytes = std::as_bytes(std::span(kKeys));
    const auto keys = std::search(file.begin(), file.end(), bytes.begin(), bytes.end());
    ASSERT_NE(keys, file.end());
    // Sets the second byte of the key 7, which with the low byte first makes it 7 + 256 = 263. Key
    // 5 is untouched but gets no answer either, since it shares the index block.
    keys[5] = std::byte{1};
    CKTIndexImpl2 index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{5}}), "cannot tell");
}

// Equal records take no bits, so a short file could ask for any amount of memory.
TEST_F(AttributeIndexTest, HoldsLongListsAgainstTheTable) {
    constexpr uint32_t kRecords = 60'000;
    table_ = {};
    table_.SetBlocks(kRecords, kRecords);
    table_.AddIntegers("N", std::vector<int32_t>(kRecords, 5));
    const std::vector<std::byte> large = writer::WriteTable(table_);
    database_ = OpenTable(large);
    for (const bool hasOffsets : {false, true}) {
        AttributeIndex source = writer::IndexNumbers(0, {});
        source.form = {.isCoded = true, .hasListOffsets = hasOffsets};
        // Each in an index block of its own, but all together count.
        constexpr int32_t kKeys = 80;
        // resize fills each list with zeros, so it names record 0 sixty thousand times. All 80
        // lists come to 4.8 million entries in less than 10,000 bytes.
        for (int32_t key = 0; key < kKeys; ++key)
            source.lists[static_cast<uint64_t>(key) * source.blockSize].resize(kRecords);
        const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
        EXPECT_LT(file.size(), 10'000u);
        CKTIndexImpl2 index = Open(file);
        const auto find = [&](int32_t key) {
            return Find(index, {key * static_cast<int32_t>(source.blockSize)});
        };
        for (int32_t key = 1; key < kKeys / 2; ++key)
            ASSERT_EQ(find(key), "0") << key;
        EXPECT_EQ(find(1), "0");
        // Where the limit lies is left open: these answers are not looked at, but it must have
        // been reached when the last list is asked for.
        for (int32_t key = 1; key < kKeys - 1; ++key)
            find(key);
        EXPECT_EQ(find(kKeys - 1), "cannot tell");
    }
}

// Keys that lie evenly take no bits, either, nor do the numbers of index blocks.
TEST_F(AttributeIndexTest, HoldsManyKeysAgainstTheFiles) {
#ifdef KT_SANITIZE
    GTEST_SKIP() << "sanitizers keep what was freed";
#endif
    constexpr uint32_t kMany = 100'000'000;
    // Writes nothing for the field, so the table can claim any number of records while its file
    // stays short.
    table_.codings[0].write = [](size_t, size_t) { return writer::BitWriter(); };
    // One form claims 100 million keys, the other as many index blocks, though there is a single
    // key. At 4 bytes each they would take 400 MB.
    for (const IndexForm& form : {IndexForm{.isCoded = true, .claimedKeys = kMany},
                                  IndexForm{.isCoded = true, .claimedBlocks = kMany}}) {
        AttributeIndex source = writer::IndexNumbers(0, {0});
        source.blockSize = 1 << 30;
        source.form = form;
        const std::vector<std::byte> file = writer::WriteAttributeIndex(source);
        EXPECT_LT(file.size(), 300u);
        // The claims are held against a table of 12 records, one that claims 100 million without
        // bytes for them, and one with 3,125,000 zero bytes added, still just a quarter of a bit
        // per record.
        for (const auto& [claimedRecords, tableBytes] :
             {std::pair(12u, 0u), {kMany, 0u}, {kMany, kMany / 32}}) {
            table_.recordCounts = {claimedRecords};
            std::vector<std::byte> table = writer::WriteTable(table_);
            table.resize(table.size() + tableBytes);
            database_ = OpenTable(table);
            std::string found;
            const auto find = [&] {
                CKTIndexImpl2 index = Open(file);
                found = Find(index, {int32_t{5}});
            };
            // EXPECT_EXIT runs its statement in a process of its own, so the memory of one case
            // does not count in the next. What find stores in `found` stays in that process, so it
            // is compared there and told by the exit code. TakesLittleMemory has to come first, as
            // it runs find.
            EXPECT_EXIT(std::exit(TakesLittleMemory(find) && found == "cannot tell" ? 0 : 1),
                        testing::ExitedWithCode(0), "")
                << form.claimedKeys.has_value() << ' ' << claimedRecords << ' ' << tableBytes;
        }
    }
}

}  // namespace
