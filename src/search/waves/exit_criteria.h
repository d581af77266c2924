#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <optional>

#include "search/search_settings.h"
#include "search/waves/simple_wave.h"

/// Decides when two waves have seen enough of a level to go on in the next higher one. Both must have found
/// ways up and have gone on for a while since. And the search must be too large to be ended on this level:
/// how large it would get is told by the part of the way between the stops that it has covered.
class CExitCriteria {
public:
    /// How the area of a search grows with the part of the way that it has covered.
    enum class Growth : uint8_t {
        even,     ///< among streets of all kinds: waves soon run along main roads
        squared,  ///< among main roads alone, where they spread in circles
    };

    CExitCriteria(const SSolverLevelParams& params, double milesBetweenStops, Growth growth)
        : params_(params), milesBetweenStops_(milesBetweenStops), growth_(growth) {}

    /// Whether a search can get too large for a level that has so many edges.
    bool CanBeMet(uint32_t levelEdges) const { return levelEdges > params_.areaMax; }
    /// How many steps the waves take before it is asked again.
    uint32_t GetSteps() const { return std::clamp(params_.areaMin, 1u, 50u); }
    /// `getMilesCovered` answers how far both waves together have come from their stops.
    bool Check(const CSimpleWave& forward, const CSimpleWave& backward,
               const std::function<double()>& getMilesCovered);

    /// Begins anew, with so many ways up to be found.
    void Reset(uint32_t exitsMin);

private:
    bool HasSeenEnough(const CSimpleWave& wave, std::optional<float>& radiusAtExit) const;

    SSolverLevelParams params_;
    double milesBetweenStops_;
    Growth growth_;
    std::array<std::optional<float>, 2> radiiAtExit_{};  ///< when either wave had found its first way up
    // The sum and the number of the estimates so far of how large the search would get.
    double estimateSum_ = 0;
    uint32_t estimates_ = 0;
};
