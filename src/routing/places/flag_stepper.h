#pragma once

#include "routing/places/stop.h"
#include "routing/places/street_map.h"

/// The place of a driver who has gone some miles since a flag, in the direction of its side. The driver stops
/// where the road ends or branches. Throws when the network cannot be read.
CRtFlag StepFlag(const CRtFlag& flag, double miles, CStreetMap& map);
