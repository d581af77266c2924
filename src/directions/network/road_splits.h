#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "directions/network/element_numbers.h"
#include "directions/network/path_numbers.h"
#include "directions/network/street_rows.h"

/// Where a road splits into two or three.
struct SRoadSplitRecord {
    int32_t id;
    SStreetStretch road;                     ///< before the split
    std::array<SStreetStretch, 3> branches;  ///< behind it; a missing one has no length
};

/// A table of road splits.
class CRoadSplitsTableAccess {
public:
    /// kXJMissing for a table that lacks one of the fields.
    CRoadSplitsTableAccess(std::u16string path, CMyUnkPtr<CCommonDatabaseI> table);

    /// The splits to which the streets of a path lead, in the order of the table. None at all when one of
    /// them cannot be read.
    std::vector<SRoadSplitRecord> ReadRoadSplits(const CPathI& path);
    /// Releases what was read of the table.
    void Reset() { rows_.Reset(); }

private:
    std::u16string path_;
    CStreetRows rows_;
};

/// The id of the split at which the path takes an element as its branch. An element beside the path has the
/// id of the split where the path takes another branch.
class CRoadSplitAttrEvaluator final : public CPathNumbers {
public:
    /// The elements must outlive this.
    CRoadSplitAttrEvaluator(std::shared_ptr<CRoadSplitsTableAccess> splits,
                            const CNetworkIDConvertor& elements, FindUpperStreet findUpper, int32_t none)
        : CPathNumbers(none),
          splits_(std::move(splits)),
          elements_(elements),
          findUpper_(std::move(findUpper)) {}

    void Bind(const CPathI& path) override;
    void Reset() override;

private:
    struct PassedBranch {
        SStreetStretch stretch;
        int32_t split;
    };

    std::optional<int32_t> FindNumber(const CPathI& path, uint32_t element) override;
    void FollowPath(const CPathI& path);
    std::vector<std::optional<int32_t>> FindTaken(const CPathI& path);

    std::shared_ptr<CRoadSplitsTableAccess> splits_;
    const CNetworkIDConvertor& elements_;
    FindUpperStreet findUpper_;
    bool isPathKnown_ = false;
    std::vector<std::optional<int32_t>> taken_{};  ///< by the elements of the path
    /// By level and street, in the order of the path.
    std::multimap<std::pair<uint32_t, uint32_t>, PassedBranch> passed_{};
};
