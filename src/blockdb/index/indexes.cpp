#include "blockdb/index/indexes.h"

#include <algorithm>

#include "blockdb/index/attribute_index.h"
#include "blockdb/index/index_descriptor.h"
#include "blockdb/index/object_id_index.h"
#include "blockdb/storage/database/database.h"

CKTIndexesI CKTIndexesI::Load(CKTLLDatabaseXI& database) {
    CKTIndexesI indexes;
    CIDIDesc descriptor;
    TryRun([&] { descriptor = CIDIDesc::Load(database.GetIndexPath()); });
    std::vector<CKTIndexImpl2*> attributeIndexes;
    for (const std::u16string& path : descriptor.indexPaths)
        TryRun([&] {
            auto index = std::make_unique<CKTIndexImpl2>(std::make_unique<CCompStream>(path), database);
            attributeIndexes.push_back(index.get());
            indexes.Add(std::move(index));
        });
    for (CKTSQDesc& query : descriptor.storedQueries) {
        const auto index = std::ranges::find(attributeIndexes, query.indexId, &CKTIndexImpl2::GetId);
        if (index != attributeIndexes.end())
            indexes.storedQueries_.push_back({std::move(query.formula), *index});
    }
    if (const std::optional<uint32_t> field = database.GetObjectIdField())
        indexes.Add(std::make_unique<CKTOIDIdxImpl>(database, *field));
    return indexes;
}

CKTIndexI* CKTIndexesI::FindFieldIndex(uint32_t field) const {
    const auto index =
        std::ranges::find_if(indexes_, [&](const auto& each) { return each->GetFieldIndex() == field; });
    return index == indexes_.end() ? nullptr : index->get();
}
