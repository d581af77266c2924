/*
 * Cuts a private copy of the text into tokens, one for each call, at a position that only moves
 * forward. UngetToken leaves the position alone and changes just the state, so that NextToken
 * answers the stored token again; therefore only one token can be put back at a time.
 */
#include "framework/text/token_set.h"

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace QTknParser {

bool CTokensSetIm::NextToken(CMyString& token, bool keepWhiteSpace) {
    constexpr std::u16string_view kDelimiters = u"[]()'\",";
    const auto isDelimiter = [&](size_t at) { return kDelimiters.find(text_[at]) != kDelimiters.npos; };
    const auto isGap = [&](size_t at) { return !keepWhiteSpace && IsWhiteSpace(text_[at]); };

    if (state_ != putBack) {
        state_ = none;
        while (position_ < text_.size() && isGap(position_))
            ++position_;
        if (position_ == text_.size()) return false;

        // Taken before the test for a delimiter, so a token has at least one unit: "a[1]" gives a,
        // [, 1 and ].
        const size_t start = position_++;
        if (!isDelimiter(start))
            while (position_ < text_.size() && !isDelimiter(position_) && !isGap(position_))
                ++position_;
        token_ = std::u16string_view(text_).substr(start, position_ - start);
    }
    state_ = taken;
    token = token_;
    return true;
}

void CTokensSetIm::UngetToken() {
    Require(state_ == taken, kXJUnexpected);
    state_ = putBack;
}

}  // namespace QTknParser
