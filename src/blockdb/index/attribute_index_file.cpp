/*
 * Opens an attribute index file and loads the rest of it on demand. The constructor reads the
 * description and makes the encoder, the first search has `ReadTable` fetch number and offset of
 * the index blocks, and `Decode` fills in one of them when a key leads there. The queue of decoded
 * index blocks points into that table, and a running sum counts their records, so all three have
 * to change together.
 */
#include "blockdb/index/attribute_index_file.h"

#include <algorithm>
#include <limits>

#include "blockdb/index/encoders/encoder_kinds.h"
#include "blockdb/storage/database/database.h"
#include "framework/object/error.h"

namespace {

constexpr uint32_t kDescriptionSection = 0x41;
constexpr uint32_t kBlockNumbersSection = 0x44;
constexpr uint32_t kBlockOffsetsSection = 0x45;

}  // namespace

CKTLLAttrIndex2::CKTLLAttrIndex2(std::unique_ptr<CCompStream> stream, CKTLLDatabaseXI& database,
                                 size_t decodedRecords)
    : stream_(std::move(stream)),
      idsRead_(*stream_, database.GetRecords().GetRecordCount()),
      database_(database),
      container_(SContainerHeader::Read(*stream_, SContainerHeader::kIndexMagic)),
      maxDecodedRecords_(decodedRecords) {
    container_.tags.Require(*stream_, kDescriptionSection);
    ExpectDatabase(*stream_, database.GetDataId());
    const GUID encoderKind = stream_->ReadGuid();
    // Only notes where the encoder's parameters begin. They are read further below, since making
    // the encoder takes the key size from the flags, which come later in the file.
    const uint64_t encoderStart = ReadParameters(*stream_, [&] { return stream_->GetBytePosition(); });
    stream_->ReadGuid();  // the kind of the cracker, which follows from the block size
    format_.blockSize = ReadParameters(*stream_, [&] { return stream_->ReadVarUInt(15); });
    format_.flags = stream_->ReadVarUInt(7);
    blockCount_ = stream_->ReadVarUInt(7);
    cracker_ = CreateIndIDCracker(format_.blockSize);

    const CCfHeaderI& header = database.GetHeader();
    const uint32_t codePage = container_.codePage != 0 ? container_.codePage : header.GetCodePage();
    stream_->Seek(static_cast<uint32_t>(encoderStart));
    encoder_ = CreateEncoderFromParams(format_.GetKeySizeCode(), codePage, encoderKind, *stream_, header);
    if (!encoder_) ThrowNotSupportedException();
}

void CKTLLAttrIndex2::ReadTable() {
    database_.ExpectRecords();  // as lists may be as long as the table
    const auto read = [&] {
        stream_->SeekAnew(0);
        // Equal index blocks may lie in one place and take no bits, but each has a record's key.
        stream_->ExpectInAll(blockCount_);
        constexpr uint64_t kMinBits = 8;
        if (blockCount_ > database_.GetRecords().GetRecordCount())
            stream_->ExpectItems(blockCount_, kMinBits);
        container_.tags.Require(*stream_, kBlockNumbersSection);
        const std::vector<uint64_t> numbers = format_.ReadKeys(*stream_, blockCount_);
        container_.tags.Require(*stream_, kBlockOffsetsSection);
        const std::vector<uint32_t> offsets = format_.ReadNumbers(*stream_, blockCount_);
        std::vector<IndexBlock> blocks;
        blocks.reserve(blockCount_);
        for (uint32_t i = 0; i < blockCount_; ++i)
            blocks.push_back({numbers[i], offsets[i]});
        // The sorting also puts the highest number last, where the test below looks for it.
        std::ranges::sort(blocks, {}, &IndexBlock::key);
        return blocks;
    };
    std::vector<IndexBlock> blocks = read();
    // Few files have keys of more than 32 bits without saying so, but a damaged read looks the same.
    constexpr uint64_t kHighestKey = std::numeric_limits<uint32_t>::max();
    const bool isWide = format_.HasKeysOf64Bits() || format_.blockSize == 1;
    // With a block size of 256 the highest number is 16,777,215, as 16,777,216 times 256 no longer
    // fits 32 bits. The second read is taken whatever it holds, so files that really have such
    // numbers still work.
    if (!isWide && !blocks.empty() && blocks.back().key > kHighestKey / format_.blockSize) blocks = read();
    blocks_ = CKeyTable(std::move(blocks));
}

void CKTLLAttrIndex2::Decode(const IndexBlock& block) {
    constexpr size_t kMinBlocks = 4;
    // When this throws, the index block stays undecoded, and queue and sum are as before.
    block.decoded =
        std::make_unique<CKTLLIndexBlock2I>(*stream_, block.offset, format_, database_.GetRecords(),
                                            [&](uint64_t count) { idsRead_.Expect(block.key, count); });
    decoded_.push_back(&block);
    decodedRecords_ += block.decoded->GetRecordCount();
    // With a limit of 1,000 and index blocks of 300 records, the fifth makes 1,500 and drives out
    // the first; the other four stay despite their 1,200. The newest is at the back and so never
    // goes, which `Find` needs, as it uses it at once. Age counts from decoding, not from the last
    // use.
    while (decodedRecords_ > maxDecodedRecords_ && decoded_.size() > kMinBlocks) {
        std::unique_ptr<CKTLLIndexBlock2I>& oldest = decoded_.front()->decoded;
        decodedRecords_ -= oldest->GetRecordCount();
        oldest.reset();
        decoded_.pop_front();
    }
}

void CKTLLAttrIndex2::ReleaseCaches() {
    // These pointers lead into `blocks_` and must not outlive it. The empty table makes the next
    // search read it again, with a fresh damage mark. Spans that `Find` gave out end here.
    decoded_.clear();
    decodedRecords_ = 0;
    blocks_ = {};
    damage_ = {};
}
