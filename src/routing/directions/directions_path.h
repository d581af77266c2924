#pragma once

#include <span>

#include "directions/path/path.h"
#include "network/source/data_source.h"
#include "routing/places/stop.h"
#include "routing/results/route_result.h"

/// A route and its stops as directions see them. Routes may come from a file: kXJMissing for one that does
/// not fit the network or the stops. CNotSupportedException for a stop without a flag.
CPathI BuildDirectionsPath(std::span<const CRtStop> stops, const CResultRouteI& route,
                           CStreetsNetDataSourceI& network);
