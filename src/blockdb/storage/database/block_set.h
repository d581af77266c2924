#pragma once

#include <cstdint>
#include <deque>
#include <memory>

#include "blockdb/storage/database/block.h"
#include "blockdb/storage/database/database.h"
#include "framework/object/counted.h"

/// Hands out the blocks of a database. The blocks read last stay decoded, as many as its capacity says;
/// blocks in use are never dropped.
class CKTBlockSetI {
public:
    CKTBlockSetI(CMyUnkPtr<CKTLLDatabaseXI> database, uint32_t capacity)
        : database_(std::move(database)), capacity_(capacity) {}

    virtual CMyUnknownI* GetUnknown() = 0;

    /// Throws when there is no such block or it cannot be read.
    CMyUnkPtr<CKTBlockI> GetBlock(uint32_t number);
    void ClearCache() { cache_.clear(); }

    CKTLLDatabaseXI& GetDatabase() const { return *database_; }

private:
    struct CachedBlock {
        uint32_t number;
        std::shared_ptr<CBlockDecomp> columns;
    };

    std::shared_ptr<CBlockDecomp> FindOrRead(uint32_t number);

    CMyUnkPtr<CKTLLDatabaseXI> database_;
    uint32_t capacity_;
    std::deque<CachedBlock> cache_;  ///< the oldest in front
};
