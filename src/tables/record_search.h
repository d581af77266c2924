#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "blockdb/index/filtered_browser.h"
#include "values/records/common_database.h"
#include "values/shapes/search_region.h"

/// Walks the records of a street table that a query selects, and of those the ones whose shapes meet a
/// region. The records of a block are tested together, when the walk gets to them. A block that cannot be
/// read ends it.
class CStreetRecordBrowser : public CCommonRecordIDBrowserI {
public:
    using Regions = std::vector<std::unique_ptr<CSearchRegionI>>;

    /// A shape has to meet one of the regions; without any its place does not matter.
    CStreetRecordBrowser(CMyUnkPtr<CCommonDatabaseI> table, CKTFltrBlockIDBrowser blocks, Regions regions,
                         uint32_t shapeField)
        : table_(std::move(table)),
          blocks_(std::move(blocks)),
          regions_(std::move(regions)),
          shapeField_(shapeField) {}

    void Reset() override;
    std::optional<SRecordPlace> Next() override;
    std::optional<SRecordPlace> SkipTo(SRecordPlace place) override;

protected:
    ~CStreetRecordBrowser() = default;

private:
    /// Takes over the records of a block, none at the end.
    void SetBlock(const std::optional<CKTBrowsedBlock>& block);
    bool MeetsRegion(CCommonDatabaseBlockI& records, uint32_t index) const;

    CMyUnkPtr<CCommonDatabaseI> table_;
    CKTFltrBlockIDBrowser blocks_;
    Regions regions_;
    uint32_t shapeField_;

    uint32_t block_ = 0;
    std::vector<uint32_t> records_;  ///< the selected ones of the block
    size_t next_ = 0;
    bool hasEnded_ = false;
};

/// The regions that a search for shapes names: a rectangle, or the parts of a line or an area. Throws for
/// other shapes.
CStreetRecordBrowser::Regions MakeRegions(const SRecordSearch& search);
