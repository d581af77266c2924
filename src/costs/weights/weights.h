#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "costs/timetables/time_evaluator.h"
#include "framework/text/compare.h"
#include "framework/util/truncate.h"

/// What a weight is for: the codes of FieldUsage, or none of them.
namespace weight_type {
inline constexpr uint32_t kRestriction = 2;  ///< closes an element unless it is 0
inline constexpr uint32_t kNone = 99;
/// Marks one of two weights that hold the values along and against a street: "FT_…" and "TF_…".
inline constexpr uint32_t kDirectional = 0x80;
}  // namespace weight_type

/// The costs of edges that hosts may choose for their routes. All levels have Length.
namespace weight_name {
inline constexpr const char16_t* kLength = u"Length";          ///< miles
inline constexpr const char16_t* kTime = u"Time";              ///< seconds
inline constexpr const char16_t* kStaticTime = u"StaticTime";  ///< seconds, whatever speeds hosts set
inline constexpr const char16_t* kCosts[] = {kLength, kTime, kStaticTime};
}  // namespace weight_name

/// Whether a weight tells one-way streets or turn bans, which each level knows by itself. Streets may have a
/// field of that name, as where all columns are listed: formulas find it, but it is no weight.
inline bool IsRule(std::u16string_view weight) {
    return StrEqualNoCase(weight, u"OneWay") || StrEqualNoCase(weight, u"TurnRestriction");
}

/// Puts the numbers that streets or turns have of a weight into `numbers`. NaN for those that have none.
class CWeightsEvalI
    : public std::function<void(std::span<const uint32_t> elements, std::span<double> numbers)> {
public:
    using function::function;
    /// Out of a function that answers the number of one element.
    template <std::invocable<uint32_t> GetNumber>
    requires(!std::same_as<GetNumber, CWeightsEvalI>) CWeightsEvalI(GetNumber getNumber)
        : function([getNumber](std::span<const uint32_t> elements, std::span<double> numbers) {
              std::ranges::transform(elements, numbers.begin(), getNumber);
          }) {}

    using function::operator();
    double operator()(uint32_t element) const {
        double number = 0.0;
        (*this)({&element, 1}, {&number, 1});
        return number;
    }
};

/// One of the numbers that the edges or the turns of a level have: what they cost, whether they are closed,
/// where they begin.
struct CNetWeightInfoI {
    std::u16string name;
    uint32_t type = weight_type::kNone;
    bool isOnByDefault = false;  ///< of a restriction
    CWeightsEvalI edge{};     ///< of a street; of edges along it when they have one of their own against it
    CWeightsEvalI reverse{};  ///< of the edge against a street
    CWeightsEvalI turn{};
    CTDWeightsEvalI edgeAtTime{};
    CTDWeightsEvalI turnAtTime{};

    /// Of the edges along streets, or of those against them.
    const CWeightsEvalI& GetEvaluator(bool isAgainst) const { return isAgainst && reverse ? reverse : edge; }
};

/// The direction code of a street, a weight that every level has. Directions 0 and 1 are those of its edges.
class DirectionCode {
public:
    explicit DirectionCode(double weight) : bits_(static_cast<uint32_t>(TruncateTo<int32_t>(weight))) {}

    bool IsOpen(uint32_t direction) const { return bits_ >> direction & 1; }
    /// Whether an edge in that direction runs against the street as its record stores it.
    bool IsAgainstStreet(uint32_t direction) const { return (bits_ >> 2 & 1) == direction % 2; }

private:
    uint32_t bits_;
};

/// The weights of a level, each known by its name. Numbers of weights stay the same.
class CNetWeightsCollectionI {
public:
    uint32_t GetWeightCount() const { return static_cast<uint32_t>(weights_.size()); }
    const CNetWeightInfoI& GetWeight(uint32_t index) const { return weights_[index]; }
    /// Whatever the letter case.
    std::optional<uint32_t> FindWeight(std::u16string_view name) const;

    /// Adds a weight of edges. One that has its name already only gets what it lacks. The second one of a
    /// pair "FT_…" and "TF_…" also makes the weight that both are halves of, and formulas may name.
    void AddEdgeWeight(CNetWeightInfoI weight);
    /// Adds a weight of edges that can be measured. One that has its name already only gets the numbers of
    /// streets that have none.
    void AddMeasured(std::u16string_view name, CWeightsEvalI measured);
    /// Adds a weight of turns. One that has its name already, also one of edges, only gets what it lacks, and
    /// values of turns only if they are of its type: a restriction of streets closes no turn that has a cost.
    void AddTurnWeight(CNetWeightInfoI weight);
    /// Adds the restriction "OneWay", out of the direction codes and of those that edges have at certain
    /// times.
    void AddOneWay(bool isOnByDefault, CTDWeightsEvalI codesAtTime);
    /// Lets what a street has at its start be what the edge against it has at its end, and the other way.
    void BindEnds();

private:
    CNetWeightInfoI* Find(std::u16string_view name);
    void JoinPair(const CNetWeightInfoI& half);

    std::vector<CNetWeightInfoI> weights_;
};
