#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "search/search_settings.h"

/// What hosts set about searches. Solvers are made for one, and anew when it has changed.
struct SRouterSettings {
    std::u16string impedance{};  ///< the cost to be least
    std::vector<CRouterRestrictionI> restrictions{};
    std::map<uint32_t, float> speeds{};  ///< by road group, where the host has ever changed them
    UTurns uTurns = UTurns::always;
    float roadPreference = 50;  ///< how much a driver likes fast roads, from 0 to 100

    bool operator==(const SRouterSettings&) const = default;
};
