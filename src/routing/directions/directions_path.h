#pragma once

#include <span>
#include <string_view>

#include "directions/path/path.h"
#include "network/source/data_source.h"
#include "routing/places/stop.h"
#include "routing/results/route_result.h"

/// A route and its stops as directions see them. Routes may come from a file: kXJMissing for one that does
/// not fit the network or the stops. CNotSupportedException for a stop without a flag. `timeWeight` has the
/// travel times by which the route was planned.
CPathI BuildDirectionsPath(std::span<const CRtStop> stops, const CResultRouteI& route,
                           CStreetsNetDataSourceI& network,
                           std::u16string_view timeWeight = weight_name::kTime);
