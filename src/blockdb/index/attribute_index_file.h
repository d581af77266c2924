#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/index/attribute_index_block.h"
#include "blockdb/index/encoders/key_formula.h"
#include "blockdb/index/index_id_cracker.h"
#include "blockdb/storage/database/container.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "blockdb/storage/streams/damage_mark.h"
#include "blockdb/storage/streams/items_read.h"
#include "platform/guid.h"

class CKTLLDatabaseXI;

/// A file that tells for each key which records of a table are filed under it. Its keys are dealt out to
/// index blocks, of which the ones read last stay decoded.
class CKTLLAttrIndex2 {
public:
    /// Reads the description; the first search reads the table of the index blocks. The four index blocks
    /// that were read last stay decoded in any case, and more of them as long as all together name no more
    /// than `decodedRecords`. Failures are thrown, also when the file was made for another database.
    CKTLLAttrIndex2(std::unique_ptr<CCompStream> stream, CKTLLDatabaseXI& database, size_t decodedRecords);

    const GUID& GetId() const { return container_.id; }
    const SAttrIndexFormat& GetFormat() const { return format_; }
    /// Makes keys of values.
    CEncFormula& GetEncoder() const { return *encoder_; }

    /// The records under a key, in the order of the file, or the first record of each block when the file
    /// names only blocks. They belong to the file until it is asked again. Failures are thrown.
    std::span<const SRecordPlace> Find(uint64_t key) {
        if (blocks_.GetEntries().empty() && blockCount_ > 0)
            RequireFound(damage_.Try(*stream_, [&] { ReadTable(); }));
        constexpr uint64_t kMinInt32 = ~uint64_t{0} << 31;
        if (key >= kMinInt32 && !format_.HasKeysOf64Bits()) key = static_cast<uint32_t>(key);
        const SIndexPlace place = cracker_.Split(key);
        const IndexBlock* block = blocks_.Find(place.block);
        if (!block) return {};
        if (!block->decoded) RequireFound(block->damage.Try(*stream_, [&] { Decode(*block); }));
        return block->decoded->Find(place.subKey);
    }
    void ReleaseCaches();

private:
    struct IndexBlock {
        uint64_t key;  ///< the number of the index block
        uint32_t offset;
        mutable std::unique_ptr<CKTLLIndexBlock2I> decoded{};  ///< while the index block is kept
        mutable CDamageMark damage{};
    };

    void ReadTable();
    void Decode(const IndexBlock& block);

    std::unique_ptr<CCompStream> stream_;
    CItemsRead idsRead_;
    CKTLLDatabaseXI& database_;
    SContainerHeader container_;
    SAttrIndexFormat format_;
    CKTIndIDCrackerI cracker_;
    std::unique_ptr<CEncFormula> encoder_;
    uint32_t blockCount_ = 0;
    CKeyTable<IndexBlock> blocks_;           ///< empty until the first search
    CDamageMark damage_{};                   ///< of their table
    std::deque<const IndexBlock*> decoded_;  ///< the oldest in front
    size_t decodedRecords_ = 0;
    size_t maxDecodedRecords_;
};
