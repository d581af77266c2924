#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>

#include "framework/object/ui_context.h"
#include "search/leg_clock.h"
#include "search/level/search_level.h"
#include "search/result_path.h"
#include "search/waves/banned_turns.h"
#include "search/waves/length_estimate.h"
#include "search/waves/simple_wave.h"

/// The cheapest path between two waves, and from which of their starts it comes.
struct SWavePath {
    CResultPath elements{};  ///< empty when there is no way
    float cost = kNoWay;     ///< with what was spent before the starts
    float seconds = 0;       ///< of driving; counted only when costs depend on the time
    uint32_t departure = 0;  ///< ids of the starts
    uint32_t arrival = 0;
};

/// Finds the cheapest path on one level: a bidirectional Dijkstra search over edges. A wave goes forward from
/// the places of departure and another backward from those of arrival, until no path can be cheaper than the
/// best one on which they met.
///
/// What a turn costs depends on both of its edges. So the waves label edges, not junctions; and a junction
/// may have to be expanded again when a wave comes there by another edge. Where a turn over several edges is
/// banned, an edge has a label for each way that matters, see CTurnWays.
class CDoubleWave {
public:
    /// The level must outlive this.
    CDoubleWave(CSearchLevel& level, UTurns uTurns);

    /// Forgets the last search; its memory serves the next one. On a higher level, the search goes on from
    /// the exits of one `below`, which must stay as it is. With a clock, which must stay too, edges cost what
    /// they do when they are driven. When the clock does not run from the end, only the forward wave goes on.
    /// The estimate, which must stay as well, is for costs that are miles. Who passes barriers drives on as
    /// if there were none.
    void Start(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals,
               const CDoubleWave* below = nullptr, const SLegClock* clock = nullptr,
               CLengthEstimate* estimate = nullptr, bool passesBarriers = false);
    /// Goes on by so many steps of both waves. True when that was the end of the search. Throws
    /// CUserException when the breaker asks to stop.
    bool Run(CGenericBrkI& breaker, uint32_t steps);
    /// Goes on to the end, without looking for ways up to the next level.
    void Run(CGenericBrkI& breaker);

    /// Whether some way has been found.
    bool HasPath() const { return GetLeastCost() < kNoWay; }
    SWavePath GetPath() const;
    /// The path that leaves this level by an exit of each wave. Its elements between them are those of a path
    /// above, whose starts were these exits.
    SWavePath JoinPath(SWavePath above) const;
    /// What it costs a driver to turn from one edge onto the next at some time. kNoWay where he may not, and
    /// nothing where they do not meet.
    float GetTurnCost(uint32_t edge, uint32_t next, double time);

    const CSimpleWave& GetForwardWave() const { return waves_[0]; }
    const CSimpleWave& GetBackwardWave() const { return waves_[1]; }

private:
    /// A way from a start to an end on the same edge.
    struct SDirectWay {
        float cost = kNoWay;
        float seconds = 0;
        SWavePoint departure{};
        SWavePoint arrival{};
    };
    struct SMeeting {
        float cost = kNoWay;
        float seconds = 0;
        WayNumber forwardWay{};  ///< by which the forward wave came there
        WayNumber backwardWay{};
    };

    template <Travel travel>
    CSimpleWave& GetWave() {
        return waves_[static_cast<size_t>(travel)];
    }
    template <Travel travel>
    const CSimpleWave& GetPartner() const {
        return waves_[1 - static_cast<size_t>(travel)];
    }
    float GetLeastCost() const { return std::min(meeting_.cost, directWay_.cost); }
    float GetLeastCostAhead() const;
    float GetLeastKey(const CSimpleWave& wave) const;
    bool IsOrderFree() const;
    void MakeRoomFor(WayNumber way) {
        for (CSimpleWave& wave : waves_)
            wave.MakeRoomFor(way);
    }

    template <Travel travel>
    void StartWave(std::span<const SWavePoint> starts);
    void FindDirectWay(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals);
    template <Travel travel>
    float GetKey(float cost, WayNumber way, uint32_t junction);
    template <Travel travel>
    void Queue(float cost, WayNumber way, uint32_t junction);
    template <Travel travel>
    void Advance();
    template <Travel travel>
    void ExpandJunction(const SWaveArrival& arrival);
    template <Travel travel>
    float GoOn(const CSearchStar& star, const SWaveArrival& arrival);
    template <Travel travel, bool hasConditions>
    float EnterEdges(const CSearchStar& star, const SWaveArrival& arrival);
    template <Travel travel>
    bool IsOpenInPart(uint32_t edge) const;
    template <Travel travel>
    void LoadNext();
    template <Travel travel>
    float GetTurnCost(const CSearchStar& star, const SStarEdge& next, uint32_t junction,
                      std::optional<double> time);
    bool MayTurnRound(uint32_t junction, uint32_t edge, std::optional<double> time);
    bool HasOtherWayOn(uint32_t junction, uint32_t edge, std::optional<double> time);
    template <Travel travel>
    float Enter(const SWaveStep& step, WayNumber way);
    template <Travel travel>
    float EnterIfOpen(const SWaveStep& step, bool isAvoided);
    template <Travel travel>
    float EnterUnlessKept(const SWaveStep& step, WayNumber way);
    template <Travel travel>
    float EnterByWay(const SWaveStep& step);
    template <Travel travel>
    void MeetPartner(const SWaveStep& step);
    template <Travel travel>
    void Meet(const SWaveStep& step, WayNumber partnerWay);
    bool MustAvoid(uint32_t edge, float from, float to, std::optional<double> time) const;
    bool ReleaseStarts();
    bool ReleaseDeferred();
    template <Travel travel>
    void ReleaseDeferred(bool keepsLabels);
    template <Travel travel>
    void KeepLabels();
    void AddForwardPart(WayNumber way, SWavePath& path) const;
    void AddBackwardPart(WayNumber way, SWavePath& path) const;

    CSearchLevel& level_;
    uint32_t levelIndex_;
    const CLevelBarriersImpl* barriers_;  ///< those that the search obeys
    UTurns uTurns_;
    CBannedTurns bannedTurns_;
    std::array<CSimpleWave, 2> waves_;  ///< by Travel
    SMeeting meeting_{};
    SDirectWay directWay_{};
    SDirectWay deferredWay_{};  ///< one along an edge to be avoided
    bool usesAvoidedStarts_ = false;
    bool usesAvoidedEdges_ = false;
    bool goesForwardOnly_ = false;
    bool looksForExits_ = false;
    /// By the clock, each arrival goes on when it is its turn.
    bool dependsOnTime_ = false;
    bool hasConditions_ = false;  ///< whether more than costs counts for an edge
    CLengthEstimate* estimate_ = nullptr;
};
