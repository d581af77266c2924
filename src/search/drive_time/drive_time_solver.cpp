#include "search/drive_time/drive_time_solver.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/util/at_end.h"
#include "framework/util/stage_report.h"
#include "platform/clock.h"
#include "platform/debug_output.h"
#include "search/drive_time/line_reader.h"
#include "search/level/level_report.h"
#include "search/outline/joined_outline.h"

namespace {

constexpr size_t kStepsBetweenQuestions = 256;

bool DoLimitsRise(const std::vector<float>& limits) {
    float last = 0;
    for (const float limit : limits) {
        if (!(limit > last)) return false;
        last = limit;
    }
    return !limits.empty();
}

void ShowProgress(XJ::CProgressIndI& progress, float part) {
    const auto range = static_cast<float>(progress.GetHigh() - progress.GetLow());
    const uint32_t position = progress.GetLow() + static_cast<uint32_t>(range * std::min(part, 1.0F));
    if (position > progress.GetPos()) progress.SetPos(position);
}

void ReadZoneShapes(CDTZoneDump& streets, CDTLineReader& reader, CGenericBrkI& breaker) {
    uint32_t level = 0;
    uint32_t startTicks = platform::TickCount();
    const auto reportLevel = [&] {
        const uint32_t now = platform::TickCount();
        platform::DebugOutput(u"KT: " + ShowLevelFigure(level, u"ShapeRead", now - startTicks));
        startTicks = now;
    };
    const std::vector<SDTStreetPiece>& pieces = streets.GetPieces();
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (i % kStepsBetweenQuestions == 0) breaker.ThrowIfStopped();
        if (pieces[i].level != level) reportLevel();
        level = pieces[i].level;
        streets.ReadLine(i, reader);
    }
    reportLevel();
}

}  // namespace

std::optional<std::vector<CDTZoneInfoI>> CDriveTimeSolver::Solve(const CDTInputsI& inputs,
                                                                 XJ::CProgressIndI& progress,
                                                                 CGenericBrkI& breaker) {
    if (!DoLimitsRise(inputs.limits)) return std::nullopt;
    uint32_t stageTicks = platform::TickCount();
    // Also when the search fails or is stopped, so that developers see when it ended.
    const CAtEnd end([&] { RunQuietly([&] { ReportStage(u"Poligon", stageTicks); }); });
    const auto zoneCount = static_cast<uint32_t>(inputs.limits.size());
    std::vector<uint32_t> weights(zoneCount + 1, 25);
    weights[0] = 75 * zoneCount;
    COneProgressCollIm parts;
    parts.AttachToIndicator(progress);
    Require(parts.SetParts(weights), kXJOutOfMemory);

    auto part = parts.CreatePartIndicator(0, u"Calculating drivetime area...", 0, 100);
    const auto store = std::make_shared<CDTShapeStore>();
    std::vector<CDTZoneDump> dumps(zoneCount, CDTZoneDump(store));
    RunDriveTimeLevels(inputs, dumps, *part, breaker);
    ReportStage(u"Solve", stageTicks);
    stageTicks = platform::TickCount();
    // The last zone has most streets of the others, and most of them were reached in both directions. Without
    // this room, the C library would hand the memory of each answer back to the system, and the same zone
    // would take twice as long to find again.
    store->Reserve(dumps.back().GetPieces().size() / 2);
    CDTLineReader lines(network_, inputs.start.point, *store);
    std::vector<CDTZoneInfoI> zones;
    for (uint32_t i = 0; i < zoneCount; ++i) {
        part = parts.CreatePartIndicator(i + 1, {}, 0, 100);
        CDTZoneDump& streets = dumps[i];
        ReadZoneShapes(streets, lines, breaker);
        std::vector<SGeoPoint> outline =
            ComputeZoneOutline(streets.ListStreets(), inputs.start.point, inputs.sectorCount, *part, breaker);
        if (outline.empty()) return std::nullopt;
        // With other streets to go around, it may be drawn in farther than the outline of the smaller zone.
        if (i > 0) outline = JoinOutlines(outline, zones.back().outline, inputs.start.point);
        streets.ListRoadsOnce(network_.GetLevel(0), lines);
        zones.push_back({std::move(outline), std::move(streets)});
    }
    return zones;
}

CSearchLevel& CDriveTimeSolver::GetLevel(uint32_t index) {
    if (!levels_[index]) levels_[index] = std::make_unique<CSearchLevel>(network_.GetLevel(index), settings_);
    return *levels_[index];
}

/// Fills a dump for each limit. Searches the lowest level first; when a zone gets large, its search goes on
/// in the next higher level, which has fewer streets.
void CDriveTimeSolver::RunDriveTimeLevels(const CDTInputsI& inputs, std::vector<CDTZoneDump>& dumps,
                                          XJ::CProgressIndI& progress, CGenericBrkI& breaker) {
    const CAtEnd end([this] {
        for (const std::unique_ptr<CSearchLevel>& level : levels_)
            if (level) level->EndSearch();
    });
    const Travel travel = inputs.leavesStart ? Travel::forward : Travel::backward;
    size_t firstZone = 0;  // the first one that is searched on the present level
    std::vector<SWavePoint> starts;
    for (const SEdgePosition& place : inputs.start.places)
        starts.push_back({place.edge, place.percent});

    for (uint32_t index = 0; firstZone < dumps.size(); ++index) {
        const uint32_t startTicks = platform::TickCount();
        CSearchLevel& level = GetLevel(index);
        const std::vector<float> limits(inputs.limits.begin() + static_cast<ptrdiff_t>(firstZone),
                                        inputs.limits.end());
        CDTWave wave(level, travel, limits);
        for (const SWavePoint& start : starts)
            wave.AddStart(start);

        const bool canGoUp = index == 0 && inputs.usesUpperLevels && level.MayGoUp();
        for (size_t step = 0; wave.Step(); ++step) {
            if (canGoUp) LeaveLargeZones(wave, limits);
            if (step % kStepsBetweenQuestions != 0) continue;
            breaker.ThrowIfStopped();
            ShowProgress(progress, wave.GetCost() / inputs.limits.back());
        }

        for (size_t i = 0; i < limits.size(); ++i)
            dumps[firstZone + i].AddLevel(level.GetLevel(), wave.GetPortions(i), breaker);
        firstZone += wave.GetOpenCount();
        platform::DebugOutput(u"KT: " + ShowLevelFigure(index, u"Time", platform::TickCount() - startTicks) +
                              u", KT: " + ShowLevelFigure(index, u"Area", wave.GetJunctionCount()) + u"\n");
        starts = wave.GetExits();
    }
}

void CDriveTimeSolver::LeaveLargeZones(CDTWave& wave, const std::vector<float>& limits) const {
    const uint32_t area = wave.GetJunctionCount();
    if (wave.GetExits().size() < params_.exitsMin || area < params_.areaMin) return;
    while (wave.GetOpenCount() > 0) {
        // The area grows with the square of the cost.
        const float spent = wave.GetCost() / limits[wave.GetOpenCount() - 1];
        if (spent > params_.costMax || area / (spent * spent) <= params_.areaMax) return;
        wave.LeaveToUpperLevel();
    }
}
