#pragma once

#include <cstdint>
#include <string_view>

/// Writes to the debug output how long a stage of the directions took, also when it ends with an exception.
class SDirStageTimer {
public:
    explicit SDirStageTimer(std::u16string_view stage);
    ~SDirStageTimer();
    SDirStageTimer(const SDirStageTimer&) = delete;
    SDirStageTimer& operator=(const SDirStageTimer&) = delete;

private:
    std::u16string_view stage_;
    uint32_t start_;
};
