#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>

#include "blockdb/storage/streams/comp_stream.h"
#include "blockdb/storage/streams/items_read.h"
#include "framework/object/error.h"
#include "framework/util/block_cache.h"

/// A column of a block in its file, and the cache that keeps what was decoded.
struct SColumnPlace {
    CCompStream& stream;
    CBlockCache& cache;
    CItemsRead& itemsRead;
    size_t number;      ///< among the columns of all blocks
    uint32_t position;  ///< the byte at which it begins
    uint32_t records;

    void ExpectItems(uint64_t count) const { itemsRead.Expect(number, count); }
};

/// A column as pages of records, which are decoded when somebody asks for them. Usual blocks are one page.
/// But equal values take no bits, so a small file may have millions: the cache decides how many of those are
/// held.
///
/// A `Decoder` has a type `Page`, which tells its size as CBlockTable wants, and these operations:
///
///     void Start(CCompStream&)                     reads the head of the column
///     uint64_t GetMostBytes(uint64_t records)      what a page of so many may take; follows Start
///     Page Read(CCompStream&, uint32_t records)    the records that follow
///     void Finish()                                drops what only Read needs, until the next Start
template <class Decoder>
class CColumnPages {
public:
    using Page = typename Decoder::Page;

    /// Reads the head.
    CColumnPages(const SColumnPlace& column, Decoder decoder)
        : column_(column),
          decoder_(std::move(decoder)),
          pageBits_(Open()),
          pages_(column.cache, (column.records >> pageBits_) + 1) {}

    const Decoder& GetDecoder() const { return decoder_; }

    /// The page with a record, which is the one at GetIndex there. Valid until the cache is asked again.
    const Page& Look(uint32_t record) {
        const uint32_t page = record >> pageBits_;
        return pages_.Look(page, [&] { return Read(page); });
    }
    /// The same for as long as the caller holds it.
    std::shared_ptr<const Page> Get(uint32_t record) {
        const uint32_t page = record >> pageBits_;
        return pages_.Get(page, [&] { return Read(page); });
    }
    uint32_t GetIndex(uint32_t record) const { return record & ((1u << pageBits_) - 1); }

private:
    static constexpr uint32_t kNone = 0xFFFFFFFF;

    uint32_t Open() {
        constexpr uint64_t kMostBytes = 1 << 24;
        Start();
        uint32_t bits = 16;
        while (bits > 0 && decoder_.GetMostBytes(uint64_t{1} << bits) > kMostBytes)
            --bits;
        return bits;
    }

    void Start() {
        next_ = kNone;  // a failure leaves nothing to go on with
        column_.stream.Seek(column_.position);
        decoder_.Start(column_.stream);
        nextBit_ = column_.stream.GetBitPosition();
        next_ = 0;
    }

    /// A value may depend on the one before, so all pages up to this one are decoded. They are kept, too, for
    /// those who go back and forth.
    Page Read(uint32_t page) {
        if (page < next_) Start();
        while (next_ < page) {
            const uint32_t passed = next_;
            pages_.Look(passed, [&] { return ReadNext(); });
            if (next_ == passed) ReadNext();
        }
        return ReadNext();
    }

    Page ReadNext() {
        const uint32_t page = std::exchange(next_, kNone);  // likewise
        column_.stream.SeekBit(nextBit_);
        const uint32_t rest = column_.records - (page << pageBits_);
        Page read = decoder_.Read(column_.stream, std::min(rest, 1u << pageBits_));
        if (rest <= 1u << pageBits_) {
            decoder_.Finish();
            return read;
        }
        nextBit_ = column_.stream.GetBitPosition();
        next_ = page + 1;
        return read;
    }

    SColumnPlace column_;
    Decoder decoder_;
    uint32_t next_ = 0;     ///< the page that the decoder reads next; kNone: it must start again
    uint64_t nextBit_ = 0;  ///< where it begins
    uint32_t pageBits_;     ///< those of a record's number that tell its place in a page
    CBlockTable<Page> pages_;
};
