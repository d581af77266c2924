#include "search/path_solver.h"

#include <algorithm>

#include "framework/object/error.h"

namespace {

std::vector<SWavePoint> GetPlaces(const SStopPosition& stop) {
    ThrowIfFalse(!stop.places.empty(), kXJMissing);
    std::vector<SWavePoint> points;
    for (const SEdgePosition& place : stop.places)
        points.push_back({place.edge, std::clamp(place.percent, 0.0F, 100.0F)});
    return points;
}

std::u16string NameLeg(const SStopPosition& departure, const SStopPosition& arrival) {
    if (departure.name.empty() || arrival.name.empty()) return {};
    return departure.name + u" -> " + arrival.name;
}

}  // namespace

CPathSolver::CPathSolver(CStreetsNetDataSourceI& network, SSearchSettings settings)
    : settings_(std::move(settings)),
      level_(network.GetLevel(0), settings_),
      waves_(level_, settings_.uTurns) {}

CResultPath CPathSolver::Run(std::span<const SStopPosition> stops, CUIPacketType& context) {
    ThrowIfFalse(stops.size() >= 2, kXJMissing);
    COneProgressCollIm progress;
    const std::vector<uint32_t> weights(stops.size() - 1, 100);
    ThrowIfFalse(progress.AttachToCollection(context.GetProgressColl()) && progress.SetParts(weights),
                 kXJOutOfMemory);
    CResultPath path;
    for (uint32_t leg = 0; leg < weights.size(); ++leg) {
        const SStopPosition& departure = stops[leg];
        const SStopPosition& arrival = stops[leg + 1];
        const auto indicator = progress.CreatePartIndicator(leg, NameLeg(departure, arrival), 0, 100, 1);
        const float costBefore = path.empty() ? 0 : path.back().cost;
        const CResultPath part = SolveLeg(departure, arrival, context.GetBreaker());
        if (part.empty()) return {};
        for (SResultPathElement element : part) {
            element.leg = leg;
            element.cost += costBefore;
            path.push_back(element);
        }
        indicator->SetPos(100);
    }
    return path;
}

CResultPath CPathSolver::SolveLeg(const SStopPosition& departure, const SStopPosition& arrival,
                                  CGenericBrkI& breaker) {
    waves_.Start(GetPlaces(departure), GetPlaces(arrival));
    waves_.Run(breaker);
    CResultPath path = waves_.GetPath();
    // A stop at a junction may lie on an edge that the route does not drive.
    if (path.size() > 1 && path.front().from == 100) path.erase(path.begin());
    if (path.size() > 1 && path.back().to == 0) path.pop_back();
    return path;
}
