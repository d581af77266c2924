#pragma once

#include <cstdint>

namespace platform {
inline namespace kt {

/// Milliseconds since some moment. The count wraps; take differences of it unsigned.
uint32_t TickCount();

/// Takes the ticks from elsewhere, in tests; null returns to the clock.
using TickSource = uint32_t (*)();
void SetTickSource(TickSource source);

}  // namespace kt
}  // namespace platform
