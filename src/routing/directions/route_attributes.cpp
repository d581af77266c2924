#include "routing/directions/route_attributes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "directions/geometry/angle_attributes.h"
#include "directions/geometry/route_angles.h"
#include "directions/network/computed_numbers.h"

namespace {

using Elements = CRouteDSSourceConvertor;

/// The numbers of a weight on each level; none on those that lack it.
using Weight = std::vector<std::optional<uint32_t>>;

/// None unless all levels have the weight. For costs, those will do whose streets directions do not take
/// apart.
std::optional<Weight> FindWeight(CStreetsNetDataSourceI& network, std::u16string_view name,
                                 bool isCost = false) {
    Weight weight;
    for (uint32_t level = 0; level < network.GetLevelCount(); ++level) {
        const CNetWeightsCollectionI& weights = network.GetLevel(level).GetWeights();
        std::optional<uint32_t> number = weights.FindWeight(name);
        if (number && !weights.GetWeight(*number).edge) number.reset();
        if (!number && !(isCost && network.GetLevel(level).HasLowerLevel())) return std::nullopt;
        weight.push_back(number);
    }
    return weight;
}

double GetValue(const Elements& elements, uint32_t street, const Weight& weight, double missing) {
    const auto [level, edge] = elements.GetEdge(street);
    const std::optional<uint32_t> number = weight[level.GetLevelIndex()];
    const double value = number ? level.GetEdgeValue(edge, *number) : missing;
    return std::isnan(value) ? missing : value;
}

/// Adds those of the weights that the network has. Costs count for the part of a street that is driven, and
/// those below 0 for none.
void AddWeights(CNetworkAttributeColl& attributes, const Elements& elements,
                std::span<const char16_t* const> names, bool areCosts) {
    for (const char16_t* name : names) {
        const std::optional<Weight> weight = FindWeight(elements.GetNetwork(), name, areCosts);
        if (!weight) continue;
        AddNumbers(attributes, name, AttributeType::number,
                   [&elements, weight = *weight, areCosts](uint32_t street) {
                       const double value = GetValue(elements, street, weight, 0.0);
                       if (!areCosts) return value;
                       const SDirNetElement& driven = elements.GetNumbers().GetElement(street);
                       return std::max(value, 0.0) * (driven.to - driven.from);
                   });
    }
}

/// Networks store them in the plane of their coordinates. Directions need those on the ground.
void AddAzimuths(CNetworkAttributeColl& attributes, const Elements& elements) {
    constexpr double kNone = -1.0;
    for (const auto& [name, yName] : {std::pair(u"FROMAZIMUTH", u"FromY"), {u"TOAZIMUTH", u"ToY"}}) {
        const std::optional<Weight> weight = FindWeight(elements.GetNetwork(), name);
        const std::optional<Weight> y = FindWeight(elements.GetNetwork(), yName);
        if (!weight || !y) continue;
        const auto compute = [&elements, weight = *weight, y = *y](uint32_t street) {
            const double azimuth = GetValue(elements, street, weight, kNone);
            if (azimuth == kNone) return kNone;
            return TurnToGround(azimuth, GetValue(elements, street, y, 0.0),
                                elements.GetNetwork().GetDataset().distance);
        };
        AddNumbers(attributes, name, AttributeType::number, compute);
    }
}

/// How much a street turns from its start to its end, in degrees.
void AddCurveAngle(CNetworkAttributeColl& attributes) {
    const std::shared_ptr<CAttributeEvalI> from = attributes.FindValues(u"FROMAZIMUTH");
    const std::shared_ptr<CAttributeEvalI> to = attributes.FindValues(u"TOAZIMUTH");
    if (!from || !to) return;
    AddNumbers(attributes, u"CURVE_ANGLE", AttributeType::number, [from, to](uint32_t street) {
        return GetTurn(from->GetDouble(street), to->GetDouble(street), 0.0);
    });
}

/// How many other streets there are at an end of a street that a path drives. 1 when there are none, and when
/// the path begins or ends before it gets there.
int32_t CountRoads(const Elements& elements, uint32_t street, bool atEnd) {
    const SDirNetElement& driven = elements.GetNumbers().GetElement(street);
    if (atEnd ? driven.to != 1.0 : driven.from != 0.0) return 1;
    const auto [level, edge] = elements.GetEdge(street);
    const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
    const CStarCursorI star = level.GetTopology().OpenStar(atEnd ? ends.to : ends.from, Travel::forward);
    int32_t others = 0;
    for (const uint32_t slot : star.GetSlots())
        if (star.GetEdge(slot) / 2 != edge / 2) ++others;
    return std::max(others, 1);
}

/// Counts the streets at the place before an element of the path, or behind the last one. When only one is
/// found from the element before this place, the one after it may find more.
int32_t CountRoadsBefore(const Elements& elements, uint32_t element) {
    const int32_t coming = element > 0 ? CountRoads(elements, element - 1, true) : 1;
    if (coming != 1 || element >= elements.GetNumbers().GetPathLength()) return coming;
    return CountRoads(elements, element, false);
}

void AddValencies(CNetworkAttributeColl& attributes, const Elements& elements) {
    for (const bool atEnd : {false, true})
        AddNumbers(attributes, atEnd ? u"TOVALENCY" : u"FROMVALENCY", AttributeType::integer,
                   [&elements, atEnd](uint32_t element) {
                       const bool isOnPath = element < elements.GetNumbers().GetPathLength();
                       return isOnPath ? CountRoadsBefore(elements, element + (atEnd ? 1 : 0)) : 1;
                   });
}

}  // namespace

CNetworkAttributeColl CreateSourceAttributes(const CRouteDSSourceConvertor& elements,
                                             CNetworkRoadGroupCalcI& roadGroups) {
    CNetworkAttributeColl attributes;
    AddNumbers(attributes, u"ROADGROUP", AttributeType::integer, [&elements, &roadGroups](uint32_t street) {
        const auto [level, edge] = elements.GetEdge(street);
        return static_cast<int32_t>(roadGroups.GetGroup(edge, level.GetLevelIndex()));
    });
    AddValencies(attributes, elements);
    AddWeights(attributes, elements, weight_name::kCosts, true);
    AddWeights(attributes, elements, std::array{u"SignpostFlag", u"FROMSTATICVALENCY", u"TOSTATICVALENCY"},
               false);
    AddAzimuths(attributes, elements);
    AddCurveAngle(attributes);
    return attributes;
}
