/*
 * Overrides the common costs of left, right and round turns with those of an ini file; an absent
 * or empty entry keeps the common one.
 */
#include "costs/turns/turn_weights.h"

#include "framework/paths/ini_file.h"
#include "framework/text/number_text.h"

CTurnWeightsI LoadTurnWeights(const std::u16string& path) {
    CTurnWeightsI weights = kCommonTurnWeights;
    // Place 0, straight on, has no key.
    size_t kind = 1;
    for (const std::u16string_view key : {u"LeftTurn", u"RightTurn", u"UTurn"}) {
        const CMyString text = GetProfileString(u"TurnWeights", key, path);
        if (!text.IsEmpty()) weights[kind] = static_cast<float>(ParseDoubleAnySeparator(text));
        ++kind;
    }
    return weights;
}
