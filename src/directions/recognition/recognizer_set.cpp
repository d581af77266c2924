/*
 * Builds the recognizers that a style configures and runs them together along a path. The
 * constructor numbers each by its name, makes it by its type and drops those whose factory answers
 * null. Recognize starts all of them on the path before it asks the first, then goes from junction
 * to junction and lets them append to one list. Some keep state between junctions, so a set can
 * work on only one path at a time.
 */
#include "directions/recognition/recognizer_set.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/util/error_report.h"

namespace {

RecognizerPtr CreateRecognizer(const SRecognizerSetup& setup) {
    switch (setup.settings.type) {
        case RecognizerType::simple:
        case RecognizerType::event: return CreateSimpleRecognizer(setup);
        case RecognizerType::stop: return CreateStopRecognizer(setup);
        case RecognizerType::sequence: return CreateSequenceRecognizer(setup);
        case RecognizerType::fork: return CreateForkRecognizer(setup);
        case RecognizerType::uTurn: return CreateUTurnRecognizer(setup);
        case RecognizerType::restrictionViolation: return CreateRestrictionRecognizer(setup);
        case RecognizerType::complex: return CreateComplexRecognizer(setup);
        case RecognizerType::areaPassage: return CreateDoorTransitionRecognizer(setup);
        case RecognizerType::elevation: return CreateElevationRecognizer(setup);
        case RecognizerType::turningArc: return CreateTurningArcRecognizer(setup);
        case RecognizerType::depart: return CreateDepartRecognizer(setup);
        case RecognizerType::timeZone: return CreateTimeZoneRecognizer(setup);
        case RecognizerType::maneuver: return CreateManeuverRecognizer(setup);
        case RecognizerType::intersection: return CreateIntersectionInternalRecognizer(setup);
    }
    // A type without a case above ends up here and throws, which ends the construction of the
    // whole set, whereas a null from a factory costs only that recognizer.
    ThrowNotSupportedException();
}

// Events count, as they share the factory of the simple type, which compiles the rule. The answer
// only decides whether a needless rule is reported.
bool HasRule(RecognizerType type) {
    return type == RecognizerType::simple || type == RecognizerType::event || type == RecognizerType::complex;
}

}  // namespace

CRecognizerColl::CRecognizerColl(CDirectionsNetworkI& network, CFactsAccessI& facts,
                                 const std::vector<CDirConfigRecognizerI>& configured,
                                 CIdentifiersCache& recognizers, CIdentifiersCache& origins) {
    for (const CDirConfigRecognizerI& settings : configured) {
        // Taken before the recognizer is made, so a name has its number even when its recognizer
        // is left out.
        const uint32_t number = recognizers.GetNumber(settings.id);
        if (!settings.rule.empty() && !HasRule(settings.type))
            ReportError(settings.id, u"Nobody reads the rule of a recognizer of this type");
        RecognizerPtr finder = CreateRecognizer({settings, network, facts, origins});
        if (finder)
            recognizers_.push_back({number, settings.type == RecognizerType::event, std::move(finder)});
        else
            ReportError(settings.id,
                        u"This recognizer is left out, as it lacks facts, attributes or a sound rule");
    }
    // Stable, so that both groups keep the order of the style. Recognize relies on the split, as
    // it stops at the first recognizer for events when those are not wanted.
    std::stable_partition(recognizers_.begin(), recognizers_.end(),
                          [](const Recognizer& recognizer) { return !recognizer.isForEvents; });
}

std::vector<CRecognitionResult> CRecognizerColl::Recognize(const CPathI& path, CGenericBrkI& breaker,
                                                           bool withEvents) {
    for (const Recognizer& recognizer : recognizers_)
        recognizer.finder->Start(path);
    std::vector<CRecognitionResult> results;
    // Includes the end of the route: a path of 3 elements is asked about at junctions 0, 1, 2 and
    // 3.
    for (uint32_t junction = 0; junction <= path.GetElementCount(); ++junction) {
        breaker.ThrowIfStopped();
        for (const Recognizer& recognizer : recognizers_) {
            if (recognizer.isForEvents && !withEvents) break;
            // What lies behind this size afterwards comes from this finder. If the list grows from
            // 4 to 6, entries 4 and 5 get its number.
            const size_t known = results.size();
            recognizer.finder->Recognize(junction, results);
            for (size_t i = known; i < results.size(); ++i)
                results[i].recognizer = recognizer.number;
        }
    }
    return results;
}
