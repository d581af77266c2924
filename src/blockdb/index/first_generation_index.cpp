/*
 * Answers searches for equal values by turning them into keys and collecting the blocks filed
 * under these.
 */
#include "blockdb/index/first_generation_index.h"

#include <vector>

#include "framework/object/error.h"

std::optional<SIndexHits> CKTIndexImpl::Evaluate(ClauseKind clause, std::span<const CRDataType> values) {
    if (clause != ClauseKind::equal) return std::nullopt;
    std::vector<uint64_t> keys;
    // One value without keys ends the search, as its blocks would be missing from the hits.
    for (const CRDataType& value : values)
        if (!keys_.AddKeys(value, keys)) return std::nullopt;
    SIndexHits hits;
    const bool isRead = TryRun([&] {
        for (const uint32_t block : file_.Find(std::move(keys)))
            hits.blocks.AddBlock(block);
    });
    return isRead ? std::optional(std::move(hits)) : std::nullopt;
}
