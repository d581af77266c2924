#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "directions/geometry/route_angles.h"
#include "directions/network/directions_network.h"
#include "directions/recognition/recognition_result.h"
#include "directions/rules/facts.h"
#include "directions/rules/rule.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/settings.h"

/// Finds situations of one kind along a route.
///
/// It is asked at the route's junctions, one after the other: junction i is where element i begins, and the
/// last one is where the route ends. So these are the points between elements, also where no streets meet.
class CRecognizerI {
public:
    using Results = std::vector<CRecognitionResult>;

    virtual ~CRecognizerI() = default;

    /// Begins with a new path, which the network and the facts must know.
    virtual void Start(const CPathI& path) { path_ = &path; }
    /// Adds the situations that begin at a junction. The caller sets `recognizer` in them.
    virtual void Recognize(uint32_t junction, Results& results) = 0;

protected:
    const CPathI& GetPath() const { return *path_; }
    uint32_t GetElementCount() const { return path_->GetElementCount(); }
    /// The leg to which an element belongs.
    uint32_t LegIndex(uint32_t element) const { return path_->elements[element].leg; }
    /// Whether the route stops at a junction, other than at its ends.
    bool IsBetweenLegs(uint32_t junction) const {
        return junction > 0 && junction < GetElementCount() && LegIndex(junction - 1) != LegIndex(junction);
    }
    SPathPosition GetPlace(uint32_t junction) const {
        return junction > 0 && junction == GetElementCount() ? SPathPosition{junction - 1, 1.0}
                                                             : SPathPosition{junction, 0.0};
    }

    /// Answers the data of the new result, to be filled.
    static CRecognitionData& AddResult(Results& results, SPathPosition start, SPathPosition end,
                                       uint32_t leg) {
        return results.emplace_back(CRecognitionResult{.start = start, .end = end, .leg = leg}).data;
    }

private:
    const CPathI* path_ = nullptr;
};

/// What a recognizer is made from. All but the settings must outlive it.
struct SRecognizerSetup {
    // kXJNotSupported when the style lacks the parameter or the rule.
    const std::u16string& GetText(RecognizerParam parameter) const;
    std::optional<uint32_t> GetFact(RecognizerParam parameter) const {
        GetText(parameter);
        return FindFact(parameter);
    }
    /// Reports a rule that does not compile, and answers an empty one.
    CRule CompileRule() const;

    /// Empty without the parameter.
    std::u16string_view FindText(RecognizerParam parameter) const;
    double GetNumber(RecognizerParam parameter, double otherwise) const;
    // These report a fact or an attribute that is missing.
    std::optional<uint32_t> FindFact(RecognizerParam parameter) const;
    bool HasAttributes(std::initializer_list<std::u16string_view> attributes) const {
        return network.GetAttributes().HaveAll(attributes, settings.id);
    }

    const CDirConfigRecognizerI& settings;
    CDirectionsNetworkI& network;
    CFactsAccessI& facts;
    CIdentifiersCache& origins;
};

using RecognizerPtr = std::unique_ptr<CRecognizerI>;

// Null when the network, or the facts of the style, lack what the recognizer needs, and when its rule does
// not compile.

/// Places where a rule holds.
RecognizerPtr CreateSimpleRecognizer(const SRecognizerSetup& setup);
/// The stops, with the start and the end of the route.
RecognizerPtr CreateStopRecognizer(const SRecognizerSetup& setup);
/// Stretches on roads of one class, such as roundabouts.
RecognizerPtr CreateSequenceRecognizer(const SRecognizerSetup& setup);
/// Intersections where the route takes one branch of a fork.
RecognizerPtr CreateForkRecognizer(const SRecognizerSetup& setup);
/// Places where the route turns back on the road it came from.
RecognizerPtr CreateUTurnRecognizer(const SRecognizerSetup& setup);
/// Places where a restriction begins that the route violates.
RecognizerPtr CreateRestrictionRecognizer(const SRecognizerSetup& setup);
/// Two turns in quick succession.
RecognizerPtr CreateComplexRecognizer(const SRecognizerSetup& setup);
/// Doors, through which the route enters a building, leaves it or passes.
RecognizerPtr CreateDoorTransitionRecognizer(const SRecognizerSetup& setup);
/// Stairs, escalators, elevators and ramps for pedestrians.
RecognizerPtr CreateElevationRecognizer(const SRecognizerSetup& setup);
/// Arcs that lead from one road into another.
RecognizerPtr CreateTurningArcRecognizer(const SRecognizerSetup& setup);
/// Where the route leaves a stop, and for which road.
RecognizerPtr CreateDepartRecognizer(const SRecognizerSetup& setup);
/// Where another time zone begins.
RecognizerPtr CreateTimeZoneRecognizer(const SRecognizerSetup& setup);
/// Streets that only serve to turn to one side.
RecognizerPtr CreateManeuverRecognizer(const SRecognizerSetup& setup);
/// Streets inside an intersection that is crossed as one.
RecognizerPtr CreateIntersectionInternalRecognizer(const SRecognizerSetup& setup);
