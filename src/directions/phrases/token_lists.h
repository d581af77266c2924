#pragma once

#include <array>

#include "directions/phrases/token_args.h"

// The words of phrases, by what they tell.

TokenKeywords GetCombinatorWords();  ///< other parts of the phrase
TokenKeywords GetDistanceWords();    ///< distances, numbers of items, and stops
TokenKeywords GetCompassWords();
TokenKeywords GetSignWords();  ///< signposts and features of tables
TokenKeywords GetRoadWords();  ///< roads and junctions
TokenKeywords GetTimeWords();  ///< clock times, dates and durations
TokenKeywords GetLandmarkWords();
TokenKeywords GetPlaceWords();  ///< what there is at other places

/// All that may stand in every phrase.
inline std::array<TokenKeywords, 8> GetWordLists() {
    return {GetCombinatorWords(), GetDistanceWords(), GetCompassWords(),  GetSignWords(),
            GetRoadWords(),       GetTimeWords(),     GetLandmarkWords(), GetPlaceWords()};
}

// Words that only the formats of distances and durations may use.
TokenKeywords GetDistanceFormatWords();
TokenKeywords GetTimeSpanFormatWords();

// Words that a style makes itself.

CLngTokenPtr MakeTurnWord(const STokenCreateArgs& args);      ///< chooses its phrase by an angle
CLngTokenPtr MakeSelectWord(const STokenCreateArgs& args);    ///< chooses it by a value
CLngTokenPtr MakePositionWord(const STokenCreateArgs& args);  ///< writes its parameters for another place
