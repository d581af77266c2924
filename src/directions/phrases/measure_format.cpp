#include "directions/phrases/measure_format.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "directions/phrases/expression.h"
#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

/// Finds the numbers in a phrase that has been compiled without errors.
class NumberFinder {
public:
    NumberFinder(const CDirConfigResourceI& language, TokenKeywords words)
        : language_(language), words_(words) {}

    std::vector<SMeasureFormat::Number> Find(std::u16string_view id) {
        SearchPhrase(id);
        return std::move(numbers_);
    }

private:
    void SearchPhrase(std::u16string_view id) {
        const std::u16string* phrase = language_.GetString(id);
        SExpressionError unused;
        if (phrase && read_.insert(phrase).second) Search(ParseExpression(*phrase, unused).value());
    }
    void Search(const CLngExpressionTokenI& term) {
        using enum CLngExpressionTokenI::Kind;
        const auto word = std::ranges::find(words_, term.text, &STokenKeyword::name);
        if (term.kind == token && word != words_.end()) {
            int32_t decimals = 0;
            for (const CLngExpressionTokenI& parameter : term.parameters)
                if (parameter.kind == number) decimals = platform::ParseInt32(parameter.text);
            numbers_.push_back({word->name, LimitDecimals(decimals)});
        }
        if (term.kind == variable && term.parameters.empty()) SearchPhrase(term.text);
        for (const CLngExpressionTokenI& parameter : term.parameters)
            Search(parameter);
    }

    const CDirConfigResourceI& language_;
    TokenKeywords words_;
    std::vector<SMeasureFormat::Number> numbers_{};
    std::set<const std::u16string*> read_{};  ///< phrases whose numbers are known
};

SMeasureFormat CompileFormat(const STokenCreateArgs& args, std::u16string_view id, TokenKeywords words,
                             size_t numberCount) {
    CLngTokenPtr phrase = args.factory.GetRequiredString(id, words);
    NumberFinder numbers(args.setup.language, words.first(numberCount));
    return {std::move(phrase), numbers.Find(id)};
}

}  // namespace

SThresholdFormat::SThresholdFormat(const STokenCreateArgs& args, TokenKeywords words, size_t numberCount) {
    const CDirConfigTokenI& configured = args.GetConfigured();
    const std::u16string& standardId =
        args.Expect(configured.FindPhrase(TokenResourceKey::standard), u"the resource \"Standard\"");
    standard = CompileFormat(args, standardId, words, numberCount);
    const std::u16string* belowId = configured.FindPhrase(TokenResourceKey::belowThreshold);
    if (!belowId) {
        if (configured.FindParameter(TokenParam::threshold))
            ReportError(args.name, u"A \"Threshold\" needs the resource \"BelowThreshold\"");
        return;
    }
    const std::u16string& given =
        args.Expect(configured.FindParameter(TokenParam::threshold), u"the parameter \"Threshold\"");
    threshold = ReadStyleNumber(given, args.name);
    if (args.factory.HasString(*belowId)) below = CompileFormat(args, *belowId, words, numberCount);
}

CLngTokenPtr MakeMeasureWord(const STokenCreateArgs& args) {
    return MakeToken([word = std::u16string(args.name), decimals = LimitDecimals(args.number.value_or(0))](
                         const STokenRequest& request, std::u16string& text) {
        if (!request.measure) ThrowNotSupportedException();
        request.measure->WriteWord(word, decimals, request, text);
        return true;
    });
}

double RoundMeasure(double value, uint32_t decimals) {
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
