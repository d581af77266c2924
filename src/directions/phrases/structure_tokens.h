#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "directions/phrases/token.h"
#include "directions/settings/languages.h"

// The tokens that hold a phrase together: its own words, groups, and tables that replace a value.

/// Words of the phrase itself.
class CLngTokenConstant final : public CLngTokenI {
public:
    explicit CLngTokenConstant(std::u16string words) : words_(std::move(words)) {}

    bool Evaluate(const STokenRequest&, std::u16string& text) const override {
        text += words_;
        return false;
    }

private:
    std::u16string words_;
};

/// A group or a whole phrase. It vanishes when it has values and all of them are empty.
class CLngTokenSequence final : public CLngTokenI {
public:
    /// When it vanishes, it counts as an empty value for the group around it if `vanishesAsValue`, else as
    /// words.
    CLngTokenSequence(std::vector<CLngTokenPtr> parts, bool vanishesAsValue)
        : parts_(std::move(parts)), vanishesAsValue_(vanishesAsValue) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    std::vector<CLngTokenPtr> parts_;
    bool vanishesAsValue_;
};

/// A phrase with an id, which its failures name.
class CLngTokenPhrase final : public CLngTokenI {
public:
    CLngTokenPhrase(std::u16string_view id, CLngTokenPtr content) : id_(id), content_(std::move(content)) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    std::u16string id_;
    CLngTokenPtr content_;
};

class CLngTokenFactoryIm;

/// A table of phrases by values.
class CLngMapping {
public:
    /// kXJNotSupported for a faulty phrase.
    CLngMapping(const CDirConfigMapI& mapping, CLngTokenFactoryIm& factory);

    /// Null without one.
    const CLngTokenPtr& Find(std::u16string_view key) const;

private:
    std::map<std::u16string, CLngTokenPtr> phrases_{};  ///< by their keys in folded letters
    CLngTokenPtr otherwise_{};                          ///< null without one
};

/// Replaces a value by the phrase that a mapping has for it.
class CLngTokenLookupTable final : public CLngTokenI {
public:
    CLngTokenLookupTable(std::shared_ptr<const CLngMapping> mapping, CLngTokenPtr key, bool vanishesAsValue)
        : mapping_(std::move(mapping)), key_(std::move(key)), vanishesAsValue_(vanishesAsValue) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    std::shared_ptr<const CLngMapping> mapping_;
    CLngTokenPtr key_;
    bool vanishesAsValue_;
};
