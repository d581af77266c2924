#include "directions/phrases/token.h"

#include "framework/object/error.h"

CRouteItemI& STextGenContext::GetItem() const {
    if (item >= items.size()) ThrowNotSupportedException();
    return items[item];
}

SPathPosition STextGenContext::GetItemEnd() const {
    if (item >= itemEnds.size()) ThrowNotSupportedException();
    return itemEnds[item];
}

void FailUnfit(std::u16string_view word) {
    ThrowXJException(kXJNotSupported, word, u"An item has a phrase with this word, but nothing for it");
}

std::u16string GenerateString(const CLngTokenI& phrase, const STextGenContext& context) {
    std::u16string text;
    phrase.Evaluate({.context = context}, text);
    return text;
}
