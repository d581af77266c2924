/*
 * Rebuilds an upper edge from lower ones: both its ends are mapped down, and a walk takes one
 * matching lower edge after another from the first junction towards the last.
 */
#include "network/maps/computed_edge_mapper.h"

#include "framework/object/error.h"

namespace {

[[noreturn]] void ThrowNoWay() {
    ThrowXJException(kXJNotSupported, {}, u"Some streets of upper levels cannot be taken apart");
}

}  // namespace

std::vector<CULEdgeMapperI::SPiece> CULEdgeMapperVrt::GetPieces(uint32_t edge, double to) {
    const SEdgeJunctions ends = edgeJunctions_(edge);
    uint32_t junction = junctions_.MapJunction(ends.from);
    const uint32_t lastJunction = junctions_.MapJunction(ends.to);
    std::vector<SPiece> pieces;
    // Runs at least once, so an edge whose ends map to the same junction still gets pieces.
    do {
        // A chain that never comes to its end runs in circles.
        if (pieces.size() == lowerLevel_.GetFile().GetEdgeCount()) ThrowNoWay();
        pieces.push_back(Follow(edge, junction));
    } while (junction != lastJunction && !pieces.back().ReachesTo(to));
    return pieces;
}

CULEdgeMapperI::SPiece CULEdgeMapperVrt::Follow(uint32_t edge, uint32_t& junction) {
    const CStarCursorI star = lowerLevel_.OpenStar(junction, Travel::forward);
    for (const uint32_t slot : star.GetSlots()) {
        const uint32_t lowerEdge = star.GetEdge(slot);
        const std::optional<SEdgeStretch<double>> covered = mapToUpperLevel_(lowerEdge);
        // Directed numbers are compared, so a lower edge that covers the opposite direction is
        // passed over.
        if (!covered || covered->edge != edge) continue;
        junction = star.GetOtherJunction(slot);
        return {{covered->from, covered->to}, lowerEdge};
    }
    ThrowNoWay();
}
