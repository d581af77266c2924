#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "blockdb/index/encoders/field_key_calculator.h"
#include "blockdb/index/first_generation_index_file.h"
#include "blockdb/index/index.h"

/// An index of the first generation. It knows only which blocks of the table have records with a key, so it
/// finds candidates.
class CKTIndexImpl final : public CKTIndexI {
public:
    /// `keys` makes the keys of the index, `tableBlocks` is the count of blocks. Failures are thrown.
    CKTIndexImpl(std::unique_ptr<CCompStream> stream, CKTFieldKeyCalcIm keys, uint32_t tableBlocks)
        : stream_(std::move(stream)), file_(*stream_, 0, tableBlocks), keys_(std::move(keys)) {}

    std::optional<uint32_t> GetFieldIndex() const override { return keys_.GetFieldIndex(); }
    std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) override;

private:
    std::unique_ptr<CCompStream> stream_;
    CKTLLIndexI file_;
    CKTFieldKeyCalcIm keys_;
};
