#include "network/maps/edge_mapper.h"

#include <algorithm>

#include "framework/object/error.h"

namespace {

/// What a stretch covers less of than that, in percent, it only touches.
constexpr double kTouch = 0.00001;

}  // namespace

bool CULEdgeMapperI::ReachesTo(const SPiece& piece, double position) {
    return piece.to >= position - kTouch;
}

CULEdgesCollectionI CULEdgeMapperI::MapEdge(uint32_t edge, double from, double to) {
    ThrowIfFalse(0 <= from && from <= to && to <= 100, kXJUnexpected);
    const std::vector<SPiece> pieces = GetPieces(edge, to);
    ThrowIfFalse(!pieces.empty(), kXJUnexpected);

    const auto end = std::ranges::find_if(pieces, [&](const SPiece& piece) { return ReachesTo(piece, to); });
    const auto last = end == pieces.end() ? end - 1 : end;
    const auto first =
        std::find_if(pieces.begin(), last, [&](const SPiece& piece) { return piece.to > from + kTouch; });

    const auto positionOn = [](const SPiece& piece, double upperPosition) {
        const double length = piece.to - piece.from;
        return length > 0 ? std::clamp((upperPosition - piece.from) / length * 100, 0.0, 100.0) : 0.0;
    };
    CULEdgesCollectionI edges;
    for (auto piece = first; piece <= last; ++piece)
        edges.push_back({{piece->lowerEdge, 0, 100}, piece->to});
    if (from > first->from + kTouch) edges.front().from = positionOn(*first, from);
    if (to < last->to - kTouch) edges.back().to = positionOn(*last, to);
    edges.back().upperTo = to;
    return edges;
}
