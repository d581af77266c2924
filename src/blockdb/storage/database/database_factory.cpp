#include "blockdb/storage/database/database_factory.h"

#include "framework/paths/path_functions.h"
#include "platform/paths.h"

namespace {

/// A file that cannot be opened counts as absent.
std::unique_ptr<CCompStream> OpenIfThere(std::u16string_view path) {
    std::unique_ptr<CCompStream> stream;
    if (!path.empty() && platform::Exists(path))
        TryRun([&] { stream = std::make_unique<CCompStream>(path); });
    return stream;
}

}  // namespace

CKTDatabaseAccessI::CKTDatabaseAccessI(std::u16string_view path, CKtMiniblockPosCache::Kind cacheKind)
    : path_(path), cacheKind_(cacheKind) {
    if (path.size() >= kMostPathUnits) ThrowNotSupportedException();
    CCompStream stream(path);
    // What is wrong with a file of no known generation, opening will tell.
    if (const SFileGeneration* generation = FindGeneration(stream)) preview_ = generation->preview(stream);
}

std::optional<GUID> CKTDatabaseAccessI::GetDatasetId() const {
    return preview_.id == kNoGuid ? std::nullopt : std::optional(preview_.id);
}

bool CKTDatabaseAccessI::HasShapeField() const {
    if (preview_.hasShapeField) return *preview_.hasShapeField;
    const CMyUnkPtr<CKTLLDatabaseXI> database = Open();
    return database && database->GetHeader().HasShapeField();
}

std::u16string CKTDatabaseAccessI::CompanionPath(const std::u16string& given,
                                                 std::u16string_view extension) const {
    const std::u16string path = given.empty() ? ReplaceExtension(path_, extension) : given;
    return path.size() < kMostPathUnits ? path : std::u16string();
}

CMyUnkPtr<CKTLLDatabaseXI> CKTDatabaseAccessI::Open(CXJExceptionI* error) const {
    CMyUnkPtr<CKTLLDatabaseXI> database;
    TryRun(error, [&] {
        CKTLLDatabaseXI::Options options{.cacheKind = cacheKind_,
                                         .spatialStream = OpenIfThere(CompanionPath(dataPath_, u".tgi")),
                                         .indexPath = CompanionPath(indexPath_, u".idi"),
                                         .objectIdName = objectIdName_,
                                         .unit = unit_};
        database = MakeCounted<CKTLLDatabaseXI>(std::make_unique<CCompStream>(path_), std::move(options));
    });
    return database;
}

std::optional<CKTDatabaseAccessI> CKTFactoryI::CreateDatabaseAccess(std::u16string_view path,
                                                                    CXJExceptionI* error) const {
    std::optional<CKTDatabaseAccessI> access;
    TryRun(error, [&] { access.emplace(path, cacheKind_).SetUnit(unit_); });
    return access;
}

CMyUnkPtr<CKTLLDatabaseXI> CKTFactoryI::OpenDatabase(std::u16string_view path, CXJExceptionI* error) const {
    const std::optional<CKTDatabaseAccessI> access = CreateDatabaseAccess(path, error);
    return access ? access->Open(error) : CMyUnkPtr<CKTLLDatabaseXI>();
}
