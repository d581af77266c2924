/*
 * Builds the text of a phrase from compiled pieces that append to one shared string. Each piece
 * answers whether it was a value, and a group uses these answers to take its text back when its
 * values stay empty. A lookup table first appends its key, then swaps it for the mapped phrase.
 */
#include "directions/phrases/structure_tokens.h"

#include "directions/phrases/token_factory.h"
#include "framework/object/error_place.h"
#include "framework/text/compare.h"

namespace {

std::u16string FoldKey(std::u16string_view key) {
    std::u16string folded;
    AppendFolded(folded, key);
    return folded;
}

}  // namespace

bool CLngTokenSequence::Evaluate(const STokenRequest& request, std::u16string& text) const {
    const size_t start = text.size();
    bool hasValues = false;
    bool areEmpty = true;
    request.effort.Add(1 + parts_.size());
    // All parts are evaluated, even those of a text that vanishes, as turns note in the request what they
    // say.
    for (const CLngTokenPtr& part : parts_) {
        const size_t partStart = text.size();
        const bool isValue = part->Evaluate(request, text);
        const bool isEmpty = text.size() == partStart;
        if (isValue) hasValues = true;
        if (isValue && !isEmpty) areEmpty = false;
        if (request.endsParts && !isEmpty) text += kPartEnd;
    }
    request.effort.Add(text.size() - start);
    if (!hasValues || !areEmpty) return false;
    // This also removes the group's own words and part ends, while the text before `start` stays.
    text.resize(start);
    return vanishesAsValue_;
}

bool CLngTokenPhrase::Evaluate(const STokenRequest& request, std::u16string& text) const {
    return AtPlace(id_, [&] { return content_->Evaluate(request, text); });
}

CLngMapping::CLngMapping(const CDirConfigMapI& mapping, CLngTokenFactoryIm& factory) {
    // Of keys that fold alike the first one counts, but the phrases of the others are compiled too
    // and can fail.
    for (const auto& [name, phrase] : mapping.pairs)
        phrases_.try_emplace(FoldKey(name), factory.CompileText(phrase));
    if (mapping.defaultValue) otherwise_ = factory.CompileText(*mapping.defaultValue);
}

const CLngTokenPtr& CLngMapping::Find(std::u16string_view key) const {
    const auto found = phrases_.find(FoldKey(key));
    return found == phrases_.end() ? otherwise_ : found->second;
}

bool CLngTokenLookupTable::Evaluate(const STokenRequest& request, std::u16string& text) const {
    const size_t start = text.size();
    STokenRequest forKey = request;  // a key is one text
    // A part end within the key would keep it from matching.
    forKey.endsParts = false;
    key_->Evaluate(forKey, text);
    if (text.size() == start) return vanishesAsValue_;
    // The view points into `text`, so the lookup comes before the resize. Without a phrase the key
    // itself stays.
    if (const CLngTokenPtr& phrase = mapping_->Find(std::u16string_view(text).substr(start))) {
        text.resize(start);
        phrase->Evaluate(request, text);
    }
    return false;
}
