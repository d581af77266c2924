#pragma once

#include <optional>

#include "directions/settings/vocabulary.h"

/// Notes the type that a word in the text of an item gives it. Two turns in a row become one maneuver of
/// both.
void SetItemManeuverType(std::optional<ManeuverType>& told, ManeuverType type);
