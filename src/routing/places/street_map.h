#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "framework/util/block_cache.h"
#include "network/level/network_level.h"
#include "routing/places/stop.h"
#include "routing/places/street_line.h"
#include "tables/dataset.h"

/// The lines of the streets in one block of their table.
class CStreetLineBlock {
public:
    struct Street {
        SGeoExtent extent;
        uint32_t end;  ///< after its last segment
    };

    /// Coordinates begin again after the width of the world.
    CStreetLineBlock(CCommonDatabaseBlockI& records, double worldWidth);

    uint32_t GetStreetCount() const { return static_cast<uint32_t>(streets_.size()); }
    /// Empty for a street without length.
    const SGeoExtent& GetExtent(uint32_t index) const { return streets_[index].extent; }
    StreetLine GetLine(uint32_t index) const {
        const uint32_t start = index == 0 ? 0 : streets_[index - 1].end;
        return StreetLine(segments_).subspan(start, streets_[index].end - start);
    }
    size_t GetByteCount() const {
        return sizeof *this + streets_.capacity() * sizeof(Street) +
               segments_.capacity() * sizeof(SStreetSegment);
    }

private:
    std::vector<Street> streets_;
    std::vector<SStreetSegment> segments_;
};

inline constexpr double kOneMetre = 1 / kMetresPerRoundMile;  ///< in miles

/// The streets of a level as they lie on the map, read block by block. Everything that places points on
/// streets shares one map. Its methods throw when streets cannot be read.
class CStreetMap {
public:
    /// The lowest level of a dataset; it must outlive the map. kXJMissing when its streets have no shapes.
    CStreetMap(CNetworkLevelI& level, const SNetworkDataset& dataset);

    CNetworkLevelI& GetLevel() { return level_; }
    // Those of the dataset.
    const CPrjDistance& GetDistance() const { return distance_; }
    const CPrjDistance& GetLineMeasure() const { return lineMeasure_; }
    /// The unit of the coordinates.
    const SCSUnitInfo& GetUnit() const { return unit_; }
    /// Coordinates begin again after this; infinite where they do not.
    double GetWorldWidth() const;
    uint32_t GetShapeField() const { return shapeField_; }

    std::shared_ptr<const CStreetLineBlock> GetBlock(uint32_t block);
    /// kXJMissing for an edge without a length.
    double GetLength(uint32_t edge);
    /// Whether a place is within a metre of the junction to which its edge leads. On an edge without a
    /// length, only the end itself is known to be.
    bool IsAtEnd(SEdgePosition place) {
        return place.percent == 100 ||
               level_.GetEdgeValue(place.edge, length_) * (100 - place.percent) / 100 <= kOneMetre;
    }
    /// A place on a street, in percent of its length. Below 0 and above 100 it is the end of the street.
    /// kXJMissing when there is no such street.
    SLinePlace GetPlace(uint32_t record, double percent);
    /// The same on a directed edge; the segment runs as the edge does.
    SLinePlace GetPlace(SEdgePosition place);
    /// The flag of a driver at a place.
    CRtFlag MakeFlag(SEdgePosition place);

    void ReleaseCaches() { blocks_.Clear(); }

private:
    CNetworkLevelI& level_;
    CPrjDistance distance_;
    CPrjDistance lineMeasure_;
    SCSUnitInfo unit_;
    uint32_t shapeField_;
    uint32_t length_;
    CBlockCache cache_;
    CBlockTable<CStreetLineBlock> blocks_;
};
