/*
 * Opens the indexes of a database and keeps them for lookup by field or by stored query. Load
 * first adds the index of object ids, then follows the descriptor in the format of the file
 * generation. A failure is caught for each index file, so the others remain usable.
 */
#include "blockdb/index/indexes.h"

#include <algorithm>

#include "blockdb/index/attribute_index.h"
#include "blockdb/index/first_generation_index.h"
#include "blockdb/index/index_descriptor.h"
#include "blockdb/index/index_ini.h"
#include "blockdb/index/object_id_index.h"
#include "blockdb/storage/database/database.h"
#include "framework/util/error_report.h"
#include "platform/paths.h"

CKTIndexesI CKTIndexesI::Load(CKTLLDatabaseXI& database, std::u16string_view descriptorPath) {
    CKTIndexesI indexes;
    if (const std::optional<uint32_t> field = database.GetHeader().GetObjectIdField())
        indexes.Add(std::make_unique<CKTOIDIdxImpl>(database, *field));
    // The generation is told by the address of its object, not by its contents.
    if (&database.GetGeneration() == &kFirstGeneration)
        TryRun([&] { indexes.AddFirstGeneration(database, descriptorPath); });
    else
        indexes.AddSecondGeneration(database, descriptorPath);
    return indexes;
}

void CKTIndexesI::AddFirstGeneration(CKTLLDatabaseXI& database, std::u16string_view descriptorPath) {
    // The descriptor is read outside the inner TryRun, so its failure leaves the whole list out,
    // while a failing index file costs just that index.
    for (const CFldIndexDesc& index : CIndexIniDesc::Load(descriptorPath).fieldIndexes)
        TryRun([&] {
            CKTFieldKeyCalcIm keys(index.field, index.encoder, index.isSeparated);
            Add(std::make_unique<CKTIndexImpl>(std::make_unique<CCompStream>(index.path), std::move(keys),
                                               database.GetRecords().GetBlockCount()));
        });
}

void CKTIndexesI::AddSecondGeneration(CKTLLDatabaseXI& database, std::u16string_view descriptorPath) {
    CIDIDesc descriptor;
    TryOrTell(descriptorPath, [&] {
        // The assignment happens only after a complete load; otherwise the descriptor stays empty
        // and both loops below do nothing.
        if (platform::Exists(descriptorPath)) descriptor = CIDIDesc::Load(descriptorPath);
    });
    std::vector<CKTIndexImpl2*> attributeIndexes;
    for (const std::u16string& path : descriptor.indexPaths)
        TryOrTell(path, [&] {
            auto index = std::make_unique<CKTIndexImpl2>(std::make_unique<CCompStream>(path), database);
            // The pointer is noted before the move empties the variable. It stays valid when the
            // vector grows, since only the owning pointers move.
            attributeIndexes.push_back(index.get());
            Add(std::move(index));
        });
    for (CKTSQDesc& query : descriptor.storedQueries) {
        const auto index = std::ranges::find(attributeIndexes, query.indexId, &CKTIndexImpl2::GetId);
        // Queries whose index did not open are dropped, so positions count the kept ones only.
        if (index != attributeIndexes.end()) storedQueries_.push_back({std::move(query.formula), *index});
    }
}

CKTIndexI* CKTIndexesI::FindFieldIndex(uint32_t field) const {
    const auto index =
        std::ranges::find_if(indexes_, [&](const auto& each) { return each->GetFieldIndex() == field; });
    return index == indexes_.end() ? nullptr : index->get();
}
