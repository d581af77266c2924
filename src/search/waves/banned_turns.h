#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "costs/turns/turn_index.h"
#include "search/level/weight_evaluator.h"
#include "search/waves/simple_wave.h"

/// An edge of the lowest level that a path drives, and when it is entered; none when bans do not depend on
/// that.
struct SDrivenEdge {
    uint32_t edge;
    std::optional<double> time;
};

/// The turns over several edges that a search may not drive. A way by which a wave came tells whether it is
/// on such a turn.
class CBannedTurns {
public:
    /// The evaluator must outlive this.
    explicit CBannedTurns(const CWeightEvaluator& weights) : weights_(weights), index_(weights.GetTurns()) {}

    bool AreThereAny() const { return index_ != nullptr; }

    /// When a wave goes on; none when bans do not depend on that.
    using Time = std::optional<double>;

    /// Whether a wave drives a banned turn when it goes on from the end of a way to the next edge.
    bool DrivesOne(const CSimpleWave& wave, WayNumber way, uint32_t next, Time time);
    /// The way from a start over its edge. As long as turns may go on there, each start has one of its own:
    /// it may be on other turns than those that come to the edge, or begin on it.
    WayNumber SetOut(CSimpleWave& wave, const SWavePoint& start);
    /// The way that leads on to the next edge, where one may drive there.
    WayNumber Extend(CSimpleWave& wave, WayNumber way, uint32_t next);
    /// Whether it drives one when it goes on from the end of a way to a place on the level above.
    bool DrivesOne(const CSimpleWave& wave, WayNumber way, const SWavePoint& place);
    /// Whether it drives one when it goes up at one of its starts, which lies at such a place.
    bool DrivesOneFrom(const SWavePoint& place, const CSimpleWave& wave, uint32_t startId);
    /// Whether a path drives one that goes on from a way of one wave to a way of its partner.
    bool DrivesOneAcross(const CSimpleWave& wave, WayNumber way, const CSimpleWave& partner,
                         WayNumber partnerWay);
    /// Whether a path drives one that leaves the level below for a part of one edge only, between two starts.
    bool DrivesOneBetween(const CSimpleWave& forward, const SWavePoint& departure,
                          const CSimpleWave& backward, const SWavePoint& arrival);
    /// Whether a path on the lowest level drives one that ends with its last edge.
    bool EndsWithOne(std::span<const SDrivenEdge> path);

private:
    /// The way that tells of some driven edges only those that count.
    WayNumber Shorten(CSimpleWave& wave, CTurnWays::Way edges);
    /// Whether a turn begins with these edges, in the order in which a wave comes to them, and goes on. After
    /// a start, it may have begun before.
    bool BeginsOne(const CSimpleWave& wave, std::span<const uint32_t> edges);
    /// Whether a wave would drive one by going on along a way of its partner.
    bool DrivesOneInto(const CSimpleWave& partner, WayNumber partnerWay, const CSimpleWave& wave,
                       WayNumber way, Time time);
    /// Whether a path drives one that begins on the level below, leads along all of the path on this one, and
    /// ends below.
    bool DrivesOneThrough(const CSimpleWave& forward, WayNumber way, const CSimpleWave& backward,
                          WayNumber nextWay, Time time);
    bool IsBanned(const CCTBrowserI& turn, Time time) const {
        return weights_.IsTurnBanned(turn.GetCurrentTurnId(), time);
    }

    const CWeightEvaluator& weights_;
    CTurnsIndexI* index_;  ///< null when there are none
};
