/*
 * Opens a database file and hands out its fields, blocks and block sets. The constructor finds the
 * file's generation, whose functions read the front and the spatial file; the front in turn tells
 * where the block directory lies. ReadBlock gives a block references to the header, the stream,
 * the cache and the item count, and a view of its share of the column positions. Its result must
 * therefore not outlive the database, which a block set ensures by holding a counted pointer to
 * it.
 */
#include "blockdb/storage/database/database.h"

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/column_decoder.h"
#include "framework/util/error_report.h"

namespace {

/// Far more than the blocks take that usual tables have in use. A large file may also have its own length:
/// all of it may be one block, in which records are read in any order.
constexpr size_t kDecodedBytes = size_t{64} << 20;

}  // namespace

// Members are initialised in their declared order, which matters: the generation is found from the
// stream, and then reads the front.
CKTLLDatabaseXI::CKTLLDatabaseXI(std::unique_ptr<CCompStream> stream, Options options)
    : stream_(std::move(stream)),
      generation_(FindGeneration(*stream_)),
      front_(generation_.readFront(*stream_, options.objectIdName, options.unit)),
      decoded_(kDecodedBytes + stream_->GetLength()),
      itemsRead_(*stream_) {
    const bool hasShapes = front_.header.HasShapeField();
    if (hasShapes) spatialStream_ = std::move(options.spatialStream);
    if (hasShapes && generation_.needsSpatialFile && !spatialStream_) ThrowNotSupportedException();

    const auto columns = static_cast<uint32_t>(front_.header.GetCodings().size());
    CKtBlockInfoI blocks = CKtBlockInfoI::Read(*stream_, front_.directory, columns);
    records_ = CKTDirectAccessXI(blocks.recordCounts, generation_.idsPerBlock);
    if (spatialStream_)
        TryOrTell(spatialStream_->GetPath(),
                  [&] { spatialFile_ = generation_.readSpatialFile(*spatialStream_, front_, blocks); });
    // Moved last, since the spatial file's reader is given the whole directory.
    positions_ = std::move(blocks.positions);
}

std::vector<CAttField> CKTLLDatabaseXI::GetFields() const {
    std::vector<CAttField> fields;
    // A field's number is the count of those added before it.
    for (const SFieldDefRec& field : front_.header.GetFields())
        fields.push_back({field.name, static_cast<uint32_t>(fields.size()), field.format.type});
    return fields;
}

std::optional<CKTShapeInfo> CKTLLDatabaseXI::GetShapeInfo(uint32_t field) {
    if (!front_.header.IsShapeField(field)) return std::nullopt;
    const SFieldFormatDesc& format = front_.header.GetFields()[field].format;
    CKTSpIndexI* index = spatialFile_.GetIndex(field);
    // The index is counted through the database's own object, so holding it keeps the database
    // open.
    return CKTShapeInfo{format.type.grid, format.shapeExtent,
                        CMyUnkPtr<CKTSpIndexI>(index ? GetUnknown() : nullptr, index)};
}

CKTBrowsedBlocks CKTLLDatabaseXI::GetAllBlocks() const {
    CKTBrowsedBlocks blocks;
    for (uint32_t block = 0; block < records_.GetBlockCount(); ++block)
        blocks.AddBlock(block);
    return blocks;
}

CMyUnkPtr<CKTBlockSetI> CKTLLDatabaseXI::GetBlockSet(uint32_t capacity) {
    return MakeCounted<CKTBlockSetI>(CMyUnkPtr<CKTLLDatabaseXI>(this), capacity);
}

std::shared_ptr<CBlockDecomp> CKTLLDatabaseXI::ReadBlock(uint32_t block) {
    const size_t columns = front_.header.GetCodings().size();
    // Without columns there would be no first position to take below.
    if (block >= records_.GetBlockCount() || columns == 0) ThrowNotSupportedException();
    // With 5 columns, block 2 has positions 10 to 14.
    const std::span positions = std::span(positions_).subspan(block * columns, columns);
    stream_->SeekAnew(positions.front());
    const SColumnPlace first{.stream = *stream_,
                             .cache = decoded_,
                             .itemsRead = itemsRead_,
                             .number = block * columns,
                             .position = positions.front(),
                             .records = records_.GetRecordCount(block)};
    return std::make_shared<CBlockDecomp>(front_.header, first, positions);
}
