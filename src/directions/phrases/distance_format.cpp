/*
 * Writes distances with their units for the words of a distance format. Construction compiles the
 * base unit of the setup and the ranges that the style gives for it. For each distance, `Write`
 * then picks a range, converts the miles to its unit and fills an `SDistance`, which
 * `WriteMeasure` receives together with the chosen format. That object answers for the numbers and
 * the unit words, so both work from the same value, threshold and decimals.
 */
#include <algorithm>
#include <map>

#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "directions/settings/style_number.h"
#include "framework/object/error.h"

namespace {

// The number words share one maker and the unit words another. Which number or form is meant is
// decided by name in `SDistance`, so a new word here needs a branch there too.
constexpr STokenKeyword kWords[] = {
    {u"Distance", MakeNumberWord},
    {u"MinDistance", MakeNumberWord},
    {u"DistanceUnits", MakeUnitWord},
    {u"DistanceUnitsSingle", MakeUnitWord},
    {u"DistanceUnitsMultiple", MakeUnitWord},
    {u"DistanceUnitsAuto", MakeUnitWord},
};
constexpr std::u16string_view kUnitSwitch = u"UnitSwitch";

// A unit compiled for use: the factor that converts miles to it, and its name in the forms that
// the unit words ask for.
struct SUnitForms {
    double ratio;  ///< units in a mile
    CLngTokenPtr singular;
    CLngTokenPtr plural;
    CLngTokenPtr neutral;
};

/// A range of lengths that has a unit of its own.
struct SRange {
    // The lower bound belongs to the range and the upper one does not, so with ranges 0 to 0.5 and
    // 0.5 to 2 the value 0.5 falls only in the second. A missing bound leaves that side open.
    bool Holds(double value) const { return (!from || value >= *from) && (!to || value < *to); }

    std::optional<double> from;
    std::optional<double> to;
    SUnitForms unit;
    // A style must give them only for ranges that are used.
    std::optional<double> threshold;
    std::optional<uint32_t> decimals;
};

// One distance while it is being written. It points to a unit and perhaps a range of the format,
// so it must not outlive that format.
struct SDistance final : SMeasure {
    std::u16string WriteNumber(std::u16string_view word, uint32_t decimals) override {
        return WriteMeasureNumber(GetNumber(word), GetDecimals(decimals));
    }
    void WriteUnit(std::u16string_view word, const STokenRequest& request, std::u16string& text) override {
        const std::optional<double> written = FindWritten();
        // When every number of the format rounds to nothing, the unit is left out as well.
        if (!written) return;
        // The automatic form is singular below this limit: 0.5 and 1.0 take the singular, 1.1 and
        // 2.0 the plural.
        constexpr double kMaxOfOne = 1.1;
        const CLngTokenPtr& form = word == u"DistanceUnits"           ? unit->neutral
                                   : word == u"DistanceUnitsSingle"   ? unit->singular
                                   : word == u"DistanceUnitsMultiple" ? unit->plural
                                   : *written < kMaxOfOne             ? unit->singular
                                                                      : unit->plural;
        form->Evaluate(request, text);
    }

    // Each word other than "Distance" gets the threshold, which is how "MinDistance" is served.
    double GetNumber(std::u16string_view word) const { return word == u"Distance" ? value : threshold; }
    /// A range sets the decimals of all numbers. Outside the ranges, each number has its own.
    uint32_t GetDecimals(uint32_t ownDecimals) const { return range ? *range->decimals : ownDecimals; }

    /// The number that makes the unit singular or plural: the first that the format writes. None when all are
    /// too small to be written.
    std::optional<double> FindWritten() const {
        // A format with unit words alone has no written number to go by, so the unrounded value
        // decides.
        if (numbers.empty()) return value;
        for (const auto& [word, decimals] : numbers) {
            // Rounded with the decimals that `WriteNumber` would use, so the unit agrees with the
            // visible digits. With one decimal, 0.04 becomes 0.0 and the next number is tried.
            const double number = RoundMeasure(GetNumber(word), GetDecimals(decimals));
            if (number > 0) return number;
        }
        return std::nullopt;
    }

    const SUnitForms* unit = nullptr;
    const SRange* range = nullptr;  ///< null when none holds the distance
    double threshold = 0.0;
};

class CDistanceFormatToken {
public:
    explicit CDistanceFormatToken(const STokenCreateArgs& args)
        : format_(args, kWords), base_(CompileUnit(args, args.setup.distanceUnit)) {
        const auto& switches = args.setup.style.formatting.unitSwitches;
        const auto ranges = switches.find(args.setup.distanceUnit);
        // Without ranges for this unit, each distance is written in the base unit.
        if (ranges == switches.end()) return;
        for (const CDirConfigRangeI& range : ranges->second) {
            // Gives the converted parameter of the range, or none when the style leaves it out.
            const auto read = [&](RangeParam parameter, auto convert) {
                const auto found = range.parameters.find(parameter);
                return found == range.parameters.end() ? std::nullopt : std::optional(convert(found->second));
            };
            DistanceUnit unit{};
            // Returns whether the word is known and stores the unit on the side, so this must run
            // before `CompileUnit` takes `unit` below.
            const auto readUnit = [&](const std::u16string& word) { return ReadWord(word, unit); };
            const auto readDecimals = [](const std::u16string& text) {
                return LimitDecimals(ReadStyleInteger(text, kUnitSwitch));
            };
            const auto readNumber = [](const std::u16string& text) {
                return ReadStyleNumber(text, kUnitSwitch);
            };
            // A missing parameter and an unknown word both end up false here.
            if (!read(RangeParam::displayUnit, readUnit).value_or(false))
                args.FailWithout(u"a known \"DisplayUnit\"");
            ranges_.push_back({.from = range.from,
                               .to = range.to,
                               .unit = CompileUnit(args, unit),
                               .threshold = read(RangeParam::threshold, readNumber),
                               .decimals = read(RangeParam::decimalPlaces, readDecimals)});
        }
    }

    void Write(double miles, const STokenRequest& request, std::u16string& text) const {
        SDistance distance;
        // Ranges are bounded in the base unit, so the distance is converted to that first, to find
        // its range.
        distance.value = miles * base_.ratio;
        distance.threshold = format_.threshold;
        distance.unit = &base_;
        // Where ranges overlap, the first in the style's order wins.
        const auto range =
            std::ranges::find_if(ranges_, [&](const SRange& r) { return r.Holds(distance.value); });
        if (range != ranges_.end()) {
            // Checked on use rather than in the constructor, so that a style with an incomplete
            // range works until a distance falls into it. `GetDecimals` relies on this check when
            // it dereferences the decimals.
            Require(range->threshold && range->decimals, kXJNotSupported, kUnitSwitch,
                    u"A range lacks its threshold or its decimal places");
            distance.range = &*range;
            distance.unit = &range->unit;
            // Converted from the miles again, not from the base value. With miles as base and a
            // range in a unit of ratio 5280, 0.05 is looked up as 0.05 and written as 264.
            distance.value = miles * range->unit.ratio;
            distance.threshold = *range->threshold;
        }
        // Value and threshold are both in the final unit by now, so the choice compares like with
        // like.
        WriteMeasure(format_.Choose(distance.value, distance.threshold), distance, request, text);
    }

private:
    // Compiles all forms at once. A unit that the style does not define goes to `Expect` as null.
    static SUnitForms CompileUnit(const STokenCreateArgs& args, DistanceUnit unit) {
        const auto& units = args.setup.style.formatting.distanceUnits;
        const auto found = units.find(unit);
        const std::u16string_view name = GetWord(unit);
        const CDirConfigUnitI& configured = args.Expect(found == units.end() ? nullptr : &found->second,
                                                        std::u16string(u"the unit ").append(name));
        const auto compile = [&](UnitForm form) {
            return CompileUnitForm(args.factory, name, configured.phrases, form);
        };
        return {configured.ratio, compile(UnitForm::singular), compile(UnitForm::plural),
                compile(UnitForm::neutral)};
    }

    SThresholdFormat format_;
    SUnitForms base_;
    std::vector<SRange> ranges_{};
};

}  // namespace

TokenKeywords GetDistanceFormatWords() {
    return kWords;
}

MeasureWriter MakeDistanceFormat(const STokenCreateArgs& args) {
    // Copies of the writer share one compiled format.
    return [format = std::make_shared<const CDistanceFormatToken>(args)](
               double miles, const STokenRequest& request, std::u16string& text) {
        format->Write(miles, request, text);
    };
}
