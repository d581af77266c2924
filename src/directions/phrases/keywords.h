#pragma once

#include <memory>

#include "directions/phrases/token_args.h"

// The words of phrases, by what they tell of. Each list stands where its words are made.

extern const TokenKeywords kCombinatorWords;  ///< of other parts of the phrase
extern const TokenKeywords kCompassWords;
extern const TokenKeywords kOriginWords;  ///< that tell of other places

// Words that a style makes itself, by what it says they choose their texts by.
CLngTokenPtr CreateTurnActionToken(const STokenCreateArgs& args);
CLngTokenPtr CreateSelectToken(const STokenCreateArgs& args);
CLngTokenPtr CreateOriginPositionToken(const STokenCreateArgs& args);

/// For a class that is made from the arguments alone.
template <class Word>
CLngTokenPtr CreateWord(const STokenCreateArgs& args) {
    return std::make_shared<Word>(args);
}
