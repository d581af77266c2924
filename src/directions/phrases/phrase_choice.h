#pragma once

#include <vector>

#include "directions/phrases/token_factory.h"

/// The phrases among which a word of a style chooses, one for each of its sectors or cases. The style must
/// outlive them.
template <class Choice>
class CPhraseChoice {
public:
    CPhraseChoice(const std::vector<Choice>& choices, CLngTokenFactoryIm& factory) : choices_(choices) {
        for (const Choice& choice : choices)
            phrases_.push_back(factory.GetRequiredString(choice.phrase));
    }

    /// Writes the phrase of one of the choices, and nothing for null.
    bool Evaluate(const Choice* choice, const STokenRequest& request, std::u16string& text) const {
        return !choice || phrases_[static_cast<size_t>(choice - choices_.data())]->Evaluate(request, text);
    }

private:
    const std::vector<Choice>& choices_;
    std::vector<CLngTokenPtr> phrases_{};
};

using CSectorTable = CPhraseChoice<CDirConfigSectorI>;
using CSelectCaseTable = CPhraseChoice<CDirConfigCaseI>;
