#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "blockdb/storage/database/browsed_blocks.h"
#include "values/records/common_database.h"
#include "values/types/value.h"

/// How a field compares with the values of a search.
enum class ClauseKind : uint32_t { equal, greater, less, greaterOrEqual, lessOrEqual };

/// What an index found. Where it is not exact, records are only candidates, and their field must be compared.
struct SIndexHits {
    CKTBrowsedBlocks blocks;
    bool isExact = false;
};

/// An index of a table. It belongs to its database.
class CKTIndexI {
public:
    virtual ~CKTIndexI() = default;

    /// The field that it knows the values of; none when its keys are made of several fields.
    virtual std::optional<uint32_t> GetFieldIndex() const = 0;
    /// Finds the records whose field compares like this with one of the values. None when the index cannot
    /// tell, be it that it does not know such comparisons or values or that it cannot be read.
    virtual std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) = 0;
    /// The records with one value, without the costs of a search. None when only a search can tell.
    virtual std::optional<CCommonDBFieldIndexI::Hits> FindRecords(const CRDataType&) { return std::nullopt; }
};
