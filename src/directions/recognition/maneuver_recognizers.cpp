/*
 * Joins neighbouring streets of one maneuver class into single results, for maneuvers and for the
 * inner parts of intersections. The base class finds each run and hands its bounds to the derived
 * one, which measures the turns and adds the result. It keeps the end of the last run, so
 * junctions must come in rising order, after Start.
 */
#include <algorithm>
#include <cmath>

#include "directions/geometry/route_angles.h"
#include "directions/geometry/turn_angle_calc.h"
#include "directions/recognition/recognizer.h"

namespace {

/// The values of the attribute MANEUVERCLASS, for streets that are only part of an intersection or a
/// maneuver.
enum class ManeuverClass : int32_t { intersection = 1, maneuver = 2 };

/// Finds runs of streets of one maneuver class.
class CRunRecognizer : public CRecognizerI {
public:
    CRunRecognizer(const CDirectionsNetworkI& network, ManeuverClass runClass)
        : network_(network),
          turns_(network),
          attribute_(network.GetAttribute(u"MANEUVERCLASS")),
          class_(runClass) {}

    void Start(const CPathI& path) final {
        CRecognizerI::Start(path);
        end_ = 0;
    }
    void Recognize(uint32_t junction, Results& results) final {
        // As the end is 0 at first, junction 0 never begins a run. Thus a run has an element
        // before it, from which the turn into it is measured.
        if (junction <= end_ || junction == GetElementCount() || !IsOfClass(junction)) return;
        const uint32_t last = GetElementCount() - 1;
        // With 6 elements, of which 2 and 3 are of the class, the run goes from 2 to 4, and
        // junctions 3 and 4 are then skipped. A run that begins with the last element ends where
        // it begins.
        end_ = std::min(junction + 1, last);
        while (end_ < last && IsOfClass(end_))
            ++end_;
        RecognizeRun(junction, end_, results);
    }

protected:
    /// The run ends where the element `end` begins, at the latest with the start of the path's last one.
    virtual void RecognizeRun(uint32_t begin, uint32_t end, Results& results) const = 0;

    /// Negative to the left.
    double GetTurn(uint32_t before, uint32_t after) const {
        // A turn that cannot be measured counts as straight on. One of 350 becomes -10, so that
        // signs tell the sides apart.
        const double turn = turns_.GetTurnBetween(before, after).value_or(0.0);
        return turn < 180.0 ? turn : turn - 360.0;
    }

private:
    bool IsOfClass(uint32_t element) const {
        return network_.GetLong(element, attribute_) == static_cast<int32_t>(class_);
    }

    const CDirectionsNetworkI& network_;
    CTurnAngleCalc turns_;
    uint32_t attribute_;
    ManeuverClass class_;
    uint32_t end_ = 0;  ///< of the last run
};

class CManeuverRecognizer final : public CRunRecognizer {
public:
    explicit CManeuverRecognizer(const CDirectionsNetworkI& network)
        : CRunRecognizer(network, ManeuverClass::maneuver) {}

private:
    void RecognizeRun(uint32_t begin, uint32_t end, Results& results) const override {
        const double in = GetTurn(begin - 1, begin);
        const double out = GetTurn(end - 1, end);
        // Turns to opposite sides, or one beyond 90 degrees, make no single maneuver. A straight
        // entry or exit gives a product of 0 and passes.
        if (in * out < 0.0 || std::max(std::abs(in), std::abs(out)) > 90.0) return;
        double turn = GetTurn(begin - 1, end);
        // The turn into the run may exceed the one across it: with 40 in and 30 overall, 40 is
        // told.
        if (std::abs(in) > std::abs(turn)) turn = in;
        CRecognitionData& data = AddResult(results, {begin, 0.0}, {end, 0.0}, LegIndex(begin));
        data.Set(DataKey::maneuverEnd, end);
        data.SetAngle(NormalizeAngle(turn), begin);
    }
};

class CIntersectionInternalRecognizer final : public CRunRecognizer {
public:
    explicit CIntersectionInternalRecognizer(const CDirectionsNetworkI& network)
        : CRunRecognizer(network, ManeuverClass::intersection) {}

private:
    void RecognizeRun(uint32_t begin, uint32_t end, Results& results) const override {
        uint32_t sharpest = begin;
        double sharpestTurn = 0.0;
        // The end is included, so the turn out of the run counts too. Of equal turns the first
        // wins: with 10, -70 and 70 it is the second junction. Without any turn it stays the
        // beginning.
        for (uint32_t junction = begin; junction <= end; ++junction) {
            const double turn = std::abs(GetTurn(junction - 1, junction));
            if (turn <= sharpestTurn) continue;
            sharpest = junction;
            sharpestTurn = turn;
        }
        CRecognitionData& data = AddResult(results, {begin, 0.0}, {end, 0.0}, LegIndex(begin));
        data.Set(DataKey::maneuverEnd, end);
        // The angle is that across the whole run, but it is tied to the junction of the sharpest
        // turn.
        data.SetAngle(NormalizeAngle(GetTurn(begin - 1, end)), sharpest);
        data.Set(DataKey::sharpestTurn, sharpest);
        data.Set(DataKey::relatedElement, sharpest);
    }
};

template <class Recognizer>
RecognizerPtr Create(const SRecognizerSetup& setup) {
    if (!setup.HasAttributes({u"MANEUVERCLASS", u"TURNANGLE", u"SHAPE"})) return nullptr;
    return std::make_unique<Recognizer>(setup.network);
}

}  // namespace

RecognizerPtr CreateManeuverRecognizer(const SRecognizerSetup& setup) {
    return Create<CManeuverRecognizer>(setup);
}

RecognizerPtr CreateIntersectionInternalRecognizer(const SRecognizerSetup& setup) {
    return Create<CIntersectionInternalRecognizer>(setup);
}
