#pragma once

#include <cstdint>

namespace platform {

/// What the local clock shows now, as seconds since it showed 1 January 1970 00:00.
int64_t LocalSecondsNow();

}  // namespace platform
