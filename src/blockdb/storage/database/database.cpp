#include "blockdb/storage/database/database.h"

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/column_decoder.h"

CKTLLDatabaseXI::CKTLLDatabaseXI(std::unique_ptr<CCompStream> stream, Options options)
    : stream_(std::move(stream)),
      options_(std::move(options)),
      container_(SContainerHeader::Read(*stream_, SContainerHeader::kDatabaseMagic)) {
    header_.Read(*stream_, container_, options_.objectIdName);
    if (!header_.HasShapeField()) options_.spatialStream.reset();
}

CKTLLDatabaseXI::Contents CKTLLDatabaseXI::Load() {
    Contents contents;
    const CKtBlockInfoI::Tables tables = contents.directory.Read(
        *stream_, container_.tags, static_cast<uint32_t>(header_.GetCodings().size()), options_.cacheKind);
    contents.records = CRecordTable(tables.recordCounts);
    if (options_.spatialStream)
        contents.spatialFile =
            CSpatialFile(std::move(options_.spatialStream), header_, container_.id, tables.blockIds);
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
    return container_.id == kNoGuid ? std::nullopt : std::optional(container_.id);
}

std::optional<CAttField> CKTLLDatabaseXI::GetVisibleField(uint32_t field) const {
    if (field >= header_.GetFieldCount()) return std::nullopt;
    const SFieldDefRec& definition = header_.GetFields()[field];
    return CAttField{definition.name, field, definition.format.type};
}

std::optional<CKTShapeInfo> CKTLLDatabaseXI::GetShapeInfo(uint32_t field) {
    if (!header_.IsShapeField(field)) return std::nullopt;
    const SFieldFormatDesc& format = header_.GetFields()[field].format;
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
    return std::make_shared<CBlockDecomp>(header_, contents_.directory, *stream_, block,
                                          contents_.records.GetRecordCount(block));
}
