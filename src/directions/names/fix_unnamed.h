#pragma once

#include <span>
#include <string_view>

/// Gives short stretches that lack names, or some of them, the names of the road around them. So nobody is
/// told to turn onto a road that merely has no name there.
///
/// `miles` are the lengths of the elements. Each has `width` values, of which each `step`th is a name. The
/// sensitivity lies between 0 and 1; in the middle the least is filled.
void FixUnnamed(std::span<std::u16string_view> values, size_t width, size_t step,
                std::span<const double> miles, double sensitivity);
