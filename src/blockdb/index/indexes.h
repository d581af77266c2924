#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "blockdb/index/index.h"

class CKTIndexImpl2;
class CKTLLDatabaseXI;

/// A condition with parameters, such as "NAME = $Input", and the index that finds records by their values.
struct CKTStoredQueryI {
    std::u16string formula;
    CKTIndexImpl2* index;
};

/// The indexes of a database, which must outlive them.
class CKTIndexesI {
public:
    /// The index of object ids, and those that an index descriptor lists, as far as they can be read. A
    /// descriptor of the first file generation that is incomplete lists none.
    static CKTIndexesI Load(CKTLLDatabaseXI& database, std::u16string_view descriptorPath);

    void Add(std::unique_ptr<CKTIndexI> index) { indexes_.push_back(std::move(index)); }
    /// The first index of a field; null when it has none.
    CKTIndexI* FindFieldIndex(uint32_t field) const;
    void ReleaseDamaged() const {
        for (const std::unique_ptr<CKTIndexI>& index : indexes_)
            index->ReleaseDamaged();
    }

    /// The stored queries whose index can be read. The id of a query is its position.
    const std::vector<CKTStoredQueryI>& GetStoredQueries() const { return storedQueries_; }

private:
    void AddFirstGeneration(CKTLLDatabaseXI& database, std::u16string_view descriptorPath);
    void AddSecondGeneration(CKTLLDatabaseXI& database, std::u16string_view descriptorPath);

    std::vector<std::unique_ptr<CKTIndexI>> indexes_;
    std::vector<CKTStoredQueryI> storedQueries_;
};
