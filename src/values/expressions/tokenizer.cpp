#include "values/expressions/tokenizer.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <map>

#include "framework/text/compare.h"
#include "platform/number.h"
#include "values/expressions/date_seconds.h"

namespace expressions {

namespace {

// Room for a list of 100,000 numbers, far above any other expression; it bounds the time and memory that a
// damaged or hostile text can take.
constexpr size_t kMaxTextUnits = 2'000'000;

struct SOperator {
    std::u16string_view text;
    Op op;
    uint8_t priority;
    TokenClass tokenClass;
};

// The first row that fits the text wins. A word needs no end: "order" reads as OR and "der", so a name that
// begins with one of these words must be quoted.
constexpr SOperator kOperators[] = {
    {u"(", Op::openParenthesis, 0, TokenClass::openParenthesis},
    {u")", Op::closeParenthesis, 1, TokenClass::closeParenthesis},
    {u",", Op::comma, 2, TokenClass::comma},
    {u"or", Op::logicalOr, 3, TokenClass::logical},
    {u"and", Op::logicalAnd, 4, TokenClass::logical},
    {u"not", Op::logicalNot, 5, TokenClass::negation},
    {u"=", Op::equal, 6, TokenClass::comparison},
    {u"<>", Op::notEqual, 6, TokenClass::comparison},
    {u"<=", Op::lessOrEqual, 6, TokenClass::comparison},
    {u">=", Op::greaterOrEqual, 6, TokenClass::comparison},
    {u"<", Op::less, 6, TokenClass::comparison},
    {u">", Op::greater, 6, TokenClass::comparison},
    {u"like", Op::like, 6, TokenClass::comparison},
    {u"between", Op::between, 6, TokenClass::comparison},
    {u"is", Op::is, 6, TokenClass::comparison},
    {u"+", Op::add, 7, TokenClass::arithmetic},
    {u"-", Op::subtract, 7, TokenClass::arithmetic},
    {u"*", Op::multiply, 8, TokenClass::arithmetic},
    {u"/", Op::divide, 8, TokenClass::arithmetic},
    {u"|", Op::bitOr, 9, TokenClass::arithmetic},
    {u"^", Op::bitXor, 9, TokenClass::arithmetic},
    {u"&", Op::bitAnd, 10, TokenClass::arithmetic},
    {u"~", Op::complement, 11, TokenClass::unary},
    {u"TRUE", Op::constant, 12, TokenClass::truth},
    {u"FALSE", Op::constant, 12, TokenClass::truth},
    {u"NULL", Op::null, 12, TokenClass::operand},
    {u"CURRENT_DATE", Op::constant, 12, TokenClass::operand},
};
constexpr uint8_t kUnaryPriority = 11;

struct SFunction {
    std::u16string_view name;
    Function function;
};

constexpr SFunction kFunctions[] = {
    {u"ShiftLeft", Function::shiftLeft},
    {u"ShiftRight", Function::shiftRight},
    {u"MinorBits", Function::minorBits},
    {u"MajorBits", Function::majorBits},
    {u"StrLeft", Function::strLeft},
    {u"StrRight", Function::strRight},
    {u"StrMid", Function::strMid},
    {u"TrimLeadSp", Function::trimLeadSp},
    {u"TrimTailSp", Function::trimTailSp},
    {u"TrimAllSp", Function::trimAllSp},
    {u"MakeUpper", Function::upper},
    {u"MakeLower", Function::lower},
    {u"UPPER", Function::upper},
    {u"LOWER", Function::lower},
    {u"StrToInt", Function::strToInt},
    {u"CharCode", Function::charCode},
    {u"FixSL", Function::fixSL},
    {u"VarSL", Function::varSL},
    {u"Sndx", Function::sndx},
    {u"SndxFix", Function::sndxFix},
    {u"Hash32", Function::hash32},
    {u"Hash64", Function::hash64},
    {u"HashedSndx32", Function::hashedSndx32},
    {u"HashedSndx64", Function::hashedSndx64},
    {u"IsEqualUncertain", Function::isEqualUncertain},
    {u"House", Function::house},
    {u"HouseRange", Function::houseRange},
    {u"PostalCode", Function::postalCode},
    {u"Combine", Function::combine},
    {u"ExcludeSpaces", Function::excludeSpaces},
    {u"CHAR_LENGTH", Function::charLength},
    {u"CONCAT", Function::concat},
    {u"SUBSTRING", Function::substring},
    {u"ABS", Function::abs},
    {u"ACOS", Function::acos},
    {u"ASIN", Function::asin},
    {u"ATAN", Function::atan},
    {u"CEILING", Function::ceiling},
    {u"COS", Function::cos},
    {u"FLOOR", Function::floor},
    {u"LOG", Function::log},
    {u"LOG10", Function::log10},
    {u"MOD", Function::mod},
    {u"POWER", Function::power},
    {u"ROUND", Function::round},
    {u"SIGN", Function::sign},
    {u"SIN", Function::sin},
    {u"TAN", Function::tan},
    {u"TRUNCATE", Function::truncate},
    {u"IN", Function::in},
};

constexpr uint32_t SetOf(std::initializer_list<TokenClass> classes) {
    uint32_t set = 0;
    for (TokenClass each : classes)
        set |= 1u << static_cast<uint32_t>(each);
    return set;
}

/// The classes that may follow a class; indexed by it.
constexpr auto kFollowers = [] {
    using enum TokenClass;
    const uint32_t afterOperand = SetOf({closeParenthesis, comma, logical, end});
    const uint32_t beforeOperand = SetOf({operand, openParenthesis, unary});
    const uint32_t beforeTruth = SetOf({truth, operand, openParenthesis, negation});
    std::array<uint32_t, 10> followers{};
    const auto set = [&](TokenClass each, uint32_t allowed) {
        followers[static_cast<size_t>(each)] = allowed;
    };
    set(truth, afterOperand);
    // Two operands in a row: a name and IN, or IS and NULL. ToProgram refuses all others.
    set(operand, afterOperand | SetOf({operand, openParenthesis, arithmetic, comparison}));
    set(openParenthesis, beforeTruth | SetOf({closeParenthesis, unary}));
    set(closeParenthesis, afterOperand | SetOf({operand, arithmetic, comparison}));
    set(comma, beforeTruth | SetOf({unary}));
    set(negation, beforeTruth);
    set(logical, beforeTruth | SetOf({unary}));
    set(unary, beforeOperand);
    set(arithmetic, beforeOperand);
    set(comparison, beforeOperand);
    return followers;
}();

constexpr bool IsDigit(char16_t unit) {
    return unit >= u'0' && unit <= u'9';
}
constexpr bool IsLetter(char16_t unit) {
    return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
}

size_t IdentifierUnits(std::u16string_view text) {
    if (text.empty() || !(IsLetter(text[0]) || text[0] == u'_' || text[0] == u'$')) return 0;
    size_t units = 1;
    while (units < text.size() && (IsLetter(text[units]) || IsDigit(text[units]) || text[units] == u'_'))
        ++units;
    return units;
}

/// Reads a text in quotes and answers the units it takes up, 0 when it is not closed. A backslash takes the
/// meaning from a quote and from another backslash; before anything else it stands for itself. The last unit
/// of an expression can only close.
size_t ReadQuoted(std::u16string_view text, char16_t quote, bool doubledQuotes, std::u16string& content) {
    for (size_t i = 1; i < text.size(); ++i) {
        const char16_t next = i + 2 < text.size() ? text[i + 1] : u'\0';
        const bool escape = text[i] == u'\\' && (next == quote || next == u'\\');
        const bool doubled = doubledQuotes && text[i] == quote && next == quote;
        if (text[i] == quote && !doubled) return i + 1;
        if (escape || doubled) ++i;
        content += text[i];
    }
    return 0;
}

/// Reads the numbers and separators of a date literal, with blanks anywhere between them.
class DateReader {
public:
    explicit DateReader(std::u16string_view text) : rest_(text) {}

    bool Take(char16_t unit) {
        rest_ = StrTrimLeft(rest_);
        if (rest_.empty() || rest_.front() != unit) return false;
        rest_.remove_prefix(1);
        return true;
    }
    bool TakeNumber(uint32_t& value, uint32_t most = std::numeric_limits<uint32_t>::max()) {
        rest_ = StrTrimLeft(rest_);
        if (rest_.empty() || !IsDigit(rest_.front())) return false;
        size_t units = 0;
        value = platform::ParseUInt32(rest_, &units);
        rest_.remove_prefix(units);
        return value <= most;
    }
    std::u16string_view Rest() const { return rest_; }

private:
    std::u16string_view rest_;
};

struct NoCaseLess {
    bool operator()(std::u16string_view a, std::u16string_view b) const { return StrCmpNoCase(a, b) < 0; }
};

class Tokenizer {
public:
    Tokenizer(std::u16string_view text, bool allowComparisons)
        : rest_(StrTrimLeft(text)), allowComparisons_(allowComparisons) {}

    std::optional<STokenList> Run() {
        while (!rest_.empty()) {
            CToken token;
            const size_t units = Match(token);
            if (units == 0) return std::nullopt;
            rest_ = StrTrimLeft(rest_.substr(units));
            Append(std::move(token));
        }
        if (!IsWellFormed()) return std::nullopt;
        return std::move(list_);
    }

private:
    // The matchers answer how many units the token takes up, 0 when it is something else.

    size_t Match(CToken& token) {
        // Functions before operators, else nobody could call IsEqualUncertain: it begins with IS.
        for (const auto matcher :
             {&Tokenizer::ParseFunctionName, &Tokenizer::MatchOperator, &Tokenizer::ParseNumber,
              &Tokenizer::ParseStringConstant, &Tokenizer::ParseDateLiteral, &Tokenizer::ParseOperandName})
            if (const size_t units = (this->*matcher)(token)) return units;
        return 0;
    }

    size_t MatchOperator(CToken& token) {
        const bool atWord = IsLetter(rest_.front());
        for (const SOperator& row : kOperators) {
            const bool word = IsLetter(row.text.front());
            if (word != atWord) continue;
            if (row.tokenClass == TokenClass::comparison && !word && !allowComparisons_) continue;
            if (!(word ? StrBeginsNoCase(rest_, row.text) : rest_.starts_with(row.text))) continue;
            token.op = row.op;
            token.priority = row.priority;
            token.tokenClass = row.tokenClass;
            token.text = row.text;
            if (row.tokenClass == TokenClass::truth)
                token.value = SOperandValue::Truth(row.text == u"TRUE");
            else if (row.op == Op::null)
                token.value = {.type = ValueType::truth, .null = true};
            else if (row.op == Op::constant)
                token.value = {.type = ValueType::date, .integer = TodaySeconds()};
            return row.text.size();
        }
        return 0;
    }

    size_t ParseNumber(CToken& token) {
        std::string number;
        bool decimal = false;
        for (char16_t unit : rest_) {
            if (unit == u'.' ? decimal : !IsDigit(unit)) break;
            decimal |= unit == u'.';
            number += static_cast<char>(unit);
        }
        if (number.empty()) return 0;
        if (decimal) {
            token.value = SOperandValue::Real(platform::ParseDecimal(number));
            if (std::isinf(token.value.real)) return 0;
        } else {
            // Masks in key formulas use all 64 bits.
            uint64_t bits = 0;
            if (std::from_chars(number.data(), number.data() + number.size(), bits).ec != std::errc())
                return 0;
            token.value = SOperandValue::Integer(static_cast<int64_t>(bits));
        }
        token.op = Op::constant;
        token.text = rest_.substr(0, number.size());
        return number.size();
    }

    size_t ParseStringConstant(CToken& token) {
        if (rest_.front() != u'\'') return 0;
        token.op = Op::constant;
        token.value.type = ValueType::text;
        return ReadQuoted(rest_, u'\'', true, token.text);
    }

    size_t ParseDateLiteral(CToken& token) {
        constexpr std::u16string_view kKeyword = u"date";
        if (!StrBeginsNoCase(rest_, kKeyword)) return 0;
        DateReader reader(rest_.substr(kKeyword.size()));
        uint32_t year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
        if (!reader.Take(u'\'') || !reader.TakeNumber(year) || year < 1900 || !reader.Take(u'-') ||
            !reader.TakeNumber(month, 12) || !reader.Take(u'-') || !reader.TakeNumber(day, 31))
            return 0;
        if (!reader.Take(u'\'') &&
            !(reader.TakeNumber(hour, 23) && reader.Take(u':') && reader.TakeNumber(minute, 59) &&
              reader.Take(u':') && reader.TakeNumber(second, 59) && reader.Take(u'\'')))
            return 0;
        const size_t units = rest_.size() - reader.Rest().size();
        token.op = Op::constant;
        token.text = rest_.substr(0, units);
        token.value = {.type = ValueType::date,
                       .integer = DateSeconds(year, month, day) + hour * 3600 + minute * 60 + second};
        return units;
    }

    size_t ParseFunctionName(CToken& token) {
        const std::u16string_view name = rest_.substr(0, IdentifierUnits(rest_));
        if (name.empty()) return 0;
        const auto* found =
            std::find_if(std::begin(kFunctions), std::end(kFunctions),
                         [&](const SFunction& row) { return StrEqualNoCase(row.name, name); });
        if (found == std::end(kFunctions)) return 0;
        token.op = Op::function;
        token.function = found->function;
        token.text = name;
        return name.size();
    }

    size_t ParseOperandName(CToken& token) {
        size_t units = 0;
        if (rest_.front() == u'"') {
            units = ReadQuoted(rest_, u'"', false, token.text);
        } else {
            units = IdentifierUnits(rest_);
            token.text = rest_.substr(0, units);
        }
        if (units == 0) return 0;
        const bool parameter = token.text.starts_with(u'$');
        token.op = parameter ? Op::parameter : Op::field;
        auto& names = parameter ? list_.parameters : list_.fields;
        const auto [known, isNew] = known_.try_emplace(token.text, static_cast<uint32_t>(names.size()));
        if (isNew) names.push_back(token.text);
        token.name = known->second;
        token.text = known->first;
        return units;
    }

    void Append(CToken token) {
        std::vector<CToken>& tokens = list_.tokens;
        const Op previous = tokens.empty() ? Op::none : tokens.back().op;
        if (token.op == Op::subtract && StandsBeforeOperand()) {
            token.op = Op::negate;
            token.priority = kUnaryPriority;
            token.tokenClass = TokenClass::unary;
        }
        if (previous == Op::logicalNot && MergeNot(token)) tokens.pop_back();
        tokens.push_back(std::move(token));
    }

    bool StandsBeforeOperand() const {
        if (list_.tokens.empty()) return true;
        const TokenClass previous = list_.tokens.back().tokenClass;
        return previous != TokenClass::operand && previous != TokenClass::truth &&
               previous != TokenClass::closeParenthesis;
    }

    static bool MergeNot(CToken& token) {
        if (token.op == Op::like) {
            token.op = Op::notLike;
        } else if (token.op == Op::between) {
            token.op = Op::notBetween;
        } else if (token.op == Op::null) {
            token.op = Op::notNull;
            token.value.null = false;
        } else if (token.TakesList()) {
            token.function = Function::notIn;
        } else {
            return false;
        }
        return true;
    }

    bool IsWellFormed() const {
        uint32_t generators = 0;  // functions with several results; an expression can follow one only
        for (size_t i = 0; i < list_.tokens.size(); ++i) {
            const CToken& token = list_.tokens[i];
            const CToken* next = i + 1 < list_.tokens.size() ? &list_.tokens[i + 1] : nullptr;
            if (token.op == Op::function) {
                if (next && next->op != Op::openParenthesis) return false;
                generators += token.function == Function::houseRange || token.function == Function::combine;
            }
            const auto follower = static_cast<uint32_t>(next ? next->tokenClass : TokenClass::end);
            if (!(kFollowers[static_cast<size_t>(token.tokenClass)] >> follower & 1)) return false;
        }
        return generators <= 1;
    }

    std::u16string_view rest_;
    bool allowComparisons_;
    STokenList list_;
    std::map<std::u16string, uint32_t, NoCaseLess> known_;
};

}  // namespace

std::optional<STokenList> Tokenize(std::u16string_view text, bool allowComparisons) {
    if (text.size() > kMaxTextUnits) return std::nullopt;
    return Tokenizer(text, allowComparisons).Run();
}

}  // namespace expressions
