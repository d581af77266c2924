#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "blockdb/index/index.h"

class CKTLLDatabaseXI;

/// The indexes of a database, which owns them.
class CKTIndexesI {
public:
    /// Those that the database's index descriptor lists, as far as they can be read, and last the index of
    /// object ids.
    static CKTIndexesI Load(CKTLLDatabaseXI& database);

    void Add(std::unique_ptr<CKTIndexI> index) { indexes_.push_back(std::move(index)); }
    /// The one listed first for a field; null when it has none.
    CKTIndexI* FindFieldIndex(uint32_t field) const;

private:
    std::vector<std::unique_ptr<CKTIndexI>> indexes_;
};
