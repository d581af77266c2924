/*
 * Walks street records block by block and, if there are search regions, keeps only those whose
 * shapes meet one. SetBlock loads the record numbers of one block into records_, Next gives them
 * out by next_ and asks for another block when they run out, and SkipTo jumps ahead. A block that
 * cannot be read ends the walk rather than throwing at the caller.
 */
#include "tables/record_search.h"

#include <algorithm>
#include <numeric>

#include "framework/object/error.h"
#include "values/shapes/stored_shape.h"

void CStreetRecordBrowser::Reset() {
    blocks_.Reset();
    records_.clear();
    next_ = 0;
    hasEnded_ = false;
}

std::optional<SRecordPlace> CStreetRecordBrowser::Next() {
    // The regions may leave a block without any records, hence a loop. After a failure, SetBlock
    // without a block clears what was half loaded and sets hasEnded_.
    while (next_ == records_.size() && !hasEnded_)
        if (!TryRun([&] { SetBlock(blocks_.Next()); })) SetBlock(std::nullopt);
    if (next_ == records_.size()) return std::nullopt;
    return SRecordPlace{block_, records_[next_++]};
}

std::optional<SRecordPlace> CStreetRecordBrowser::SkipTo(SRecordPlace place) {
    // The blocks move on only if the current one is used up or lies before the place.
    const bool isAhead = next_ == records_.size() || block_ < place.block;
    if (isAhead && !hasEnded_ && !TryRun([&] { SetBlock(blocks_.SkipTo(place.block)); }))
        SetBlock(std::nullopt);
    // If the blocks had no such block and gave a later one, its records are all behind the place,
    // and Next starts with the first.
    if (block_ == place.block) {
        const auto from = records_.begin() + static_cast<std::ptrdiff_t>(next_);
        next_ = static_cast<size_t>(std::lower_bound(from, records_.end(), place.index) - records_.begin());
    }
    return Next();
}

void CStreetRecordBrowser::SetBlock(const std::optional<CKTBrowsedBlock>& block) {
    records_.clear();
    next_ = 0;
    hasEnded_ = !block;
    if (!block) return;
    block_ = block->blockId;
    records_.assign(block->records.begin(), block->records.end());
    // Listed records without regions need no look at the table. A full block does, as only the
    // table knows how many records it has.
    if (!block->isFull && regions_.empty()) return;

    // Only the shape is asked for, and no field at all without regions. MeetsRegion relies on the
    // shape being value 0.
    const std::span<const uint32_t> fields(&shapeField_, regions_.empty() ? 0 : 1);
    const CMyUnkPtr<CCommonDatabaseBlockI> records = table_->GetBlock(block_, fields);
    RequireFound(records);
    if (block->isFull) {
        // A full block of 3 records becomes 0, 1, 2. The ascending order matters to the search in
        // SkipTo, and erasing keeps it.
        records_.resize(records->GetRecordCount());
        std::iota(records_.begin(), records_.end(), 0u);
    }
    if (!regions_.empty())
        std::erase_if(records_, [&](uint32_t index) { return !MeetsRegion(*records, index); });
}

/// A street without a shape meets no region.
bool CStreetRecordBrowser::MeetsRegion(CCommonDatabaseBlockI& records, uint32_t index) const {
    const CMyUnkPtr<XJ::CSTRecordI> record = records.GetRecord(index);
    const CRDataType* value = record ? record->GetValue(0) : nullptr;
    const auto* shape = value ? value->Get<CMyUnkPtr<CShapeF64I>>() : nullptr;
    return shape && *shape &&
           std::ranges::any_of(regions_, [&](const std::unique_ptr<CSearchRegionI>& region) {
               return region->IntersectsShape(**shape);
           });
}

// A search with neither rectangle nor shape gives no regions, which SetBlock takes as no filter.
CStreetRecordBrowser::Regions MakeRegions(const SRecordSearch& search) {
    CStreetRecordBrowser::Regions regions;
    if (search.rectangle && search.shape) ThrowNotSupportedException();
    if (search.rectangle) regions.push_back(std::make_unique<CRectangleSearchRegion>(*search.rectangle));
    if (!search.shape) return regions;
    const std::optional<SShapePoints> points = ReadShape(*search.shape);
    if (!points) ThrowNotSupportedException();
    // Each part becomes a region of its own, and a street needs to meet just one: a line in two
    // parts finds the streets along either.
    for (const std::span<const SGeoPoint> part : points->GetParts()) {
        switch (search.shape->GetKind()) {
            case ShapeKind::line: regions.push_back(std::make_unique<CLineSearchRegion>(part)); break;
            case ShapeKind::area: regions.push_back(std::make_unique<CPolygonSearchRegion>(part)); break;
            default: ThrowNotSupportedException();
        }
    }
    return regions;
}
