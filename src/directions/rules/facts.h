#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"
#include "directions/settings/settings.h"

class CRuleEvaluatorFactory;

/// A place where a fact holds, such as an intersection.
struct SFactOccurrence {
    uint32_t fact = 0;
    uint32_t number = 0;  ///< among those of the fact
    SPathPosition position{};
};

/// What a fact knows about one of its places.
enum class FactKey : uint32_t {
    elementAfter = 0,  ///< an element of the network, as the next one
    elementBefore = 1,
    leftRoads = 3,  ///< how many leave the junction on that side
    rightRoads = 4,
    side = 5,  ///< of the street on which the route runs, a CDirStopI::Side
};

/// Knows the facts of a style: where along the route each of them holds. They are found as far as somebody
/// asks.
class CFactsAccessI {
public:
    /// Leaves out the facts that the network cannot tell, and those whose rules cannot be read. The network
    /// and the style must outlive this.
    CFactsAccessI(CDirectionsNetworkI& network, const CDirConfigStyleI& style, CRuleEvaluatorFactory& rules);
    ~CFactsAccessI();

    /// Letter case counts.
    std::optional<uint32_t> FindFact(std::u16string_view name) const;
    /// Begins with a new path, which the network must know.
    void Compute(const CPathI& path);
    /// The first place of a fact on an element or after it, in the order of the route.
    std::optional<SFactOccurrence> FindFirstOccurrence(uint32_t element, uint32_t fact);
    /// The next place of the same fact.
    std::optional<SFactOccurrence> NextOccurrence(const SFactOccurrence& occurrence);
    std::optional<uint32_t> GetFactData(const SFactOccurrence& occurrence, FactKey key) const;

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
