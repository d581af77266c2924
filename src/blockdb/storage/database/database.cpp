#include "blockdb/storage/database/database.h"

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/column_decoder.h"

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
        contents.spatialFile = generation_.readSpatialFile(std::move(options_.spatialStream), front_, blocks);
    return contents;
}

bool CKTLLDatabaseXI::EnsureLoaded(CXJExceptionI* error) {
    if (state_ == State::closed)
        state_ = TryRun(error, [&] { contents_ = Load(); }) ? State::loaded : State::failed;
    else if (state_ == State::failed)
        SetErrorCode(error, kXJUnspecified);
    return state_ == State::loaded;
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
    CKTSpIndexI* index = EnsureLoaded(nullptr) ? contents_.spatialFile.GetIndex(field) : nullptr;
    return CKTShapeInfo{*format.type.scale, format.type.origin, format.shapeExtent,
                        CMyUnkPtr<CKTSpIndexI>(index ? GetUnknown() : nullptr, index)};
}

std::optional<CKTBrowsedBlocks> CKTLLDatabaseXI::GetAllBlocks(CXJExceptionI* error) {
    if (!EnsureLoaded(error)) return std::nullopt;
    CKTBrowsedBlocks blocks;
    for (uint32_t block = 0; block < contents_.records.GetBlockCount(); ++block)
        blocks.AddBlock(block);
    return blocks;
}

CMyUnkPtr<CKTBlockSetI> CKTLLDatabaseXI::GetBlockSet(uint32_t capacity) {
    return MakeCounted<CKTBlockSetI>(CMyUnkPtr<CKTLLDatabaseXI>(this), capacity);
}

CMyUnkPtr<CKTIndexesI> CKTLLDatabaseXI::GetIndexes() {
    if (!indexes_) {
        indexes_.emplace();
        TryRun([&] { indexes_ = CKTIndexesI::Load(*this); });
    }
    return {GetUnknown(), &*indexes_};
}

std::shared_ptr<CBlockDecomp> CKTLLDatabaseXI::ReadBlock(uint32_t block) {
    CXJExceptionImpl error;
    if (!EnsureLoaded(&error)) RethrowXJException(&error);
    if (block >= contents_.records.GetBlockCount()) ThrowNotSupportedException();
    return std::make_shared<CBlockDecomp>(front_.header, contents_.directory, *stream_, block,
                                          contents_.records.GetRecordCount(block));
}
