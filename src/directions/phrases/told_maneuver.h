#pragma once

#include <optional>

#include "directions/settings/vocabulary.h"

/// Notes what a word of its text says that an item is. Two turns that are told one after the other become one
/// maneuver of both.
void SetItemManeuverType(std::optional<ManeuverType>& told, ManeuverType type);
