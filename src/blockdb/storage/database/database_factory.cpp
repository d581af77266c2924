/*
 * Opens a database in two steps. An access object first takes a short preview from the file, and
 * its Open later builds the database from a new stream. In between, the caller may set companion
 * paths, the object id name and the unit, which Open hands over as options. The factory gives its
 * own cache kind and unit to the accesses it creates, and opens through the same path.
 */
#include "blockdb/storage/database/database_factory.h"

#include "framework/paths/path_functions.h"
#include "framework/util/error_report.h"
#include "platform/paths.h"

namespace {

/// Null when there is no such file, or it cannot be opened: its database can do without.
std::unique_ptr<CCompStream> OpenCompanion(std::u16string_view path) {
    std::unique_ptr<CCompStream> stream;
    if (!path.empty() && platform::Exists(path))
        TryOrTell(path, [&] { stream = std::make_unique<CCompStream>(path); });
    return stream;
}

}  // namespace

CKTDatabaseAccessI::CKTDatabaseAccessI(std::u16string_view path, CKtMiniblockPosCache::Kind cacheKind)
    : path_(path), cacheKind_(cacheKind) {
    if (path.size() >= kMaxPathUnits) ThrowNotSupportedException();
    CCompStream stream(path);
    // What is wrong with a file of no known generation, opening will tell.
    if (const SFileGeneration* generation = FindGeneration(stream)) preview_ = generation->preview(stream);
}

std::optional<GUID> CKTDatabaseAccessI::GetDatasetId() const {
    return preview_.id == kNoGuid ? std::nullopt : std::optional(preview_.id);
}

bool CKTDatabaseAccessI::HasShapeField() const {
    // The preview leaves this unset when the answer cannot be had cheaply. Then the whole database
    // is opened for one question, and again at the next call, since the answer is not kept.
    if (preview_.hasShapeField) return *preview_.hasShapeField;
    return TryRun([&] { return Open()->GetHeader().HasShapeField(); });
}

std::u16string CKTDatabaseAccessI::CompanionPath(const std::u16string& given,
                                                 std::u16string_view extension) const {
    const std::u16string path = given.empty() ? ReplaceExtension(path_, extension) : given;
    // A companion path that is too long becomes empty, which OpenCompanion takes for an absent
    // file. The same length in the database's own path makes the constructor throw.
    return path.size() < kMaxPathUnits ? path : std::u16string();
}

CMyUnkPtr<CKTLLDatabaseXI> CKTDatabaseAccessI::Open() const {
    return MakeCounted<CKTLLDatabaseXI>(
        std::make_unique<CCompStream>(path_),
        CKTLLDatabaseXI::Options{.cacheKind = cacheKind_,
                                 .spatialStream = OpenCompanion(CompanionPath(dataPath_, u".tgi")),
                                 .indexPath = CompanionPath(indexPath_, u".idi"),
                                 .objectIdName = objectIdName_,
                                 .unit = unit_});
}

CKTDatabaseAccessI CKTFactoryI::CreateDatabaseAccess(std::u16string_view path) const {
    CKTDatabaseAccessI access(path, cacheKind_);
    access.SetUnit(unit_);
    return access;
}

CMyUnkPtr<CKTLLDatabaseXI> CKTFactoryI::OpenDatabase(std::u16string_view path) const {
    return CreateDatabaseAccess(path).Open();
}
