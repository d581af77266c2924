#pragma once

#include "directions/phrases/token_args.h"

// The words that tell of a route, by what they tell.

TokenKeywords GetDistanceWords();  ///< distances, numbers of items, and stops
TokenKeywords GetTimeWords();      ///< clock times, dates and durations
TokenKeywords GetRoadWords();      ///< roads and junctions
TokenKeywords GetSignWords();      ///< signposts and features of tables
