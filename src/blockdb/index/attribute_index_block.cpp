/*
 * Decodes one index block of an attribute index file into a table that leads from a sub-key to the
 * places of its records. The constructor reads the number of sub-keys and the directory of
 * sections, then seeks the sub-keys, the list lengths and the lists in turn. Lengths and ids are
 * checked against the size of the table before they are used. All helpers read from one stream
 * whose position carries over from call to call, so the order of the reads is part of the format.
 */
#include "blockdb/index/attribute_index_block.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "blockdb/storage/codecs/number_codec.h"
#include "framework/object/error.h"

namespace {

// These values stand in files. Another number passes the cast in `ReadLists` and ends in the
// exception after its switch.
enum class ListCoding : uint32_t { coded = 1, bits = 2, plain = 4 };

template <class Number>
std::vector<Number> ReadCoded(CCompStream& stream, uint64_t count) {
    return ReadNumberColumn<Number, Generation::second>(stream, count);
}

/// Each list begins with the same id. A bit for each number that follows says whether it belongs to the list,
/// until the list is complete.
std::vector<uint32_t> ReadBitLists(CCompStream& stream, std::span<const uint32_t> counts) {
    // With the counts 3 and 2, a first id of 5 and the bits 0, 1, 1, 1, the lists are 5, 7, 8 and
    // 5, 6.
    const uint32_t first = stream.ReadVarUInt(7);
    std::vector<uint32_t> ids;
    for (const uint32_t count : counts) {
        ids.push_back(first);
        uint32_t id = first;
        // A count of 0 would wrap around to 4,294,967,295 here; the constructor of the index block
        // refuses it before any list is read.
        for (uint32_t left = count - 1; left > 0;) {
            ++id;
            if (stream.ReadBit() == 0) continue;
            ids.push_back(id);
            --left;
        }
    }
    return ids;
}

/// Reads the ids of lists that follow each other.
std::vector<uint32_t> ReadLists(CCompStream& stream, const SAttrIndexFormat& format,
                                std::span<const uint32_t> counts) {
    // The coding is read anew with each call, so lists that have their own offsets may each use
    // another one.
    const auto coding = format.Has(SAttrIndexFormat::kListsNameCoding)
                            ? static_cast<ListCoding>(stream.ReadVarUInt(7))
                        : format.Has(SAttrIndexFormat::kIsCoded) ? ListCoding::coded
                                                                 : ListCoding::plain;
    // The start value makes the sum one of 64 bits, which many long lists cannot wrap.
    const uint64_t total = std::accumulate(counts.begin(), counts.end(), uint64_t{0});
    switch (coding) {
        case ListCoding::coded: return ReadCoded<uint32_t>(stream, total);
        case ListCoding::bits: return ReadBitLists(stream, counts);
        case ListCoding::plain: return stream.ReadU32s(total);
    }
    ThrowNotSupportedException();
}

/// The sections of an index block, each at a byte of the file.
class Sections {
public:
    enum Tag : uint32_t { kLists = 70, kSubKeys, kCounts, kListOffsets };

    Sections(CCompStream& stream, uint32_t blockStart) : stream_(stream), blockStart_(blockStart) {
        for (uint32_t left = stream.ReadVarUInt(7); left > 0; --left) {
            const uint32_t tag = stream.ReadVarUInt(7);
            const uint32_t offset = stream.ReadVarUInt(15);
            // Unknown tags are passed over, but only after their offset is read, as the next pair
            // follows it. Of several entries with one tag the first offset other than 0 counts.
            if (tag >= kLists && tag <= kListOffsets && offsets_[tag - kLists] == 0)
                offsets_[tag - kLists] = offset;
        }
    }
    void Seek(Tag tag) const {
        const uint32_t offset = offsets_[tag - kLists];
        // 0 marks a missing section. None can lie there, since the index block itself begins at
        // that byte.
        if (offset == 0) ThrowNotSupportedException();
        stream_.Seek(blockStart_ + offset);
    }

private:
    CCompStream& stream_;
    uint32_t blockStart_;
    std::array<uint32_t, 4> offsets_{};
};

}  // namespace

std::vector<uint64_t> SAttrIndexFormat::ReadKeys(CCompStream& stream, uint32_t count) const {
    constexpr std::array<uint32_t, 3> kBits{16, 32, 64};
    if (Has(kIsCoded)) {
        std::vector<uint64_t> keys = ReadCoded<uint64_t>(stream, count);
        // Keeps the low half only: 0xFFFFFFFF80000000 becomes 0x80000000, just as
        // `CKTLLAttrIndex2::Find` cuts the key that it looks for.
        if (!Has(kHasWideKeys))
            for (uint64_t& key : keys)
                key = static_cast<uint32_t>(key);
        return keys;
    }
    // The code has two bits, so it can also be 3, for which there is no width.
    if (GetKeySizeCode() >= kBits.size()) ThrowNotSupportedException();
    const uint32_t bits = kBits[GetKeySizeCode()];
    // The count comes from the file, so the stream hears of it before memory is taken for the
    // keys.
    stream.ExpectItems(count, bits);
    std::vector<uint64_t> keys(count);
    for (uint64_t& key : keys)
        key = bits == 64 ? stream.ReadU64() : stream.ReadBits(bits);
    return keys;
}

std::vector<uint32_t> SAttrIndexFormat::ReadNumbers(CCompStream& stream, uint32_t count) const {
    return Has(kIsCoded) ? ReadCoded<uint32_t>(stream, count) : stream.ReadU32s(count);
}

CKTLLIndexBlock2I::CKTLLIndexBlock2I(CCompStream& stream, uint32_t start, const SAttrIndexFormat& format,
                                     const CKTDirectAccessXI& records,
                                     const std::function<void(uint64_t)>& expectIds) {
    stream.SeekAnew(start);
    const uint32_t count = stream.ReadVarUInt(7);
    if (count > format.blockSize) ThrowStreamOverrun();
    stream.ExpectInAll(count);
    expectIds(count);  // no list is empty
    stream.Seek(start + stream.ReadVarUInt(15));
    const Sections sections(stream, start);
    sections.Seek(Sections::kSubKeys);
    const std::vector<uint64_t> subKeys = format.ReadKeys(stream, count);
    // A block size of 256 allows the sub-keys 0 to 255, while one of 1 sets no bound. The maximum
    // of an empty range is undefined, hence the test of the count.
    if (format.blockSize > 1 && count > 0 && std::ranges::max(subKeys) >= format.blockSize)
        ThrowStreamOverrun();
    sections.Seek(Sections::kCounts);
    const std::vector<uint32_t> counts = format.ReadNumbers(stream, count);

    const bool namesRecords = format.Has(SAttrIndexFormat::kNamesRecords);
    const uint32_t idCount = namesRecords ? records.GetRecordCount() : records.GetBlockCount();
    uint64_t total = 0;
    std::vector<List> lists;
    lists.reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
        // Without empty lists, `ReadBitLists` can subtract 1 and each list has a first place to
        // copy below.
        if (counts[i] == 0 || counts[i] > idCount) ThrowStreamOverrun();
        // Counts of 3, 1 and 2 give the first places 0, 3 and 4.
        lists.push_back({subKeys[i], counts[i], static_cast<uint32_t>(total)});
        total += counts[i];
    }
    expectIds(total);
    places_.reserve(CheckedCount(total, sizeof places_[0]));

    const auto readLists = [&](std::span<const uint32_t> someCounts) {
        for (const uint32_t id : ReadLists(stream, format, someCounts)) {
            if (id >= idCount) ThrowStreamOverrun();
            // The check above makes sure that the record exists before the result is dereferenced.
            places_.push_back(namesRecords ? *records.FindRecord(id) : SRecordPlace{id, 0});
        }
    };
    if (format.Has(SAttrIndexFormat::kListsHaveOffsets)) {
        sections.Seek(Sections::kListOffsets);
        const std::vector<uint32_t> offsets = format.ReadNumbers(stream, count);
        for (uint32_t i = 0; i < count; ++i) {
            // Lists may lie anywhere in the file, but are read in the order of the counts, on
            // which `firstPlace` rests.
            stream.Seek(start + offsets[i]);
            readLists(std::span(counts).subspan(i, 1));
        }
    } else {
        sections.Seek(Sections::kLists);
        readLists(counts);
    }
    // This has to come before the lists are moved away and `places_` is emptied.
    for (List& list : lists)
        list.only = places_[list.firstPlace];
    lists_ = CKeyTable(std::move(lists));
    // As no count is 0, an equal total means one record for each list. `Find` then answers from
    // `only`, and `GetRecordCount` counts the lists instead.
    if (total == count) places_ = {};
}
