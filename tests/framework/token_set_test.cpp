/*
 * Checks how CTokensSetIm cuts a text: white space separates tokens and vanishes, while brackets,
 * quotes and commas are tokens of their own. NextToken hands out one token per call until it
 * answers false, and UngetToken takes back the latest one only.
 */
#include "framework/text/token_set.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"

namespace {

using QTknParser::CTokensSetIm;

/// The tokens, each followed by a bar.
std::u16string Rest(CTokensSetIm& tokens) {
    std::u16string joined;
    for (CMyString token; tokens.NextToken(token);)
        joined += std::u16string(token.View()) + u"|";
    return joined;
}

TEST(TokenSet, Splits) {
    const std::u16string longRun(3000, u'x');
    const std::pair<std::u16string, std::u16string> cases[] = {
        {u"PROJCS[\"A b\",X]", u"PROJCS|[|\"|A|b|\"|,|X|]|"},
        {u" \t1.5 ( 'x' )", u"1.5|(|'|x|'|)|"},
        {u"a\u001Fb", u"a\u001Fb|"},  // an information separator is no white space
        {longRun, longRun + u"|"},
        {u"  ", u""},
        {u"", u""},
    };
    for (const auto& [text, expected] : cases) {
        CTokensSetIm tokens(text);
        EXPECT_EQ(Rest(tokens), expected);
    }
}

TEST(TokenSet, KeepsTheSpacesOfAName) {
    CTokensSetIm tokens(u"\" A b \" c");
    CMyString token;
    EXPECT_TRUE(tokens.NextToken(token));
    // With true, the token runs up to the closing quote with its spaces; the quote stays and comes
    // next.
    EXPECT_TRUE(tokens.NextToken(token, true));
    EXPECT_EQ(token, u" A b ");
    EXPECT_EQ(Rest(tokens), u"\"|c|");
}

TEST(TokenSet, PutsOneTokenBack) {
    CTokensSetIm tokens(u"a b");
    // Throws, as nothing has been read yet.
    EXPECT_THROW(tokens.UngetToken(), CXJExceptionEx);
    CMyString token;
    EXPECT_TRUE(tokens.NextToken(token));
    tokens.UngetToken();
    EXPECT_THROW(tokens.UngetToken(), CXJExceptionEx);
    EXPECT_EQ(Rest(tokens), u"a|b|");
}

}  // namespace
