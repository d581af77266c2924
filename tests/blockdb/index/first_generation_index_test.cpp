/*
 * Checks the reader of first-generation index files, which map the key of a value to the table
 * blocks that may hold it. Test files come from a writer, or are put together by hand where the
 * writer would not make such a file. A query turns its values into keys, finds the index block of
 * each key and unites the lists of table blocks. An answer without blocks differs from no answer
 * at all: the first rules every block out, the second says that the index cannot help. Many tests
 * are about giving no answer for damaged or oversized data.
 */
#include "blockdb/index/first_generation_index.h"

#include <algorithm>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/first_index_writer.h"
#include "blockdb/storage/writer/number_writer.h"
#include "framework/util/little_endian.h"
#include "support/damage.h"

namespace {

using writer::FirstIndex;
using writer::FirstIndexKind;

// More than 16 bits can count, so that block numbers above 65535 are valid in the wide forms.
constexpr uint32_t kBlocks = 70000;

CKTIndexImpl Open(const std::vector<std::byte>& file) {
    constexpr uint32_t kWholeNumbers = 0;
    return {std::make_unique<CCompStream>(MakeMemorySource(file)), CKTFieldKeyCalcIm(3, kWholeNumbers, false),
            kBlocks};
}

// Gives the block numbers in the order of the hits. Hits are never exact here: the index names
// whole blocks, whose rows must still be compared. The range is checked for every answer,
// including those from damaged files.
std::string Find(CKTIndexImpl& index, const std::vector<CRDataType>& values) {
    const std::optional<SIndexHits> hits = index.Evaluate(ClauseKind::equal, values);
    if (!hits) return "cannot tell";
    EXPECT_FALSE(hits->isExact);
    std::string blocks;
    for (size_t i = 0; i < hits->blocks.GetCount(); ++i) {
        EXPECT_TRUE(hits->blocks[i].isFull);
        EXPECT_LT(hits->blocks[i].blockId, kBlocks);
        blocks += (i == 0 ? "" : " ") + std::to_string(hits->blocks[i].blockId);
    }
    return blocks;
}

struct Form {
    const char* what;
    FirstIndex index;
};

std::vector<Form> MakeEveryForm() {
    std::vector<Form> forms;
    const auto add = [&](const char* what, const FirstIndex& form) {
        forms.push_back({what, form});
        // Keys 0, 5 and 6 are neighbours while the others lie further apart. With 64 keys to an
        // index block, 99, 300 and 1000 fall into blocks 1, 4 and 15, which leaves gaps between
        // them. Block 69999 is the last one of the table.
        forms.back().index.lists = {{0, {7}},  {5, {0, 2, 4, 5, 11}}, {6, {1, 5}},
                                    {99, {3}}, {300, {3, 8}},         {1000, {4, 69999}}};
        // 69999 does not fit into 16 bits; 65535 is the largest number that does.
        if (form.hasShortNumbers) forms.back().index.lists[1000].back() = 65535;
    };
    for (const bool isDense : {false, true}) {
        add("plain", {.isDense = isDense});
        add("plain, 16 bits", {.isDense = isDense, .hasShortNumbers = true, .blockSize = 100});
        add("aggregated", {.kind = FirstIndexKind::aggregated, .isDense = isDense, .blockSize = 64});
        add("bitmap", {.kind = FirstIndexKind::bitmap, .isDense = isDense, .blockSize = 4096});
    }
    return forms;
}

TEST(FirstGenerationIndex, ReadsEveryForm) {
    for (const auto& [what, source] : MakeEveryForm()) {
        SCOPED_TRACE(std::string(what) + (source.isDense ? ", dense" : ""));
        const std::vector<std::byte> file = writer::WriteFirstIndex(source);
        CKTIndexImpl index = Open(file);
        for (const auto& [key, list] : source.lists) {
            std::string expected;
            for (const uint32_t block : list)
                expected += (expected.empty() ? "" : " ") + std::to_string(block);
            EXPECT_EQ(Find(index, {static_cast<int32_t>(key)}), expected) << key;
            // None of these sums is a key of its own. Some fall between keys and 1100 lies behind
            // the last, and both must give an empty answer.
            EXPECT_EQ(Find(index, {static_cast<int32_t>(key + 100)}), "") << key + 100;
        }
        // The lists are merged in ascending order whatever the order of the values, and 77777 adds
        // nothing.
        EXPECT_EQ(Find(index, {int32_t{300}, int32_t{77777}, int32_t{5}, int32_t{0}}), "0 2 3 4 5 7 8 11");
    }
}

TEST(FirstGenerationIndex, NoByteCanDoHarm) {
    for (const auto& [what, source] : MakeEveryForm()) {
        SCOPED_TRACE(what);
        std::vector<CRDataType> keys;
        for (const auto& [key, list] : source.lists)
            keys.emplace_back(static_cast<int32_t>(key));
        // Damaged copies have no expected answer, so the results are not compared. One index
        // serves all the keys in turn and then together, so whatever it keeps from one query meets
        // the next.
        Sweep(writer::WriteFirstIndex(source), [&](const std::vector<std::byte>& file) {
            CKTIndexImpl index = Open(file);
            for (const CRDataType& key : keys)
                Find(index, {key});
            Find(index, keys);
        });
    }
}

TEST(FirstGenerationIndex, GivesUpOnAnIndexThatLeadsToItself) {
    const FirstIndex source{.kind = FirstIndexKind::aggregated, .lists = {{5, {0, 1}}}};
    std::vector<std::byte> file = writer::WriteFirstIndex(source);
    // Six words, then the number and the place of the only index block.
    constexpr ptrdiff_t kHeadBytes = 32;
    const auto head = std::vector(file.begin(), file.begin() + kHeadBytes);
    // The nested index begins with the same four bytes as the outer one, so the first match behind
    // the head is its start.
    const auto nested = std::search(file.begin() + kHeadBytes, file.end(), head.begin(), head.begin() + 4);
    ASSERT_NE(nested, file.end());
    // Places count from the start of the file, so the copied head leads back to the outer index
    // block, which holds key 5 and leads here again.
    std::ranges::copy(head, nested);
    CKTIndexImpl index = Open(file);
    EXPECT_EQ(Find(index, {int32_t{5}}), "cannot tell");
    // Key 6 is not in the outer block, so its search ends before the loop.
    EXPECT_EQ(Find(index, {int32_t{6}}), "");
}

TEST(FirstGenerationIndex, CannotTellWhatItHasNoKeysFor) {
    const std::vector<std::byte> file = writer::WriteFirstIndex({.lists = {{5, {0, 1}}}});
    CKTIndexImpl index = Open(file);
    EXPECT_EQ(index.GetFieldIndex(), 3u);
    EXPECT_EQ(Find(index, {SFixedPoint{5, 0}}), "0 1");
    EXPECT_EQ(Find(index, {uint32_t{5}, int32_t{6}}), "0 1");
    // A value that has no key spoils the whole answer, even beside one that has, because leaving
    // it out could lose rows.
    EXPECT_EQ(Find(index, {5.7}), "cannot tell");
    EXPECT_EQ(Find(index, {int32_t{5}, int32_t{-1}}), "cannot tell") << "keys of 64 bits have no place";
    // The same value is answered for equal; an order of values cannot be looked up this way.
    EXPECT_FALSE(index.Evaluate(ClauseKind::less, std::vector<CRDataType>{int32_t{5}}));
}

TEST(FirstGenerationIndex, CannotTellWhereListsAreBad) {
    const auto find = [](FirstIndexKind kind, bool hasShortNumbers, const std::vector<uint32_t>& list) {
        const std::vector<std::byte> file = writer::WriteFirstIndex(
            {.kind = kind, .hasShortNumbers = hasShortNumbers, .lists = {{5, list}, {6, {1}}}});
        CKTIndexImpl index = Open(file);
        return Find(index, {int32_t{5}});
    };
    EXPECT_EQ(find(FirstIndexKind::plain, false, {65536}), "65536");
    // The same list is fine in the wide form above, but 65536 needs 17 bits.
    EXPECT_EQ(find(FirstIndexKind::plain, true, {65536}), "cannot tell");
    // Block numbers start at 0, so kBlocks is the first one outside the table.
    EXPECT_EQ(find(FirstIndexKind::plain, false, {kBlocks}), "cannot tell");
    // In the plain form a key without blocks counts as damage, while a bitmap may be empty and
    // then gives an empty answer.
    EXPECT_EQ(find(FirstIndexKind::plain, false, {}), "cannot tell");
    // Lists must ascend in both forms.
    EXPECT_EQ(find(FirstIndexKind::plain, false, {3, 1}), "cannot tell");
    EXPECT_EQ(find(FirstIndexKind::bitmap, false, {}), "");
    EXPECT_EQ(find(FirstIndexKind::bitmap, false, {3, 1}), "cannot tell");
    EXPECT_EQ(find(FirstIndexKind::bitmap, false, {1, 0xFFFFFFFF}), "cannot tell");
}

TEST(FirstGenerationIndex, CannotTellWhereKeysOrBlocksAreMisplaced) {
    const std::vector<std::byte> sound = writer::WriteFirstIndex({.lists = {{5, {0, 1}}, {200, {2}}}});
    const auto find = [&](size_t position, int value) {
        std::vector<std::byte> file = sound;
        file[position] = static_cast<std::byte>(value);
        CKTIndexImpl index = Open(file);
        return Find(index, {int32_t{5}});
    };
    // Byte 16 holds the power of two for the keys of an index block, so 4 means 16. Byte 28 holds
    // the place of the first index block, behind its number at byte 24.
    constexpr size_t kRoomCode = 16, kBlockStart = 28;
    // The file already begins with N, so this changes nothing and shows that the untouched file
    // can be read.
    EXPECT_EQ(find(0, 'N'), "0 1");
    EXPECT_EQ(find(kRoomCode, 4), "cannot tell") << "200 has no place in an index block for 16 keys";
    EXPECT_THROW(find(kBlockStart, 24), CArchiveException) << "where the file says its number";
}

/// An index of 60,000 keys with lists that all name block 7. Where numbers grow evenly or not at all, they
/// take no bits, however many there are. All index blocks are the same one.
std::vector<std::byte> WriteEvenIndex(uint32_t listLength, uint32_t indexBlocks = 1, uint32_t start = 0) {
    constexpr uint32_t kMagic = 0x4B54494E, kPlain = 1, kDense = 1, kKeys = 60000;
    // The head has six words, followed by one place for each index block. Places count from the
    // start of the whole file, hence the start of an index that is nested in another.
    const uint32_t blockStart = start + 24 + 4 * indexBlocks;
    const auto write = [](writer::BitWriter& bits, const std::vector<uint64_t>& numbers,
                          std::optional<uint64_t> base) {
        writer::NumberWriter column(numbers, {.generation = writer::Generation::first, .base = base});
        WriteColumn(bits, column, numbers.size());
    };
    writer::BitWriter lists;
    write(lists, {7}, 7);
    lists.PadToWord();
    writer::BitWriter file;
    for (const uint32_t number : {kMagic, 0u, kPlain, kDense, 0u, indexBlocks})
        file.WriteU32(number);
    for (uint32_t block = 0; block < indexBlocks; ++block)
        file.WriteU32(blockStart);
    // An index block opens with the place of its keys, which lie behind this word and the lists.
    file.WriteU32(blockStart + 4 + static_cast<uint32_t>(lists.GetByteCount()));
    file.Append(lists);
    file.WriteU32(kKeys);
    // The keys run evenly from 1, so three numbers are enough to describe all 60,000.
    write(file, {1, 2, 3}, std::nullopt);
    write(file, {listLength}, listLength);
    return file.GetBytes();
}

TEST(FirstGenerationIndex, RefusesMoreBlocksThanListsCanName) {
    const std::vector<std::byte> sound = WriteEvenIndex(1);
    CKTIndexImpl index = Open(sound);
    EXPECT_EQ(Find(index, {int32_t{60000}}), "7");
    // 60,000 lists of 8,000 numbers would be 480 million, from less than 100 bytes. The size of a
    // file therefore sets no limit to what it unpacks to, and the reader must refuse by count.
    const std::vector<std::byte> damaged = WriteEvenIndex(8000);
    EXPECT_LT(damaged.size(), 100u);
    CKTIndexImpl huge = Open(damaged);
    EXPECT_EQ(Find(huge, {int32_t{5}}), "cannot tell");
}

// Key 5 leads to a nested index whose lists are all united. With 30 index blocks block 7 is named
// 1.8 million times, which is accepted; with 1,000 it would be 60 million times.
TEST(FirstGenerationIndex, RefusesIndexesThatLeadToOneBlockTooOften) {
    const auto find = [](uint32_t indexBlocks) {
        std::vector<std::byte> file =
            writer::WriteFirstIndex({.kind = FirstIndexKind::aggregated, .lists = {{5, {0}}}});
        constexpr uint32_t kNested = 36;  // behind the head, the number and the place of the index block
        // Cuts off the lists and keys that the writer made but keeps the first word of the index
        // block, which is set below.
        file.resize(kNested);
        const std::vector<std::byte> nested = WriteEvenIndex(1, indexBlocks, kNested);
        file.insert(file.end(), nested.begin(), nested.end());
        writer::BitWriter key;
        // One key, 5, and as its value the place of the nested index.
        key.WriteU32(1);
        for (const uint64_t number : {5u, kNested}) {
            writer::NumberWriter column({number}, {.generation = writer::Generation::first});
            WriteColumn(key, column, 1);
        }
        while (file.size() % 4 != 0)
            file.push_back({});
        // The keys have moved behind the nested index, so the first word of the index block must
        // name their new place.
        StoreLittle(&file[32], static_cast<uint32_t>(file.size()));
        const std::vector<std::byte> bytes = key.GetBytes();
        file.insert(file.end(), bytes.begin(), bytes.end());
        CKTIndexImpl index = Open(file);
        return Find(index, {int32_t{5}});
    };
    EXPECT_EQ(find(30), "7");
    EXPECT_EQ(find(1000), "cannot tell");
}

TEST(FirstGenerationIndex, KeepsItsLastBlockDecoded) {
    int reads = 0;
    const std::vector<std::byte> file = writer::WriteFirstIndex({.lists = {{0, {1}}, {1, {2}}, {1000, {3}}}});
    CKTIndexImpl index(std::make_unique<CCompStream>(std::make_unique<CountingSource>(file, reads), 3),
                       CKTFieldKeyCalcIm(0, 0, false), kBlocks);
    // Tells whether a query had to go to the source. The key must be found, or a query that fails
    // early would pass for one that needs no reading.
    const auto isRead = [&](int32_t key) {
        const int before = reads;
        EXPECT_NE(Find(index, {key}), "");
        return reads > before;
    };
    EXPECT_TRUE(isRead(0));
    // Key 1 shares the index block of key 0. Key 1000 lies in another, which takes its place, so
    // key 1 must be read again at the end.
    EXPECT_FALSE(isRead(1));
    EXPECT_TRUE(isRead(1000));
    EXPECT_TRUE(isRead(1));
}

}  // namespace
