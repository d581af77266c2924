#pragma once

#include <vector>

#include "search/outline/ring_builder.h"

/// Finds the lines at which an outline may bend. This leaves out what lies well within a ring through the
/// farthest points of the sectors around a centre, and so most streets of a large zone.
std::vector<SDTLinePoint> FindOuterLines(const SDTLines& streets, SGeoPoint centre,
                                         const CDTRingBuilder& sectors);
