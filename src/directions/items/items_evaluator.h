#pragma once

#include <map>
#include <vector>

#include "directions/items/route_item.h"
#include "directions/phrases/token_factory.h"
#include "directions/recognition/recognition_result.h"
#include "directions/rules/rule.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/settings.h"
#include "framework/object/ui_context.h"

/// Makes the items of a route from what was recognised along it, by the instructions of a style. A sentence
/// comes about like this:
///
///     place   The route turns left, onto a street of the same name. The recognizer "Turn" finds that.
///     rule    The first of its instructions whose rule holds is the one with "Not @NameChanged".
///     phrase  That one has "#FirstUpper(#TurnWord) ({ and stay on } NAME)", which goes into the item.
///     text    Once all items are known, it is written: "Turn left and stay on Planknerstrasse".
class CItemsEvaluator {
public:
    /// kXJNotSupported for an instruction without a phrase, or with one that cannot be read.
    CItemsEvaluator(const std::vector<CDirConfigEvaluatorI>& instructions,
                    const CIdentifiersCache& recognizers, CLngTokenFactoryIm& phrases, CFactsAccessI& facts,
                    CDirectionsNetworkI& network);

    /// In the order of the route.
    std::vector<CRouteItemI> Evaluate(const std::vector<CRecognitionResult>& results, const CPathI& path,
                                      CGenericBrkI& breaker) const;

private:
    struct Instruction {
        CLngTokenPtr phrase;
        CLngTokenPtr bypassPhrase;  ///< null without one
        CRule rule;                 ///< empty without one
        ItemKind kind;
        ManeuverCode maneuver;
        TextTag tag;
    };
    struct Evaluator {
        bool makesSeveral;
        std::vector<Instruction> instructions;
    };

    static void EvaluateResult(const Evaluator& evaluator, const CRecognitionResult& result,
                               const CPathI& path, std::vector<CRouteItemI>& items);

    std::map<uint32_t, Evaluator> evaluators_{};  ///< by their recognizers
};
