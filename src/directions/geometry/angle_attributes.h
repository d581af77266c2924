#pragma once

#include <cstdint>
#include <optional>

#include "directions/network/attribute.h"
#include "projections/distance.h"

// Directions are in degrees clockwise from north, below 360; -1 where there is none.

enum class ElementEnd : uint8_t { from, to };

/// The direction in which a line leaves its start, or in which it leads back from its end.
double MeasureAzimuth(const CDirShapeI& line, ElementEnd end, const CPrjDistance& distance);

/// How far a way turns from one azimuth, back into where it comes from, to the one in which it goes on: 0 is
/// straight on, 90 to the right. `otherwise` when one of them is missing.
double GetTurn(double back, double ahead, double otherwise);

/// Where the first five metres of a line lead from its start, or the last ones back from its end. They tell
/// roads apart that leave a junction side by side. None on a shorter line, kXJMissing for one that cannot be
/// measured.
std::optional<double> MeasureDirection(const CDirShapeI& line, ElementEnd end, const CPrjDistance& distance);
