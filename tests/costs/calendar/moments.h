#pragma once

#include <string>

#include "costs/calendar/time_range.h"

/// Reads "2024-07-03 08:00", with or without seconds.
std::chrono::local_seconds Moment(const std::string& text);

/// The same notation; "ever" for an open end.
std::string Text(std::chrono::local_seconds time);
std::string Text(const TimeRange& range);
