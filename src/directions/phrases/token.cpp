/*
 * Starts the writing of a phrase and holds the failures that its pieces share. Items and their
 * ends are looked up with a check, so a bad index raises an exception.
 */
#include "directions/phrases/token.h"

#include "framework/object/error.h"

const CRouteItemI& STextGenContext::GetItem() const {
    if (item >= items.size()) ThrowNotSupportedException();
    return items[item];
}

SPathPosition STextGenContext::GetItemEnd() const {
    if (item >= itemEnds.size()) ThrowNotSupportedException();
    return itemEnds[item];
}

void FailUnfit(std::u16string_view word) {
    ThrowXJException(
        kXJNotSupported, {},
        std::u16string(u"A line with this phrase has nothing for \"").append(word).append(u"\""));
}

void CTextEffort::Fail() {
    ThrowXJException(kXJNotSupported, {},
                     u"A text has no end, as its phrases refer to others again and again");
}

std::u16string GenerateString(const CLngTokenI& phrase, const STextGenContext& context,
                              std::optional<ManeuverType>& maneuver) {
    // Each call starts a new count, which all nested phrases share by reference, while `maneuver`
    // carries over between calls.
    CTextEffort effort;
    std::u16string text;
    phrase.Evaluate({.context = context, .effort = effort, .maneuver = maneuver}, text);
    return text;
}
