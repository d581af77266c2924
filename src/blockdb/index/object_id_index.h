#pragma once

#include <cstdint>
#include <vector>

#include "blockdb/index/index.h"

class CKTLLDatabaseXI;

/// Finds records by their object ids. It needs no file: the ids tell where the records are.
class CKTOIDIdxImpl final : public CKTIndexI {
public:
    CKTOIDIdxImpl(CKTLLDatabaseXI& database, uint32_t field) : database_(database), field_(field) {}

    std::optional<uint32_t> GetFieldIndex() const override { return field_; }
    /// What it finds is always exact. A value that is listed twice selects its record twice.
    std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) override;

private:
    /// There must be at least one value.
    CKTBrowsedBlocks Find(ClauseKind clause, std::vector<double> values);
    CKTBrowsedBlocks FindIds(std::vector<double> ids);
    /// The records with ids from `from` on and below `end`.
    CKTBrowsedBlocks FindRange(double from, double end);

    CKTLLDatabaseXI& database_;
    uint32_t field_;
};
