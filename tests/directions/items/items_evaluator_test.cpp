/*
 * Checks how recognized situations become items of directions, following the configured
 * instructions. Evaluate builds an evaluator from the instructions and the bench and runs it on
 * one result along a route of five streets. Rules decide which instructions hold, and the type of
 * an instruction decides the kind of its item. As attribute X of each street equals its index, a
 * rule on X that holds tells which street was looked at.
 */
#include "directions/items/items_evaluator.h"

#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

using enum InstructionType;

/// A route of five streets in a row, whose attribute X is their number. The language has a phrase "Say".
class ItemsEvaluatorTest : public testing::Test {
protected:
    // The general phrase is the one an instruction cannot do without; without a rule it holds
    // everywhere.
    static CDirConfigInstructionI MakeInstruction(InstructionType type,
                                                  std::optional<std::u16string> rule = {}) {
        return {.type = type, .rule = std::move(rule), .phrases = {{ResourceKey::general, u"Say"}}};
    }

    // Builds the evaluator anew each time, so it sees the strings a test has just changed, and
    // errors show here whether they arise in building or in running it.
    std::vector<CRouteItemI> Evaluate(const std::vector<CDirConfigEvaluatorI>& instructions,
                                      const CRecognitionResult& result) {
        const CItemsEvaluator evaluator(instructions, recognizers_, bench_.factory, bench_.facts,
                                        bench_.town);
        CW32UICntxNull host;
        return evaluator.Evaluate({result}, bench_.town.GetPath(), host.GetBreaker());
    }
    /// The kinds of the items that a result becomes.
    std::vector<ItemKind> Tell(const std::vector<CDirConfigEvaluatorI>& instructions,
                               const CRecognitionResult& result) {
        std::vector<ItemKind> kinds;
        for (const CRouteItemI& item : Evaluate(instructions, result))
            kinds.push_back(item.kind);
        return kinds;
    }

    bench::PhraseBench bench_{
        {{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}, {'E', {4, 0}}, {'F', {5, 0}}},
        {{"AB", u"", {{u"X", 0}}},
         {"BC", u"", {{u"X", 1}}},
         {"CD", u"", {{u"X", 2}}},
         {"DE", u"", {{u"X", 3}}},
         {"EF", u"", {{u"X", 4}}}},
        "AB BC CD DE EF"};
    // The results in these tests name no recognizer and are taken as those of "Turn", the first
    // one numbered here. "Park" in a case below is never numbered.
    CIdentifiersCache recognizers_ = [] {
        CIdentifiersCache recognizers;
        recognizers.GetNumber(u"Turn");
        recognizers.GetNumber(u"Stop");
        return recognizers;
    }();

    ItemsEvaluatorTest() { bench_.language.strings[u"Say"] = u"{Go}"; }
};

// The result lies at the start of street 2, where X changes from 1 to 2. Of the three instructions
// with a turn, a passage and so on, those without a rule hold, the turn holds, and the passage
// does not, as X is never 9.
TEST_F(ItemsEvaluatorTest, MakesWhatTheInstructionsOfItsRecognizerSay) {
    const std::vector<CDirConfigInstructionI> three{
        MakeInstruction(event), MakeInstruction(turn, u"changed(X)"),
        MakeInstruction(passage, u"checkValue(X, 9)"), MakeInstruction(arrive)};
    // The language has no string "Sing". Such an instruction is passed over and the next one gets
    // its chance, whereas a string that is there but malformed is an error.
    CDirConfigInstructionI unknown = MakeInstruction(depart);
    unknown.phrases[ResourceKey::general] = u"Sing";
    // Its type and phrase are fine, but it belongs to the group for arrivals and so is not asked
    // here.
    CDirConfigInstructionI other = MakeInstruction(depart);
    other.group = InstructionGroup::arrive;
    const CRecognitionResult result{.start = {2, 0.0}, .end = {2, 0.0}};
    const struct {
        const char* what;
        std::vector<CDirConfigEvaluatorI> instructions;
        std::vector<ItemKind> kinds;
    } cases[] = {
        {"the first that holds", {{u"Turn", EvaluatorType::single, three}}, {ItemKind::attached}},
        {"all that hold, in their order at one place",
         {{u"Turn", EvaluatorType::multiple, three}},
         {ItemKind::arrival, ItemKind::maneuver, ItemKind::attached}},
        {"none for other recognizers",
         {{u"Stop", EvaluatorType::single, three}, {u"Park", EvaluatorType::single, three}},
         {}},
        {"none for stops", {{u"Turn", EvaluatorType::stop, three}}, {}},
        {"the last evaluator",
         {{u"Turn", EvaluatorType::multiple, three},
          {u"Turn", EvaluatorType::single, {MakeInstruction(turn)}}},
         {ItemKind::maneuver}},
        {"not what the language cannot say, or what belongs elsewhere",
         {{u"Turn", EvaluatorType::single, {unknown, other, MakeInstruction(turn)}}},
         {ItemKind::maneuver}},
    };
    for (const auto& [what, instructions, kinds] : cases)
        EXPECT_EQ(Tell(instructions, result), kinds) << what;
}

TEST_F(ItemsEvaluatorTest, MakesItemsOfTheKindThatTheWordOfAnInstructionSays) {
    const struct {
        std::u16string word;
        ItemKind kind;
        ManeuverCode maneuver;
    } cases[] = {
        {u"eITTurn", ItemKind::maneuver, ManeuverCode::turn},
        {u"eITUTurn", ItemKind::maneuver, ManeuverCode::uTurn},
        {u"eITFork", ItemKind::maneuver, ManeuverCode::fork},
        {u"eITRamp", ItemKind::maneuver, ManeuverCode::ramp},
        {u"eITRoundabout", ItemKind::maneuver, ManeuverCode::roundabout},
        {u"eITFerry", ItemKind::maneuver, ManeuverCode::ferry},
        {u"eITComplex", ItemKind::maneuver, ManeuverCode::complex},
        {u"eITElevation", ItemKind::maneuver, ManeuverCode::elevation},
        {u"eITHeader", ItemKind::departure, ManeuverCode::departure},
        {u"eITDepart", ItemKind::departure, ManeuverCode::departure},
        {u"eITFooter", ItemKind::arrival, ManeuverCode::arrival},
        {u"eITArrive", ItemKind::arrival, ManeuverCode::arrival},
        {u"eITEvent", ItemKind::attached, ManeuverCode::event},
        {u"eITPassage", ItemKind::passage, ManeuverCode::passage},
    };
    for (const auto& [word, kind, maneuver] : cases) {
        // The type given here is overwritten by the word that is read next; the phrase and the
        // missing rule are what the case needs.
        CDirConfigInstructionI instruction = MakeInstruction(turn);
        ASSERT_TRUE(ReadWord(word, instruction.type));
        const auto items = Evaluate({{u"Turn", EvaluatorType::single, {instruction}}}, {});
        ASSERT_EQ(items.size(), 1u);
        EXPECT_EQ(items[0].kind, kind) << platform::ToUtf8(word);
        EXPECT_EQ(items[0].maneuver, maneuver) << platform::ToUtf8(word);
    }
}

/// Rules look at the way from before a situation to where it ends, or to where another one or the sharpest
/// turn makes an end of it.
TEST_F(ItemsEvaluatorTest, AsksRulesAboutTheWholeSituation) {
    const struct {
        SPathPosition start;
        SPathPosition end;
        std::map<DataKey, double> data;
        int before;
        int at;
        SPathPosition position;
    } cases[] = {
        {{1, 0.0}, {3, 0.0}, {}, 0, 3, {1, 0.0}},
        {{1, 0.0}, {3, 0.0}, {{DataKey::restrictedBy, 2}}, 0, 2, {1, 0.0}},
        {{2, 0.0}, {4, 0.0}, {{DataKey::sharpestTurn, 3}}, 1, 3, {3, 0.0}},
        {{0, 0.0}, {3, 0.0}, {}, 2, 3, {0, 0.0}},
        {{0, 0.0}, {0, 0.0}, {}, 0, 0, {0, 0.0}},
        {{4, 1.0}, {4, 1.0}, {}, 3, 4, {4, 1.0}},
    };
    for (const auto& [start, end, data, before, at, position] : cases) {
        CRecognitionResult result{.start = start, .end = end};
        for (const auto& [key, value] : data)
            result.data.Set(key, value);
        std::ostringstream places;
        // Tries each condition with all five numbers and notes those that hold. The expected text
        // has two digits, so each condition must hold for exactly one street.
        for (const char16_t* condition : {u"checkPreValue", u"checkValue"})
            for (char16_t element = u'0'; element < u'5'; ++element) {
                const std::u16string rule = std::u16string(condition) + u"(X, " + element + u")";
                const auto items =
                    Evaluate({{u"Turn", EvaluatorType::single, {MakeInstruction(turn, rule)}}}, result);
                if (items.empty()) continue;
                places << static_cast<char>(element);
                EXPECT_EQ(items[0].position, position);
                // The road on which the maneuver ends is that of the whole situation, even where
                // the rule looked at an earlier street.
                EXPECT_EQ(items[0].maneuverEndRoad, end.element);
            }
        EXPECT_EQ(places.str(), std::to_string(before) + std::to_string(at)) << start.element << end.element;
    }
}

TEST_F(ItemsEvaluatorTest, ForgetsTheWayBeforeAStopWhereALegBegins) {
    // The second leg begins with street 2, where the situation starts. Street 1 belongs to the leg
    // before the stop, so the street before the end, 3, counts as the way before, as it would at
    // the start of a route.
    for (const uint32_t element : {2, 3, 4})
        bench_.town.GetPath().elements[element].leg = 1;
    const CRecognitionResult roundabout{.start = {2, 0.0}, .end = {4, 0.0}, .leg = 1};
    EXPECT_EQ(
        Tell({{u"Turn", EvaluatorType::single, {MakeInstruction(turn, u"checkPreValue(X, 3)")}}}, roundabout),
        std::vector{ItemKind::maneuver});
}

TEST_F(ItemsEvaluatorTest, GivesEachItemItsOwnValues) {
    CDirConfigInstructionI first = MakeInstruction(turn);
    first.phrases[ResourceKey::drive] = u"Say";
    const auto items =
        Evaluate({{u"Turn", EvaluatorType::multiple, {first, MakeInstruction(turn)}}}, CRecognitionResult());
    ASSERT_EQ(items.size(), 2u);
    // Only the first instruction has a phrase for "drive". If values were carried from one item to
    // the next, the second would have it too.
    EXPECT_TRUE(items[0].bypassPhrase);
    EXPECT_FALSE(items[1].bypassPhrase);
}

TEST_F(ItemsEvaluatorTest, RefusesInstructionsThatItCannotFollow) {
    // The brace is never closed, so the text cannot be compiled.
    bench_.language.strings[u"Broken"] = u"{Go";
    CDirConfigInstructionI broken = MakeInstruction(turn);
    broken.phrases[ResourceKey::general] = u"Broken";
    CDirConfigInstructionI silent = MakeInstruction(turn);
    // A phrase for "drive" alone does not say what the item is, so this is refused too.
    silent.phrases = {{ResourceKey::drive, u"Say"}};
    for (const CDirConfigInstructionI& instruction : {broken, silent})
        EXPECT_THROW(Evaluate({{u"Turn", EvaluatorType::single, {instruction}}}, {}), CXJExceptionEx);
    try {
        Evaluate({{u"Turn", EvaluatorType::single, {MakeInstruction(turn, u"checkValue(X, 1) And @No")}}},
                 {});
        // Without this line the test would pass when nothing is thrown, as the checks are in the
        // handler.
        ADD_FAILURE() << "a rule with an unknown fact";
    } catch (const CXJExceptionEx& error) {
        // The error carries the name of the recognizer and quotes the whole rule, so that the
        // instruction can be found in the configuration.
        EXPECT_EQ(error.source, u"Turn");
        EXPECT_EQ(error.message, u"\"@No\" is none of the <Facts>, in the rule \"checkValue(X, 1) And @No\"");
    }
}

}  // namespace
