#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "blockdb/storage/database/browsed_blocks.h"
#include "values/records/record.h"
#include "values/types/value.h"

/// How a field compares with the values of a search.
enum class ClauseKind : uint32_t { equal, greater, less, greaterOrEqual, lessOrEqual };

/// What an index found. Where it is not exact, records are only candidates, and their field must be compared.
struct SIndexHits {
    CKTBrowsedBlocks blocks;
    bool isExact = false;
};

/// An index of a database.
class CKTIndexI {
public:
    virtual ~CKTIndexI() = default;

    /// The field whose values the index knows; none when its keys are made of several fields.
    virtual std::optional<uint32_t> GetFieldIndex() const = 0;
    /// Finds the records whose field compares like this with one of the values. None when the index cannot
    /// tell: it may not know such comparisons or values, or it cannot be read.
    virtual std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) = 0;
    /// Finds the records whose field has a number, and no others, faster than `Evaluate`. They belong to the
    /// index until it is asked again. None when it does not know them so exactly.
    virtual std::optional<std::span<const SRecordPlace>> FindRecords(int32_t) { return std::nullopt; }
    /// After a search that could not read the index, reads all of it again.
    virtual void ReleaseDamaged() {}
};
