/*
 * Turns the text of a rule into a function by recursive descent. CompileRule makes a CRuleParser
 * for one text, whose Read methods call each other from the weakest sign to the strongest: Or,
 * And, Not, then brackets, which start again at Or. They share rest_, the part not read yet, from
 * which the Take methods cut what they recognise. Facts and conditions are looked up during this
 * reading, so evaluation only calls the nested functions. Text that cannot be read ends in Fail,
 * which throws.
 */
#include "directions/rules/rule.h"

#include <algorithm>
#include <vector>

#include <unicode/uchar.h>

#include "directions/rules/conditions.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"

namespace {

/// Reads a rule as it is built: terms between "Or", in each of them terms between "And", and so on.
class CRuleParser {
public:
    CRuleParser(std::u16string_view text, const SRuleSources& sources)
        : text_(text), rest_(text), sources_(sources) {}

    CRule Parse() {
        CRule rule = ReadRule();
        if (!rest_.empty()) Fail(rest_);
        return rule;
    }

private:
    CRule ReadRule() {
        return ReadTerms<true>(u"Or ", [this] { return ReadAndTerm(); });
    }
    CRule ReadAndTerm() {
        return ReadTerms<false>(u"And ", [this] { return ReadNotTerm(); });
    }
    /// The first term that answers `decisive` decides, and those behind it are not asked.
    template <bool decisive>
    CRule ReadTerms(std::u16string_view sign, auto readTerm) {
        std::vector<CRule> terms;
        do {
            terms.push_back(readTerm());
        } while (TakeSign(sign));
        if (terms.size() == 1) return std::move(terms.front());
        // Or passes true for `decisive`, And passes false. With terms that give false, true,
        // false, Or asks two and returns true, while And asks one and returns false. When no term
        // decides, Or gives false and And gives true.
        return [terms = std::move(terms)](const SRuleEvalContext& context) {
            for (const CRule& term : terms)
                if (term(context) == decisive) return decisive;
            return !decisive;
        };
    }
    CRule ReadNotTerm() {
        // The blank belongs to the sign, so a name that merely begins with these letters stays a
        // name. Only one Not is taken here; a second needs brackets, as in Not (Not @A).
        if (TakeSign(u"Not ")) return std::not_fn(ReadOperand());
        return ReadOperand();
    }
    CRule ReadOperand() {
        if (!TakeSign(u"(")) return ReadCondition();
        // Each level takes some of the host's stack, here and whenever the rule is evaluated.
        constexpr uint32_t kDeepest = 100;
        // Counts the brackets that are open now: 100 may lie within each other, and the next one
        // is refused. Those side by side do not add up, as each is subtracted when it closes.
        if (++depth_ > kDeepest) Fail(u"(", u" lies within too many others");
        CRule rule = ReadRule();
        if (!TakeSign(u")")) Fail(rest_);
        --depth_;
        return rule;
    }

    /// A fact such as @Intersection, or a call such as checkRange(LENGTH, 1, 2).
    CRule ReadCondition() {
        const std::u16string_view start = rest_;
        const bool isFact = Take(u"@");
        CRule condition;
        try {
            const std::u16string_view name = TakeName();
            condition = isFact ? CreateFactReference(name, sources_)
                               : CreateCondition(name, TakeArguments(), sources_);
            // An empty function stands for a condition that can never hold. Calling it would throw
            // std::bad_function_call, so one that returns false takes its place, and under Not it
            // gives true.
            if (!condition) {
                ReportError(sources_.owner, Complain(start, u" never holds"));
                condition = [](const SRuleEvalContext&) { return false; };
            }
        } catch (const CNotSupportedException&) {
            if (!isFact) Fail(start);
            Fail(start, sources_.facts ? u" is none of the <Facts>," : u" cannot be used by another fact,");
        } catch (const CXJExceptionEx& missing) {
            Fail(start,
                 u" needs the attribute " + missing.source + u", which <Attributes> or the network lacks,");
        }
        constexpr size_t kLongest = 126;
        // The @ does not count, so @Intersection has 12 characters; 126 pass and 127 fail. Blanks
        // between arguments count too.
        if (start.size() - rest_.size() - isFact > kLongest) Fail(start);
        return condition;
    }
    std::u16string_view TakeName() {
        if (rest_.empty() || !u_isalpha(rest_.front())) ThrowNotSupportedException();
        return TakeWhile([](char16_t unit) { return u_isalnum(unit) || unit == u'_'; });
    }
    // Gives views into the rule's text. "()" is a call without arguments, but a word must follow
    // each comma. Words hold letters, digits, _ and -, so -5 is read while 1.5 fails at the point.
    std::vector<std::u16string_view> TakeArguments() {
        const auto isBlank = [](char16_t unit) { return unit == u' '; };
        const auto isWordPart = [](char16_t unit) { return u_isalnum(unit) || unit == u'_' || unit == u'-'; };
        std::vector<std::u16string_view> arguments;
        if (!Take(u"(")) ThrowNotSupportedException();
        TakeWhile(isBlank);
        if (Take(u")")) return arguments;
        do {
            TakeWhile(isBlank);
            arguments.push_back(TakeWhile(isWordPart));
            if (arguments.back().empty()) ThrowNotSupportedException();
            TakeWhile(isBlank);
        } while (Take(u","));
        if (!Take(u")")) ThrowNotSupportedException();
        return arguments;
    }

    std::u16string_view TakeWhile(auto belongs) {
        const std::u16string_view start = rest_;
        rest_.remove_prefix(static_cast<size_t>(std::ranges::find_if_not(rest_, belongs) - rest_.begin()));
        return start.substr(0, start.size() - rest_.size());
    }
    bool Take(std::u16string_view word) {
        if (!rest_.starts_with(word)) return false;
        rest_.remove_prefix(word.size());
        return true;
    }
    /// The same behind white space, which is gone in any case.
    bool TakeSign(std::u16string_view sign) {
        rest_ = StrTrimLeft(rest_);
        return Take(sign);
    }

    [[noreturn]] void Fail(std::u16string_view place,
                           std::u16string_view complaint = u" cannot be read") const {
        ThrowXJException(kXJNotSupported, sources_.owner, Complain(place, complaint));
    }
    std::u16string Complain(std::u16string_view place, std::u16string_view complaint) const {
        std::u16string message(place.empty() ? u"The end" : u"\"");
        if (!place.empty()) message.append(GetFirstWord(place)).append(u"\"");
        return message.append(complaint).append(u" in the rule \"").append(text_).append(u"\"");
    }
    /// Up to a blank, or to the end of a call.
    static std::u16string_view GetFirstWord(std::u16string_view text) {
        // In "checkRange(LENGTH, 1, 2) And" the bracket comes before a blank, so the cut is behind
        // ")" and keeps the blanks inside. Without a ")" all of the text is quoted.
        const size_t end = text.find_first_of(u" (");
        if (end == text.npos || text[end] == u' ') return text.substr(0, end);
        return text.substr(0, std::min(text.find(u')', end), text.size() - 1) + 1);
    }

    std::u16string_view text_;
    std::u16string_view rest_;  ///< of the text
    const SRuleSources& sources_;
    uint32_t depth_ = 0;  ///< of brackets
};

}  // namespace

CRule CompileRule(std::u16string_view text, const SRuleSources& sources) {
    return CRuleParser(text, sources).Parse();
}
