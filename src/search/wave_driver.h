#pragma once

#include <compare>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "framework/object/ui_context.h"
#include "network/source/data_source.h"
#include "search/leg_clock.h"
#include "search/search_settings.h"
#include "search/stop_position.h"
#include "search/waves/double_wave.h"
#include "search/waves/exit_criteria.h"

/// Finds the cheapest way from one stop to the next. The search begins on the lowest level. Where it gets
/// large, it goes on between the exits that its waves found to the next higher level, and so on.
class CWaveDriver {
public:
    /// The network must outlive this.
    CWaveDriver(CStreetsNetDataSourceI& network, SSearchSettings settings);

    /// Empty when there is no way. The progress has a range of 100. Throws as CPathSolver::Run does.
    CResultPath SolveLeg(const SStopPosition& departure, const SStopPosition& arrival,
                         XJ::CProgressIndI& progress, CGenericBrkI& breaker,
                         const MakeLegClock& makeClock = {});

private:
    /// What searches need on one level.
    struct SLevelSearch {
        SLevelSearch(CSearchLevel& level, UTurns uTurns, const std::optional<CPrjDistance>& leastDistance)
            : costs(level), waves(level, uTurns) {
            if (leastDistance) estimate.emplace(level, *leastDistance);
        }

        CSearchLevel& costs;
        CDoubleWave waves;
        std::optional<CLengthEstimate> estimate{};  ///< none where streets may be shorter than they look
    };
    struct SLeg {
        const SStopPosition& departure;
        const SStopPosition& arrival;
        XJ::CProgressIndI& progress;
        CGenericBrkI& breaker;
        bool hasStart;                     ///< when it is driven, so that it gets times
        const SLegClock* clock = nullptr;  ///< null when costs do not depend on the time
        /// These may be the shortest way, and lead round where the usual one is missing, closed, jammed or to
        /// be avoided. Only the lower levels have them.
        bool needsSmallStreets = false;
    };

    SLevelSearch& GetSearch(uint32_t index);
    void EndSearch();
    bool DependOnTime();
    SWavePath FindPath(SLeg& leg);
    SWavePath SearchLevels(const SLeg& leg);
    SWavePath SearchLevels(const SLeg& leg, uint32_t level, std::span<int> attemptsAbove);
    bool MeetsBarrier(const CResultPath& path) const;
    bool EndOnLevel(const SLeg& leg, uint32_t level, CExitCriteria& criteria);
    CLengthEstimate* MakeEstimate(const SLeg& leg, uint32_t level);
    /// How a path turns out when it is driven. The least one is the best.
    struct SDrive {
        uint32_t avoidedEdges;  ///< those to be avoided on which its stops lie, or kElsewhere
        float cost;
        float seconds;

        friend auto operator<=>(const SDrive&, const SDrive&) = default;
    };
    static constexpr uint32_t kElsewhere = 3;
    static constexpr SDrive kClosed{kElsewhere, kNoWay, kNoWay};
    struct SDrivenPath {
        SWavePath path;
        SDrive driven;
    };
    SWavePath FindTimedPath(SLeg leg, const MakeLegClock& makeClock);
    SDrivenPath DriveUsualPath(SLeg& leg, const MakeLegClock& makeClock);
    float GuessSeconds(const SLeg& leg) const;
    float CountSeconds(const CResultPath& path, const SLegClock& clock);
    SWavePath FindPathFromStart(const SLeg& leg, SLegClock clock);
    SDrive Drive(const SLeg& leg, CResultPath& path, const SLegClock& clock);
    bool IsAvoided(const SResultPathElement& part, std::optional<double> time = {});
    bool DrivesBannedTurn(const SLeg& leg, const CResultPath& path, const SLegClock& clock);
    CExitCriteria CreateExitCriteria(const SLeg& leg, uint32_t level) const;
    double GetMilesCovered(const SLeg& leg, uint32_t level);

    CStreetsNetDataSourceI& network_;
    SSearchSettings settings_;
    /// Whether waves are led towards each other: costs are miles, and nowhere less than the straight way.
    bool hasEstimate_;
    // By level, made when the first search comes there.
    std::vector<std::unique_ptr<CSearchLevel>> levels_;
    std::vector<std::unique_ptr<SLevelSearch>> searches_;
};
