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
    struct Number {
        std::u16string_view word;
        uint32_t decimals;
    };

    virtual ~SMeasure() = default;

    virtual std::u16string WriteNumber(std::u16string_view word, uint32_t decimals) = 0;
    /// Writes a unit as it fits the numbers.
    virtual void WriteUnit(std::u16string_view word, const STokenRequest& request, std::u16string& text) = 0;
    /// Rounds the measure as its numbers need it. Answers whether that changes them.
    virtual bool Carry() { return false; }

    double value = 0.0;
    std::vector<Number> numbers{};  ///< that the format writes, in their order
};

// The tokens of all words of a measure's format.
CLngTokenPtr MakeNumberWord(const STokenCreateArgs& args);
CLngTokenPtr MakeUnitWord(const STokenCreateArgs& args);

/// Limits the decimals for which a phrase or a style asks.
inline uint32_t LimitDecimals(int32_t decimals) {
    return static_cast<uint32_t>(std::clamp(decimals, 0, 30));
}
/// Writes a number with decimals in the thread's locale. Empty for one that rounds to zero or is negative.
std::u16string WriteMeasureNumber(double value, uint32_t decimals);
/// Rounds a number as WriteMeasureNumber does.
double RoundMeasure(double value, uint32_t decimals);

/// Writes a measure that has no numbers yet. Which ones the format writes, other words of it may choose.
void WriteMeasure(const CLngTokenI& format, SMeasure& measure, const STokenRequest& request,
                  std::u16string& text);

/// The formats of a word that writes distances or durations: the standard one, and one for less than a
/// threshold.
struct SThresholdFormat {
    /// `words` are those that the formats may use besides the usual ones. kXJNotSupported when the style or
    /// the language does not give all that is needed.
    SThresholdFormat(const STokenCreateArgs& args, TokenKeywords words);

    const CLngTokenI& Choose(double value, double least) const {
        return below && least > value ? *below : *standard;
    }

    CLngTokenPtr standard;
    CLngTokenPtr below{};  ///< for less than the threshold; null where the standard one serves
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
