#pragma once

#include "routing/places/stop.h"
#include "routing/places/street_map.h"

/// Where a driver is some miles later, who was at a flag and drove in the direction of its side. Where the
/// road ends or branches, the driver waits. What goes wrong is thrown.
CRtFlag StepFlag(const CRtFlag& flag, double miles, CStreetMap& map);
