/*
 * Parses a phrase into a tree of terms with a state machine and a stack instead of recursion.
 * `Parse` takes one lexeme at a time and `Handle` passes it to the method of the current state,
 * which pushes a node, reduces the finished one into its parent or fails. A term is reduced only
 * when the lexeme after it arrives, because a name may still get an origin or a bracket. The
 * phrase is complete when the end is reached with only the root on the stack.
 */
#include "directions/phrases/expression.h"

#include <utility>

#include "directions/phrases/lexer.h"

namespace {

using Node = CLngExpressionTokenI;
using Sign = Lexeme::Kind;

/// Reads a phrase lexeme by lexeme. The nodes that are still open lie on a stack, the root at its bottom; a
/// finished one joins the node below it.
class CLngExpressionParser {
public:
    // The root must be there before the first lexeme, as `Reduce` adds each finished term to the
    // node below it.
    explicit CLngExpressionParser(SExpressionError& error) : error_(error) { Push(Node::Kind::root); }

    // For "({a} NAME)" the stack grows to root, group, text. The blank reduces the text into the
    // group, NAME is pushed, the bracket reduces it and leaves the group open, and the end reduces
    // the group into the root. The root is moved out at the end, so a parser serves for one
    // phrase.
    std::optional<Node> Parse(std::u16string_view phrase) {
        while (true) {
            const Lexeme lexeme = TakeLexeme(phrase);
            if (!Handle(lexeme)) return std::nullopt;
            if (lexeme.kind == Sign::end) return std::move(nodes_.front());
        }
    }

private:
    // What the next lexeme may be. The states that begin with "after" have an unreduced node on
    // top of the stack.
    enum class State : uint8_t {
        startTerm,
        afterTerm,
        tokenName,
        afterToken,
        originName,
        startParameter,
        afterParameter,
        variableName,
        afterVariable,
        startKey,
    };

    bool Handle(const Lexeme& lexeme) {
        constexpr size_t kMaxOpen = 200;
        // Limits how deeply brackets can nest, and with that the depth of the tree. Terms side by
        // side do not count, as they are reduced.
        if (nodes_.size() > kMaxOpen) return Fail(u"Unknown syntax error", lexeme);
        switch (state_) {
            case State::startTerm: return StartTerm(lexeme);
            case State::afterTerm: return AfterTerm(lexeme);
            case State::tokenName: return NameToken(lexeme);
            case State::afterToken: return AfterToken(lexeme);
            case State::originName: return NameOrigin(lexeme);
            case State::startParameter: return StartParameter(lexeme);
            case State::afterParameter: return AfterParameter(lexeme);
            case State::variableName: return NameVariable(lexeme);
            case State::afterVariable: return AfterVariable(lexeme);
            case State::startKey: return StartKey(lexeme);
        }
        return false;
    }

    bool StartTerm(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::blank: return true;
            // Reached after a blank or in an empty phrase. It succeeds only when no group is left
            // open.
            case Sign::end: return End(lexeme);
            case Sign::close: return Close(lexeme);
            default:
                return StartValue(lexeme, State::afterTerm) ||
                       Fail(u"Expression starts from unexpected symbol(s)", lexeme);
        }
    }
    bool AfterTerm(const Lexeme& lexeme) {
        // Terms need a blank between them: "{a}{b}" fails at the second brace.
        return FinishTerm(lexeme) || Fail(u"Space symbol is expected at", lexeme);
    }

    bool NameToken(const Lexeme& lexeme) {
        if (lexeme.kind != Sign::identifier) return Fail(u"Token identifier is expected at", lexeme);
        return Push(Node::Kind::token, lexeme.text, State::afterToken);
    }
    bool AfterToken(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::open: return GoTo(State::startParameter);
            case Sign::dot: return GoTo(State::originName);
            // The token is itself a parameter here, as in "#Select(#Azimuth, NAME)", so the comma
            // finishes it.
            case Sign::comma: return AfterParameter(lexeme);
            default:
                return FinishTerm(lexeme) || Fail(u"Space or open bracket symbols is expected at", lexeme);
        }
    }
    bool NameOrigin(const Lexeme& lexeme) {
        if (lexeme.kind != Sign::identifier) return Fail(u"Origin identifier is expected", lexeme);
        nodes_.back().origin = lexeme.text;
        // Back to the same state, so that a bracket with parameters may follow the origin.
        return GoTo(State::afterToken);
    }

    bool StartParameter(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::blank: return true;
            case Sign::end: return Fail(u"Unexpected end of expression", lexeme);
            // Numbers are taken only here, not in `StartValue`, so they cannot stand as terms or
            // as the key of a table.
            case Sign::number: return Push(Node::Kind::number, lexeme.text, State::afterParameter);
            case Sign::comma:
                // An omitted parameter becomes an empty text, so that those after it keep their
                // places: "#A(NAME, , {x})" has three. `Push` sets another state, which is why
                // `GoTo` comes last.
                Push(Node::Kind::text);
                Reduce();
                return GoTo(State::startParameter);
            default: return StartValue(lexeme, State::afterParameter) || FailParameters(lexeme);
        }
    }
    bool AfterParameter(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::blank: return true;
            // The parameter must join its parent first, because `Close` looks at the node on top.
            case Sign::close: Reduce(); return Close(lexeme);
            case Sign::comma:
                if (IsWithin(Node::Kind::variable))
                    return Fail(u"Lookup table supports only one parameter", lexeme);
                Reduce();
                return GoTo(State::startParameter);
            default: return FailParameters(lexeme);
        }
    }

    bool NameVariable(const Lexeme& lexeme) {
        if (lexeme.kind == Sign::at) {
            // The first "@" was taken by `StartValue` without a push. The second one pushes the
            // node early, and the flag tells the identifier to name that node instead of pushing
            // another.
            Push(Node::Kind::variable, u"@", State::variableName);
            isNamingDoubleAt_ = nodes_.back().isDoubleAt = true;
            return true;
        }
        if (lexeme.kind != Sign::identifier) return Fail(u"Variable identifier is expected.", lexeme);
        if (!std::exchange(isNamingDoubleAt_, false)) Push(Node::Kind::variable);
        nodes_.back().text = lexeme.text;
        return GoTo(State::afterVariable);
    }
    bool AfterVariable(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::open: return GoTo(State::startKey);
            case Sign::comma:
                // A comma can follow a variable only as a parameter of a token. Elsewhere it would
                // separate nothing.
                if (!IsWithin(Node::Kind::token)) return Fail(u"Comma is unexpected at", lexeme);
                Reduce();
                return GoTo(State::startParameter);
            default:
                return FinishTerm(lexeme) || Fail(u"Space or open bracket symbols is expected at", lexeme);
        }
    }
    bool StartKey(const Lexeme& lexeme) {
        // A key is required once the bracket is open, so "@Names()" fails.
        if (lexeme.kind == Sign::blank) return true;
        return StartValue(lexeme, State::afterParameter) || FailParameters(lexeme);
    }

    /// Takes a lexeme that can begin a value. False for any other.
    bool StartValue(const Lexeme& lexeme, State next) {
        switch (lexeme.kind) {
            case Sign::literal: return Push(Node::Kind::text, lexeme.text, next);
            case Sign::identifier: return Push(Node::Kind::attribute, lexeme.text, next);
            case Sign::open: return Push(Node::Kind::group, {}, State::startTerm);
            case Sign::at: return GoTo(State::variableName);
            case Sign::hash: return GoTo(State::tokenName);
            default: return false;
        }
    }
    /// Takes a lexeme that may follow any term. False for any other, and after an error.
    bool FinishTerm(const Lexeme& lexeme) {
        switch (lexeme.kind) {
            case Sign::blank: Reduce(); return GoTo(State::startTerm);
            case Sign::end: Reduce(); return End(lexeme);
            case Sign::close: Reduce(); return Close(lexeme);
            default: return false;
        }
    }

    bool End(const Lexeme& lexeme) {
        return nodes_.size() == 1 || Fail(u"Unexpected end of expression", lexeme);
    }
    /// The closed node stays on the stack, until what follows adds it to the one below.
    bool Close(const Lexeme& lexeme) {
        const Node& node = nodes_.back();
        const bool isToken = node.kind == Node::Kind::token;
        // Besides refusing a stray bracket, this keeps the root from reaching `IsWithin`, which
        // needs a node below the top one.
        if (!isToken && node.kind != Node::Kind::group && node.kind != Node::Kind::variable)
            return Fail(u"Unexpected close bracket at", lexeme);
        if (isToken && node.parameters.empty()) return FailParameters(lexeme);
        // The parent decides what may follow: a comma or a bracket among parameters, a blank or an
        // end elsewhere.
        const bool isParameter = IsWithin(Node::Kind::token) || IsWithin(Node::Kind::variable);
        return GoTo(isParameter ? State::afterParameter : State::afterTerm);
    }

    bool GoTo(State state) {
        state_ = state;
        return true;
    }
    bool Push(Node::Kind kind, std::u16string_view text = {}, State next = State::startTerm) {
        // The name is copied, so the tree does not depend on the phrase staying alive.
        nodes_.push_back({.kind = kind, .text = std::u16string(text)});
        return kind == Node::Kind::root || GoTo(next);
    }
    void Reduce() {
        // Moved out before the pop destroys it. There must be a node below, so the root itself
        // must not be reduced.
        Node finished = std::move(nodes_.back());
        nodes_.pop_back();
        nodes_.back().parameters.push_back(std::move(finished));
    }
    /// Whether the last open node lies in one of that kind.
    bool IsWithin(Node::Kind kind) const { return nodes_[nodes_.size() - 2].kind == kind; }

    bool FailParameters(const Lexeme& lexeme) {
        return Fail(u"Unexpected expression in the parameters list", lexeme);
    }
    /// The first complaint counts.
    bool Fail(std::u16string_view message, const Lexeme& lexeme) {
        // A refusal deep down returns false to callers that complain again. For "{a})" `Close`
        // reports the bracket, and the later complaint of `AfterTerm` about a missing space is
        // dropped.
        if (!std::exchange(hasFailed_, true)) error_ = {std::u16string(message), std::u16string(lexeme.rest)};
        return false;
    }

    SExpressionError& error_;
    bool hasFailed_ = false;
    State state_ = State::startTerm;
    bool isNamingDoubleAt_ = false;
    std::vector<Node> nodes_{};
};

}  // namespace

std::optional<CLngExpressionTokenI> ParseExpression(std::u16string_view text, SExpressionError& error) {
    return CLngExpressionParser(error).Parse(text);
}
