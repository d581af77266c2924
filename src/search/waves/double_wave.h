#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "framework/object/ui_context.h"
#include "search/level/search_level.h"
#include "search/result_path.h"
#include "search/waves/simple_wave.h"

/// Finds the cheapest path on one level. A wave goes forward from the places of departure and another
/// backward from those of arrival, until no path can be cheaper than the best one on which they met.
///
/// What a turn costs depends on both of its edges. So the waves label edges, not junctions; and a junction
/// may have to be left again by who comes there later, but from another edge.
class CDoubleWave {
public:
    /// The level must outlive this.
    CDoubleWave(CSearchLevel& level, UTurns uTurns);

    /// Forgets the last search; its memory serves the next one.
    void Start(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals);
    /// Throws CUserException when the breaker asks to stop.
    void Run(CGenericBrkI& breaker);
    /// Empty when there is no way.
    CResultPath GetPath() const;

private:
    struct SMeeting {
        float cost = kNoWay;
        uint32_t forwardEdge = 0;   ///< the last edge of the forward wave's part
        uint32_t backwardEdge = 0;  ///< the next one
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

    template <Travel travel>
    void StartWave(std::span<const SWavePoint> starts);
    void FindDirectWay(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals);
    template <Travel travel>
    void Advance();
    template <Travel travel>
    void LeaveJunction(uint32_t edge, const SWaveLabel& arrival);
    float GetTurnCost(const CStar& star, uint32_t slot, uint32_t junction, uint32_t edge);
    bool HasOtherWayOn(uint32_t junction, uint32_t edge);
    template <Travel travel>
    float Enter(const SWaveStep& step);
    template <Travel travel>
    void Meet(const SWaveStep& step);
    bool ReleaseDeferred();
    template <Travel travel>
    void ReleaseDeferred();

    CSearchLevel& level_;
    const CLevelBarriersImpl& barriers_;
    UTurns uTurns_;
    std::array<CSimpleWave, 2> waves_;  ///< by Travel
    SMeeting meeting_{};
    SResultPathElement directWay_{};  ///< along an edge on which both waves have a start
    bool usesAvoidedEdges_ = false;
};
