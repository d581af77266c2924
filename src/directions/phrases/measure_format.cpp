/*
 * Writes a distance or a duration through a format whose units may depend on numbers that come
 * later in the text. WriteMeasure runs the format once with a draft that hands its words on to the
 * real measure and notes the numbers, then lets the measure carry. If that changes a number, or a
 * number came behind a unit, the text is cut back and the format runs again on the measure itself.
 * Number and unit words find the measure in the request and throw where it has none.
 */
#include "directions/phrases/measure_format.h"

#include <cmath>

#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"

namespace {

/// Stands in for a measure, to learn its numbers while they are written.
class MeasureDraft final : public SMeasure {
public:
    explicit MeasureDraft(SMeasure& measure) : measure_(measure) { value = measure.value; }

    std::u16string WriteNumber(std::u16string_view word, uint32_t decimals) override {
        // Once a unit is written its flag stays set, so a later number spoils the draft: "number,
        // unit" keeps it, while "unit, number" and "number, unit, number" do not.
        isRight_ = !hasUnits_;
        measure_.numbers.push_back({word, decimals});
        return measure_.WriteNumber(word, decimals);
    }
    void WriteUnit(std::u16string_view word, const STokenRequest& request, std::u16string& text) override {
        hasUnits_ = true;
        measure_.WriteUnit(word, request, text);
    }

    /// Whether no unit was written before its numbers were known.
    bool IsRight() const { return isRight_; }

private:
    SMeasure& measure_;
    bool hasUnits_ = false;
    bool isRight_ = true;
};

}  // namespace

SThresholdFormat::SThresholdFormat(const STokenCreateArgs& args, TokenKeywords words) {
    const CDirConfigTokenI& configured = args.GetConfigured();
    const std::u16string& standardId =
        args.Expect(configured.FindPhrase(TokenResourceKey::standard), u"the resource \"Standard\"");
    standard = args.factory.GetRequiredString(standardId, words);
    const std::u16string* belowId = configured.FindPhrase(TokenResourceKey::belowThreshold);
    if (!belowId) {
        // A threshold without its phrase is reported but does not fail the word, since the
        // standard format is already set and serves for every value.
        if (configured.FindParameter(TokenParam::threshold))
            ReportError(args.name, u"A \"Threshold\" needs the resource \"BelowThreshold\"");
        return;
    }
    const std::u16string& given =
        args.Expect(configured.FindParameter(TokenParam::threshold), u"the parameter \"Threshold\"");
    threshold = ReadStyleNumber(given, args.name);
    // An id for which the factory has no string leaves `below` null, and Choose then answers the
    // standard format.
    if (args.factory.HasString(*belowId)) below = args.factory.GetRequiredString(*belowId, words);
}

CLngTokenPtr MakeNumberWord(const STokenCreateArgs& args) {
    return MakeToken([word = std::u16string(args.name), decimals = LimitDecimals(args.number.value_or(0))](
                         const STokenRequest& request, std::u16string& text) {
        if (!request.measure) ThrowNotSupportedException();
        text += request.measure->WriteNumber(word, decimals);
    });
}

CLngTokenPtr MakeUnitWord(const STokenCreateArgs& args) {
    return MakeToken([word = std::u16string(args.name)](const STokenRequest& request, std::u16string& text) {
        if (!request.measure) ThrowNotSupportedException();
        request.measure->WriteUnit(word, request, text);
    });
}

void WriteMeasure(const CLngTokenI& format, SMeasure& measure, const STokenRequest& request,
                  std::u16string& text) {
    // Most formats write units behind their numbers, so that the draft stands.
    const size_t start = text.size();
    // The draft works on a copy of the maneuver, so that a discarded draft leaves the caller's one
    // untouched for the second run.
    std::optional<ManeuverType> maneuver = request.maneuver;
    MeasureDraft draft(measure);
    format.Evaluate(
        {.context = request.context, .effort = request.effort, .maneuver = maneuver, .measure = &draft},
        text);
    // Carry stands first because it also rounds the measure for the second run. Behind IsRight it
    // would be skipped for a format that puts a unit before a number.
    if (!measure.Carry() && draft.IsRight()) {
        request.maneuver = maneuver;
        return;
    }
    text.resize(start);
    format.Evaluate(request.With(measure), text);
}

double RoundMeasure(double value, uint32_t decimals) {
    // With one decimal the scale is 10 and the limit 0.05, so 0.05 gives 0 and 0.26 gives
    // rint(2.6) / 10 = 0.3. Negative values fail the comparison and give 0 as well.
    const double scale = std::pow(10.0, decimals);
    return value > 0.5 / scale ? std::rint(value * scale) / scale : 0.0;
}

std::u16string WriteMeasureNumber(double value, uint32_t decimals) {
    return RoundMeasure(value, decimals) > 0 ? FormatFixed(value, static_cast<int32_t>(decimals))
                                             : std::u16string();
}

CLngTokenPtr CompileUnitForm(CLngTokenFactoryIm& factory, std::u16string_view unit,
                             const std::map<UnitForm, std::u16string>& phrases, UnitForm form) {
    if (const auto id = phrases.find(form); id != phrases.end()) return factory.GetRequiredString(id->second);
    ReportError(unit, std::u16string(u"This unit lacks the resource \"").append(GetWord(form)).append(u"\""));
    return factory.StandIn();
}

CLngTokenPtr CompileResource(const STokenCreateArgs& args, TokenResourceKey key) {
    return args.factory.GetRequiredString(args.Expect(args.GetConfigured().FindPhrase(key), u"a resource"));
}
