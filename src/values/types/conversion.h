#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "values/types/value.h"

// Values as people of the thread's locale read and write them. A null value is an empty text and the number
// 0.

/// None for a date in a year that no calendar of ours reaches.
std::optional<std::u16string> ValueToText(const CRDataType& value);

/// None for whatever is not a number.
std::optional<double> ValueToDouble(const CRDataType& value);

/// Reads a date; a time of day after it does not matter.
std::optional<SDate> ParseDateValue(std::u16string_view text);
