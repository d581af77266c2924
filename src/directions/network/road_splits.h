#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "directions/network/dir_setup.h"
#include "directions/network/element_numbers.h"
#include "directions/network/path_numbers.h"
#include "directions/network/street_rows.h"

/// Where a road splits into two or three.
struct SRoadSplitRecord {
    int32_t id;
    SStreetStretch road;                     ///< that comes there
    std::array<SStreetStretch, 3> branches;  ///< that lead on; one that is not there has no length
};

/// A table of road splits.
class CRoadSplitsTableAccess {
public:
    /// Code -16 for a table that lacks one of the fields.
    explicit CRoadSplitsTableAccess(CMyUnkPtr<CCommonDatabaseI> table);

    /// Those that the streets of a path lead to, in the order of the table. Code -16 for a row that cannot be
    /// read.
    std::vector<SRoadSplitRecord> ReadRoadSplits(const CPathI& path);
    /// Releases what was read of the table.
    void Reset() { rows_.Reset(); }

private:
    CStreetRows rows_;
};

/// The split at which the path takes an element as its branch. Beside the path, the split that the path
/// passes without taking this branch of it.
class CRoadSplitAttrEvaluator final : public CPathNumbers {
public:
    /// The elements must outlive this. Without splits that can be read, no element has one.
    CRoadSplitAttrEvaluator(SOptionalTable splits, const CNetworkIDConvertor& elements, int32_t none);

    void Bind(const CPathI& path) override;
    void Reset() override;

private:
    std::optional<int32_t> FindNumber(const CPathI& path, uint32_t element) override;
    void FollowPath(const CPathI& path);

    SOptionalTable source_;
    std::optional<CRoadSplitsTableAccess> table_{};
    const CNetworkIDConvertor& elements_;
    bool isPathKnown_ = false;
    std::vector<std::optional<int32_t>> taken_{};  ///< by the elements of the path
    std::vector<SRoadSplitRecord> passed_{};       ///< in the order of the path
};
