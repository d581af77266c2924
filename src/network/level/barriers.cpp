#include "network/level/barriers.h"

#include <algorithm>
#include <tuple>

#include "network/level/network_level.h"

std::vector<CLevelBarriersImpl::Entry>::const_iterator CLevelBarriersImpl::Find(uint32_t edge,
                                                                                float position) const {
    return std::ranges::lower_bound(entries_, std::tuple(edge, position), {}, [](const Entry& entry) {
        return std::tuple(entry.edge, entry.position);
    });
}

bool CLevelBarriersImpl::IsPassable(uint32_t edge, float from, float to) const {
    if (entries_.empty()) return true;
    const auto next = Find(edge, from);
    return next == entries_.end() || next->edge != edge || next->position > to;
}

void CLevelBarriersImpl::Add(uint32_t edge, float position, uint32_t key) {
    entries_.insert(Find(edge, position), {edge, position, key});
}

bool CLevelBarriersImpl::Remove(uint32_t key) {
    return std::erase_if(entries_, [key](const Entry& entry) { return entry.key == key; }) > 0;
}

void CNetworkBarriersCollectionI::AddBarrier(uint32_t record, float position, uint32_t key) {
    const uint32_t along = levels_.at(0)->GetRecordEdge(record, true);
    AddOnEdge(along, position, key);
    AddOnEdge(along ^ 1, 100.0F - position, key);
}

void CNetworkBarriersCollectionI::AddOnEdge(uint32_t edge, float position, uint32_t key) {
    for (const std::unique_ptr<CNetworkLevelI>& level : levels_) {
        level->GetBarriers().Add(edge, position, key);
        const std::optional<SEdgeStretch<float>> upper = level->MapToUpperLevel(edge);
        if (!upper) return;
        edge = upper->edge;
        position = static_cast<float>(upper->from + (upper->to - upper->from) * position / 100.0);
    }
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
