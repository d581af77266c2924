#pragma once

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

/// Sums what an attribute has along a part of the path. Elements that are covered in part
/// count with their share.
double ForEachItemInSpan(const CDirectionsNetworkI& network, uint32_t attribute, const SPathSpan& span);
