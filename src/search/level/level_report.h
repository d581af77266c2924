#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// How developers read a figure of a level: "L0Time = 5".
std::u16string ShowLevelFigure(uint32_t level, std::u16string_view name, uint32_t figure);
