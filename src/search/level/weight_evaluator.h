#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <vector>

#include "network/level/network_level.h"
#include "search/search_settings.h"

/// The cost where no way leads on.
inline constexpr float kNoWay = std::numeric_limits<float>::infinity();

/// What it costs to drive an edge at some time, and how long it takes. Both are kNoWay when it is closed
/// then.
struct STimedCost {
    float cost;
    float seconds;
};

/// What driving a level costs a search.
class CWeightEvaluator {
public:
    /// The level must outlive this. kXJMissing when it lacks the impedance or the weight of a restriction.
    CWeightEvaluator(CNetworkLevelI& level, const SSearchSettings& settings);

    // What holds at a universal time, in days of the calendar of CMyDateTime, or usually when none is given.

    bool HasAvoidedEdges() const { return !avoided_.empty(); }
    bool IsAvoided(uint32_t edge, std::optional<double> time = {}) const;
    /// kNoWay for an edge that may not be driven.
    float GetEdgeCost(uint32_t edge) const;
    STimedCost GetEdgeCost(uint32_t edge, double time) const;
    // The same, but kNoWay as well when one may not drive the edge from end to end.
    float GetWholeEdgeCost(uint32_t edge) const;
    STimedCost GetWholeEdgeCost(uint32_t edge, double time) const;

    bool AllowsBannedTurns() const { return allowsBannedTurns_; }
    /// The turns over several edges, of which some are banned. Null when there are none or they do not count.
    CTurnsIndexI* GetTurns() const { return turnRules_.empty() ? nullptr : level_.GetTurns(); }
    bool IsTurnBanned(uint32_t turn, std::optional<double> time = {}) const;

    /// Whether any of this changes with the time of day.
    bool DependsOnTime() const;
    /// Whether edges do that are prohibited, so that one may open that is usually closed.
    bool HasTimedRestrictions() const;
    /// Whether the turns that are banned do.
    bool HasTimedTurns() const;

    /// Whether turns cost by their angles, not only when they lead back.
    bool HasTurnAngles() const { return hasTurnAngles_; }
    float GetTurnCost(TurnKind kind) const { return turnCosts_[static_cast<size_t>(kind)]; }
    /// Of the turn onto an edge of a star, or back from it. kNoWay when it is banned; where nobody need obey
    /// the bans, such a turn costs nothing.
    float GetTurnCost(const CStar& star, uint32_t slot) const {
        if (!level_.AllowsBannedTurns() && star.IsTurnBanned(slot)) return turnRules_.empty() ? 0 : kNoWay;
        return GetTurnCost(star.GetTurnKind(slot));
    }

private:
    /// Marks edges or turns by their values of a weight.
    struct SWaveRule {
        uint32_t weight;
        FieldUsage usage;
        float limit;

        bool Marks(double value) const;
    };

    void AddRule(const CRouterRestrictionI& restriction);
    bool AreTimed(const std::vector<SWaveRule>& rules) const;
    const CNetWeightInfoI& GetWeight(uint32_t weight) const { return level_.GetWeights().GetWeight(weight); }
    /// `get` answers the values of weights.
    template <class GetValue>
    static bool MarkAny(const std::vector<SWaveRule>& rules, GetValue get);
    float ComputeCost(uint32_t edge, double value) const;
    bool IsBannedAsWhole(uint32_t edge, std::optional<double> time) const;

    CNetworkLevelI& level_;
    uint32_t impedance_;
    std::optional<uint32_t> travelTime_;
    std::function<double(uint32_t edge)> factor_{};
    std::vector<SWaveRule> prohibited_{};
    std::vector<SWaveRule> avoided_{};
    std::vector<SWaveRule> turnRules_{};
    bool allowsBannedTurns_ = true;
    bool hasTurnAngles_ = false;
    CTurnWeightsI turnCosts_{};
};
