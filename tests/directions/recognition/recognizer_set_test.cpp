#include "directions/recognition/recognizer_set.h"

#include <functional>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

using Values = std::map<std::u16string, bench::Value>;
using enum RecognizerParam;

CDirConfigStyleI MakeStyle(std::vector<CDirConfigRecognizerI> recognition) {
    CDirConfigStyleI style;
    style.facts = {{u"NameChanged", u""},
                   {u"Intersection", u""},
                   {u"ClassChanged", u"changed(ROADGROUP)"},
                   {u"OnRamp", u"checkValue(ROADGROUP,keluRCRamp)"}};
    style.recognition = std::move(recognition);
    style.network.attributes = {{u"NAME"}};
    return style;
}

/// The recognizers of a style on a drawn network.
class Recognizers {
public:
    Recognizers(bench::DrawnNetwork& town, std::vector<CDirConfigRecognizerI> recognition)
        : town_(town),
          style_(MakeStyle(std::move(recognition))),
          rules_(town, style_.network.GetNamesSetup()),
          facts_(town, style_, rules_),
          recognizers_(town, facts_, rules_, style_, names_, origins_) {}

    /// What they find on the town's path, one result after the other: its place, and its values by their
    /// numbers. Those of the group for the second turn follow a "|".
    std::string Recognize(bool withEvents = true) {
        facts_.Compute(town_.GetPath());
        CW32UICntxNull host;
        const auto found = recognizers_.Recognize(town_.GetPath(), host.GetBreaker(), withEvents);
        std::ostringstream text;
        for (const CRecognitionResult& result : found.value()) {
            if (text.tellp() > 0) text << "; ";
            Write(text, result.start);
            if (!result.end.IsSame(result.start)) Write(text << '-', result.end);
            text << ':';
            for (const uint32_t group : {CRecognitionData::kOwnGroup, 0u}) {
                const char* separator = group == 0 ? " | " : " ";
                for (uint32_t key = 0; key < 40; ++key)
                    if (const auto value = result.data.GetDouble(DataKey{key}, group);
                        value && DataKey{key} != DataKey::closeDistance)
                        text << std::exchange(separator, " ") << key << '=' << *value;
            }
        }
        return text.str();
    }

private:
    static void Write(std::ostream& text, SPathPosition place) {
        text << place.element;
        if (place.fraction > 0) text << '+' << place.fraction;
    }

    bench::DrawnNetwork& town_;
    CDirConfigStyleI style_;
    CRuleEvaluatorFactory rules_;
    CFactsAccessI facts_;
    CIdentifiersCache names_{};
    CIdentifiersCache origins_{};
    CRecognizerColl recognizers_;
};

const CDirConfigRecognizerI kStop{u"Stop", RecognizerType::stop};
const CDirConfigRecognizerI kZone{u"Zone", RecognizerType::timeZone};
const CDirConfigRecognizerI kBan{u"Ban", RecognizerType::restrictionViolation};
const CDirConfigRecognizerI kSteps{u"Steps", RecognizerType::elevation};
const CDirConfigRecognizerI kArc{u"Arc", RecognizerType::turningArc};
const CDirConfigRecognizerI kLink{u"Link", RecognizerType::maneuver};
const CDirConfigRecognizerI kInner{u"Inner", RecognizerType::intersection};
const CDirConfigRecognizerI kDepart{
    u"Depart", RecognizerType::depart, {{factConnectionRoad, u"OnRamp"}, {departTowardThreshold, u"1"}}};
const CDirConfigRecognizerI kTurn{u"Turn", RecognizerType::simple, {}, u"@NameChanged"};
const CDirConfigRecognizerI kCross{u"Cross", RecognizerType::event, {}, u"@Intersection"};
const CDirConfigRecognizerI kCircle{u"Circle",
                                    RecognizerType::sequence,
                                    {{factClassChange, u"ClassChanged"}, {classValue, u"keluRCRoundabout"}}};
const CDirConfigRecognizerI kFork{
    u"Fork", RecognizerType::fork, {{factIntersection, u"Intersection"}, {factClassChange, u"ClassChanged"}}};
const CDirConfigRecognizerI kBack{
    u"Back", RecognizerType::uTurn, {{factClassChange, u"ClassChanged"}, {connectionThreshold, u"2"}}};
const CDirConfigRecognizerI kDouble{u"Double",
                                    RecognizerType::complex,
                                    {{distanceThreshold, u"2"}, {origin, u"Second"}},
                                    u"@NameChanged And Not checkValue(ROADGROUP,keluRCRoundabout)"};
const CDirConfigRecognizerI kDoor{
    u"Door", RecognizerType::areaPassage, {{buildingNameAttribute, u"BUILDING"}}};

/// AB runs east, BC south-east, CD south, and BE goes on straight ahead. The route leads from the middle of
/// AB to the middle of CD.
bench::DrawnNetwork DrawBend(Values bc, bool hasBe = false) {
    std::vector<bench::Street> streets{{"AB", u"First"}, {"BC", u"Second", std::move(bc)}, {"CD", u"Third"}};
    if (hasBe) streets.push_back({.ends = "BE", .name = u"Side", .isOneWay = true});
    return bench::DrawnNetwork({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, -1}}, {'D', {2, -2}}, {'E', {2, 0}}},
                               std::move(streets));
}

TEST(RecognizerColl, FindsEachKindOfSituation) {
    const struct {
        CDirConfigRecognizerI recognizer;
        Values bc;
        const char* found;
        bool hasBe = false;
    } cases[] = {
        {kStop, {}, "0: 5=9; 2+1: 5=18"},
        {kDepart, {{u"ROADGROUP", 0}}, "0: 6=1 25=1"},
        {kTurn, {}, "1: 6=1 13=1; 2: 6=2 13=1"},
        {kCross, {}, "1: 6=1 13=1", true},
        {kCircle, {{u"ROADGROUP", 4}}, "1-2: 7=2 13=2"},
        {kFork, {}, "1: 2=2 13=6", true},
        {kDouble, {}, "1-2: 6=1 13=4 16=45 | 4=2 16=45"},
        {kLink, {{u"MANEUVERCLASS", 2}}, "1-2: 4=2 16=90"},
        {kInner, {{u"MANEUVERCLASS", 1}}, "1-2: 4=2 6=1 16=90 37=1"},
        {kSteps, {{u"ROADGROUP", 12}}, "1: 16=45 17=12 21=1 22=1 24=135"},
        {kArc, {{u"ROADGROUP", 11}}, "1-2: 13=5 16=0 19=1 21=2 24=135"},
    };
    for (const auto& [recognizer, bc, found, hasBe] : cases) {
        const std::string name(recognizer.id.begin(), recognizer.id.end());
        bench::DrawnNetwork town = DrawBend(bc, hasBe);
        town.Drive("AB BC CD", 0.5, 0.5);
        Recognizers recognizers(town, {recognizer});
        EXPECT_EQ(recognizers.Recognize(), found) << name;
        town.Drive("AB");
        recognizers.Recognize();
        town.Drive("AB BC CD", 0.5, 0.5);
        EXPECT_EQ(recognizers.Recognize(), found) << name << " after another route";
    }
}

TEST(RecognizerColl, FindsUTurns) {
    const std::map<char, SGeoPoint> map{{'A', {0, 0}},   {'B', {0, 1}},   {'C', {0, 2}},
                                        {'D', {0.1, 1}}, {'E', {0.1, 0}}, {'F', {0.1, 2}}};
    const struct {
        const char* what;
        std::vector<bench::Street> streets;
        const char* route;
        const char* found;
    } cases[] = {
        {"over a street between the carriageways",
         {{"AB", u"Main"}, {"BC", u"Main"}, {"BD", u"Link"}, {"DE", u"Main"}},
         "AB BD DE",
         "1-2: 6=1 13=3"},
    };
    for (const auto& [what, streets, route, found] : cases) {
        bench::DrawnNetwork town(map, streets);
        town.Drive(route);
        EXPECT_EQ(Recognizers(town, {kBack}).Recognize(), found) << what;
    }
}

TEST(RecognizerColl, FindsDoors) {
    bench::DrawnNetwork town = DrawBend({{u"BUILDING", u"Mall"}});
    town.Drive("AB BC CD");
    const uint32_t name = town.FindAttribute(u"NAME").value();
    Recognizers doors(town, {kDoor});
    EXPECT_EQ(doors.Recognize(), "") << "junctions without names";
    town.GetAttributes()[name].values->SetString(town.GetEdgeJunctions(1).from, u"Gate");
    EXPECT_EQ(doors.Recognize(), "1: 14=1 23=4");
}

}  // namespace
