#include "directions/phrases/measure_format.h"

#include <algorithm>
#include <cmath>

#include "directions/phrases/expression.h"
#include "framework/object/error.h"
#include "framework/text/number_text.h"

namespace {

void FindNumbers(const CLngExpressionTokenI& expression, TokenKeywords words,
                 std::vector<SMeasureFormat::Number>& numbers) {
    using enum CLngExpressionTokenI::Kind;
    const auto word = std::ranges::find(words, expression.text, &STokenKeyword::name);
    if (expression.kind == token && word != words.end()) {
        int64_t decimals = 0;
        for (const CLngExpressionTokenI& parameter : expression.parameters)
            if (parameter.kind == number) decimals = StrToInt64(parameter.text);
        numbers.push_back({word->name, static_cast<uint32_t>(std::clamp<int64_t>(decimals, 0, 30))});
    }
    for (const CLngExpressionTokenI& parameter : expression.parameters)
        FindNumbers(parameter, words, numbers);
}

SMeasureFormat CompileFormat(const STokenCreateArgs& args, std::u16string_view id, TokenKeywords words,
                             size_t numberCount) {
    const std::u16string* text = args.setup.language.GetString(id);
    if (!text) ThrowNotSupportedException();
    SMeasureFormat format{.phrase = args.factory.CompileText(*text, words)};
    if (!format.phrase) ThrowNotSupportedException();
    SExpressionError unused;
    FindNumbers(*ParseExpression(*text, unused), words.first(numberCount), format.numbers);
    return format;
}

const std::u16string* FindResource(const CDirConfigTokenI& configured, TokenResourceKey key) {
    const auto found = configured.phrases.find(static_cast<uint32_t>(key));
    return found == configured.phrases.end() ? nullptr : &found->second;
}

}  // namespace

SThresholdFormat::SThresholdFormat(const STokenCreateArgs& args, TokenKeywords words, size_t numberCount) {
    if (!args.configured) ThrowNotSupportedException();
    const std::u16string* standardId = FindResource(*args.configured, TokenResourceKey::standard);
    if (!standardId) throw CArchiveException(CArchiveException::badIndex);
    standard = CompileFormat(args, *standardId, words, numberCount);
    const std::u16string* belowId = FindResource(*args.configured, TokenResourceKey::belowThreshold);
    if (!belowId) return;
    const auto given = args.configured->parameters.find(static_cast<uint32_t>(TokenParam::threshold));
    if (given == args.configured->parameters.end()) throw CArchiveException(CArchiveException::badIndex);
    threshold = ParseDoubleDot(given->second);
    if (args.factory.HasString(*belowId)) below = CompileFormat(args, *belowId, words, numberCount);
}

CLngTokenPtr MakeMeasureWord(const STokenCreateArgs& args) {
    const auto decimals = static_cast<uint32_t>(std::clamp(args.number.value_or(0), 0, 30));
    return MakeToken(
        [word = std::u16string(args.name), decimals](const STokenRequest& request, std::u16string& text) {
            if (!request.measure) ThrowNotSupportedException();
            request.measure->WriteWord(word, decimals, request, text);
            return true;
        });
}

double RoundMeasure(double value, uint32_t decimals) {
    const double scale = std::pow(10.0, decimals);
    return value > 0.5 / scale ? std::round(value * scale) / scale : 0.0;
}

std::u16string WriteMeasureNumber(double value, uint32_t decimals) {
    return RoundMeasure(value, decimals) > 0 ? FormatFixed(value, static_cast<int32_t>(decimals))
                                             : std::u16string();
}

CLngTokenPtr CompileResource(const STokenCreateArgs& args, uint32_t key) {
    if (!args.configured) ThrowNotSupportedException();
    const auto id = args.configured->phrases.find(key);
    if (id == args.configured->phrases.end()) ThrowNotSupportedException();
    return args.factory.GetRequiredString(id->second);
}
