#pragma once

#include <optional>
#include <string_view>

#include "projections/distance.h"

/// Measures points on a map in miles, and never more than the streets between them have. None for a
/// projection that may show streets much longer than they are, as most maps of the world do.
std::optional<CPrjDistance> MeasureBelowStreets(std::u16string_view projection, double milesPerUnit);
