/*
 * Solves a route leg by leg with one driver and joins the parts into a single path. Every leg has
 * the same share of the progress, whatever its length. One leg without a way makes the whole
 * result empty.
 */
#include "search/path_solver.h"

#include "framework/object/error.h"

namespace {

std::u16string NameLeg(const SStopPosition& departure, const SStopPosition& arrival) {
    if (departure.name.empty() || arrival.name.empty()) return {};
    return departure.name + u" -> " + arrival.name;
}

}  // namespace

CResultPath CPathSolver::Run(std::span<const SStopPosition> stops, CUIPacketType& context,
                             const MakeLegClock& makeClock) {
    // Must come first: without stops, the subtraction below would wrap around to a huge count.
    RequireFound(stops.size() >= 2);
    COneProgressCollIm progress;
    const std::vector<uint32_t> weights(stops.size() - 1, 100);
    Require(progress.AttachToCollection(context.GetProgressColl()) && progress.SetParts(weights),
            kXJOutOfMemory);
    CResultPath path;
    for (uint32_t leg = 0; leg < weights.size(); ++leg) {
        const SStopPosition& departure = stops[leg];
        const SStopPosition& arrival = stops[leg + 1];
        const auto indicator = progress.CreatePartIndicator(leg, NameLeg(departure, arrival), 0, 100);
        // Read before the leg is appended, as `path.back()` changes in the loop. If the first leg
        // ends at 12, a cost of 3 in the second becomes 15.
        const float costBefore = path.empty() ? 0 : path.back().cost;
        const CResultPath part =
            driver_.SolveLeg(departure, arrival, *indicator, context.GetBreaker(), makeClock);
        if (part.empty()) return {};
        for (SResultPathElement element : part) {
            element.leg = leg;
            element.cost += costBefore;
            path.push_back(element);
        }
    }
    return path;
}
