/*
 * Answers what directions ask about a route from the levels of a street network. SetConfiguration
 * picks the setup for a locale and builds the attributes upon those of the source; SetPath then
 * numbers the elements of a path and binds both collections to it. The streets that meet at an end
 * are read on demand and kept by element number, so a new path, new restrictions and Reset drop
 * them.
 */
#include "routing/directions/route_network.h"

#include <algorithm>

#include "directions/network/network_attributes.h"
#include "framework/object/error.h"
#include "routing/directions/route_attributes.h"

CRouteDSNetwork::CRouteDSNetwork(CStreetsNetDataSourceI& network, CNetworkRoadGroupCalcI& roadGroups,
                                 CDirSetupLocaleIm setup)
    : elements_(network),
      sourceAttributes_(CreateSourceAttributes(elements_, roadGroups)),
      setups_(std::move(setup)) {}

void CRouteDSNetwork::SetRestrictions(const std::vector<std::u16string>& weights) {
    CStreetsNetDataSourceI& network = elements_.GetNetwork();
    restrictions_.assign(network.GetLevelCount(), {});
    ForgetAdjacentElements();
    for (const std::u16string& name : weights) {
        // Each name must be known on level 0. A higher level may lack it, or have it for something
        // other than edges, and is then not restricted by it.
        RequireFound(network.GetLevel(0).GetWeights().FindWeight(name));
        for (uint32_t level = 0; level < network.GetLevelCount(); ++level) {
            const CNetWeightsCollectionI& known = network.GetLevel(level).GetWeights();
            const std::optional<uint32_t> weight = known.FindWeight(name);
            if (weight && known.GetWeight(*weight).edge) restrictions_[level].push_back(*weight);
        }
    }
}

void CRouteDSNetwork::SetConfiguration(const CDirConfigNetworkI& settings, const CDirLocaleI& locale) {
    setup_ = setups_.SelectLocale(locale);
    // The chosen weight only takes the place of a time attribute that the setup names; a setup
    // without one stays without.
    if (!timeWeight_.empty() && !setup_.timeAttribute.empty()) setup_.timeAttribute = timeWeight_;
    attributes_ = CreateNetworkAttributes(settings, {.setup = setup_,
                                                     .stored = sourceAttributes_,
                                                     .streets = elements_.GetNetwork().GetDataset().streets,
                                                     .elements = elements_.GetNumbers(),
                                                     .distance = GetDistance(),
                                                     .lineMeasure = GetLineMeasure(),
                                                     .findUpper = [this](const SDirNetElement& street) {
                                                         return elements_.FindUpperStreet(street);
                                                     }});
}

void CRouteDSNetwork::SetPath(const CPathI& path) {
    ForgetAdjacentElements();
    elements_.GetNumbers().Build(path);
    attributes_.Bind(path);
    sourceAttributes_.Bind(path);
    // Times that the path brings are written over the values of the source, so this has to follow
    // Bind. The attribute is the one that the last SetConfiguration chose, which therefore must
    // come before the path. Where the source has no such values, the loop does not run.
    const std::shared_ptr<CAttributeEvalI> times = sourceAttributes_.FindValues(setup_.timeAttribute);
    for (uint32_t element = 0; times && element < path.GetElementCount(); ++element)
        if (const std::optional<double>& seconds = path.elements[element].seconds)
            times->SetDouble(element, *seconds);
}

// The setup, the time weight and the restrictions stay as they are for the next path.
void CRouteDSNetwork::Reset() {
    sourceAttributes_.Reset();
    attributes_.Reset();
    ForgetAdjacentElements();
    elements_.GetNumbers().Clear();
}

CDirectionsNetworkI::SEnds CRouteDSNetwork::GetEdgeJunctions(uint32_t element) {
    const auto [level, edge] = elements_.GetEdge(element);
    const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
    const uint32_t from = elements_.FindJunction(level, ends.from);
    return {from, elements_.FindJunction(level, ends.to)};
}

bool CRouteDSNetwork::IsRestricted(const Edge& edge) const {
    // Before the first SetRestrictions there is no list for any level, so indexing by level would
    // fail.
    if (restrictions_.empty()) return false;
    return std::ranges::any_of(restrictions_[edge.level.GetLevelIndex()], [&](uint32_t weight) {
        const double value = edge.level.GetEdgeValue(edge.number, weight);
        return value < 0 || value > 0;  // a street without a value is open
    });
}

// The answer is a view of a kept list, one for each combination of the two flags. It must not be
// used after SetPath, SetRestrictions or Reset, which clear the lists.
std::span<const CDirectionsNetworkI::SAdjacent> CRouteDSNetwork::GetAdjacentElements(uint32_t element,
                                                                                     bool atEnd,
                                                                                     bool onlyOpen) {
    return adjacent_[atEnd][onlyOpen].Get(
        element, [&](uint32_t number) { return ReadAdjacentElements(number, atEnd, onlyOpen); });
}

void CRouteDSNetwork::ForgetAdjacentElements() {
    for (auto& ofEnd : adjacent_)
        for (auto& streets : ofEnd)
            streets.Clear();
}

std::vector<CDirectionsNetworkI::SAdjacent> CRouteDSNetwork::ReadAdjacentElements(uint32_t element,
                                                                                  bool atEnd, bool onlyOpen) {
    const auto [level, edge] = elements_.GetEdge(element);
    const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
    // At the end, these are the streets on which one can drive on; at the start, those from which
    // one arrives.
    const CStarCursorI star =
        level.GetTopology().OpenStar(atEnd ? ends.to : ends.from, atEnd ? Travel::forward : Travel::backward);
    std::vector<SAdjacent> adjacent;
    for (const uint32_t slot : star.GetSlots()) {
        const Edge other{level, star.GetEdge(slot)};
        // The two directions of a street are neighbouring edges, such as 6 and 7, which both halve
        // to 3. This leaves out the street itself, also as a way to turn back.
        if (other.number / 2 == edge / 2) continue;
        if (onlyOpen && (!star.IsOpen(slot) || IsRestricted(other))) continue;
        const uint32_t street = elements_.FindStreet(other);
        adjacent.push_back({street, elements_.FindJunction(level, star.GetOtherJunction(slot))});
    }
    return adjacent;
}
