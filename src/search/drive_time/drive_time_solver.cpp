#include "search/drive_time/drive_time_solver.h"

#include <algorithm>
#include <numeric>

#include "framework/object/error.h"
#include "framework/util/stage_report.h"
#include "platform/clock.h"
#include "platform/debug_output.h"
#include "search/level/level_report.h"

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

CDTShapeStore ReadZoneShapes(CDTZoneDump& streets, CGenericBrkI& breaker) {
    CDTShapeStore lines;
    uint32_t level = 0;
    uint32_t startTicks = platform::TickCount();
    const auto reportLevel = [&] {
        const uint32_t now = platform::TickCount();
        platform::DebugOutput(u"KT: " + ShowLevelFigure(level, u"ShapeRead", now - startTicks));
        startTicks = now;
    };
    const std::vector<SDTStreetPiece>& pieces = streets.GetPieces();
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (i % kStepsBetweenQuestions == 0 && breaker.ShouldStop()) throw CUserException();
        const bool wholeStreetFollows =
            i + 1 < pieces.size() && pieces[i + 1].IsSameStreet(pieces[i]) && pieces[i + 1].IsWhole();
        if (wholeStreetFollows) continue;
        if (pieces[i].level != level) reportLevel();
        level = pieces[i].level;
        lines.AddLine(streets.ReadLine(pieces[i]));
    }
    reportLevel();
    return lines;
}

}  // namespace

std::optional<std::vector<CDTZoneInfoI>> CDriveTimeSolver::Solve(const CDTInputsI& inputs,
                                                                 XJ::CProgressIndI& progress,
                                                                 CGenericBrkI& breaker) {
    if (!DoLimitsRise(inputs.limits)) return std::nullopt;
    const auto zoneCount = static_cast<uint32_t>(inputs.limits.size());
    std::vector<uint32_t> weights(zoneCount + 1, 25);
    weights[0] = 75 * zoneCount;
    COneProgressCollIm parts;
    parts.AttachToIndicator(progress);
    ThrowIfFalse(parts.SetParts(weights), kXJOutOfMemory);

    const uint32_t startTicks = platform::TickCount();
    auto part = parts.CreatePartIndicator(0, u"Calculating drivetime area...", 0, 100, 1);
    std::vector<CDTZoneDump> dumps = RunDriveTimeLevels(inputs, *part, breaker);
    ReportStage(u"Solve", startTicks);
    const uint32_t outlineTicks = platform::TickCount();
    std::vector<CDTZoneInfoI> zones;
    for (uint32_t i = 0; i < zoneCount; ++i) {
        part = parts.CreatePartIndicator(i + 1, {}, 0, 100, 1);
        std::vector<SGeoPoint> outline = ComputeZoneOutline(
            ReadZoneShapes(dumps[i], breaker), inputs.start.point, inputs.sectorCount, *part, breaker);
        if (outline.empty()) return std::nullopt;
        zones.push_back({std::move(outline), std::move(dumps[i])});
    }
    ReportStage(u"Poligon", outlineTicks);
    return zones;
}

/// Searches the lowest level. Limits whose zones get large go on from there in the next higher one, which has
/// fewer streets.
std::vector<CDTZoneDump> CDriveTimeSolver::RunDriveTimeLevels(const CDTInputsI& inputs,
                                                              XJ::CProgressIndI& progress,
                                                              CGenericBrkI& breaker) {
    const SSearchSettings settings{.impedance = inputs.impedance, .turnCosts = turnCosts_};
    const Travel travel = inputs.leavesStart ? Travel::forward : Travel::backward;
    std::vector<CDTZoneDump> dumps(inputs.limits.size(), CDTZoneDump(distance_));
    std::vector<size_t> zones(inputs.limits.size());  // that are searched on the present level
    std::iota(zones.begin(), zones.end(), size_t{0});
    std::vector<SWavePoint> starts;
    for (const SEdgePosition& place : inputs.start.places)
        starts.push_back({place.edge, place.percent});

    for (uint32_t index = 0; !zones.empty(); ++index) {
        const uint32_t startTicks = platform::TickCount();
        CSearchLevel level(network_.GetLevel(index), settings);
        std::vector<float> limits;
        for (const size_t zone : zones)
            limits.push_back(inputs.limits[zone]);
        CDTWave wave(level, travel, limits);
        for (const SWavePoint& start : starts)
            wave.AddStart(start);

        const bool canGoUp = index == 0 && inputs.usesUpperLevels;
        for (size_t step = 0; wave.Step(); ++step) {
            if (canGoUp) LeaveLargeZones(wave, limits);
            if (step % kStepsBetweenQuestions != 0) continue;
            if (breaker.ShouldStop()) throw CUserException();
            ShowProgress(progress, wave.GetCost() / inputs.limits.back());
        }

        std::vector<size_t> above;
        for (size_t i = 0; i < zones.size(); ++i) {
            dumps[zones[i]].AddLevel(level.GetLevel(), wave.GetPortions(i));
            if (!wave.IsOpen(i)) above.push_back(zones[i]);
        }
        platform::DebugOutput(u"KT: " + ShowLevelFigure(index, u"Time", platform::TickCount() - startTicks) +
                              u", KT: " + ShowLevelFigure(index, u"Area", wave.GetJunctionCount()) + u"\n");
        zones = std::move(above);
        starts = wave.GetExits();
    }
    return dumps;
}

void CDriveTimeSolver::LeaveLargeZones(CDTWave& wave, const std::vector<float>& limits) const {
    const uint32_t area = wave.GetJunctionCount();
    if (wave.GetExits().size() < params_.exitsMin || area < params_.areaMin) return;
    for (size_t i = 0; i < limits.size(); ++i) {
        // The area grows with the square of the cost.
        const float spent = wave.GetCost() / limits[i];
        if (wave.IsOpen(i) && spent <= params_.costMax && area / (spent * spent) > params_.areaMax)
            wave.LeaveToUpperLevel(i);
    }
}
