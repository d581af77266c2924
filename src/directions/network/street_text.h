#pragma once

#include <string>

#include "values/types/value.h"

/// What a column of the streets tells a driver: its words with single blanks between them.
std::u16string ReadStreetText(const CRDataType& value);
