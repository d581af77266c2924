/*
 * Feeds phrase texts to ParseExpression and compares the results with tables. For phrases that can
 * be read, Show walks the returned tree and flattens it to one string, so a whole tree is compared
 * at once. For the others, the message and the position in SExpressionError are compared instead.
 */
#include "directions/phrases/expression.h"

#include <gtest/gtest.h>

#include "platform/utf8.h"

namespace {

using Node = CLngExpressionTokenI;

/// Names each term by its kind: 'text', @variable, #token.origin, attribute, 12, and what is in it.
std::string Show(const Node& node) {
    // The text is converted first because the kinds below only wrap or prefix it; groups and the
    // root go on to the brackets with whatever text they hold.
    std::string shown = platform::ToUtf8(node.text);
    switch (node.kind) {
        case Node::Kind::text: return "'" + shown + "'";
        case Node::Kind::variable: shown = (node.isDoubleAt ? "@@" : "@") + shown; break;
        case Node::Kind::token:
            // One origin is kept per token: "#A.x.y" is shown as "#A.y", so the last one replaces
            // those before it.
            shown = "#" + shown + (node.origin.empty() ? "" : "." + platform::ToUtf8(node.origin));
            break;
        default: break;
    }
    // Groups and the root get brackets even when empty, so "" shows as "()" and "() ((a))" as "(()
    // ((a)))". A token without parameters gets none.
    const bool isList = node.kind == Node::Kind::group || node.kind == Node::Kind::root;
    if (node.parameters.empty() && !isList) return shown;
    shown += "(";
    // A space goes before each parameter but the first, which is recognized by the bracket that
    // was just opened.
    for (const Node& parameter : node.parameters)
        shown += (shown.ends_with("(") ? "" : " ") + Show(parameter);
    return shown + ")";
}

TEST(Phrases, ReadTheirTerms) {
    // A parameter left out between commas becomes an empty text, as in "#Dist(a,,b)", and tokens
    // take parameters separated by spaces as well as by commas.
    const struct {
        const char16_t* phrase;
        const char* expected;
    } kCases[] = {
        {u"", "()"},
        {u"{Turn left}", "('Turn left')"},
        {u"{} {b} ", "('' 'b')"},
        {u"{Start} ({ on } NAME)", "('Start' (' on ' NAME))"},
        {u"() ((a))", "(() ((a)))"},
        {u"#Dist(a,,b)", "(#Dist(a '' b))"},
        {u"#Dist(a, , {b}, ,1)", "(#Dist(a '' 'b' '' 1))"},
        {u"#Dist.Start(1, {m})", "(#Dist.Start(1 'm'))"},
        {u"#A.x.y", "(#A.y)"},
        {u"#A, #B", "(#A #B)"},
        {u"#A(#B(c), (d e))", "(#A(#B(c) (d e)))"},
        {u"#Select(#A B)", "(#Select(#A B))"},
        {u"@@Name @@A(@B) @N({k})", "(@@Name @@A(@B) @N('k'))"},
        {u"#A(@B, c)", "(#A(@B c))"},
        {u"\u0420_1 b2", "(\xD0\xA0_1 b2)"},
    };
    for (const auto& test : kCases) {
        SExpressionError error;
        const std::optional<Node> root = ParseExpression(test.phrase, error);
        // An assertion, as the next line dereferences the root.
        ASSERT_TRUE(root) << test.expected << ": " << platform::ToUtf8(error.message);
        EXPECT_EQ(Show(*root), test.expected);
    }
}

TEST(Phrases, NestWithinBounds) {
    // A depth of 2 gives "(())".
    const auto nest = [](size_t depth) { return std::u16string(depth, u'(') + std::u16string(depth, u')'); };
    SExpressionError error;
    EXPECT_TRUE(ParseExpression(nest(199), error));
    // 200 is the first depth that is refused. A million levels must end in the same error and not
    // use up the stack.
    for (const size_t depth : {200, 1'000'000}) {
        EXPECT_FALSE(ParseExpression(nest(depth), error));
        EXPECT_EQ(error.message, u"Unknown syntax error");
    }
}

TEST(Phrases, SayWhatIsWrong) {
    // The position is the rest of the phrase from the fault on: "#Dist(12ab)" is read up to the
    // number 12, which leaves "ab)". At the end of the phrase it is empty.
    const struct {
        const char16_t* phrase;
        const char16_t* message;
        const char16_t* position;
    } kCases[] = {
        {u"{a}{b}", u"Space symbol is expected at", u"{b}"},
        {u"{abc", u"Expression starts from unexpected symbol(s)", u"{abc"},
        {u"12", u"Expression starts from unexpected symbol(s)", u"12"},
        {u"#Dist()", u"Unexpected expression in the parameters list", u")"},
        {u"#Dist(a,,)", u"Unexpected expression in the parameters list", u")"},
        {u"#Dist(a,)", u"Unexpected expression in the parameters list", u")"},
        {u"#Dist(a,", u"Unexpected end of expression", u""},
        {u"#Dist(12ab)", u"Unexpected expression in the parameters list", u"ab)"},
        {u"#A, {x}", u"Unexpected expression in the parameters list", u""},
        {u"#Select(#A , B)", u"Expression starts from unexpected symbol(s)", u", B)"},
        {u"# A", u"Token identifier is expected at", u" A"},
        {u"#A.1", u"Origin identifier is expected", u"1"},
        {u"#A{", u"Space or open bracket symbols is expected at", u"{"},
        {u"@Name(a, b)", u"Lookup table supports only one parameter", u", b)"},
        {u"@Name(#a, b)", u"Lookup table supports only one parameter", u", b)"},
        {u"@N(1)", u"Unexpected expression in the parameters list", u"1)"},
        {u"@", u"Variable identifier is expected.", u""},
        {u"@A, x", u"Comma is unexpected at", u", x"},
        {u"a)", u"Unexpected close bracket at", u")"},
        {u")", u"Unexpected close bracket at", u")"},
        {u"(a b", u"Unexpected end of expression", u""},
    };
    for (const auto& test : kCases) {
        // Made anew for each row, so that no message is left from the row before.
        SExpressionError error;
        EXPECT_FALSE(ParseExpression(test.phrase, error)) << platform::ToUtf8(test.phrase);
        EXPECT_EQ(error.message, test.message) << platform::ToUtf8(test.phrase);
        EXPECT_EQ(error.position, test.position) << platform::ToUtf8(test.phrase);
    }
}

}  // namespace
