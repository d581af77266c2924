#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/recognition/recognition_result.h"
#include "directions/rules/facts.h"
#include "directions/rules/rule.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/settings.h"
#include "framework/object/ui_context.h"

/// The recognizers of a style. What is handed in must outlive them.
class CRecognizerColl {
public:
    /// Numbers the names of the recognizers, and those of the origins that they use. CNotSupportedException
    /// for a recognizer that lacks what it needs.
    CRecognizerColl(CDirectionsNetworkI& network, CFactsAccessI& facts, CRuleEvaluatorFactory& rules,
                    const CDirConfigStyleI& style, CIdentifiersCache& recognizers,
                    CIdentifiersCache& origins);
    ~CRecognizerColl();

    /// All that there is along a path, in the order of the route; events only when they are wanted. None when
    /// the host wants to stop.
    std::optional<std::vector<CRecognitionResult>> Recognize(const CPathI& path, CGenericBrkI& breaker,
                                                             bool withEvents);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
