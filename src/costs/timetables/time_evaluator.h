#pragma once

#include <cstdint>
#include <functional>

#include "costs/calendar/time_domain_rows.h"

/// The number that an edge or a turn has of a weight at a universal time. Where there is none, the weight's
/// usual number counts. The range is empty when it depends on a time zone that nobody knows.
using CTDWeightsEvalI = std::function<TimeDomainValue(uint32_t element, std::chrono::local_seconds time)>;
