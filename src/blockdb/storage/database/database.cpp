#include "blockdb/storage/database/database.h"

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/column_decoder.h"
#include "framework/util/error_report.h"

namespace {

const SFileGeneration& GenerationOf(CCompStream& stream) {
    const SFileGeneration* generation = FindGeneration(stream);
    if (!generation) ThrowNotSupportedException();
    return *generation;
}

}  // namespace

CKTLLDatabaseXI::CKTLLDatabaseXI(std::unique_ptr<CCompStream> stream, Options options)
    : stream_(std::move(stream)),
      options_(std::move(options)),
      generation_(GenerationOf(*stream_)),
      front_(generation_.readFront(*stream_, options_.objectIdName, options_.unit)) {
    if (!front_.header.HasShapeField())
        options_.spatialStream.reset();
    else if (generation_.needsSpatialFile && !options_.spatialStream)
        ThrowNotSupportedException();
}

CKTLLDatabaseXI::Contents CKTLLDatabaseXI::Load() {
    Contents contents;
    const auto columns = static_cast<uint32_t>(front_.header.GetCodings().size());
    const CKtBlockInfoI::Tables blocks =
        contents.directory.Read(*stream_, front_.directory, columns, options_.cacheKind);
    contents.records = CRecordTable(blocks.recordCounts);
    if (options_.spatialStream)
        TryOrTell(options_.spatialStream->GetPath(), [&] {
            contents.spatialFile = generation_.readSpatialFile(*options_.spatialStream, front_, blocks);
        });
    return contents;
}

CKTLLDatabaseXI::Contents& CKTLLDatabaseXI::GetContents() {
    if (!contents_) contents_ = Load();
    return *contents_;
}

std::optional<GUID> CKTLLDatabaseXI::GetDataId() const {
    return front_.id == kNoGuid ? std::nullopt : std::optional(front_.id);
}

std::optional<CAttField> CKTLLDatabaseXI::GetVisibleField(uint32_t field) const {
    if (field >= front_.header.GetFieldCount()) return std::nullopt;
    const SFieldDefRec& definition = front_.header.GetFields()[field];
    return CAttField{definition.name, field, definition.format.type};
}

std::optional<CKTShapeInfo> CKTLLDatabaseXI::GetShapeInfo(uint32_t field) {
    if (!front_.header.IsShapeField(field)) return std::nullopt;
    const SFieldFormatDesc& format = front_.header.GetFields()[field].format;
    CKTSpIndexI* index = GetContents().spatialFile.GetIndex(field);
    return CKTShapeInfo{*format.type.scale, format.type.origin, format.shapeExtent,
                        CMyUnkPtr<CKTSpIndexI>(index ? GetUnknown() : nullptr, index)};
}

CKTBrowsedBlocks CKTLLDatabaseXI::GetAllBlocks() {
    CKTBrowsedBlocks blocks;
    for (uint32_t block = 0; block < GetRecords().GetBlockCount(); ++block)
        blocks.AddBlock(block);
    return blocks;
}

CMyUnkPtr<CKTBlockSetI> CKTLLDatabaseXI::GetBlockSet(uint32_t capacity) {
    return MakeCounted<CKTBlockSetI>(CMyUnkPtr<CKTLLDatabaseXI>(this), capacity);
}

CMyUnkPtr<CKTIndexesI> CKTLLDatabaseXI::GetIndexes() {
    if (!indexes_ && !TryRun([&] { indexes_ = CKTIndexesI::Load(*this); })) indexes_.emplace();
    return {GetUnknown(), &*indexes_};
}

std::shared_ptr<CBlockDecomp> CKTLLDatabaseXI::ReadBlock(uint32_t block) {
    Contents& contents = GetContents();
    if (block >= contents.records.GetBlockCount()) ThrowNotSupportedException();
    return std::make_shared<CBlockDecomp>(front_.header, contents.directory, *stream_, block,
                                          contents.records.GetRecordCount(block));
}
