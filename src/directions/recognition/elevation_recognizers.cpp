/*
 * Recognizes two features by road class: runs of stairs, elevators and the like, and single
 * turning arcs. A run gives one result of no length at its beginning, which names its last
 * element. It remembers where it ended, so junctions must come in rising order and Start must
 * precede each path. An arc gives a result that spans its element and depends on no earlier call.
 */
#include "directions/geometry/route_angles.h"
#include "directions/geometry/turn_angle_calc.h"
#include "directions/network/road_group.h"
#include "directions/recognition/recognizer.h"

namespace {

// Relies on the order of the enumerators: whatever stands between these two counts as an
// elevation.
bool IsElevation(RoadClass roadClass) {
    return roadClass >= RoadClass::stairs && roadClass <= RoadClass::pedestrianRamp;
}

class CElevationRecognizer final : public CRecognizerI {
public:
    explicit CElevationRecognizer(const CDirectionsNetworkI& network)
        : roadGroups_(network), turns_(network) {}

    void Start(const CPathI& path) override {
        CRecognizerI::Start(path);
        // An end left from the path before would silence the first junctions of this one.
        end_ = 0;
    }
    void Recognize(uint32_t junction, Results& results) override {
        const uint32_t count = GetElementCount();
        // Junction 0 is exempt because the end is also 0 before any run. A run over elements 3 to
        // 5 sets the end to 6, so junctions 4 to 6 are passed over and 7 is looked at next.
        if (junction == count || (junction > 0 && junction <= end_)) return;
        // A turning arc may lead into the run of stairs or the like, all of one class.
        const bool hasArc = roadGroups_.GetGroup(junction) == RoadClass::turningArc;
        const uint32_t first = hasArc ? junction + 1 : junction;
        end_ = first;
        // An arc may be the last element, and then no element follows whose class could be read.
        if (first == count) return;
        const RoadClass roadClass = roadGroups_.GetGroup(first);
        if (!IsElevation(roadClass)) return;
        while (end_ < count && roadGroups_.GetGroup(end_) == roadClass)
            ++end_;

        const SPathPosition place{junction, 0.0};
        // At the start no road comes before to turn from, and an elevator has a direction only if
        // an arc leads to it. Otherwise angle and bearing are 0.
        const bool hasAngles = junction > 0 && (hasArc || roadClass != RoadClass::elevator);
        CRecognitionData& data = AddResult(results, place, place, LegIndex(junction));
        // The turn is taken from the road before to the run itself, across the arc if there is
        // one.
        data.SetAngle(hasAngles ? turns_.GetTurnBetween(junction - 1, first).value_or(0.0) : 0.0, junction);
        data.Set(DataKey::startBearing,
                 hasAngles ? turns_.GetShapeAzimuth(junction, GetPath(), kMilesPerMetre).value_or(0.0) : 0.0);
        data.Set(DataKey::roadClass, roadClass);
        data.Set(DataKey::destination, end_ - 1);
        data.Set(DataKey::isElevation, 1);
    }

private:
    CRoadGroupHlp roadGroups_;
    CTurnAngleCalc turns_;
    uint32_t end_ = 0;  ///< of the last run; the junction there is passed over, too
};

class CTurningArcRecognizer final : public CRecognizerI {
public:
    explicit CTurningArcRecognizer(const CDirectionsNetworkI& network)
        : roadGroups_(network), turns_(network) {}

    void Recognize(uint32_t junction, Results& results) override {
        const uint32_t next = junction + 1;
        if (junction == GetElementCount() || roadGroups_.GetGroup(junction) != RoadClass::turningArc) return;
        // An arc that the route joins part way along is not told.
        if (GetPath().elements[junction].street.from != 0.0) return;
        const uint32_t leg = LegIndex(junction);
        CRecognitionData& data = AddResult(results, GetPlace(junction), GetPlace(next), leg);
        data.SetAngle(turns_.GetCurveAngle(junction), junction);
        data.Set(DataKey::isTurningArc, 1);
        // The element after the arc is named only if it exists and belongs to the same leg.
        if (next < GetElementCount() && LegIndex(next) == leg) data.Set(DataKey::destination, next);
        if (const auto azimuth = turns_.GetShapeAzimuth(junction, GetPath(), kMilesPerMetre))
            data.Set(DataKey::startBearing, *azimuth);
        data.Set(DataKey::recognizerKind, RecognizerKind::turningArc);
    }

private:
    CRoadGroupHlp roadGroups_;
    CTurnAngleCalc turns_;
};

template <class Recognizer>
RecognizerPtr Create(const SRecognizerSetup& setup) {
    if (!setup.HasAttributes({u"ROADGROUP", u"TURNANGLE", u"SHAPE"})) return nullptr;
    return std::make_unique<Recognizer>(setup.network);
}

}  // namespace

RecognizerPtr CreateElevationRecognizer(const SRecognizerSetup& setup) {
    return Create<CElevationRecognizer>(setup);
}

RecognizerPtr CreateTurningArcRecognizer(const SRecognizerSetup& setup) {
    return Create<CTurningArcRecognizer>(setup);
}
