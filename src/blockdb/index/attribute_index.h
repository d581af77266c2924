#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/index/attribute_index_file.h"
#include "blockdb/index/index.h"

/// An attribute index of the second generation. It finds records by keys that a formula makes of their
/// values, mostly of those of one field.
class CKTIndexImpl2 final : public CKTIndexI {
public:
    static constexpr uint32_t kDecodedBlocks = 4;

    /// Keeps up to `decodedBlocks` of its index blocks decoded. Failures are thrown, as by CKTLLAttrIndex2.
    CKTIndexImpl2(std::unique_ptr<CCompStream> stream, CKTLLDatabaseXI& database,
                  uint32_t decodedBlocks = kDecodedBlocks);

    /// By this id, stored queries name their index.
    const GUID& GetId() const { return file_.GetId(); }
    std::optional<uint32_t> GetFieldIndex() const override { return file_.GetEncoder().GetFieldIndex(); }

    std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) override;
    /// Finds the records for the parameters of a stored query, which are those of the index's formula.
    std::optional<SIndexHits> Evaluate(const CEncFormula::ParameterSource& parameters);
    std::optional<CCommonDBFieldIndexI::Hits> FindRecords(const CRDataType& value) override;

private:
    bool IsExact() const;
    std::optional<SIndexHits> Find(std::vector<uint64_t> keys, bool isExact);
    std::optional<CCommonDBFieldIndexI::Hits> FindRecords(uint64_t key, bool isExact);

    CKTLLAttrIndex2 file_;
    bool valuesAreKeys_;          ///< the formula leaves numbers as they are
    std::vector<uint64_t> keys_;  ///< of the value asked for last; kept to spare memory from call to call
};
