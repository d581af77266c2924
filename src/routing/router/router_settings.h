#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "search/search_settings.h"

/// What hosts set about searches. Solvers are made for one, and anew when it has changed.
struct SRouterSettings {
    std::u16string impedance{};  ///< the cost to be least; empty on a network without costs
    /// The travel times from which arrival times follow: at the usual speeds, or at those that the host has
    /// set. Empty on a network without times.
    std::u16string timeWeight{};
    std::vector<CRouterRestrictionI> restrictions{};
    uint32_t speedChanges = 0;  ///< how often; the speeds themselves belong to the network
    UTurns uTurns = UTurns::always;
    float roadPreference = 50;  ///< how much a driver likes fast roads, from 0 to 100

    bool operator==(const SRouterSettings&) const = default;
};
