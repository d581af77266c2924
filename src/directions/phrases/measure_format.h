#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "directions/phrases/token_args.h"

/// A distance or a duration while its format is written.
struct SMeasure {
    virtual ~SMeasure() = default;

    /// Writes what a word of the format stands for.
    virtual void WriteWord(std::u16string_view word, uint32_t decimals, const STokenRequest& request,
                           std::u16string& text) const = 0;

    double value = 0.0;
};

/// The token of any word of a measure's format.
CLngTokenPtr MakeMeasureWord(const STokenCreateArgs& args);

/// Limits the decimals for which a phrase or a style asks.
inline uint32_t LimitDecimals(int32_t decimals) {
    return static_cast<uint32_t>(std::clamp(decimals, 0, 30));
}
/// Writes a number with decimals in the thread's locale. Empty for one that rounds to zero or is negative.
std::u16string WriteMeasureNumber(double value, uint32_t decimals);
/// Rounds a number as WriteMeasureNumber does.
double RoundMeasure(double value, uint32_t decimals);

/// A phrase that writes a measure, and its numbers in their order, with those of the phrases that it refers
/// to.
struct SMeasureFormat {
    struct Number {
        std::u16string_view word;
        uint32_t decimals;
    };

    CLngTokenPtr phrase{};
    std::vector<Number> numbers{};
};

/// The formats of a word that writes distances or durations: the standard one, and one for less than a
/// threshold.
struct SThresholdFormat {
    /// `words` are those that the formats may use besides the usual ones, of which the first `numberCount`
    /// are numbers. kXJNotSupported when the style or the language does not give all that is needed.
    SThresholdFormat(const STokenCreateArgs& args, TokenKeywords words, size_t numberCount);

    const SMeasureFormat& Choose(double value, double least) const {
        return below.phrase && least > value ? below : standard;
    }

    SMeasureFormat standard;
    SMeasureFormat below{};  ///< for less than the threshold; without a phrase the standard one serves
    double threshold = 0.0;
};

/// Writes a measure for a word of a phrase.
using MeasureWriter = std::function<void(double value, const STokenRequest& request, std::u16string& text)>;
/// Takes miles. Units and their names come from the style.
MeasureWriter MakeDistanceFormat(const STokenCreateArgs& args);
/// Takes seconds.
MeasureWriter MakeTimeSpanFormat(const STokenCreateArgs& args);

/// One of the names that the style gives a unit.
CLngTokenPtr CompileUnitForm(CLngTokenFactoryIm& factory, std::u16string_view unit,
                             const std::map<UnitForm, std::u16string>& phrases, UnitForm form);

/// One of the phrases that the style gives a word.
CLngTokenPtr CompileResource(const STokenCreateArgs& args, TokenResourceKey key = TokenResourceKey::single);
