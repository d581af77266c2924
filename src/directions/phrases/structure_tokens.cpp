#include "directions/phrases/structure_tokens.h"

#include "directions/phrases/token_factory.h"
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
    // All parts are written, whatever becomes of them: turns note what they say.
    for (const CLngTokenPtr& part : parts_) {
        const size_t partStart = text.size();
        if (!part->Evaluate(request, text)) continue;
        hasValues = true;
        if (text.size() > partStart) areEmpty = false;
    }
    if (!hasValues || !areEmpty) return false;
    text.resize(start);
    return vanishesAsValue_;
}

CLngTokenLookupTable::CLngTokenLookupTable(const CDirConfigMapI& mapping, CLngTokenPtr key,
                                           CLngTokenFactoryIm& factory, bool vanishesAsValue)
    : key_(std::move(key)), vanishesAsValue_(vanishesAsValue) {
    for (const auto& [name, phrase] : mapping.pairs)
        phrases_.try_emplace(FoldKey(name), factory.CompileText(phrase));
    if (mapping.defaultValue) otherwise_ = factory.CompileText(*mapping.defaultValue);
}

bool CLngTokenLookupTable::Evaluate(const STokenRequest& request, std::u16string& text) const {
    const size_t start = text.size();
    key_->Evaluate(request, text);
    if (text.size() == start) return vanishesAsValue_;
    const auto found = phrases_.find(FoldKey(std::u16string_view(text).substr(start)));
    const CLngTokenPtr& phrase = found == phrases_.end() ? otherwise_ : found->second;
    if (phrase) {
        text.resize(start);
        phrase->Evaluate(request, text);
    }
    return false;
}
