#pragma once

#include <vector>

#include "search/outline/ring_builder.h"

/// The lines without what lies well within a ring through the farthest points of the sectors around a centre.
/// No outer ring bends there, and most streets of a large zone do lie there.
std::vector<SDTLinePoint> FindOuterLines(const CDTShapeStore& streets, SGeoPoint centre,
                                         const CDTRingBuilder& sectors);
