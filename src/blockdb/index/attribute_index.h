#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "blockdb/index/attribute_index_file.h"
#include "blockdb/index/index.h"

/// An attribute index of the second generation. It finds records by keys that a formula makes of their
/// values, mostly of those of one field.
class CKTIndexImpl2 final : public CKTIndexI {
public:
    /// With so many, a search for a route finds each edge's record without decoding again. They take some 30
    /// MB.
    static constexpr size_t kDecodedRecords = 1 << 20;

    /// See CKTLLAttrIndex2. Failures are thrown.
    CKTIndexImpl2(std::unique_ptr<CCompStream> stream, CKTLLDatabaseXI& database,
                  size_t decodedRecords = kDecodedRecords);

    /// Stored queries name their index by this id.
    const GUID& GetId() const { return file_.GetId(); }
    std::optional<uint32_t> GetFieldIndex() const override { return file_.GetEncoder().GetFieldIndex(); }

    std::optional<SIndexHits> Evaluate(ClauseKind clause, std::span<const CRDataType> values) override;
    /// Finds the records for the parameters of a stored query, which are those of the index's formula.
    std::optional<SIndexHits> Evaluate(const CEncFormula::ParameterSource& parameters);
    /// In the order of the file.
    std::optional<std::span<const SRecordPlace>> FindRecords(int32_t number) override;
    void ReleaseDamaged() override {
        if (std::exchange(isDamaged_, false)) file_.ReleaseCaches();
    }

private:
    bool IsExact() const;
    /// Whether no other value has the same key.
    bool HasOwnKey(const CRDataType& value) const;
    std::optional<SIndexHits> Find(std::vector<uint64_t> keys, bool isExact);

    CKTLLAttrIndex2 file_;
    bool isDamaged_ = false;
    bool valuesAreKeys_;          ///< the formula does not change numbers
    std::vector<uint64_t> keys_;  ///< of the number asked for last; kept to spare memory from call to call
};
