#pragma once

#include <string_view>

/// How much two names resemble each other, from 0 to 900. Letter case does not count.
float GetSimilarity(std::u16string_view a, std::u16string_view b);
