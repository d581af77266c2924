#include <algorithm>
#include <cmath>

#include "directions/geometry/route_angles.h"
#include "directions/geometry/turn_angle_calc.h"
#include "directions/network/road_group.h"
#include "directions/recognition/recognizer.h"
#include "values/shapes/geometry.h"

namespace {

bool IsTurnBack(double turn) {
    return AngleDifference(turn, 180.0) <= 30.0;
}

/// Whether a point lies between two others, on a line that is nearly straight. Up to a millimetre, places
/// count as one.
bool IsBetween(SGeoPoint point, SGeoPoint a, SGeoPoint b, const CPrjDistance& ground) {
    const auto measureWay = [&](SGeoPoint to) {
        const auto measure = [&](SGeoPoint end, double difference) {
            const double miles = ground.Between(point, end).value_or(0.0);
            return miles <= kMillimetreMiles ? 0.0 : std::copysign(miles, difference);
        };
        return SGeoPoint{measure({to.x, point.y}, to.x - point.x), measure({point.x, to.y}, to.y - point.y)};
    };
    const SGeoPoint toA = measureWay(a);
    const SGeoPoint toB = measureWay(b);
    if (toA.x * toB.x > 0.0 || toA.y * toB.y > 0.0) return false;
    if (toA == SGeoPoint{} || toB == SGeoPoint{}) return true;
    return AngleDifference(Azimuth({}, toA), Azimuth({}, toB)) >= 162.0;
}

class CSimpleUTurnRecognizer final : public CRecognizerI {
public:
    explicit CSimpleUTurnRecognizer(const SRecognizerSetup& setup);

    void Start(const CPathI& path) override {
        CRecognizerI::Start(path);
        end_ = 0;
    }
    void Recognize(uint32_t junction, Results& results) override {
        if (junction <= end_ || junction == GetElementCount()) return;
        const std::optional<uint32_t> end = FindEnd(junction);
        if (!end) return;
        end_ = *end;
        CRecognitionData& data = AddResult(results, {junction, 0.0}, {end_, 0.0}, LegIndex(junction));
        data.Set(DataKey::relatedElement, junction);
        data.Set(DataKey::recognizerKind, RecognizerKind::uTurn);
    }

private:
    std::optional<uint32_t> FindEnd(uint32_t junction) const {
        if (TurnsOnTheSpot(junction)) return junction;
        if (const auto end = FindEndOfTurns(junction)) return end;
        if (TurnsToOtherCarriageway(junction)) return junction;
        return std::nullopt;
    }
    bool TurnsOnTheSpot(uint32_t junction) const;
    std::optional<uint32_t> FindEndOfTurns(uint32_t junction) const;
    bool TurnsToOtherCarriageway(uint32_t junction) const;

    std::optional<uint32_t> FindEndOfLink(uint32_t junction) const;
    bool AreOfOneKind(uint32_t street, uint32_t last) const;
    bool LeavesStreet(uint32_t junction) const;
    bool GoesOn(uint32_t junction) const;
    bool StaysTurnedBack(int32_t turned, uint32_t street, uint32_t next) const;
    bool HasTurnedBack(int32_t turned, uint32_t element) const {
        return turns_.HasCurveAngles() && IsTurnBack(turned - turns_.GetCurveAngle(element));
    }
    /// Ramps and roundabouts only link other roads.
    bool IsLink(uint32_t element) const {
        const RoadClass roadClass = roadGroups_.GetGroup(element);
        return roadClass == RoadClass::ramp || roadClass == RoadClass::roundabout;
    }

    int32_t GetLong(std::optional<uint32_t> attribute, uint32_t element, int32_t otherwise) const {
        return attribute ? network_.GetLong(element, *attribute) : otherwise;
    }
    std::u16string_view GetName(uint32_t element) const { return network_.GetString(element, baseName_); }
    double GetTurn(uint32_t junction) const {
        return turns_.GetTurnBetween(junction - 1, junction).value_or(0.0);
    }

    CDirectionsNetworkI& network_;
    CFactsAccessI& facts_;
    CRoadGroupHlp roadGroups_;
    CTurnAngleCalc turns_;
    uint32_t baseName_;
    uint32_t length_;
    uint32_t shape_;
    uint32_t fromValency_;
    std::optional<uint32_t> oneWay_;
    std::optional<uint32_t> maneuverClass_;
    std::optional<uint32_t> classChange_{};
    // How long the route may be away from its street before it comes back.
    double connectionMiles_;
    double roundaboutMiles_;
    uint32_t end_ = 0;  ///< of the last U-turn
};

CSimpleUTurnRecognizer::CSimpleUTurnRecognizer(const SRecognizerSetup& setup)
    : network_(setup.network),
      facts_(setup.facts),
      roadGroups_(setup.network),
      turns_(setup.network),
      baseName_(setup.network.GetAttribute(u"BASE_NAME")),
      length_(setup.network.GetAttribute(u"LENGTH")),
      shape_(setup.network.GetAttribute(u"SHAPE")),
      fromValency_(setup.network.GetAttribute(u"FROMVALENCY")),
      oneWay_(setup.network.FindAttribute(u"ONE_WAY")),
      maneuverClass_(setup.network.FindAttribute(u"MANEUVERCLASS")),
      classChange_(setup.FindFact(RecognizerParam::factClassChange)),
      connectionMiles_(setup.GetNumber(RecognizerParam::connectionThreshold, 0.0)),
      roundaboutMiles_(setup.GetNumber(RecognizerParam::roundaboutThreshold, 0.0)) {}

/// Whether the route turns back on the street itself, so that its line goes back along itself.
bool CSimpleUTurnRecognizer::TurnsOnTheSpot(uint32_t junction) const {
    const SDirNetElement& before = GetPath().elements[junction - 1].street;
    const SDirNetElement& next = GetPath().elements[junction].street;
    if (next.IsSameStreet(before)) return next.isAlong != before.isAlong;
    if (AngleDifference(GetTurn(junction), 180.0) > 5.0 || GetName(junction - 1) != GetName(junction))
        return false;
    const SPathSpan range{{junction - 1, 0.0}, {junction, 1.0}};
    const auto points = GetShapePointAtPosition(network_, shape_, range, {junction, 0.0}, kCloseMiles);
    return points && (IsBetween(points->before, points->at, points->after, network_.GetDistance()) ||
                      IsBetween(points->after, points->before, points->at, network_.GetDistance()));
}

/// Finds a U-turn over a few other streets, a ramp or a roundabout: the route leaves a street and soon comes
/// back to it in the other direction. Answers the first element there.
std::optional<uint32_t> CSimpleUTurnRecognizer::FindEndOfTurns(uint32_t junction) const {
    constexpr uint32_t kMaxStreets = 3;
    const uint32_t street = junction - 1;
    const bool isLink = IsLink(junction);
    const std::optional<uint32_t> farthest = isLink ? FindEndOfLink(junction) : junction + kMaxStreets;
    if (!farthest) return std::nullopt;
    const uint32_t last = std::min(*farthest, GetElementCount() - 1);
    if (isLink ? !AreOfOneKind(street, last) : !LeavesStreet(junction)) return std::nullopt;

    const bool isRoundabout = roadGroups_.GetGroup(junction) == RoadClass::roundabout;
    const double mostMiles = isRoundabout ? roundaboutMiles_ : connectionMiles_;
    double miles = 0.0;
    int32_t turned = turns_.AccumulateTurn(0, junction);
    for (uint32_t next = junction + 1; next <= last; ++next) {
        if (GetLong(maneuverClass_, next - 1, 0) == 0) miles += network_.GetDouble(next - 1, length_);
        if (IsLonger(miles, mostMiles) || LegIndex(next) != LegIndex(street) || !GoesOn(next))
            return std::nullopt;
        if (!isLink && IsLink(next)) return std::nullopt;
        turned = turns_.AccumulateTurn(turned, next);
        if (isLink && next < last) continue;
        if (!HasTurnedBack(turned, next) || GetName(next) != GetName(street)) continue;
        if (isRoundabout && !StaysTurnedBack(turned, street, next + 1)) continue;
        return next;
    }
    return std::nullopt;
}

/// The element behind a ramp or roundabout that begins at a junction.
std::optional<uint32_t> CSimpleUTurnRecognizer::FindEndOfLink(uint32_t junction) const {
    if (!classChange_) return std::nullopt;
    if (!facts_.HoldsAt({junction, 0.0}, *classChange_)) return std::nullopt;
    return facts_.FindFirstOccurrence(junction + 1, *classChange_).value_or(junction + 3);
}

/// Whether a link can lead back to the same street: both of its ends must be of one class, and have a name.
bool CSimpleUTurnRecognizer::AreOfOneKind(uint32_t street, uint32_t last) const {
    return roadGroups_.GetGroup(street) == roadGroups_.GetGroup(last) && !GetName(street).empty();
}

/// Whether the route turns off a one-way street, on which it could not have turned back.
bool CSimpleUTurnRecognizer::LeavesStreet(uint32_t junction) const {
    const double turn = GetTurn(junction);
    return turn > 5.0 && turn < 355.0 && GetLong(oneWay_, junction - 1, 1) != 0 &&
           network_.GetLong(junction, fromValency_) != 1 && !GetName(junction - 1).empty();
}

/// Whether the route does not turn back right at a junction.
bool CSimpleUTurnRecognizer::GoesOn(uint32_t junction) const {
    const std::optional<double> turn = turns_.GetTurnBetween(junction - 1, junction);
    return turn && !IsTurnBack(*turn);
}

/// Whether the route still leads back on the element behind the one that leaves a roundabout.
bool CSimpleUTurnRecognizer::StaysTurnedBack(int32_t turned, uint32_t street, uint32_t next) const {
    if (next >= GetElementCount()) return false;
    return HasTurnedBack(turns_.AccumulateTurn(turns_.AccumulateTurn(turned, street), next), next);
}

/// Whether the route turns over to the other carriageway of its street, which is one-way and runs beside it.
bool CSimpleUTurnRecognizer::TurnsToOtherCarriageway(uint32_t junction) const {
    const uint32_t before = junction - 1;
    const uint32_t next = junction + 1;
    if (next >= GetElementCount() || GetLong(oneWay_, junction, 0) == 0) return false;
    if (AngleDifference(GetTurn(junction), 180.0) >= 135.0) return false;
    const std::optional<double> ahead = turns_.GetFromAzimuth(before);
    const std::optional<double> back = turns_.GetToAzimuth(junction);
    if (!ahead || !back || AngleDifference(*ahead, *back) > 5.0) return false;
    if (network_.GetLong(junction, fromValency_) <= 1) return false;
    if (roadGroups_.GetGroup(before) != roadGroups_.GetGroup(junction)) return false;
    const std::u16string_view name = GetName(junction);
    if (name.empty() || name != GetName(before)) return false;

    if (network_.GetLong(next, fromValency_) == 1) return GetName(next) == name;
    const auto roads = network_.GetAdjacentElements(junction, true, true);
    return std::ranges::any_of(
        roads, [&](const CDirectionsNetworkI::SAdjacent& road) { return GetName(road.street) == name; });
}

}  // namespace

RecognizerPtr CreateUTurnRecognizer(const SRecognizerSetup& setup) {
    if (!setup.HasAttributes({u"LENGTH", u"TURNANGLE", u"SHAPE", u"FROMVALENCY"})) return nullptr;
    return std::make_unique<CSimpleUTurnRecognizer>(setup);
}
