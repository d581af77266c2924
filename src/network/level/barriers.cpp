/*
 * Keeps the points that block streets sorted by edge and position, so that one binary search
 * answers for a stretch. A barrier is carried from the lowest level upwards as far as its street
 * goes, and stands on both edges of the street on each level reached. Removal goes by key through
 * all levels.
 */
#include "network/level/barriers.h"

#include <algorithm>
#include <tuple>

#include "network/level/network_level.h"

std::vector<CLevelBarriersImpl::Entry>::const_iterator CLevelBarriersImpl::Find(uint32_t edge,
                                                                                float position) const {
    // The edge compares first, so the result may be the end or belong to a later edge; HasBarrier
    // has to look.
    return std::ranges::lower_bound(entries_, std::tuple(edge, position), {}, [](const Entry& entry) {
        return std::tuple(entry.edge, entry.position);
    });
}

bool CLevelBarriersImpl::HasBarrier(uint32_t edge, float from, float to) const {
    const auto next = Find(edge, from);
    // Both ends count: a barrier at 40 blocks 20 to 40 and also 40 to 60.
    return next != entries_.end() && next->edge == edge && next->position <= to;
}

void CLevelBarriersImpl::Add(uint32_t edge, float position, uint32_t key) {
    entries_.insert(Find(edge, position), {edge, position, key});
}

bool CLevelBarriersImpl::Remove(uint32_t key) {
    return std::erase_if(entries_, [key](const Entry& entry) { return entry.key == key; }) > 0;
}

void CNetworkBarriersCollectionI::AddBarrier(uint32_t record, float position, uint32_t key) {
    const uint32_t along = levels_.at(0)->GetRecordEdge(record, true);
    // All places are found before the first barrier stands: it has both edges on all levels or none.
    const std::vector<SEdgePosition> alongPlaces = FindPlaces({along, position});
    // The opposite edge has the other lowest bit and counts from its own start: 30 percent on edge
    // 8 is 70 percent on edge 9.
    const std::vector<SEdgePosition> againstPlaces = FindPlaces({along ^ 1, 100.0F - position});
    for (const auto* places : {&alongPlaces, &againstPlaces})
        for (size_t level = 0; level < places->size(); ++level)
            levels_[level]->GetBarriers().Add((*places)[level].edge, (*places)[level].percent, key);
}

std::vector<SEdgePosition> CNetworkBarriersCollectionI::FindPlaces(SEdgePosition place) {
    std::vector<SEdgePosition> places;
    for (const std::unique_ptr<CNetworkLevelI>& level : levels_) {
        places.push_back(place);
        const std::optional<SEdgeStretch<float>> upper = level->MapToUpperLevel(place.edge);
        if (!upper) break;
        // Rounding must not carry the end of a street beyond the one above.
        const double percent = upper->from + (upper->to - upper->from) * place.percent / 100.0;
        // A street that fills 20 to 60 percent of the upper one takes its 50 to 20 + 40 * 50 / 100
        // = 40.
        place = {upper->edge, static_cast<float>(std::clamp(percent, 0.0, 100.0))};
    }
    return places;
}

bool CNetworkBarriersCollectionI::RemoveBarrier(uint32_t key) {
    bool wasFound = false;
    for (const std::unique_ptr<CNetworkLevelI>& level : levels_)
        wasFound |= level->GetBarriers().Remove(key);
    return wasFound;
}

void CNetworkBarriersCollectionI::RemoveAllBarriers() {
    for (const std::unique_ptr<CNetworkLevelI>& level : levels_)
        level->GetBarriers().RemoveAll();
}
