/*
 * Turns features found near a route into attached items. At a maneuver only the nearest landmark
 * of all tables is told, with the corner where it lies; along the road to the next item each
 * landmark found is told with its side, unless it lies beyond the ends or in line with the road.
 * Both ways end in MakeTableLandmark, which stores the table, the record, the place and the index
 * of the name.
 */
#include <cmath>

#include "directions/geometry/route_angles.h"
#include "directions/landmarks/landmark_recognizer.h"
#include "projections/line.h"
#include "values/shapes/geometry.h"

namespace {

/// Where a landmark lies at a turn, by its angle from the road that is taken.
std::optional<LandmarkPosition> FindCorner(const SLandmarkTable& table, SPathPosition position,
                                           uint32_t elementCount, SGeoPoint landmark) {
    const CLandmarkBrowser& browser = table.browser;
    const std::optional<SRoutePoints> points =
        GetShapePointAtPosition(browser.GetNetwork(), browser.GetShapeAttribute(),
                                SPathSpan::OfRoute(elementCount), position, browser.GetMiles());
    if (!points) return std::nullopt;
    // The angle at the turn between the landmark and the road that is taken afterwards.
    const std::optional<double> turn =
        ComputeTurnAngle({landmark, points->at, points->after}, browser.GetNetwork().GetDistance());
    if (!turn) return std::nullopt;
    constexpr LandmarkPosition kCorners[] = {
        LandmarkPosition::nearCornerLeft, LandmarkPosition::farCornerLeft, LandmarkPosition::farCornerRight,
        LandmarkPosition::nearCornerRight};
    // Adding 180 moves the angle to 0 to 360, and each quarter is a corner: -135 gives 0, -90
    // gives 1, 0 gives 2 and 100 gives 3. The remainder brings 180 back to 0, where it would
    // otherwise index past the array.
    return kCorners[static_cast<size_t>(std::fmod(*turn + 180, 360) / 90)];
}

CRouteItemI MakeTableLandmark(const SLandmarkRoute& route, ManeuverCode kind, SPathPosition position,
                              const SLandmarkTable& table, const SLandmarkMatch& match, uint32_t place) {
    CRouteItemI item = MakeLandmark(route, kind, position, table.phrase);
    item.data.Set(DataKey::landmarkTable, table.number);
    item.data.Set(DataKey::landmarkFeature, match.feature);
    item.data.Set(DataKey::landmarkPosition, place);
    // The index that the name is about to get, so this must come before the push_back.
    item.data.Set(DataKey::landmarkName, static_cast<double>(route.names.size()));
    route.names.push_back(match.name);
    return item;
}

/// How far along its element a landmark lies.
double FindFraction(const SRoutePiece& piece, const SLandmarkMatch& match, const CPrjDistance& lineMeasure) {
    CMeasuredLine line(lineMeasure);
    line.AddPart(piece.line);
    // The measured fraction is that of the piece, not of the element. Halfway along a piece from
    // 0.4 to 1.0 gives 0.7.
    return std::lerp(piece.from, piece.to, line.GetFraction({match.foot, match.segment + 1}));
}

}  // namespace

void CGuidanceLandmarksRecognizer::Recognize(const SLandmarkRoute& route, size_t item,
                                             std::vector<CRouteItemI>& landmarks) {
    if (!IsExplainedByLandmarks(route.items[item])) return;
    const SPathPosition position = route.items[item].position;
    const SLandmarkTable* nearestTable = nullptr;
    SLandmarkMatch nearest{};
    for (const SLandmarkTable& table : tables_) {
        for (SLandmarkMatch& match : table.browser.Find(table.browser.BuildRoutePieces(position, position))) {
            // Compares across all tables; at equal distances the earlier find stays.
            if (nearestTable && match.miles >= nearest.miles) continue;
            nearestTable = &table;
            nearest = std::move(match);
        }
    }
    if (!nearestTable) return;
    // Uses the table that supplied the landmark, since its distance limits the search for points
    // around the turn. Without a corner the place is stored as 0.
    const auto corner = FindCorner(*nearestTable, position, route.path.GetElementCount(), nearest.point);
    landmarks.push_back(MakeTableLandmark(route, ManeuverCode::tableGuidanceLandmark, position, *nearestTable,
                                          nearest, corner ? static_cast<uint32_t>(*corner) : 0));
}

void CPassageLandmarksRecognizer::Recognize(const SLandmarkRoute& route, size_t item,
                                            std::vector<CRouteItemI>& landmarks) {
    for (const SLandmarkTable& table : tables_) {
        const std::vector<SRoutePiece> pieces =
            table.browser.BuildRoutePieces(route.items[item].position, route.ends[item]);
        // The checks below need a first and a last piece.
        if (pieces.empty()) continue;
        for (const SLandmarkMatch& match : table.browser.Find(pieces)) {
            // Beyond the ends of the road, a landmark belongs to another item.
            if (match.foot == pieces.front().line.front() || match.foot == pieces.back().line.back())
                continue;
            const SRoutePiece& piece = pieces[match.piece];
            // Judged by the segment that holds the foot, as the road may bend. Zero means that the
            // point is in line with it, on neither side.
            const double side =
                RightOfWay(piece.line[match.segment], piece.line[match.segment + 1], match.point);
            if (side == 0) continue;
            // The item is placed at the foot of the landmark and not at the start of the road, so
            // it can be ordered among the others along the way.
            const SPathPosition position{
                piece.element, FindFraction(piece, match, table.browser.GetNetwork().GetLineMeasure())};
            landmarks.push_back(MakeTableLandmark(
                route, ManeuverCode::tablePassageLandmark, position, table, match,
                static_cast<uint32_t>(side > 0 ? LandmarkPosition::sideRight : LandmarkPosition::sideLeft)));
        }
    }
}
