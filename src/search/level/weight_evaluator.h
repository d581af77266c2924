#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "network/level/network_level.h"
#include "search/level/search_star.h"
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
    /// The level must outlive this. kXJMissing when it lacks the impedance or, as the lowest one, the weight
    /// of a restriction.
    CWeightEvaluator(CNetworkLevelI& level, const SSearchSettings& settings);

    // Times are universal, in days of the calendar of CMyDateTime. Without one, the answer is what usually
    // holds.

    bool HasAvoidedEdges() const { return !avoided_.empty(); }
    bool IsAvoided(uint32_t edge, std::optional<double> time = {}) const;
    /// kNoWay for an edge that may not be driven.
    float GetEdgeCost(uint32_t edge) const { return GetEdgeCosts({&edge, 1})[0]; }
    std::vector<float> GetEdgeCosts(std::span<const uint32_t> edges) const;
    /// Without a time, it tells no seconds. For an edge that is usually open, it asks only restrictions that
    /// depend on the time.
    STimedCost GetEdgeCost(uint32_t edge, std::optional<double> time, bool isUsuallyOpen = false) const;
    // The same, but kNoWay as well when one may not drive the edge from end to end.
    std::vector<float> GetWholeEdgeCosts(std::span<const uint32_t> edges) const;
    STimedCost GetWholeEdgeCost(uint32_t edge, double time, bool isUsuallyOpen) const;
    /// The seconds that it always takes to drive edges. NaN for those whose costs depend on the time.
    std::vector<float> GetLastingSeconds(std::span<const uint32_t> edges) const;

    bool AllowsBannedTurns() const { return turnRules_.empty() || level_.AllowsBannedTurns(); }
    /// The turns over several edges, of which some are banned. Null when there are none or they do not count.
    CTurnsIndexI* GetTurns() const { return turnRules_.empty() ? nullptr : level_.GetTurns(); }
    bool IsTurnBanned(uint32_t turn, std::optional<double> time = {}) const;

    /// Whether any cost or restriction depends on the time of day.
    bool DependsOnTime() const;
    /// Whether any turn ban depends on the time of day.
    bool HasTimedTurns() const;

    /// Whether turns cost by their angles, not only when they lead back.
    bool HasTurnAngles() const { return hasTurnAngles_; }
    /// kNoWay when turns of a kind are banned, as a negative cost says.
    float GetTurnCost(TurnKind kind) const { return turnCosts_[static_cast<size_t>(kind)]; }
    /// The cost of the turn onto an edge of a star, or back from it. It is kNoWay when the turn is banned,
    /// and nothing where nobody need obey the bans.
    float GetTurnCost(const CSearchStar& star, const SStarEdge& next) const {
        const bool isBanned = star.IsTurnBanned(next) && !level_.AllowsBannedTurns();
        const float cost = isBanned ? kNoWay : GetTurnCost(star.GetTurnKind(next));
        return cost == kNoWay && turnRules_.empty() ? 0 : cost;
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
    std::vector<uint32_t> FindTurnsOnOneEdge(uint32_t edge) const;
    bool IsBannedAsWhole(uint32_t edge, std::optional<double> time) const;
    bool DependsOnTime(uint32_t edge) const;

    CNetworkLevelI& level_;
    uint32_t impedance_;
    std::optional<uint32_t> travelTime_;
    std::function<double(uint32_t edge)> factor_{};
    std::vector<SWaveRule> prohibited_{};
    std::vector<SWaveRule> avoided_{};
    std::vector<SWaveRule> turnRules_{};
    bool hasTurnAngles_ = false;
    CTurnWeightsI turnCosts_{};
};
