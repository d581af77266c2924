/*
 * Compiles rules from text, asks them at places along drawn routes and compares the answers with
 * expected ones. RuleTextTest looks at the language: its eight streets run through the
 * combinations of three attributes, so where a rule holds is a truth table in eight bits, and
 * RandomRules works out the same bits without the parser. ConditionTest looks at single conditions
 * on a route with a stop, crossings and a turn. Its rules may ask about facts, which have to be
 * computed for the path first.
 */
#include "directions/rules/rule.h"

#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "framework/object/error.h"
#include "support/developer_lines.h"

namespace {

// Stands at the start of an element and looks back to the start of the one before. At element 0
// pre stays empty, so changed(X) does not hold there.
SRuleEvalContext At(const CPathI& path, uint32_t element) {
    SRuleEvalContext context{.path = path, .pre = {}, .cur = {element, 0.0}};
    if (element > 0) context.pre = {element - 1, 0.0};
    return context;
}

/// Eight streets in a row. Their attributes A, B and C are the bits of their numbers.
class RuleTextTest : public testing::Test {
protected:
    static bench::DrawnNetwork DrawBits() {
        std::map<char, SGeoPoint> junctions{{'A', {0, 0}}};
        std::vector<bench::Street> streets;
        for (int i = 0; i < 8; ++i) {
            const char end = static_cast<char>('B' + i);
            junctions[end] = {i + 1.0, 0};
            // Street 0 is AB and street 7 is HI. Street 6, 110 in binary, gets A 0, B 1 and C 1; C
            // needs no mask because i stays below 8.
            streets.push_back({.ends = {static_cast<char>(end - 1), end},
                               .values = {{u"A", i & 1}, {u"B", i >> 1 & 1}, {u"C", i >> 2}}});
        }
        return {junctions, streets};
    }

    /// The numbers of the streets where a rule holds, as bits.
    unsigned Evaluate(std::u16string_view text) {
        const CRule rule = CompileRule(text, {town_});
        unsigned holds = 0;
        // Street 0 gives the lowest bit: checkValue(A,1) holds on streets 1, 3, 5 and 7, hence
        // 0b10101010. The end of the route is not asked about, as it could set a ninth bit.
        for (uint32_t element = 0; element < path_.GetElementCount(); ++element)
            holds |= static_cast<unsigned>(rule(At(path_, element))) << element;
        return holds;
    }

    bench::DrawnNetwork town_ = DrawBits();
    const CPathI& path_ = town_.Drive("AB BC CD DE EF FG GH HI");
};

/// Writes random rules as the language defines them, and computes where they hold.
class RandomRules {
public:
    explicit RandomRules(unsigned seed) : random_(seed) {}

    struct Rule {
        std::u16string text;
        unsigned holds;
    };
    // Joins And terms with Or, so And binds more tightly. A And B Or C gives 0b10101010 &
    // 0b11001100 = 0b10001000, and | 0b11110000 makes it 0b11111000. The double space before Or
    // checks that extra spaces are allowed.
    Rule MakeRule(int depth = 0) {
        Rule rule = MakeAndTerm(depth);
        while (Choose(3) == 0) {
            const Rule term = MakeAndTerm(depth);
            rule = {rule.text + u"  Or " + term.text, rule.holds | term.holds};
        }
        return rule;
    }

private:
    unsigned Choose(unsigned count) { return random_() % count; }

    Rule MakeAndTerm(int depth) {
        Rule rule = MakeNotTerm(depth);
        while (Choose(3) == 0) {
            const Rule term = MakeNotTerm(depth);
            rule = {rule.text + u" And " + term.text, rule.holds & term.holds};
        }
        return rule;
    }
    // Puts at most one Not before an operand, since Not Not is no rule; a second one can follow
    // only inside brackets.
    Rule MakeNotTerm(int depth) {
        const bool isNegated = Choose(3) == 0;
        Rule rule;
        // Brackets open at depths 0 to 3, so they nest four deep at most and the recursion ends.
        if (depth < 4 && Choose(3) == 0) {
            rule = MakeRule(depth + 1);
            rule.text = u"(" + rule.text + u")";
        } else {
            const unsigned bit = Choose(3);
            constexpr unsigned kHolds[] = {0b10101010, 0b11001100, 0b11110000};
            rule = {std::u16string(u"checkValue( ") + u"ABC"[bit] + u",1 )", kHolds[bit]};
        }
        // The complement also sets the bits above the eight streets, which Evaluate leaves at 0;
        // the mask removes them.
        return isNegated ? Rule{u"Not " + rule.text, ~rule.holds & 0xFF} : rule;
    }

    std::mt19937 random_;
};

TEST_F(RuleTextTest, AnswersAsItsOperatorsSay) {
    for (unsigned seed = 0; seed < 1000; ++seed) {
        const RandomRules::Rule rule = RandomRules(seed).MakeRule();
        EXPECT_EQ(Evaluate(rule.text), rule.holds) << "seed " << seed;
    }
    const std::u16string inBrackets =
        std::u16string(100, u'(') + u"checkValue(A,1)" + std::u16string(100, u')');
    EXPECT_EQ(Evaluate(inBrackets), 0b10101010U);
}

TEST_F(RuleTextTest, RefusesWhatIsNoRule) {
    const std::u16string a = u"checkValue(A, 1)";
    // Function names and operators are case-sensitive, a tab does not count as a space, and no
    // space may stand before the opening bracket. The fact at the end is unknown because {town_}
    // hands in no facts.
    const std::u16string texts[] = {
        u"",
        u"  ",
        a + u" And ",
        u"(" + a,
        a + u")",
        u"()",
        std::u16string(100'000, u'('),
        u"Not Not " + a,
        a + u" and " + a,
        a + u" And\t" + a,
        a + a,
        u"checkValue (A, 1)",
        u"checkValue(A)",
        u"checkValue(A, 1,)",
        u"checkValue(A, 1 2)",
        u"checkValue(A, 1.5)",
        u"checkValue(A,\t1)",
        u"checkValue(A, 1",
        u"checkValue(Z, 1)",
        u"checkValue(A, keluRCNone)",
        u"checkvalue(A, 1)",
        u"checkValue(A, " + std::u16string(126, u'1') + u")",
        u"checkKey(keyStopInfo, Start)",
        u"checkKey(keyLastRoad, True)",
        u"checkIntersection(Main)",
        u"@Intersection",
        u"checkFact(Intersection)",
    };
    for (const std::u16string& text : texts) {
        try {
            CompileRule(text, {town_});
            ADD_FAILURE() << std::string(text.begin(), text.end());
        } catch (const CXJExceptionEx& error) {
            EXPECT_EQ(error.code, kXJNotSupported);
            EXPECT_TRUE(error.message.find(text) != text.npos || text.size() > 99) << error.what();
        }
    }
}

// The last argument of checkRange ends in the letter O, not in a zero. TRUE, -1 and keluRCRamp
// pass without a line, the rule still compiles, and the owner opens the message.
TEST_F(RuleTextTest, TellsOfNumbersThatAreNone) {
    DeveloperLines lines;
    CompileRule(u"checkValue(A, TRUE) Or checkRange(A, -1, 5O) Or checkValue(B, keluRCRamp)",
                {.network = town_, .owner = u"Turn"});
    EXPECT_EQ(lines.TakeErrors(), "Turn: \"5O\" is no number\n");
}

// A range whose start is above its end does not wrap around through 0, so 345 to 15 matches
// nothing. Such a rule is not refused but reported, with the condition quoted as written.
TEST_F(RuleTextTest, TellsOfConditionsThatNeverHold) {
    for (const std::string condition :
         {"checkRange(A, 345, 15)", "checkTurnAngle(345,15)", "checkTurnAngle(-15,15)", "checkIntersection()",
          "checkKey(keyStopInfo,Arrive)"}) {
        DeveloperLines lines;
        const std::string rule = "Not " + condition;
        EXPECT_EQ(Evaluate(std::u16string(rule.begin(), rule.end())), 0b11111111);
        EXPECT_EQ(lines.TakeErrors(), "\"" + condition + "\" never holds in the rule \"" + rule + "\"\n");
    }
}

class ConditionTest : public testing::Test {
protected:
    /// The elements at whose starts a rule holds.
    std::string Evaluate(std::u16string_view text) {
        CFactsAccessI facts(town_, facts_);
        facts.Compute(path_);
        const CRule rule = CompileRule(text, {town_, &facts});
        std::ostringstream elements;
        // Goes one past the last element to ask at the end of the route as well: Not changed(X)
        // gives 02345, where 5 is the end at F.
        for (uint32_t element = 0; element <= path_.GetElementCount(); ++element)
            if (rule(At(path_, element))) elements << element;
        return elements.str();
    }

    /// The route goes east along AB to EF, past a stop at D, and then south. B and C are crossed by the same
    /// road, D by another one.
    bench::DrawnNetwork town_{{{'A', {0, 0}},
                               {'B', {1, 0}},
                               {'C', {2, 0}},
                               {'D', {3, 0}},
                               {'E', {4, 0}},
                               {'F', {4, -1}},
                               {'G', {1, 1}},
                               {'H', {2, 1}},
                               {'I', {3, 1}}},
                              {{"AB", u"Main", {{u"BASE_NAME", u"Main"}, {u"X", 1}, {u"ROADGROUP", 2}}},
                               {"BC", u"main", {{u"BASE_NAME", u"Main"}, {u"X", 2}}},
                               {"CD", u"", {{u"BASE_NAME", u""}, {u"X", 2}, {u"SOURCE_TYPE", 1}}},
                               {"DE", u"Oak", {{u"BASE_NAME", u"Oak"}, {u"X", 3}}},
                               {"EF", u"Oak", {{u"BASE_NAME", u"Last"}, {u"X", 3}, {u"CURVE_ANGLE", 5.0}}},
                               {"BG", u"Elm", {{u"BASE_NAME", u"Elm"}}},
                               {"CH", u"Elm", {{u"BASE_NAME", u"Elm"}}},
                               {"DI", u"Ash", {{u"BASE_NAME", u"Ash"}}}}};
    // Refers to the route that town_ holds, so a later Drive in a test changes what Evaluate looks
    // at.
    const CPathI& path_ = town_.Drive("AB BC CD / DE EF");
    const std::vector<CDirConfigFactI> facts_{{u"Change", u"changed(X) Or checkValue(BASE_NAME, last)"}};
};

TEST_F(ConditionTest, HoldsWhereTheRouteIsSo) {
    // Texts are compared without regard to case, and 2a is read as 2, but 4294967298, which is 2
    // to the 32nd plus 2, must not wrap to 2. X goes from 2 to 3 at the stop at D, where changedTo
    // and changedFrom hold but changed does not. Elm crosses at both B and C, and neither counts
    // as an intersection; D does.
    constexpr struct {
        std::u16string_view rule;
        std::string_view elements;
    } kCases[] = {
        {u"checkTurnAngle(80, 90)", "4"},
        {u"checkTurnAngle(0, 80)", "01235"},
        {u"checkTurnAngle(-10, 359)", ""},
        {u"checkIntersection(keluRCHighway, keluRCStreet)", "3"},
        {u"checkIntersection(keluRCHighway)", ""},
        {u"checkIntersection()", ""},
        {u"@Change", "14"},
        {u"checkFact(Change)", "14"},
        {u"checkValue(X, 2)", "12"},
        {u"checkValue(X, 2a)", "12"},
        {u"checkValue(X, True)", "0"},
        {u"checkSource(eSTWalkways)", "2"},
        {u"checkValue(X, 4294967298)", ""},
        {u"checkValue(NAME, MAIN)", "01"},
        {u"checkValue(NAME, eNULL)", "2"},
        {u"checkValue(ROADGROUP, keluRCHighway)", "0"},
        {u"checkValue(LENGTH, 1)", "01234"},
        {u"checkPreValue(X, 2, 9)", "23"},
        {u"checkRange(X, 2, 2)", "12"},
        {u"checkRange(X, -1, 1)", "0"},
        {u"changed(X)", "1"},
        {u"changed(NAME)", "2"},
        {u"changedTo(X, 3)", "3"},
        {u"changedTo(X, 1)", ""},
        {u"changedFrom(X, 2)", "3"},
        {u"Not changed(X)", "02345"},
    };
    for (const auto& [rule, elements] : kCases)
        EXPECT_EQ(Evaluate(rule), elements) << std::string(rule.begin(), rule.end());
}

TEST_F(ConditionTest, LooksAround) {
    town_.Drive("DC CB BG");
    EXPECT_EQ(Evaluate(u"checkIntersection(keluRCHighway)"), "") << "the route leaves a road that goes on";
    // To the left at E, and at once to the right at D.
    town_.Drive("FE ED DI ID");
    // Clockwise, the left turn at E is 270 degrees, yet the right turn that follows at once keeps
    // it from being found. When the next route goes straight on at D, it is found at element 1.
    EXPECT_EQ(Evaluate(u"checkTurnAngle(225, 315)"), "");
    town_.Drive("FE ED DC CB");
    EXPECT_EQ(Evaluate(u"checkTurnAngle(225, 315)"), "1");
}

/// Instructions ask about the end of a situation, which may lie anywhere.
TEST_F(ConditionTest, HoldsAtPlacesWithinTheRoute) {
    CFactsAccessI facts(town_, facts_);
    facts.Compute(path_);
    // The end of one element is also the start of the next, so {0, 1.0} already sees the change at
    // element 1, though X is still 1 there. With pre given, the whole stretch up to cur counts.
    // The turn at E counts once cur reaches {3, 1.0}, and the crossing at D does not if pre
    // already stands on it.
    const struct {
        std::u16string_view rule;
        std::optional<SPathPosition> pre;
        SPathPosition cur;
        bool holds;
    } cases[] = {
        {u"@Change", {}, {0, 1.0}, true},
        {u"@Change", {}, {1, 0.5}, false},
        {u"checkFact(Change)", {{0, 0.0}}, {2, 0.5}, true},
        {u"checkValue(X, 1)", {}, {0, 1.0}, true},
        {u"changed(X)", {{0, 0.0}}, {2, 0.0}, true},
        {u"changed(X)", {{3, 0.0}}, {4, 1.0}, false},
        {u"changedFrom(X, 1)", {{0, 0.0}}, {4, 1.0}, true},
        {u"checkTurnAngle(80, 100)", {{2, 0.0}}, {3, 0.5}, false},
        {u"checkTurnAngle(80, 100)", {{2, 0.0}}, {3, 1.0}, true},
        {u"checkIntersection(keluRCStreet)", {{1, 0.0}}, {2, 1.0}, true},
        {u"checkIntersection(keluRCStreet)", {{3, 0.0}}, {4, 1.0}, false},
    };
    for (const auto& [rule, pre, cur, holds] : cases)
        EXPECT_EQ(CompileRule(rule, {town_, &facts})({.path = path_, .pre = pre, .cur = cur}), holds)
            << std::string(rule.begin(), rule.end()) << " at " << cur.element << '+' << cur.fraction;
}

TEST_F(ConditionTest, LooksAtWhatARecognizerFound) {
    CRecognitionData data;
    data.Set(DataKey::stopInfo, 2 + 16);
    data.Set(DataKey::isTurningArc, 1);
    const auto holds = [&](std::u16string_view rule, const CRecognitionData* found) {
        // Compiled with {town_} alone, checkKey is reported as never holding, so the context is
        // filled in up to its last field. The data comes with the evaluation; a key that is not
        // set, or no data, answers false.
        const CRule compiled = CompileRule(rule, {town_, nullptr, u"Stop", true});
        return compiled({.path = path_, .pre = {}, .cur = {}, .data = found});
    };
    EXPECT_TRUE(holds(u"checkKey(keyStopInfo, Arrive)", &data));
    EXPECT_TRUE(holds(u"checkKey(keyStopInfo)", &data));
    EXPECT_FALSE(holds(u"checkKey(keyStopInfo, Depart)", &data));
    EXPECT_FALSE(holds(u"checkKey(keyIsTurningArc, False)", &data));
    EXPECT_FALSE(holds(u"checkKey(keyLastRoad)", &data));
    EXPECT_FALSE(holds(u"checkKey(keyStopInfo)", nullptr));
}

}  // namespace
