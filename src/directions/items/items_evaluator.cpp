/*
 * Turns recognised situations into items of a route. The constructor compiles the configured
 * instructions once and files them under the number of their recognizer. Evaluate then looks up
 * each result by that number, tests the rules of its instructions in their configured order and
 * sorts the items at the end. Results whose recognizer has no entry make no items.
 */
#include "directions/items/items_evaluator.h"

#include "framework/object/error.h"
#include "framework/util/error_report.h"

namespace {

// What the type of an instruction settles about its items, whatever the recognizer found.
struct ItemType {
    ItemKind kind;
    ManeuverCode maneuver;
    TextTag tag = TextTag::maneuver;
};

// Header and depart make the same kind of item, and so do footer and arrive. Events become
// attached items, which do not end the item before them.
ItemType GetItemType(InstructionType type) {
    switch (type) {
        case InstructionType::turn: return {ItemKind::maneuver, ManeuverCode::turn};
        case InstructionType::uTurn: return {ItemKind::maneuver, ManeuverCode::uTurn};
        case InstructionType::ferry: return {ItemKind::maneuver, ManeuverCode::ferry};
        case InstructionType::fork: return {ItemKind::maneuver, ManeuverCode::fork};
        case InstructionType::ramp: return {ItemKind::maneuver, ManeuverCode::ramp};
        case InstructionType::roundabout: return {ItemKind::maneuver, ManeuverCode::roundabout};
        case InstructionType::complex: return {ItemKind::maneuver, ManeuverCode::complex};
        case InstructionType::elevation: return {ItemKind::maneuver, ManeuverCode::elevation};
        case InstructionType::header:
        case InstructionType::depart:
            return {ItemKind::departure, ManeuverCode::departure, TextTag::departure};
        case InstructionType::footer:
        case InstructionType::arrive: return {ItemKind::arrival, ManeuverCode::arrival, TextTag::arrival};
        case InstructionType::event: return {ItemKind::attached, ManeuverCode::event};
        case InstructionType::passage: return {ItemKind::passage, ManeuverCode::passage};
    }
    // Reached only by a value that is none of the cases above. As the switch has no default, a
    // compiler can warn when a new type is not handled.
    ThrowNotSupportedException();
}

/// The place before the situation, for the rules of its instructions. Where a leg begins with the situation,
/// it is the last element inside.
SPathPosition GetPlaceBefore(const CRecognitionResult& result, SPathPosition end, const CPathI& path) {
    const uint32_t start = result.start.element;
    // A situation that starts on element 5 gives element 4, provided that 4 belongs to the same
    // leg.
    if (start > 0 && path.elements[start - 1].leg == result.leg) return {start - 1, 0.0};
    // At the start of a leg the place is counted back from the end instead: an end at element 7
    // gives element 6 with the same fraction. Element 0 stays 0, since the unsigned number would
    // wrap around.
    return {end.element > 0 ? end.element - 1 : 0, end.fraction};
}

}  // namespace

CItemsEvaluator::CItemsEvaluator(const std::vector<CDirConfigEvaluatorI>& instructions,
                                 const CIdentifiersCache& recognizers, CLngTokenFactoryIm& phrases,
                                 CFactsAccessI& facts, CDirectionsNetworkI& network) {
    for (const CDirConfigEvaluatorI& configured : instructions) {
        const std::optional<uint32_t> recognizer = recognizers.Find(configured.recognizerId);
        if (!recognizer)
            ReportError(configured.recognizerId, u"There are instructions, but there is no such recognizer");
        // An unknown recognizer is reported and skipped, so the other instructions of the style
        // still work. One of type stop gets no entry either, so its results are passed over in
        // Evaluate.
        if (!recognizer || configured.type == EvaluatorType::stop) continue;
        Evaluator evaluator{.makesSeveral = configured.type == EvaluatorType::multiple, .instructions = {}};
        for (const CDirConfigInstructionI& instruction : configured.instructions) {
            if (instruction.group != InstructionGroup::general) {
                ReportError(configured.recognizerId,
                            std::u16string(u"Nobody reads instructions of the group ")
                                .append(GetWord(instruction.group)));
                continue;
            }
            Require(instruction.phrases.contains(ResourceKey::general), kXJNotSupported,
                    configured.recognizerId, u"An instruction has no phrase without a key");
            const CLngTokenPtr phrase = phrases.GetOptionalString(instruction.phrases, ResourceKey::general);
            // An instruction whose phrase comes back as null is dropped here. It cannot win over a
            // later one whose rule holds as well.
            if (!phrase) continue;
            const ItemType type = GetItemType(instruction.type);
            Instruction& added = evaluator.instructions.emplace_back(Instruction{
                .phrase = phrase,
                .bypassPhrase = phrases.GetOptionalString(instruction.phrases, ResourceKey::drive),
                .rule = {},
                .kind = type.kind,
                .maneuver = type.maneuver,
                .tag = type.tag});
            if (instruction.rule)
                added.rule = CompileRule(*instruction.rule, {.network = network,
                                                             .facts = &facts,
                                                             .owner = configured.recognizerId,
                                                             .isOfInstruction = true});
        }
        // When two configurations name the same recognizer, the later one replaces all
        // instructions of the earlier one; they are not merged.
        evaluators_.insert_or_assign(*recognizer, std::move(evaluator));
    }
}

std::vector<CRouteItemI> CItemsEvaluator::Evaluate(const std::vector<CRecognitionResult>& results,
                                                   const CPathI& path, CGenericBrkI& breaker) const {
    std::vector<CRouteItemI> items;
    for (const CRecognitionResult& result : results) {
        breaker.ThrowIfStopped();
        const auto evaluator = evaluators_.find(result.recognizer);
        if (evaluator != evaluators_.end()) EvaluateResult(evaluator->second, result, path, items);
    }
    breaker.ThrowIfStopped();
    // Results alone do not settle the order, because EvaluateResult can move an item from the
    // start of its situation to the sharpest turn.
    SortItems(items);
    return items;
}

void CItemsEvaluator::EvaluateResult(const Evaluator& evaluator, const CRecognitionResult& result,
                                     const CPathI& path, std::vector<CRouteItemI>& items) {
    SPathPosition position = result.start;
    SPathPosition end = result.end;
    // This moves the end only for the rules. The item still takes its `maneuverEndRoad` from the
    // end of the result.
    if (const auto element = result.data.GetUInt32(DataKey::restrictedBy)) end = {*element, 0.0};
    SRuleEvalContext context{
        .path = path, .pre = GetPlaceBefore(result, end, path), .cur = end, .data = &result.data};
    // Must follow the setup of the context, so that `pre` still derives from the start and end of
    // the situation. With a start at element 4, an end at 7 and the sharpest turn at 5, all within
    // one leg, `pre` is element 3, while `cur` and the item are at 5.
    if (const auto turn = result.data.GetUInt32(DataKey::sharpestTurn)) position = context.cur = {*turn, 0.0};

    for (const Instruction& instruction : evaluator.instructions) {
        // An instruction without a rule always applies. In an evaluator that makes one item,
        // whatever is listed after it is never reached.
        if (instruction.rule && !instruction.rule(context)) continue;
        items.push_back({.kind = instruction.kind,
                         .position = position,
                         .maneuver = instruction.maneuver,
                         .leg = result.leg,
                         .phrase = instruction.phrase,
                         .bypassPhrase = instruction.bypassPhrase,
                         .tag = instruction.tag,
                         .maneuverEndRoad = result.end.element,
                         .data = result.data});
        // Otherwise the loop goes on, and each further instruction whose rule holds adds an item
        // at the same position.
        if (!evaluator.makesSeveral) return;
    }
}
