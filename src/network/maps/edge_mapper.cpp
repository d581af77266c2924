/*
 * Turns the pieces of an edge into lower stretches cut to the range asked for.
 */
#include "network/maps/edge_mapper.h"

#include "framework/object/error.h"

CULEdgesCollectionI CULEdgeMapperI::MapEdge(uint32_t edge, double from, double to) {
    Require(0 <= from && from <= to && to <= 100, kXJUnexpected);
    const std::vector<SPiece> pieces = GetPieces(edge, to);
    Require(!pieces.empty(), kXJUnexpected);
    const std::span<const SPiece> covered = FindPartsOnStretch(std::span(pieces), from, to);
    CULEdgesCollectionI edges;
    for (const SPiece& piece : covered)
        edges.push_back({{piece.lowerEdge, 0, 100}, piece.to});
    // For pieces 0 to 40 and 40 to 100, the range 10 to 70 starts at 25 percent of the first and
    // ends at 50 of the second.
    if (from > 0) edges.front().from = covered.front().Locate(from);
    if (to < 100) edges.back().to = covered.back().Locate(to);
    edges.back().upperTo = to;
    return edges;
}
