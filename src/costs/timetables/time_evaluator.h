#pragma once

#include <cstdint>
#include <functional>

#include "costs/calendar/time_domain_rows.h"

/// The number that an edge or a turn has of a weight at its local time. Where there is none, the weight's
/// usual number counts.
using CTDWeightsEvalI = std::function<TimeDomainValue(uint32_t element, std::chrono::local_seconds time)>;
