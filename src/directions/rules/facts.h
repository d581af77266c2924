#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"
#include "directions/rules/fact_positions.h"
#include "directions/rules/mapped_path.h"
#include "directions/rules/street_sides.h"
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
    side = 5,  ///< of the street on which the route runs, a CDirStopI::Side
};

/// Knows the facts of a style: where along the route each of them holds. They are found as far as somebody
/// asks.
class CFactsAccessI {
public:
    /// Leaves out the facts that the network cannot tell, and those whose rules cannot be read. The network
    /// and the style must outlive this.
    CFactsAccessI(CDirectionsNetworkI& network, const CDirConfigStyleI& style,
                  const CRuleEvaluatorFactory& rules);
    CFactsAccessI(const CFactsAccessI&) = delete;

    /// Letter case counts.
    std::optional<uint32_t> FindFact(std::u16string_view name) const;
    /// Begins with a new path, which the network must know.
    void Compute(const CPathI& path);
    /// The first place of a fact on an element or after it, in the order of the route.
    std::optional<SFactOccurrence> FindFirstOccurrence(uint32_t element, uint32_t fact);
    /// The place of a fact that is the same as this one.
    std::optional<SFactOccurrence> FindOccurrenceAt(SPathPosition place, uint32_t fact);
    /// The next place of the same fact.
    std::optional<SFactOccurrence> NextOccurrence(const SFactOccurrence& occurrence);
    std::optional<uint32_t> GetFactData(const SFactOccurrence& occurrence, FactKey key) const;

private:
    struct Fact {
        std::u16string name;
        bool isOfStreets;  ///< of the mapped path, else of the elements
        CFactPositionsIm positions;
    };

    void AddAtElements(std::u16string_view name, std::function<bool(uint32_t)> holds);
    void AddAtStreets(std::u16string_view name, CFactPositionsIm::Test test) {
        facts_.push_back({std::u16string(name), true, CFactPositionsIm(std::move(test))});
    }
    void AddRule(const CDirConfigFactI& fact, const CRuleEvaluatorFactory& rules);
    void AddNameChanges(const std::vector<CNameFields>& names);
    void AddIntersections();
    void AddSides(std::u16string_view name);
    std::optional<SFactOccurrence> GetOccurrence(uint32_t fact, uint32_t number);

    CDirectionsNetworkI& network_;
    const CPathI* path_ = nullptr;
    std::optional<CMappedPathBrowser> streets_{};  ///< none on a network that tells no road groups
    std::optional<CStreetSideCalcIm> sides_{};     ///< none when the style or the network has none
    std::vector<Fact> facts_{};
};
