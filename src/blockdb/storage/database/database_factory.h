#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "blockdb/storage/database/database.h"
#include "framework/object/counted.h"
#include "platform/guid.h"

/// A database file that has been looked at and may be opened. Beside it may lie, under the same name, ".tgi"
/// with the spatial indexes and ".idi" with the index descriptor. Neither has to exist, except that shapes of
/// the first file generation need the former.
class CKTDatabaseAccessI {
public:
    /// Throws when the file cannot be read.
    CKTDatabaseAccessI(std::u16string_view path, CKtMiniblockPosCache::Kind cacheKind);

    std::optional<GUID> GetDatasetId() const;
    /// A file of the first generation is opened to find out; false when it cannot be.
    bool HasShapeField() const;

    // These take the place of the files beside the database.
    void SetDataPath(std::u16string_view path) { dataPath_ = path; }
    void SetIndexPath(std::u16string_view path) { indexPath_ = path; }
    /// Names the field under which records show their object ids.
    void SetOptions(std::u16string_view objectIdName) { objectIdName_ = objectIdName; }
    /// See CKTLLDatabaseXI::Options.
    void SetUnit(double unit) { unit_ = unit; }

    /// Opens the file anew each time. Failures are thrown.
    CMyUnkPtr<CKTLLDatabaseXI> Open() const;

private:
    std::u16string CompanionPath(const std::u16string& given, std::u16string_view extension) const;

    std::u16string path_;
    CKtMiniblockPosCache::Kind cacheKind_;
    SDatabasePreview preview_;
    std::u16string dataPath_;
    std::u16string indexPath_;
    std::u16string objectIdName_;
    double unit_ = 1.0;
};

/// Opens street databases. Failures are thrown.
class CKTFactoryI {
public:
    void SetCacheKind(CKtMiniblockPosCache::Kind kind) { cacheKind_ = kind; }
    void SetUnit(double unit) { unit_ = unit; }

    CMyUnkPtr<CKTLLDatabaseXI> OpenDatabase(std::u16string_view path) const;
    CKTDatabaseAccessI CreateDatabaseAccess(std::u16string_view path) const;

private:
    CKtMiniblockPosCache::Kind cacheKind_ = CKtMiniblockPosCache::Kind::paged;
    double unit_ = 1.0;
};
