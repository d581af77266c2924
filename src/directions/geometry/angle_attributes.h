#pragma once

#include <cstdint>
#include <optional>

#include "directions/network/attribute.h"
#include "projections/distance.h"

// Directions are in degrees clockwise from north, below 360; -1 where there is none. `ground` is the distance
// of the network.

enum class ElementEnd : uint8_t { from, to };

/// The direction in which a line leaves its start, or in which it leads back from its end.
double MeasureAzimuth(const CDirShapeI& line, ElementEnd end, const CPrjDistance& ground);

/// How far a way turns at a junction: 0 is straight on, 90 to the right. `back` is the azimuth from there
/// back along the way, `ahead` the one in which it goes on. Answers `otherwise` when one of them is -1.
double GetTurn(double back, double ahead, double otherwise);

/// The direction of the first five metres of a line from its start, or of the last five back from its end. It
/// tells apart roads that leave a junction side by side. None for a shorter line; kXJMissing for one that
/// cannot be measured.
std::optional<double> MeasureDirection(const CDirShapeI& line, ElementEnd end, const CPrjDistance& ground);
