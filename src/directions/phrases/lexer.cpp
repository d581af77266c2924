/*
 * Splits a phrase into lexemes, one per call. `TakeLexeme` looks at the first unit, cuts the
 * lexeme off the front of the caller's view and returns views into the same text, so that text
 * must outlive them. Each lexeme also keeps the rest of the phrase from its own start, for error
 * messages.
 */
#include "directions/phrases/lexer.h"

#include <algorithm>

#include <unicode/uchar.h>

#include "framework/text/compare.h"

namespace {

using Kind = Lexeme::Kind;

Kind FindSign(char16_t unit) {
    switch (unit) {
        case u'(': return Kind::open;
        case u')': return Kind::close;
        case u',': return Kind::comma;
        case u'@': return Kind::at;
        case u'#': return Kind::hash;
        case u'.': return Kind::dot;
        default: return IsWhiteSpace(unit) ? Kind::blank : Kind::error;
    }
}

// Dots are not part of a name, so "Distance.Start" gives an identifier, a dot and another
// identifier.
bool IsNamePart(char16_t unit) {
    return u_isalnum(unit) || unit == u'_';
}

}  // namespace

Lexeme TakeLexeme(std::u16string_view& phrase) {
    const std::u16string_view rest = phrase;
    const auto take = [&](Kind kind, size_t length) {
        phrase.remove_prefix(length);
        return Lexeme{kind, rest.substr(0, length), rest};
    };
    const auto takeWhile = [&](Kind kind, auto belongs) {
        return take(kind, static_cast<size_t>(std::ranges::find_if_not(rest, belongs) - rest.begin()));
    };
    if (rest.empty()) return {Kind::end, {}, {}};
    const char16_t first = rest.front();
    if (first == u'{') {
        const size_t end = rest.find(u'}');
        // The phrase is not shortened here, so a caller must stop at this error or it would get
        // the same one again.
        if (end == rest.npos) return {Kind::error, {}, rest};
        // Both braces are consumed but left out of the text: "{m}, 1" gives "m" and leaves ", 1".
        // Signs and blanks between braces are plain text.
        phrase.remove_prefix(end + 1);
        return {Kind::literal, rest.substr(1, end - 1), rest};
    }
    // Digits are tested before letters, so "1A" splits into the number "1" and the identifier "A".
    if (u_isdigit(first)) return takeWhile(Kind::number, [](char16_t unit) { return u_isdigit(unit); });
    if (u_isalpha(first)) return takeWhile(Kind::identifier, IsNamePart);
    // One unit at a time, so a run of blanks gives several blank lexemes. A unit that begins
    // nothing becomes an error, "_" included.
    return take(FindSign(first), 1);
}
