#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>

#include "directions/network/dir_setup.h"
#include "directions/network/directions_network.h"
#include "directions/phrases/token.h"
#include "directions/rules/facts.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/languages.h"
#include "directions/settings/settings.h"

/// What phrases are compiled with. All of it must outlive them.
struct STextSetup {
    const CDirConfigResourceI& language;
    const CDirConfigStyleI& style;
    DistanceUnit distanceUnit;
    CDirectionsNetworkI& network;
    CFactsAccessI& facts;
    const CIdentifiersCache& origins;  ///< custom origins by their names
    const CDataSourceCollection& sources;
    bool isTripPlanned = false;  ///< with nights or rests
};

struct CLngExpressionTokenI;
class CLngMapping;
struct STokenKeyword;

/// Compiles the phrases of a language.
class CLngTokenFactoryIm {
public:
    explicit CLngTokenFactoryIm(const STextSetup& setup) : setup_(setup) {}

    /// Whether the language has a phrase. Reports one that it lacks.
    bool HasString(std::u16string_view id);
    // kXJNotSupported for a phrase with a faulty syntax, for one that uses what the language, the style or
    // the network does not have, and for one that contains itself. The message quotes the phrase and the
    // wrong place.
    CLngTokenPtr CompileText(std::u16string_view text) { return CompileText(text, false); }
    /// Compiles a phrase of the language. One that it lacks is reported, and stood in for.
    CLngTokenPtr GetRequiredString(std::u16string_view id) { return GetRequiredString(id, false); }
    /// The same for a phrase that may use further words, as may those that it refers to.
    CLngTokenPtr GetRequiredString(std::u16string_view id, std::span<const STokenKeyword> further);
    /// The same for a phrase that the language may lack. Null without it.
    CLngTokenPtr GetOptionalString(std::u16string_view id) {
        return HasString(id) ? GetRequiredString(id) : nullptr;
    }
    /// The same for one of a group of phrases, which may lack it, too.
    CLngTokenPtr GetOptionalString(const std::map<ResourceKey, std::u16string>& group, ResourceKey key) {
        const auto id = group.find(key);
        return id == group.end() ? nullptr : GetOptionalString(id->second);
    }
    /// Stands in for a phrase that is missing. It says nothing until CheckPhrases() fails, so that authors
    /// learn of all of them at once.
    CLngTokenPtr StandIn();
    /// kXJNotSupported when something stands in for a phrase.
    void CheckPhrases() const;
    /// Finds an attribute that the current phrase names or needs. None when the network lacks it; reports one
    /// that the style does not list either.
    std::optional<uint32_t> FindAttribute(std::u16string_view name);
    /// Throws kXJNotSupported with the current phrase.
    [[noreturn]] void Fail(std::u16string_view complaint) const;

private:
    using Node = CLngExpressionTokenI;

    // `vanishesAsValue`: a text whose values are all empty counts as an empty value itself.
    CLngTokenPtr GetRequiredString(std::u16string_view id, bool vanishesAsValue);
    CLngTokenPtr CompileText(std::u16string_view text, bool vanishesAsValue);
    CLngTokenPtr Build(const Node& node, bool vanishesAsValue);
    CLngTokenPtr BuildSequence(const Node& node, bool vanishesAsValue);
    CLngTokenPtr BuildVariable(const Node& node);
    CLngTokenPtr BuildWord(const Node& node);
    std::u16string AddPhrase(std::u16string_view complaint) const;

    STextSetup setup_;
    // Phrases by their texts and mappings, with the further words that they may use: what several others
    // refer to is compiled once.
    std::map<std::tuple<const std::u16string*, bool, const STokenKeyword*>, CLngTokenPtr> compiled_{};
    std::map<std::pair<const CDirConfigMapI*, const STokenKeyword*>, std::shared_ptr<const CLngMapping>>
        mappings_{};
    std::span<const STokenKeyword> further_{};
    bool lacksPhrases_ = false;
    // What is being compiled.
    std::u16string_view id_{};  ///< of the phrase; that of the outer one in texts without an id
    std::u16string_view text_{};
    uint32_t depth_ = 0;  ///< of the terms
};
