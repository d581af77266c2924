/*
 * Keeps the pieces of streets in a zone sorted by level and street, with at most two for a street,
 * one for each direction. AddLevel builds that order, and the other methods rely on it: FindPiece
 * searches by halves, ListStreets looks only at the next piece, and ListRoadsOnce splits the list
 * at the first piece above the lowest level. Pieces hold only the numbers of their lines, so these
 * must be read before lines are listed.
 */
#include "search/drive_time/zone_dump.h"

#include <algorithm>
#include <tuple>

namespace {

/// Null when there is none for the edge. Pieces of a level are in the order of its streets.
const SDTStreetPiece* FindPiece(std::span<const SDTStreetPiece> level, uint32_t edge) {
    const auto getStreet = [](const SDTStreetPiece& piece) { return piece.edge / 2; };
    // Finds the first piece of the street, which may be either direction, as the longer one comes
    // last. If edge 7 was reached for 40 percent and edge 6 as a whole, 7 stands before 6.
    auto piece = std::ranges::lower_bound(level, edge / 2, {}, getStreet);
    if (piece != level.end() && piece->edge != edge) ++piece;  // the other direction came first
    return piece != level.end() && piece->edge == edge ? &*piece : nullptr;
}

}  // namespace

void CDTZoneDump::AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions,
                           CGenericBrkI& breaker) {
    constexpr size_t kPiecesBetweenQuestions = 4096;
    // Sorts the two directions of a street by length first, so that a whole street ends up last.
    // When both are whole, the one against the street is last.
    const auto order = [](const SDTStreetPiece& piece) {
        return std::tuple(piece.to - piece.from, piece.isAgainstStreet, piece.from);
    };
    pieces_.reserve(pieces_.size() + portions.size());
    for (const SEdgeStretch<float>& portion : portions) {
        if (pieces_.size() % kPiecesBetweenQuestions == 0) breaker.ThrowIfStopped();
        const SDTStreetPiece piece{.edge = portion.edge,
                                   .from = portion.from,
                                   .to = portion.to,
                                   .level = static_cast<uint16_t>(level.GetLevelIndex()),
                                   .isAgainstStreet = level.IsAgainstStreet(portion.edge)};
        // The other direction of a street, if it was reached, came just before.
        const bool comesFirst =
            !pieces_.empty() && pieces_.back().IsSameStreet(piece) && order(piece) < order(pieces_.back());
        pieces_.insert(pieces_.end() - comesFirst, piece);
    }
}

SDTLines CDTZoneDump::ListLines() const {
    SDTLines lines{lines_, std::vector<uint32_t>(pieces_.size())};
    std::ranges::transform(pieces_, lines.numbers.begin(), &SDTStreetPiece::line);
    return lines;
}

SDTLines CDTZoneDump::ListStreets() const {
    SDTLines lines{lines_};
    lines.numbers.reserve(pieces_.size());
    for (size_t i = 0; i < pieces_.size(); ++i) {
        // A whole street covers whatever was reached in the other direction, so that piece is left
        // out. Two parts are both kept, as neither need cover the other.
        const bool wholeStreetFollows =
            i + 1 < pieces_.size() && pieces_[i + 1].IsSameStreet(pieces_[i]) && pieces_[i + 1].IsWhole();
        if (!wholeStreetFollows) lines.numbers.push_back(pieces_[i].line);
    }
    return lines;
}

void CDTZoneDump::ListRoadsOnce(CNetworkLevelI& lowest, CDTLineReader& reader) {
    const auto firstRoad = std::ranges::lower_bound(pieces_, 1U, {}, &SDTStreetPiece::level);
    // Points into pieces_, so nothing may be inserted or erased until the loop is done. The loop
    // changes only pieces before these.
    const std::span<const SDTStreetPiece> roads(firstRoad, pieces_.end());
    if (roads.empty()) return;
    uint32_t sideStreet = ~0U;  // the last one that is part of no road; it may come in both directions
    for (SDTStreetPiece& piece : std::span(pieces_.begin(), firstRoad)) {
        if (piece.edge / 2 == sideStreet) continue;
        const std::optional<SEdgeStretch<float>> stretch = lowest.MapToUpperLevel(piece.edge);
        if (!stretch) sideStreet = piece.edge / 2;
        const SDTStreetPiece* const road = stretch ? FindPiece(roads, stretch->edge) : nullptr;
        if (!road) continue;
        const SCoveredPart street{stretch->from, stretch->to};
        // Both values are percent of the side of the lowest level's piece. If the road covers 0 to
        // 50 of a whole piece, 50 to 100 remains; if it covers 70 to 100, 0 to 70 remains; if it
        // covers all, from meets to and the piece is empty.
        const auto from = static_cast<float>(street.Locate(road->from));
        const auto to = static_cast<float>(street.Locate(road->to));
        // An area has its roads from one end on.
        if (from <= piece.from)
            piece.from = std::max(piece.from, to);
        else
            piece.to = std::min(piece.to, from);
        // The line read earlier may be longer than what is left, so it is read again. Empty pieces
        // have nothing to read and are dropped after the loop.
        if (piece.from < piece.to) piece.line = reader.Read(piece);
    }
    std::erase_if(pieces_, [](const SDTStreetPiece& piece) { return piece.from >= piece.to; });
}
