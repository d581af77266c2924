#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "framework/text/my_string.h"

namespace QTknParser {

/// Splits a bracketed text, such as a projection's description, into tokens: each bracket, parenthesis,
/// quotation mark, apostrophe and comma, and the runs of other characters between them.
class CTokensSetIm {
public:
    explicit CTokensSetIm(std::u16string_view text) : text_(text) {}

    /// False at the end of the text. White space separates tokens, unless it is kept; then it belongs to
    /// them.
    bool NextToken(CMyString& token, bool keepWhiteSpace = false);
    /// The next token will be the last one again. Throws kXJUnexpected when there is none to put back.
    void UngetToken();

private:
    std::u16string text_;
    size_t position_ = 0;
    CMyString token_;
    enum { none, taken, putBack } state_ = none;
};

}  // namespace QTknParser
