#pragma once

#include <span>
#include <string>

#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "search/search_settings.h"

/// Messages count stops from 1: "Stop 2" has index 1.
std::u16string NumberStop(size_t index);

/// Tells developers why a search has found no way from one stop of a route to the next one. Where it is not
/// sure that one of these stops is to blame, they only hear which ones they are.
std::u16string ExplainNoWay(std::span<const CRtStop> stops, size_t leg, CStreetMap& map,
                            const SSearchSettings& settings);
