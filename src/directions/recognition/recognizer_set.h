#pragma once

#include <optional>
#include <vector>

#include "directions/recognition/recognizer.h"
#include "framework/object/ui_context.h"

/// The recognizers of a style. What is handed in must outlive them.
class CRecognizerColl {
public:
    /// Adds the names of the recognizers to `recognizers`, and those of the places that they keep to
    /// `origins`. CNotSupportedException for a recognizer that lacks a rule or a parameter.
    CRecognizerColl(CDirectionsNetworkI& network, CFactsAccessI& facts,
                    const std::vector<CDirConfigRecognizerI>& configured, CIdentifiersCache& recognizers,
                    CIdentifiersCache& origins);

    /// All situations along a path, in the order of the route; events only if they are wanted.
    std::vector<CRecognitionResult> Recognize(const CPathI& path, CGenericBrkI& breaker, bool withEvents);

private:
    struct Recognizer {
        uint32_t number;
        bool isForEvents;
        RecognizerPtr finder;
    };

    std::vector<Recognizer> recognizers_{};  ///< those for events come last
};
