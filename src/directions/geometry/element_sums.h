#pragma once

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

/// Sums an attribute, such as the length, over a part of the path. An element that lies there in part counts
/// with that share of its value.
double ForEachItemInSpan(const CDirectionsNetworkI& network, uint32_t attribute, const SPathSpan& span);
