#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "directions/phrases/token_factory.h"
#include "framework/object/error.h"

/// What a word of a phrase, such as "#Select(NAME, {unnamed road})", is made from.
struct STokenCreateArgs {
    // The token that the style has for the word. Fails with a message when there is none.
    const CDirConfigTokenI& GetConfigured() const { return Expect(configured, u"a token"); }
    /// Fails for null, which stands for something that the style lacks.
    template <class Value>
    const Value& Expect(const Value* found, std::u16string_view what) const {
        if (!found) FailWithout(what);
        return *found;
    }
    [[noreturn]] void FailWithout(std::u16string_view what) const {
        factory.Fail(std::u16string(u"The style lacks ").append(what).append(u" for \"#").append(name) +
                     u'"');
    }
    /// For parameters that do not fit the word.
    [[noreturn]] void FailParameters() const {
        factory.Fail(std::u16string(u"\"#").append(name).append(u"\" needs other parameters"));
    }

    const STextSetup& setup;
    CLngTokenFactoryIm& factory;  ///< for the phrases that the word needs itself
    std::u16string_view name;
    std::vector<CLngTokenPtr> parameters{};        ///< without the numbers
    std::optional<int32_t> number{};               ///< the last number among the parameters
    const CDirConfigTokenI* configured = nullptr;  ///< the style's token for the word; null without one
};

/// A word that a function writes. It is a value even where the function writes nothing.
template <class WriteText>
CLngTokenPtr MakeToken(WriteText write) {
    class CFunctionToken final : public CLngTokenI {
    public:
        explicit CFunctionToken(WriteText function) : write_(std::move(function)) {}
        bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
            write_(request, text);
            return true;
        }

    private:
        WriteText write_;
    };
    return std::make_shared<const CFunctionToken>(std::move(write));
}

/// A word that is made from its arguments alone.
template <class Word>
CLngTokenPtr MakeWord(const STokenCreateArgs& args) {
    return std::make_shared<const Word>(args);
}

/// A word that phrases may use.
struct STokenKeyword {
    std::u16string_view name;  ///< letter case counts
    CLngTokenPtr (*create)(const STokenCreateArgs& args);
};

/// Words of one kind. Several lists together make up the language, see token_lists.h.
using TokenKeywords = std::span<const STokenKeyword>;
