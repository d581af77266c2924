#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "network/maps/edge_stretch.h"

class CNetworkLevelI;

/// Points on the edges of a level that no route may pass.
class CLevelBarriersImpl {
public:
    /// Whether a stretch of an edge, in percent of its length, holds no barrier.
    bool IsPassable(uint32_t edge, float from, float to) const {
        return entries_.empty() || !HasBarrier(edge, from, to);
    }

    bool IsEmpty() const { return entries_.empty(); }

    void Add(uint32_t edge, float position, uint32_t key);
    /// Whether there was one.
    bool Remove(uint32_t key);
    void RemoveAll() { entries_.clear(); }

private:
    bool HasBarrier(uint32_t edge, float from, float to) const;

    struct Entry {
        uint32_t edge;
        float position;
        uint32_t key;
    };
    std::vector<Entry>::const_iterator Find(uint32_t edge, float position) const;

    std::vector<Entry> entries_;  ///< by edge and position
};

/// The barriers of a network. Each stands on its street in every level that has the street.
class CNetworkBarriersCollectionI {
public:
    /// The levels must outlive the collection.
    explicit CNetworkBarriersCollectionI(const std::vector<std::unique_ptr<CNetworkLevelI>>& levels)
        : levels_(levels) {}

    /// Adds a barrier on the street of a record, in percent along it. Several may share a key. kXJUnexpected
    /// without such a street.
    void AddBarrier(uint32_t record, float position, uint32_t key);
    /// Whether there was one.
    bool RemoveBarrier(uint32_t key);
    void RemoveAllBarriers();

private:
    /// Where a place on an edge of the lowest level lies on each level that has the street.
    std::vector<SEdgePosition> FindPlaces(SEdgePosition place);

    const std::vector<std::unique_ptr<CNetworkLevelI>>& levels_;
};
