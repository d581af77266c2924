/*
 * Draws junctions where a road splits and checks whether the route is seen to keep left, right or
 * in the middle, or whether there is no fork at all. One group of tests asks the recognition about
 * two path elements directly, with a network made anew for each question. The others let the
 * recognizer search whole routes, which adds the question of where a route still follows its road.
 */
#include "directions/recognition/fork.h"

#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using Branches = CForkRecognize::Branches;

/// A road from A to the fork B and one-way branches behind it. The route takes the first.
struct Fork {
    struct Branch {
        double degrees;  ///< to the right
        std::map<std::u16string, bench::Value> values{};
        std::u16string name{};
    };

    std::optional<ForkSide> Recognize(Branches counted = Branches::ofOneKind) const {
        // A lies south of B, so the route comes in heading north and 0 degrees is straight on.
        std::map<char, SGeoPoint> junctions{{'A', {0, -1}}, {'B', {0, 0}}};
        std::vector<bench::Street> streets{{.ends = "AB", .values = road}};
        // The branches end at C, D and so on. The route drives BC, so there must be a first
        // branch, and it is the one whose side is told.
        char end = 'C';
        for (const Branch& branch : branches) {
            const double angle = branch.degrees * std::numbers::pi / 180;
            // Degrees run clockwise from north, so the sine gives x and the cosine y: 90 leads to
            // (1, 0), on the right.
            junctions[end] = {std::sin(angle), std::cos(angle)};
            streets.push_back({{'B', end}, branch.name, branch.values, true});
            // Adds the road class 3 where a branch has none. A class given by the test stays.
            streets.back().values.try_emplace(u"ROADGROUP", 3);
            ++end;
        }
        for (const std::string& other : comingIn) {
            // The first letter names the new junction and the second should be B: "ZB" comes in
            // from the southwest. These streets are not one-way.
            junctions[other[0]] = {-1, -1};
            streets.push_back({other});
        }
        bench::DrawnNetwork town(junctions, streets);
        town.Drive("AB BC");
        return CForkRecognize(town, counted).Recognize(0, 1);
    }

    std::vector<Branch> branches;
    std::map<std::u16string, bench::Value> road{};
    std::vector<std::string> comingIn{};
};

TEST(CForkRecognize, TellsTheSideOfTheBranchThatTheRouteTakes) {
    EXPECT_EQ((Fork{{{0}, {-30}}}.Recognize()), ForkSide::right);
    EXPECT_EQ((Fork{{{0}, {30}}}.Recognize()), ForkSide::left);
    EXPECT_EQ((Fork{{{0}, {30}, {-30}}}.Recognize()), ForkSide::center);
    // From -150 to 170 it is 40 degrees across the south, and seen that way the other branch lies
    // to the left. Comparing the plain numbers would give the wrong side.
    EXPECT_EQ((Fork{{{-150}, {170}}}.Recognize()), ForkSide::right) << "around the way back";
    EXPECT_EQ((Fork{{{0}, {45}}}.Recognize()), ForkSide::left);
    // Two branches may be up to 45 degrees apart, with 45 included.
    EXPECT_EQ((Fork{{{0}, {46}}}.Recognize()), std::nullopt);
    // The direction at the far end of the branch does not count, just how it leaves the junction.
    EXPECT_EQ((Fork{{{0, {{u"TOAZIMUTH", 90}}}, {30}}}.Recognize()), ForkSide::left) << "it bends later on";
    EXPECT_EQ((Fork{{{0}}}.Recognize()), std::nullopt);
}

TEST(CForkRecognize, KnowsWhatOnlyLooksLikeAFork) {
    const std::map<std::u16string, bench::Value> highway{{u"ROADGROUP", 2}};
    // With the default choice, a second road into B rules a fork out. Branches::all on the next
    // line drops that condition, and likewise the one about equal road classes.
    EXPECT_EQ((Fork{{{0}, {30}}, {}, {"ZB"}}.Recognize()), std::nullopt) << "another road comes in";
    EXPECT_EQ((Fork{{{0}, {30}}, {}, {"ZB"}}.Recognize(Branches::all)), ForkSide::left);
    EXPECT_EQ((Fork{{{0}, {30, highway}}}.Recognize()), std::nullopt);
    EXPECT_EQ((Fork{{{0}, {30, highway}}}.Recognize(Branches::all)), ForkSide::left);

    // Two highway branches with the name of one road, whatever the case of the letters, are no
    // fork. The edits below add up, each changing one thing that tells the branches apart or makes
    // them alike again.
    Fork carriageways{{{0, highway, u"A 1"}, {30, highway, u"a 1"}}, highway};
    EXPECT_EQ(carriageways.Recognize(), std::nullopt);
    EXPECT_EQ(carriageways.Recognize(Branches::all), ForkSide::left);
    carriageways.branches[0].values[u"SIGN_ID"] = 7;
    EXPECT_EQ(carriageways.Recognize(), ForkSide::left) << "a sign tells them apart";
    // -1 means no sign, the same as a missing attribute.
    carriageways.branches[0].values[u"SIGN_ID"] = -1;
    EXPECT_EQ(carriageways.Recognize(), std::nullopt);
    carriageways.branches[1].name = u"A 2";
    EXPECT_EQ(carriageways.Recognize(), ForkSide::left);
    // BASE_OF_STYLE begins like the attributes for base names but belongs to no name field, so its
    // value must not match. BASE_ALT_NAME below does belong to ALT_NAME, and the branches then
    // share "A 1".
    carriageways.branches[1].values[u"BASE_OF_STYLE"] = u"A 1";
    EXPECT_EQ(carriageways.Recognize(), ForkSide::left) << "no name of the road";
    carriageways.branches[1].values[u"ALT_NAME"] = u"East A 1";
    carriageways.branches[1].values[u"BASE_ALT_NAME"] = u"A 1";
    EXPECT_EQ(carriageways.Recognize(), std::nullopt);
    EXPECT_EQ((Fork{{{0, highway}, {30, highway}}, highway}.Recognize()), ForkSide::left) << "without names";
    EXPECT_EQ((Fork{{{0, {}, u"Main"}, {30, {}, u"Main"}}}.Recognize()), ForkSide::left) << "in a town";
}

TEST(CForkRecognize, TakesRoadSplitsAtAnyAngle) {
    const std::map<std::u16string, bench::Value> split{{u"ROAD_SPLIT_ID", 5}};
    // 90 degrees are twice the limit, but both branches have the split number 5. With 5 and 6, or
    // with -1 for both, the limit holds again.
    EXPECT_EQ((Fork{{{0, split}, {90, split}}}.Recognize()), ForkSide::left);
    EXPECT_EQ((Fork{{{0, split}, {90, {{u"ROAD_SPLIT_ID", 6}}}}}.Recognize()), std::nullopt);
    const std::map<std::u16string, bench::Value> none{{u"ROAD_SPLIT_ID", -1}};
    EXPECT_EQ((Fork{{{0, none}, {90, none}}}.Recognize()), std::nullopt);
}

TEST(CForkRecognize, LooksAtTheLinesOfBranchesWithEqualAngles) {
    // The attribute rounds what the lines still tell.
    const std::map<std::u16string, bench::Value> ahead{{u"FROMAZIMUTH", 0}};
    EXPECT_EQ((Fork{{{0, ahead}, {10, ahead}}}.Recognize()), ForkSide::left);
    EXPECT_EQ((Fork{{{20, ahead}, {10, ahead}}}.Recognize()), ForkSide::right);
    EXPECT_EQ((Fork{{{0, ahead}, {0, ahead}}}.Recognize()), std::nullopt);
}

TEST(ForkRecognizer, FindsForksWhereTheRouteFollowsItsRoad) {
    // One-way streets lead away from A here, so no branch counts as another road coming in.
    const auto draw = [](const char* ends) { return bench::Street{.ends = ends, .isOneWay = true}; };
    bench::DrawnNetwork town(
        bench::ReadMap(R"(
            E   H
          /     |
    A---B---C---D---G
              \
                F)"),
        {draw("AB"), draw("BC"), draw("BE"), draw("CD"), draw("CF"), draw("DG"), draw("DH")});
    bench::RecognizerBench bench(town, {bench::kFork});
    // At B the other branch goes up to the left, at C down to the right. DH leaves D at a right
    // angle to DG, so nothing is told there.
    EXPECT_EQ(bench.Find("AB BC CD DG"), "B: fork side=right; C: fork side=left");
    EXPECT_EQ(bench.Find("AB BE"), "B: fork side=left");
    EXPECT_EQ(bench.Find("BC CF", 0.5), "C: fork side=right");
    // A stop at the junction does not hide the fork: the road into C is on the leg before.
    EXPECT_EQ(bench.Find("BC / CF"), "C: fork side=right");
}

TEST(ForkRecognizer, LooksAtWholeDegrees) {
    // The given turn stands in for the drawn one. Up to 60 degrees to either side the route still
    // follows its road: 300 is 60 the other way round, and 61 and 299 are one degree too many.
    for (const auto& [turn, found] : std::map<int, const char*>{
             {60, "B: fork side=left"}, {61, ""}, {299, ""}, {300, "B: fork side=left"}}) {
        const std::map<std::u16string, bench::Value> values{{u"TURNANGLE", turn}};
        bench::DrawnNetwork town({{'A', {-1, 0}}, {'B', {0, 0}}, {'C', {1, 0}}, {'D', {1, -1}}},
                                 {{"AB"}, {"BC", u"", values, true}, {"BD", u"", {}, true}});
        EXPECT_EQ(bench::RecognizerBench(town, {bench::kFork}).Find("AB BC"), found) << turn;
    }
}

TEST(ForkRecognizer, FindsForksWithinRamps) {
    const auto draw = [](const char* ends, int roadClass) {
        return bench::Street{.ends = ends, .values = {{u"ROADGROUP", roadClass}}, .isOneWay = true};
    };
    // The class changes from 3 to 0 at B, where a single street goes on, so there is no fork. At C
    // all three streets have class 0, and CE leaves to the left of the route.
    bench::DrawnNetwork town(bench::ReadMap(R"(
                E
              /
    A---B---C---D)"),
                             {draw("AB", 3), draw("BC", 0), draw("CD", 0), draw("CE", 0)});
    EXPECT_EQ(bench::RecognizerBench(town, {bench::kFork}).Find("AB BC CD"), "C: fork side=right");
}

}  // namespace
