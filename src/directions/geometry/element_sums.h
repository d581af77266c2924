#pragma once

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

/// Sums what an attribute has along the path from one place to a later one. Elements that are covered in part
/// count with their share.
double ForEachItemInSpan(const CDirectionsNetworkI& network, uint32_t attribute, SPathPosition from,
                         SPathPosition to);
