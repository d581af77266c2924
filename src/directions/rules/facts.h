#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"
#include "directions/rules/fact_positions.h"
#include "directions/rules/street_sides.h"
#include "directions/settings/settings.h"

/// Knows at the starts of which elements of the path each fact of a style holds, such as that of an
/// intersection.
class CFactsAccessI {
public:
    /// Leaves out the facts that the network cannot tell, and those whose rules cannot be read. The network
    /// must outlive this.
    CFactsAccessI(CDirectionsNetworkI& network, const std::vector<CDirConfigFactI>& configured);
    CFactsAccessI(const CFactsAccessI&) = delete;

    /// Letter case counts.
    std::optional<uint32_t> FindFact(std::u16string_view name) const;
    /// Begins with a new path, which the network must know.
    void Compute(const CPathI& path);
    /// The first element, from one on, at whose start a fact holds.
    std::optional<uint32_t> FindFirstOccurrence(uint32_t element, uint32_t fact) {
        return facts_[fact].positions.FindFirst(element);
    }
    bool HoldsAt(SPathPosition place, uint32_t fact) {
        const SPathPosition start = place.AsStart();
        if (start.fraction != 0.0) return false;
        // With "first == start.element", g++ reads the value of an empty answer, which valgrind reports.
        const std::optional<uint32_t> first = FindFirstOccurrence(start.element, fact);
        return first && *first == start.element;
    }

private:
    struct Fact {
        std::u16string name;
        CFactPositionsIm positions;
    };

    void Add(std::u16string_view name, CFactPositionsIm::Test holds) {
        facts_.push_back({std::u16string(name), CFactPositionsIm(std::move(holds))});
    }
    void AddRule(const CDirConfigFactI& fact, CDirectionsNetworkI& network);

    const CPathI* path_ = nullptr;
    std::optional<CStreetSideCalcIm> sides_{};  ///< none when nobody asks, or the network cannot tell
    std::vector<Fact> facts_{};
};
