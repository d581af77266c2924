#pragma once

#include <string>

#include "values/types/value.h"

/// What a column of the streets tells a driver: its words with single blanks between them. Tables that know
/// no null have a number of 0 or less where there is nothing, as no road has such a number.
std::u16string ReadStreetText(const CRDataType& value);
