#include "directions/rules/rule.h"

#include <algorithm>

#include <unicode/uchar.h>

#include "directions/rules/conditions.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"

bool CRule::Evaluate(const SRuleEvalContext& context) const {
    uint32_t step = 0;
    while (step < steps_.size())
        step = steps_[step].next[steps_[step].condition(context)];
    return step == kHolds;
}

/// Compiles a rule while it reads the text. An operand is a run of steps, some of which end the rule, as the
/// rest of it cannot change the answer. When an operator follows, those that do not decide it are sent on to
/// its other operand.
class CRuleParser {
public:
    CRuleParser(std::u16string_view text, const SRuleSources& sources)
        : text_(text), rest_(StrTrimLeft(text)), sources_(sources) {}

    CRule Parse() {
        for (bool needsOperand = true; needsOperand || !rest_.empty(); rest_ = StrTrimLeft(rest_))
            needsOperand = needsOperand ? ReadOperand() : ReadOperator();
        Reduce(Operator::either);
        if (operators_.size() > 1) Fail(rest_);
        return std::move(rule_);
    }

private:
    /// In the order in which they bind, the loosest first.
    enum class Operator : uint8_t { open, either, both, negation };
    struct Pending {
        Operator sign;
        uint32_t operand;  ///< the first step behind it
    };

    // Both answer whether an operand must follow.
    bool ReadOperand() {
        const std::u16string_view start = rest_;
        if (Take(u"(")) return Push(Operator::open);
        if (!Take(u"Not ")) return ReadCondition();
        if (operators_.back().sign == Operator::negation) Fail(start);
        return Push(Operator::negation);
    }
    bool ReadOperator() {
        const std::u16string_view start = rest_;
        if (Take(u")")) {
            Reduce(Operator::either);
            if (operators_.size() == 1) Fail(start);
            operators_.pop_back();
            return false;
        }
        const Operator sign = Take(u"And ") ? Operator::both : Operator::either;
        if (sign == Operator::either && !Take(u"Or ")) Fail(start);
        Reduce(sign);
        return Push(sign);
    }

    bool Push(Operator sign) {
        operators_.push_back({sign, static_cast<uint32_t>(rule_.steps_.size())});
        return true;
    }

    /// Completes the operators that bind at least as tightly as this one.
    void Reduce(Operator loosest) {
        while (operators_.back().sign >= loosest) {
            const auto [sign, operand] = operators_.back();
            operators_.pop_back();
            const std::span steps(rule_.steps_);
            if (sign == Operator::negation) {
                for (CRule::Step& step : steps.subspan(operand))
                    for (uint32_t& next : step.next)
                        if (next >= CRule::kFails) next ^= 1;
                continue;
            }
            const uint32_t undecided = sign == Operator::both ? CRule::kHolds : CRule::kFails;
            const uint32_t left = operators_.back().operand;
            for (CRule::Step& step : steps.subspan(left, operand - left))
                std::ranges::replace(step.next, undecided, operand);
        }
    }

    /// A fact such as @Intersection, or a call such as checkRange(LENGTH, 1, 2).
    bool ReadCondition() {
        const std::u16string_view start = rest_;
        const bool isFact = Take(u"@");
        try {
            const std::u16string_view name = TakeName();
            SRuleCondition condition = isFact ? CreateFactReference(name, sources_)
                                              : CreateCondition(name, TakeArguments(), sources_);
            if (!condition) {
                ReportError(sources_.owner, Complain(start, u" never holds"));
                condition = [](const SRuleEvalContext&) { return false; };
            }
            rule_.steps_.push_back({std::move(condition)});
        } catch (const CNotSupportedException&) {
            if (!isFact) Fail(start);
            Fail(start, sources_.facts ? u" is none of the <Facts>," : u" cannot be used by another fact,");
        } catch (const CXJExceptionEx& missing) {
            Fail(start,
                 u" needs the attribute " + missing.source + u", which <Attributes> or the network lacks,");
        }
        constexpr size_t kLongest = 126;
        if (start.size() - rest_.size() - isFact > kLongest) Fail(start);
        return false;
    }
    std::u16string_view TakeName() {
        if (rest_.empty() || !u_isalpha(rest_.front())) ThrowNotSupportedException();
        return TakeWhile([](char16_t unit) { return u_isalnum(unit) || unit == u'_'; });
    }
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
        const size_t end = text.find_first_of(u" (");
        if (end == text.npos || text[end] == u' ') return text.substr(0, end);
        return text.substr(0, std::min(text.find(u')', end), text.size() - 1) + 1);
    }

    std::u16string_view text_;
    std::u16string_view rest_;  ///< of the text
    const SRuleSources& sources_;
    CRule rule_{};
    std::vector<Pending> operators_{{Operator::open, 0}};
};

CRule CompileRule(std::u16string_view text, const SRuleSources& sources) {
    return CRuleParser(text, sources).Parse();
}
