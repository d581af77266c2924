#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "blockdb/storage/database/browsed_blocks.h"
#include "blockdb/storage/database/column_pages.h"
#include "blockdb/storage/database/direct_access.h"
#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/database/file_generation.h"
#include "blockdb/storage/database/spatial_index.h"
#include "framework/object/counted.h"
#include "framework/object/error.h"
#include "values/records/field_list.h"

class CBlockDecomp;
class CKTBlockSetI;

/// Where the shapes of a field lie.
struct CKTShapeInfo {
    SShapeGrid grid{};
    SExtent32 extent{};              ///< of all shapes, in integer coordinates
    CMyUnkPtr<CKTSpIndexI> index{};  ///< empty when the field has none
};

/// An open street database. Opening reads the description of its fields and the directory of its blocks;
/// blocks and spatial indexes are read when they are first needed.
///
/// All that it hands out keeps it open. It belongs to one thread at a time.
class CKTLLDatabaseXI {
public:
    struct Options {
        std::unique_ptr<CCompStream> spatialStream{};  ///< none: shapes may lie anywhere
        std::u16string objectIdName{};                 ///< of the field of object ids; empty: there is none
        /// How many units of length in a file of the first generation make one of the coordinate system.
        double unit = 1.0;
    };

    /// Failures are thrown.
    CKTLLDatabaseXI(std::unique_ptr<CCompStream> stream, Options options);
    CKTLLDatabaseXI(const CKTLLDatabaseXI&) = delete;
    CKTLLDatabaseXI& operator=(const CKTLLDatabaseXI&) = delete;

    virtual CMyUnknownI* GetUnknown() = 0;

    std::u16string_view GetPath() const { return stream_->GetPath(); }
    const SFileGeneration& GetGeneration() const { return generation_; }
    /// Tells this database from others; kNoGuid when the file has no id.
    const GUID& GetDataId() const { return front_.id; }
    const CCfHeaderI& GetHeader() const { return front_.header; }
    /// The fields of the header as tables describe them.
    std::vector<CAttField> GetFields() const;
    /// None for a field without shapes.
    std::optional<CKTShapeInfo> GetShapeInfo(uint32_t field);

    const CKTDirectAccessXI& GetRecords() const { return records_; }
    /// Refuses more records than the file could hold.
    void ExpectRecords() const { stream_->ExpectInAll(records_.GetRecordCount()); }
    CKTBrowsedBlocks GetAllBlocks() const;
    /// Keeps up to `capacity` blocks decoded that nobody uses.
    CMyUnkPtr<CKTBlockSetI> GetBlockSet(uint32_t capacity);

    /// Decodes nothing yet. Throws when there is no such block.
    std::shared_ptr<CBlockDecomp> ReadBlock(uint32_t block);
    /// Drops the spatial indexes, which are read again when they are needed.
    void ReleaseCaches() { spatialFile_.ReleaseCaches(); }

private:
    std::unique_ptr<CCompStream> stream_;
    std::unique_ptr<CCompStream> spatialStream_;
    const SFileGeneration& generation_;
    SDatabaseFront front_;
    CKTDirectAccessXI records_;
    std::vector<uint32_t> positions_;  ///< of the columns, see CKtBlockInfoI
    CBlockCache decoded_;              ///< what blocks in use have decoded
    CItemsRead itemsRead_;
    CSpatialFile spatialFile_;
};
