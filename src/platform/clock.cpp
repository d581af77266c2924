/*
 * Counts milliseconds on the steady clock, or asks another source while one is set.
 */
#include "platform/clock.h"

#include <atomic>
#include <chrono>

namespace platform {
inline namespace kt {
namespace {

std::atomic<TickSource> tickSource{nullptr};

}  // namespace

uint32_t TickCount() {
    // Loaded just once, so that a change in between cannot leave a null to call.
    if (const TickSource source = tickSource) return source();
    const auto elapsed = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count());
}

void SetTickSource(TickSource source) {
    tickSource = source;
}

}  // namespace kt
}  // namespace platform
