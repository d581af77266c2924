#pragma once

#include <optional>
#include <vector>

#include "directions/recognition/recognizer.h"
#include "framework/object/ui_context.h"

/// The recognizers of a style. What is handed in must outlive them.
class CRecognizerColl {
public:
    /// Numbers the names of the recognizers, and those of the origins that they use. CNotSupportedException
    /// for a recognizer that lacks a rule or a parameter.
    CRecognizerColl(CDirectionsNetworkI& network, CFactsAccessI& facts, const CRuleEvaluatorFactory& rules,
                    const CDirConfigStyleI& style, CIdentifiersCache& recognizers,
                    CIdentifiersCache& origins);

    /// All that there is along a path, in the order of the route; events only when they are wanted.
    std::vector<CRecognitionResult> Recognize(const CPathI& path, CGenericBrkI& breaker, bool withEvents);

private:
    struct Recognizer {
        uint32_t number;
        bool isForEvents;
        RecognizerPtr finder;
    };

    std::vector<Recognizer> recognizers_{};  ///< those for events come last
};
