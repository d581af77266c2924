#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "directions/network/dir_setup.h"
#include "directions/network/directions_network.h"
#include "directions/phrases/token.h"
#include "directions/rules/facts.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/languages.h"
#include "directions/settings/settings.h"

/// What phrases are compiled for. All of it must outlive them.
struct STextSetup {
    const CDirConfigResourceI& language;
    const CDirConfigStyleI& style;
    DistanceUnit distanceUnit;
    CDirectionsNetworkI& network;
    CFactsAccessI& facts;
    const CIdentifiersCache& origins;  ///< custom origins by their names
    const CDataSourceCollection& sources;
};

struct STokenKeyword;

/// Compiles the phrases of a language.
class CLngTokenFactoryIm {
public:
    explicit CLngTokenFactoryIm(const STextSetup& setup);
    ~CLngTokenFactoryIm();

    /// Whether the language has a phrase.
    bool HasString(std::u16string_view id) const;
    // Null for a phrase with a faulty syntax, and for one that there is not. CNotSupportedException for one
    // that says what the language, the style or the network does not know, or that contains itself.
    CLngTokenPtr GetCompiledString(std::u16string_view id);
    CLngTokenPtr CompileText(std::u16string_view text);
    /// The same for a text that may use further words.
    CLngTokenPtr CompileText(std::u16string_view text, std::span<const STokenKeyword> further);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
