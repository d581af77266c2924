/*
 * Tells on which side of a fork the route keeps. It finds the road that ends at the junction,
 * gathers the streets leading on from it that point roughly the same way as the route, puts the
 * one taken in front and compares the others with it. The branches are a buffer shared by these
 * steps and refilled on each call, so their order matters and one object cannot serve two calls at
 * once. Equal azimuths are settled by the shapes of the streets, if there are any.
 */
#include "directions/recognition/fork.h"

#include <algorithm>
#include <cmath>

#include "directions/geometry/route_angles.h"
#include "framework/text/compare.h"

namespace {

constexpr int32_t kWidestFork = 45;  ///< degrees between its branches

/// In whole degrees from 0 to 359.
int32_t RoundAngle(double angle) {
    // Adding a half before the cut rounds to the nearest degree, and normalizing afterwards lets
    // 359.6 become 0, not 360.
    return static_cast<int32_t>(NormalizeAngle(angle + 0.5));
}

/// In whole degrees from -180 to 179.
int32_t GetDeviation(double angle, double from) {
    // A branch at 10 seen from 350 gives 20, to the right; one at 350 seen from 10 gives 340,
    // which becomes -20, to the left.
    const int32_t deviation = RoundAngle(angle - from);
    return deviation < 180 ? deviation : deviation - 360;
}

}  // namespace

CForkRecognize::CForkRecognize(CDirectionsNetworkI& network, Branches counted)
    : network_(network),
      roadGroups_(network),
      counted_(counted),
      fromAzimuth_(network.FindAttribute(u"FROMAZIMUTH")),
      toAzimuth_(network.FindAttribute(u"TOAZIMUTH")),
      shape_(network.FindAttribute(u"SHAPE")),
      sign_(network.FindAttribute(u"SIGN_ID")),
      roadSplit_(network.FindAttribute(u"ROAD_SPLIT_ID")),
      names_(network.GetAttributes().FindBaseNames()) {}

std::optional<ForkSide> CForkRecognize::Recognize(uint32_t before, uint32_t after) {
    if (!fromAzimuth_ || !toAzimuth_) return std::nullopt;
    if (counted_ == Branches::ofOneKind && DoOthersComeIn(after)) return std::nullopt;
    const std::optional<uint32_t> road = FindRoadToFork(before, after);
    if (!road) return std::nullopt;
    CollectBranches(*road, before, after);
    if (branches_.size() < 2) return std::nullopt;
    // The check for one road reads the class of the front branch, so it is made only once the
    // taken one stands there.
    if (PutTakenFirst(after) && IsOneNamedRoad(after)) return std::nullopt;
    return DecideSide(before);
}

/// The element whose street ends where the road may fork: mostly `before` itself, else another part of its
/// street.
std::optional<uint32_t> CForkRecognize::FindRoadToFork(uint32_t before, uint32_t after) {
    const SDirNetElement from = network_.GetElement(before);
    // A part that stops short of the end of its street does not reach the junction; the part that
    // does is then sought among those leading to the next element.
    if (from.to == 1.0) return before;
    if (network_.GetElement(after).from != 0.0) return std::nullopt;
    for (const auto& [street, junction] : network_.GetAdjacentElements(after, false, true))
        if (network_.GetElement(street).IsSameStreet(from)) return street;
    return std::nullopt;
}

/// Whether more than one road leads to the junction where an element begins.
bool CForkRecognize::DoOthersComeIn(uint32_t after) {
    if (network_.GetElement(after).from != 0.0) return false;
    const uint32_t junction = network_.GetEdgeJunctions(after).from;
    const auto comingIn = network_.GetAdjacentElements(after, false, true);
    return std::ranges::count_if(comingIn, [junction](const CDirectionsNetworkI::SAdjacent& other) {
               return other.junction != junction;
           }) > 1;
}

void CForkRecognize::CollectBranches(uint32_t road, uint32_t before, uint32_t after) {
    branches_.clear();
    // The turn is rounded before the branches are compared with it, and theirs likewise, so that
    // the taken branch deviates by exactly 0. With a route turning 10 degrees, a street at 350
    // deviates by -20.
    const int32_t turn = RoundAngle(GetTurnAngle(before, after));
    const RoadClass kind = roadGroups_.GetGroup(before);
    // The value -1 stands for no split. It is also used when the attribute is absent, which keeps
    // the loop from reading it.
    const int32_t split = roadSplit_ ? network_.GetLong(after, *roadSplit_) : -1;
    for (const auto& [street, junction] : network_.GetAdjacentElements(road, true, true)) {
        const int32_t deviation = GetDeviation(RoundAngle(GetTurnAngle(before, street)), turn);
        const bool isSplitOff = split != -1 && network_.GetLong(street, *roadSplit_) == split;
        // Streets of the same split belong to the fork however far they spread.
        if (!isSplitOff && std::abs(deviation) > kWidestFork) continue;
        if (counted_ == Branches::ofOneKind && roadGroups_.GetGroup(street) != kind) continue;
        branches_.push_back({street, deviation});
    }
}

/// Puts the branch that the route takes in front, or else the only one in its direction. False when there is
/// none.
bool CForkRecognize::PutTakenFirst(uint32_t after) {
    // The route may take a street twice, which then has another number there.
    const SDirNetElement& street = network_.GetElement(after);
    auto taken = std::ranges::find_if(branches_, [&](const SForkBranch& branch) {
        const SDirNetElement& other = network_.GetElement(branch.element);
        return other.IsSameStreet(street) && other.isAlong == street.isAlong;
    });
    if (taken == branches_.end()) {
        // Several branches straight along the route would leave it open which one is taken.
        if (std::ranges::count(branches_, 0, &SForkBranch::deviation) != 1) return false;
        taken = std::ranges::find(branches_, 0, &SForkBranch::deviation);
    }
    // The order of the rest does not matter, as each is compared only with the front one.
    std::iter_swap(branches_.begin(), taken);
    return true;
}

/// Whether all branches are carriageways of one highway.
bool CForkRecognize::IsOneNamedRoad(uint32_t after) const {
    if (counted_ != Branches::ofOneKind || names_.empty()) return false;
    if (roadGroups_.GetGroup(branches_.front().element) != RoadClass::highway) return false;
    // A sign on the street taken keeps the fork, even between carriageways of one name.
    if (sign_ && network_.GetLong(after, *sign_) != -1) return false;
    const std::u16string name(network_.GetString(after, names_.front()));
    return !name.empty() && std::ranges::all_of(branches_, [&](const SForkBranch& branch) {
        return std::ranges::any_of(names_, [&](uint32_t attribute) {
            return StrEqualNoCase(network_.GetString(branch.element, attribute), name);
        });
    });
}

// Branches only to the left of the one taken mean that the route keeps right, and the reverse.
// With others at -20 and 15 it keeps to the center, as it does when neither side has any.
std::optional<ForkSide> CForkRecognize::DecideSide(uint32_t before) const {
    bool hasLeft = false;
    bool hasRight = false;
    bool hasTie = false;
    const auto compare = [&](int32_t branch, int32_t taken) {
        hasLeft |= branch < taken;
        hasRight |= branch > taken;
        return branch != taken;
    };
    for (size_t i = 1; i < branches_.size(); ++i)
        hasTie |= !compare(branches_[i].deviation, branches_[0].deviation);

    // One tie is enough to measure all branches again by shape. Sides found by the azimuths stay
    // set.
    if (hasTie && shape_) {
        const std::optional<double> back = GetShapeAzimuth(before, ElementEnd::to);
        if (!back) return std::nullopt;
        size_t told = branches_.size();
        int32_t taken = 0;
        for (size_t i = 0; i < branches_.size(); ++i) {
            const std::optional<double> azimuth = GetShapeAzimuth(branches_[i].element, ElementEnd::from);
            const int32_t angle = azimuth ? GetDeviation(ComputeTurnAngle(*back, *azimuth), 0.0) : 0;
            if (i == 0) taken = angle;
            // A branch drops out if it has no direction or still matches the one taken. Angles 0
            // and 0 leave one branch and so no fork; 0 and 8 leave two, with the other on the
            // right, so the route keeps left.
            if (!azimuth || (i > 0 && !compare(angle, taken))) --told;
        }
        if (told < 2) return std::nullopt;
    }
    if (hasLeft == hasRight) return ForkSide::center;
    return hasLeft ? ForkSide::right : ForkSide::left;
}

// Needs both azimuth attributes, which Recognize checks before anything else.
double CForkRecognize::GetTurnAngle(uint32_t before, uint32_t after) const {
    return ComputeTurnAngle(network_.GetDouble(before, *toAzimuth_),
                            network_.GetDouble(after, *fromAzimuth_));
}

std::optional<double> CForkRecognize::GetShapeAzimuth(uint32_t element, ElementEnd end) const {
    const CDirShapeI* line = network_.GetShape(element, *shape_);
    return line ? MeasureDirection(*line, end, network_.GetDistance()) : std::nullopt;
}
