/*
 * Looks up keys in a stream of index blocks and gathers the numbers of the table blocks filed
 * under them. The constructor reads the description, and Find splits each key, loads the index
 * block concerned and passes its entry to AddEntry. That either adds table blocks at once or notes
 * places in the file, which Find then works off level by level until no index is left. All parts
 * share one stream and move its position, so each reader seeks to its own start first. Numbers
 * from the file are checked against the table's size before they are returned.
 */
#include "blockdb/index/first_generation_index_file.h"

#include <algorithm>
#include <limits>
#include <span>
#include <utility>

#include "blockdb/storage/codecs/number_codec.h"
#include "framework/object/error.h"

namespace {

std::vector<uint32_t> ReadCoded(CCompStream& stream, uint64_t count) {
    return ReadNumberColumn<uint32_t, Generation::first>(stream, count);
}

template <class Number>
void SortUnique(std::vector<Number>& numbers) {
    std::ranges::sort(numbers);
    numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
}

}  // namespace

void CKTLLIndexI::NumberSet::Add(std::span<const uint32_t> numbers) {
    constexpr size_t kMany = 1 << 16;
    numbers_.insert(numbers_.end(), numbers.begin(), numbers.end());
    // Sorting waits until the unsorted tail outgrows both the sorted part and 65536 numbers. So
    // repeated numbers cannot pile up, yet sorting stays rare: with 100000 numbers sorted, another
    // 100000 may come in before the next sort.
    if (numbers_.size() - sorted_ > std::max(sorted_, kMany)) Sort();
}

std::vector<uint32_t> CKTLLIndexI::NumberSet::Take() {
    Sort();
    sorted_ = 0;
    return std::exchange(numbers_, {});
}

void CKTLLIndexI::NumberSet::Sort() {
    SortUnique(numbers_);
    sorted_ = numbers_.size();
}

CKTLLIndexI::CKTLLIndexI(CCompStream& stream, uint32_t start, uint32_t tableBlocks)
    : stream_(stream), tableBlocks_(tableBlocks) {
    constexpr uint32_t kMagic = 0x4B54494E;
    constexpr uint32_t kCountsFromZero = 1;
    constexpr uint32_t kHasShortNumbers = 2;
    stream.SeekAnew(start);
    if (stream.ReadU32() != kMagic || stream.ReadU32() != 0) ThrowNotSupportedException();
    kind_ = static_cast<Kind>(stream.ReadU32());
    if (kind_ < Kind::plain || kind_ > Kind::bitmap) ThrowStreamOverrun();
    const uint32_t flags = stream.ReadU32();
    if (kind_ == Kind::plain && flags & kHasShortNumbers) tableBlocks_ = std::min(tableBlocks, 1u << 16);
    const uint32_t blockSize = IndIDBlockSizeFromCode(stream.ReadU32());
    const uint32_t count = stream.ReadU32();
    if (blockSize == 0 || count == 0) ThrowNotSupportedException();
    cracker_ = CreateIndIDCracker(blockSize);

    const bool countsFromZero = flags & kCountsFromZero;
    const std::vector<uint32_t> numbers = stream.ReadU32s(countsFromZero ? 0 : count);
    const std::vector<uint32_t> starts = stream.ReadU32s(count);
    const uint64_t end = stream.GetBytePosition();
    // No index block may begin inside the description that was just read, or its numbers would be
    // taken for keys.
    if (std::ranges::any_of(starts, [&](uint32_t each) { return each >= start && each < end; }))
        ThrowStreamOverrun();
    std::vector<Entry> indexBlocks;
    for (uint32_t i = 0; i < count; ++i)
        indexBlocks.push_back({countsFromZero ? i : numbers[i], starts[i]});
    indexBlocks_ = CKeyTable(std::move(indexBlocks));
}

std::vector<uint32_t> CKTLLIndexI::Find(std::vector<uint64_t> keys) {
    constexpr int kMaxLevels = 8;
    SortUnique(keys);  // so that no index block is read twice
    Findings findings;
    for (const uint64_t key : keys)
        AddKey(key, findings);
    // In a damaged file, an index may lead to itself, or to another one in many ways. So all indexes of one
    // level are read together, each once.
    for (int level = 0;; ++level) {
        // Bitmaps come before the check for further indexes, because those that the last level of
        // indexes noted would otherwise be lost when the search returns.
        for (const uint32_t start : findings.bitmaps.Take())
            findings.blocks.Add(ReadBitmap(start));
        const std::vector<uint32_t> indexes = findings.indexes.Take();
        if (indexes.empty()) return findings.blocks.Take();
        // Levels 0 to 7 may each lead to further indexes; if level 8 still finds some, the file is
        // rejected.
        if (level == kMaxLevels) ThrowStreamOverrun();
        for (const uint32_t start : indexes)
            CKTLLIndexI(stream_, start, tableBlocks_).AddAllKeys(findings);
    }
}

void CKTLLIndexI::AddKey(uint64_t key, Findings& findings) {
    // With room for 256 keys, key 300 lies in index block 1 under sub-key 44.
    const SIndexPlace place = cracker_.Split(key);
    // The keys of negative numbers have 64 bits.
    if (place.block > std::numeric_limits<uint32_t>::max()) ThrowNotSupportedException();
    const Entry* indexBlock = indexBlocks_.Find(place.block);
    if (!indexBlock) return;
    // Keys arrive in ascending order, so those of one index block follow each other and
    // remembering the last block is enough. It also stays for the next call of Find.
    if (!lastRead_ || lastRead_->start != indexBlock->start) lastRead_ = ReadIndexBlock(indexBlock->start);
    if (const Entry* entry = lastRead_->entries.Find(place.subKey)) AddEntry(*lastRead_, *entry, findings);
}

// Used for an index that is itself filed under a key: its own keys do not matter, only what they
// lead to. The count in findings runs on through all indexes of one search.
void CKTLLIndexI::AddAllKeys(Findings& findings) {
    for (const Entry& place : indexBlocks_.GetEntries()) {
        const IndexBlock indexBlock = ReadIndexBlock(place.start);
        // Many indexes may lead to one index block.
        findings.itemsRead += indexBlock.entries.GetEntries().size() + indexBlock.lists.size();
        stream_.ExpectInAll(findings.itemsRead);
        for (const Entry& entry : indexBlock.entries.GetEntries())
            AddEntry(indexBlock, entry, findings);
    }
}

// The kind decides what the entry's start means: a place in the lists just read, or a byte of the
// file. Such bytes are only noted here, so that a place named by several keys is read once.
void CKTLLIndexI::AddEntry(const IndexBlock& indexBlock, const Entry& entry, Findings& findings) {
    switch (kind_) {
        case Kind::plain:
            findings.blocks.Add(std::span(indexBlock.lists).subspan(entry.start, entry.count));
            break;
        case Kind::aggregated: findings.indexes.Add({&entry.start, 1}); break;
        case Kind::bitmap: findings.bitmaps.Add({&entry.start, 1}); break;
    }
}

// An index block:
//
//     byte at which the other part begins      32 bits
//     plain: the lists of all keys             coded
//
//     count of keys                            32 bits
//     sub-keys, ascending                      coded
//     plain: the length of each key's list     coded
//     else: the byte where its blocks are      coded
CKTLLIndexI::IndexBlock CKTLLIndexI::ReadIndexBlock(uint32_t start) {
    constexpr uint32_t kMaxKeys = 1 << 16;  // no index block has more room
    constexpr uint32_t kListsOffset = 4;
    stream_.SeekAnew(start);
    // The part with the keys is read first, since only the lengths in it tell how many numbers the
    // lists have.
    stream_.Seek(stream_.ReadU32());
    const uint32_t count = stream_.ReadU32();
    if (count > kMaxKeys) ThrowStreamOverrun();
    const std::vector<uint32_t> subKeys = ReadCoded(stream_, count);
    const std::vector<uint32_t> numbers = ReadCoded(stream_, count);
    const uint32_t room = cracker_.GetBlockSize();
    // With room for one key, Split uses the shifted key itself as sub-key, so the room sets no
    // limit there.
    if (room > 1 && !subKeys.empty() && std::ranges::max(subKeys) >= room) ThrowStreamOverrun();

    std::vector<Entry> entries;
    uint64_t listed = 0;
    for (uint32_t i = 0; i < count; ++i) {
        if (kind_ != Kind::plain) {
            entries.push_back({subKeys[i], numbers[i]});
            continue;
        }
        if (numbers[i] == 0 || numbers[i] > tableBlocks_) ThrowStreamOverrun();
        // The lists lie one behind the other: lengths 2, 3 and 1 give the starts 0, 2 and 5, and 6
        // numbers in all.
        entries.push_back({subKeys[i], static_cast<uint32_t>(listed), numbers[i]});
        listed += numbers[i];
    }
    IndexBlock indexBlock{start, CKeyTable(std::move(entries))};
    if (kind_ != Kind::plain) return indexBlock;
    stream_.Seek(start + kListsOffset);
    // Only numbers that are equal or grow evenly take no bits. Lists that ascend cannot have more of these.
    if (listed > std::max(count, tableBlocks_)) stream_.ExpectItems(listed, 1);
    indexBlock.lists = ReadBlockNumbers(listed);
    // Order is checked within each list only, as the numbers may well drop where the next key's
    // list begins.
    for (const Entry& entry : indexBlock.entries.GetEntries())
        if (!std::ranges::is_sorted(std::span(indexBlock.lists).subspan(entry.start, entry.count)))
            ThrowStreamOverrun();
    return indexBlock;
}

std::vector<uint32_t> CKTLLIndexI::ReadBitmap(uint32_t start) {
    enum Form : uint32_t { kList = 1, kBits = 2 };
    stream_.SeekAnew(start);
    const uint32_t form = stream_.ReadU32();
    if (form == kList) {
        const uint32_t count = stream_.ReadU32();
        if (count > tableBlocks_) ThrowStreamOverrun();
        const std::vector<uint32_t> list = ReadBlockNumbers(count);
        // The highest number comes first.
        if (!list.empty() && std::ranges::max(list) != list.front()) ThrowStreamOverrun();
        // This list need not ascend, because the set that receives it sorts its numbers.
        return list;
    }
    std::vector<uint32_t> blocks;
    if (form == kBits) {
        const uint64_t first = stream_.ReadU32();
        const uint32_t count = stream_.ReadU32();
        stream_.ExpectItems(count, 1);
        // Counting in 64 bits keeps the end from wrapping around when the first number is close to
        // the 32-bit limit. A first number of 10 and the bits 1, 0, 1 give blocks 10 and 12.
        for (uint64_t block = first; block < first + count; ++block) {
            if (stream_.ReadBit() == 0) continue;
            // Only a set bit beyond the table is an error; clear bits may run past its end.
            if (block >= tableBlocks_) ThrowStreamOverrun();
            blocks.push_back(static_cast<uint32_t>(block));
        }
    } else {
        ThrowStreamOverrun();
    }
    return blocks;
}

std::vector<uint32_t> CKTLLIndexI::ReadBlockNumbers(uint64_t count) {
    std::vector<uint32_t> numbers = ReadCoded(stream_, count);
    if (std::ranges::any_of(numbers, [&](uint32_t number) { return number >= tableBlocks_; }))
        ThrowStreamOverrun();
    return numbers;
}
