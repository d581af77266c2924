/*
 * Draws one straight street in parts of chosen classes, or with closed parts, and checks where
 * stretches of one class begin and end and where a restriction begins to be violated. Draw turns a
 * list of classes into the streets AB, BC and so on, so the position in the list tells the street.
 * The tests then drive routes over them and compare the finds as text.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"
#include "framework/object/error.h"

namespace {

using namespace bench;

/// A street from A to G whose parts are of these road classes.
DrawnNetwork Draw(const std::vector<int>& classes) {
    std::vector<Street> streets;
    for (const int roadClass : classes) {
        // The number of streets so far picks the next letter: the third class comes when two
        // streets are there, and so goes to CD. The map ends at G, so a list may have six classes
        // at most.
        const char from = static_cast<char>('A' + streets.size());
        streets.push_back({{from, static_cast<char>(from + 1)}, u"", {{u"ROADGROUP", roadClass}}});
    }
    return DrawnNetwork(ReadMap("A---B---C---D---E---F---G"), streets);
}

TEST(SequenceRecognizer, FindsStretchesOfOneClass) {
    const struct {
        const char* route;
        const char* found;
    } cases[] = {
        {"AB BC CD DE EF FG", "B-D: sequence until=DE; E-F: sequence until=FG"},
        {"GF FE ED DC CB BA", "F-E: sequence until=ED; D-B: sequence until=BA"},
        {"CD DE", "C-D: sequence until=DE"},
        {"DE EF", "E-F: sequence until=EF"},
        {"BC CD", "B-D: sequence until=CD"},
        {"AB", ""},
        // Stops within a roundabout, where it begins and where it ends.
        {"AB BC / CD DE", "B-C: sequence until=BC; C-D: sequence until=DE"},
        {"AB BC CD / DE", "B-D: sequence until=CD"},
        {"AB / BC CD DE", "B-D: sequence until=DE"},
        {"AB BC /0.5 BC CD DE", "B-BC.5: sequence until=BC; BC.5-D: sequence until=DE"},
    };
    // Class 4 lies on BC, CD and EF, so a full drive meets a stretch of two streets and one of a
    // single street. "until" names the street behind a stretch. If a stop or the end of the route
    // cuts the stretch short, it names the last street of the stretch itself.
    DrawnNetwork town = Draw({3, 4, 4, 3, 4, 3});
    RecognizerBench bench(town, {kCircle});
    for (const auto& [route, found] : cases)
        EXPECT_EQ(bench.Find(route), found) << route;
}

TEST(SequenceRecognizer, FindsRoundaboutsByWhereTheRouteLeavesThem) {
    DrawnNetwork town = Draw({3, 4, 4, 3, 4, 3});
    CDirConfigRecognizerI recognizer = kCircle;
    // Here a fact tells where a stretch ends. The finds must be the same as in the test above,
    // also where a stop or the end of the route comes before that fact can hold.
    recognizer.parameters[RecognizerParam::factClassChange] = u"CircleLeft";
    RecognizerBench bench(town, {recognizer});
    EXPECT_EQ(bench.Find("AB BC CD DE EF FG"), "B-D: sequence until=DE; E-F: sequence until=FG");
    EXPECT_EQ(bench.Find("AB BC / CD DE"), "B-C: sequence until=BC; C-D: sequence until=DE");
    EXPECT_EQ(bench.Find("AB BC"), "B-C: sequence until=BC") << "it ends inside";
    EXPECT_EQ(bench.Find("AB BC CD / DE"), "B-D: sequence until=CD");
}

TEST(SequenceRecognizer, LastsUntilTheFactNextHolds) {
    const struct {
        std::vector<int> classes;
        const char* route;
        const char* found;
    } cases[] = {
        {{3, 2, 0, 2, 2, 3}, "AB BC CD DE EF FG", "B-F: sequence until=FG"},
        {{3, 2, 0, 2, 2, 3}, "AB BC CD / DE EF FG", "B-D: sequence until=CD; D-F: sequence until=FG"},
        {{3, 0, 2, 0, 2, 3}, "AB BC CD DE EF FG", "C-F: sequence until=FG"},
        {{3, 0, 2, 0, 3, 3}, "AB BC CD DE EF FG", ""},
    };
    // A stretch begins at a street of class 2 and may run on over class 0: with 3, 2, 0, 2, 2, 3
    // it lasts from B to F. Class 0 cannot begin one, so with 3, 0, 2, 0, 2, 3 it starts only at
    // C. A single class 2 with 0 and then 3 behind it yields nothing.
    CDirConfigRecognizerI recognizer = kCircle;
    recognizer.parameters = {{RecognizerParam::factClassChange, u"RoadChanged"},
                             {RecognizerParam::classValue, u"keluRCHighway"}};
    for (const auto& [classes, route, found] : cases) {
        DrawnNetwork town = Draw(classes);
        EXPECT_EQ(RecognizerBench(town, {recognizer}).Find(route), found) << route;
    }
}

TEST(SequenceRecognizer, NeedsAKnownClass) {
    DrawnNetwork town = Draw({3, 4});
    CDirConfigRecognizerI recognizer = kCircle;
    recognizer.parameters[RecognizerParam::classValue] = u"Circle";
    // An unknown class name is refused as soon as the recognizers are set up, before any route is
    // driven. Leaving the parameter out is allowed and just finds nothing, although BC has class
    // 4.
    EXPECT_THROW(RecognizerBench(town, {recognizer}), CXJExceptionEx);
    recognizer.parameters.erase(RecognizerParam::classValue);
    EXPECT_EQ(RecognizerBench(town, {recognizer}).Find("AB BC"), "");
}

TEST(ElevationRecognizer, FindsRunsOfOneClass) {
    // Unlike "until" above, "to" names the last street of the run: classes 12, 12 on BC and CD
    // give to=CD. A run at the very start of the route has no street leading into it and gets
    // bearing 0, although AB goes east.
    const struct {
        std::vector<int> classes;
        const char* found;
    } cases[] = {
        {{10, 12, 12, 10, 15, 10},
         "B: class=12 angle=0 bearing=90 to=CD; E: class=15 angle=0 bearing=90 to=EF"},
        {{12, 10, 10, 10, 10, 12},
         "A: class=12 angle=0 bearing=0 to=AB; F: class=12 angle=0 bearing=90 to=FG"},
        // Right behind a run the next street is passed over.
        {{10, 12, 13, 13, 10, 10},
         "B: class=12 angle=0 bearing=90 to=BC; D: class=13 angle=0 bearing=90 to=DE"},
        // Elevators have no direction, but an arc before them has.
        {{10, 14, 10, 11, 14, 10},
         "B: class=14 angle=0 bearing=0 to=BC; D: class=14 angle=0 bearing=90 to=EF"},
    };
    for (const auto& [classes, found] : cases) {
        DrawnNetwork town = Draw(classes);
        EXPECT_EQ(RecognizerBench(town, {kSteps}).Find("AB BC CD DE EF FG"), found);
    }
}

TEST(RestrictionRecognizer, FindsWhereViolationsBegin) {
    const std::map<std::u16string, Value> closed{{u"CLOSED", 1}};
    DrawnNetwork town(ReadMap("A---B---C---D---E"),
                      {{"AB"}, {"BC", u"", closed}, {"CD", u"", closed}, {"DE"}});
    EXPECT_EQ(RecognizerBench(town, {kBan}).Find("AB BC"), "") << "the network knows no restrictions";
    CNetworkAttributeColl& attributes = town.GetAttributes();
    // The new attribute takes its values from CLOSED, so it is violated on BC and CD. Added last,
    // it has the highest index, which is what the finds report.
    attributes.Add(u"Trucks", AttributeType::integer, attributes.FindValues(u"CLOSED"), true);
    RecognizerBench bench(town, {kBan});
    const std::string trucks = ": attribute=" + std::to_string(attributes.GetCount() - 1);
    // Both BC and CD are closed, but only the start of the violation is told: B on the way there,
    // D on the way back, and C if the route sets off on a closed street.
    EXPECT_EQ(bench.Find("AB BC CD DE"), "B" + trucks);
    EXPECT_EQ(bench.Find("ED DC CB BA"), "D" + trucks);
    EXPECT_EQ(bench.Find("CD DE"), "C" + trucks);
}

}  // namespace
