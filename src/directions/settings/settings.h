#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "directions/settings/vocabulary.h"

// How driving directions are made, as the directions settings of a dataset say it. Phrases are named by their
// ids in the language files, see languages.h.

// Rules: what is noticed along a route, and what becomes of it.

struct CDirConfigFactI {
    std::u16string id;
    std::u16string rule;  ///< empty for the facts that the engine knows by itself
};

struct CDirConfigRecognizerI {
    std::u16string id;
    RecognizerType type{};
    std::map<RecognizerParam, std::u16string> parameters{};
    std::u16string rule{};  ///< empty without one
};

/// What happens where the results of two recognizers meet.
struct CDirConfigConflictI {
    std::u16string primary;
    std::u16string secondary;
    ConflictAction action{};
    int32_t priority = 0;
    std::u16string result{};  ///< empty without one, as is the origin
    std::u16string origin{};
    std::optional<double> distanceThreshold{};
};

struct CDirConfigInstructionI {
    InstructionGroup group = InstructionGroup::general;
    InstructionType type{};
    std::optional<std::u16string> rule{};
    std::map<ResourceKey, std::u16string> phrases{};
};

/// The instructions that a recognizer's results can become.
struct CDirConfigEvaluatorI {
    std::u16string recognizerId;
    EvaluatorType type{};
    std::vector<CDirConfigInstructionI> instructions{};
};

struct CDirConfigLandmarkRecognizerI {
    LandmarkRecognizerType type{};
    std::optional<std::u16string> distanceThreshold{};
    std::u16string phrase{};
};

// Texts.

struct CDirConfigSectorI {
    SectorSpan span{};
    double from = 0.0;
    double to = 0.0;
    std::optional<ManeuverType> maneuver{};
    std::u16string phrase{};
};

struct CDirConfigCaseI {
    int32_t value = 0;  ///< of the enumeration to which the token's feed belongs
    std::optional<ManeuverType> maneuver{};
    std::u16string phrase{};
};

/// A word of phrases such as "#TurnWord", which stands for different texts.
struct CDirConfigTokenI {
    /// The first range that holds a number, its ends included; null without one.
    const CDirConfigSectorI* FindSector(double value) const;
    /// The sector for no value, or for any other; null without one.
    const CDirConfigSectorI* FindSector(SectorSpan span) const;
    const CDirConfigCaseI* FindCase(int32_t value) const;
    // Null without it.
    const std::u16string* FindParameter(TokenParam parameter) const;
    const std::u16string* FindPhrase(TokenResourceKey key) const;

    TokenType type = TokenType::system;
    TokenFeed feed = TokenFeed::azimuth;
    std::vector<CDirConfigSectorI> sectors{};
    std::vector<CDirConfigCaseI> cases{};
    // By numbers of TokenParam and TokenResourceKey, or by those that a system token has of its own.
    std::map<uint32_t, std::u16string> parameters{};
    std::map<uint32_t, std::u16string> phrases{};
};

struct CDirConfigUnitI {
    double ratio = 1.0;  ///< of a length: units in a mile
    std::map<UnitForm, std::u16string> phrases{};
};

/// How a distance is written when it lies in a range of the base unit.
struct CDirConfigRangeI {
    std::optional<double> from{};
    std::optional<double> to{};
    std::map<RangeParam, std::u16string> parameters{};
};

struct CDirConfigFormattingI {
    std::map<DistanceUnit, CDirConfigUnitI> distanceUnits{};
    std::map<TimeUnit, CDirConfigUnitI> timeUnits{};
    std::map<DistanceUnit, std::vector<CDirConfigRangeI>> unitSwitches{};
    std::map<ItemGroup, std::map<ResourceKey, std::u16string>> groups{};
};

// What is asked of the network.

/// An attribute of streets that directions use.
struct CDirConfigAttributeI {
    std::u16string name;
    std::optional<std::u16string> defaultValue{};
    std::optional<std::u16string> source{};  ///< from which it is taken, such as "DIRECTION"
    /// The texts that replace those of the source.
    std::optional<std::map<std::u16string, std::u16string>> values{};
};

struct CDirConfigPluginI {
    std::u16string id;
    double sensitivity = 0.5;
};

struct CDirConfigNetworkI {
    /// Ignores letter case; null without such an attribute.
    const CDirConfigAttributeI* FindAttribute(std::u16string_view name) const;

    std::vector<CDirConfigAttributeI> attributes{};
    std::vector<CDirConfigPluginI> plugins{};
};

struct CDirConfigStyleI {
    std::u16string name;
    bool isDefault = false;
    std::vector<CDirConfigFactI> facts{};
    std::vector<CDirConfigRecognizerI> recognition{};
    std::vector<CDirConfigConflictI> conflictResolver{};
    std::vector<CDirConfigEvaluatorI> instructions{};
    std::map<std::u16string, CDirConfigTokenI, std::less<>> tokens{};
    CDirConfigFormattingI formatting{};
    CDirConfigNetworkI network{};
    std::vector<CDirConfigLandmarkRecognizerI> landmarks{};
};
