#pragma once

#include <cstdint>
#include <string_view>

/// Tells developers how many milliseconds a stage took that began at a platform::TickCount:
/// "KT: Solve = 5".
void ReportStage(std::u16string_view stage, uint32_t startTicks);
