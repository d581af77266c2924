/*
 * Turns the path of a search into segments that name streets by their records, and writes and
 * reads such segments in binary form. Save and Load handle the fields in the same order and
 * widths, so a change to one needs the same change in the other. Times exist only on a route that
 * was built, since the stored form has no place for them.
 */
#include "routing/results/route_result.h"

#include "framework/files/file_archive.h"
#include "framework/object/error.h"

// A stored route: the mark, version 0 and the count of segments, 32 bits each; then for each segment the
// record, the level, the leg (16 bits), whether it is reversed, its ends and its cost.

namespace {

constexpr uint32_t kMark = 0x90897867;

}  // namespace

CResultRouteI CResultRouteI::Build(const CResultPath& path, CStreetsNetDataSourceI& network,
                                   double timeZoneShift) {
    CResultRouteI route;
    for (const SResultPathElement& element : path) {
        CNetworkLevelI& level = network.GetLevel(element.level);
        // The cast keeps the low 16 bits of the leg, so legs have to stay below 65536;
        // CRouterI::Solve limits the number of stops for this reason.
        CResultSegmentI& segment =
            route.segments.emplace_back(CResultSegmentI{.record = level.GetEdgeRecord(element.edge),
                                                        .level = element.level,
                                                        .leg = static_cast<uint16_t>(element.leg),
                                                        .isReversed = level.IsAgainstStreet(element.edge),
                                                        .from = element.from,
                                                        .to = element.to,
                                                        .cost = element.cost,
                                                        .time = element.time});
        // Only the start moves. With a shift of -0.25, a start at noon UTC (0.5 of the day)
        // becomes 6 in the morning (0.25).
        if (segment.time) segment.time->start += timeZoneShift;
    }
    return route;
}

void CResultRouteI::Save(XJ::CCoreSaveArcI& archive) const {
    WriteNumber(archive, kMark);
    WriteNumber(archive, uint32_t{0});
    WriteNumber(archive, static_cast<uint32_t>(segments.size()));
    for (const CResultSegmentI& segment : segments) {
        WriteNumber(archive, segment.record);
        WriteNumber(archive, segment.level);
        WriteNumber(archive, segment.leg);
        WriteNumber(archive, uint32_t{segment.isReversed});
        WriteNumber(archive, segment.from);
        WriteNumber(archive, segment.to);
        WriteNumber(archive, segment.cost);
    }
}

bool CResultRouteI::Load(XJ::CCoreLoadArcI& archive) {
    segments.clear();
    return TryRun([&] {
        // The operands are read from left to right, and the version is read only after the mark
        // has matched. Swapping them would break the reading of stored routes.
        const bool isRoute = ReadOrThrow<uint32_t>(archive) == kMark && ReadOrThrow<uint32_t>(archive) == 0;
        RequireValid(isRoute);
        // The count only ends the loop and reserves no memory, so a count that is too high fails
        // at the first read past the end.
        for (auto left = ReadOrThrow<uint32_t>(archive); left > 0; --left) {
            CResultSegmentI segment;
            segment.record = ReadOrThrow<uint32_t>(archive);
            segment.level = ReadOrThrow<uint32_t>(archive);
            segment.leg = ReadOrThrow<uint16_t>(archive);
            segment.isReversed = ReadOrThrow<uint32_t>(archive) != 0;
            segment.from = ReadOrThrow<float>(archive);
            segment.to = ReadOrThrow<float>(archive);
            segment.cost = ReadOrThrow<float>(archive);
            // A segment is added only after its last field has been read, so one that is cut off
            // never appears among the segments.
            segments.push_back(segment);
        }
    });
}
