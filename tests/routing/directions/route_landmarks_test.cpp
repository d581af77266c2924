/*
 * Checks that directions name the landmarks and forks listed in extra tables of a dataset, and
 * that routes are still told when those tables cannot be used. The fixture writes a network and
 * adds rules and phrases to its configuration; the tests then add the tables and compare the texts
 * of the maneuvers. The Tell overloads build on each other, down to the one that takes a finished
 * route. The one without a router opens a new router at each call, so it sees the files as they
 * are at that moment.
 */
#include <filesystem>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"
#include "network/writer/landmarks_writer.h"
#include "network/writer/levels.h"
#include "platform/utf8.h"
#include "routing/router/router.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

namespace {

/// A dataset whose directions tell landmarks and forks.
class RouteLandmarks : public testing::Test {
protected:
    void Insert(const char* file, std::string_view after, std::string_view added) {
        writer::InsertText(folder_.Native() / file, after, added);
    }
    /// The network of nine junctions, with phrases and rules that ask for landmarks.
    void WriteNine(bool hasUpperLevel = false) {
        std::vector<writer::NumberedNetwork> levels{
            writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)};
        if (hasUpperLevel)
            levels.push_back(writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout));
        writer::WriteDataset(folder_.Native(), levels);
        Insert("city.xml", "<Tokens>",
               R"(<Token id="BeforeTurn" type="eTTPosition"><Param name="Origin" value="eOTBegin"/>)"
               R"(<Param name="Position" value="ePTPrevious"/></Token>)");
        // Goes in right behind the opening tag, ahead of what the evaluator already holds. The
        // rule limits this instruction to turns with a landmark to pass; other turns keep the
        // phrase sTurn.
        Insert("city.xml", R"(<Evaluator recognizerId="Turn" type="eETSingle">)",
               R"(<Instruction type="eITTurn"><Rule>checkValue(LANDMARK_PASSAGE,1)</Rule>)"
               R"(<Resource stringId="sPass"/></Instruction>)");
        Insert("resources.xml", "<Strings>",
               R"(<String id="sPass">#TurnWord ({ onto } NAME) ({ past } LANDMARK_PASSAGE_NAME)</String>)");
        // sPass has to be inserted before this loop, which extends both phrases right behind
        // #TurnWord. With all its parts, sPass gives "Turn right after the bank onto Ring Road
        // past the pond". A part in parentheses drops out when its landmark is missing, as in
        // "Turn right onto Mid Street past the pond".
        for (const char* phrase : {R"("sPass">#TurnWord)", R"("sTurn">#TurnWord)"})
            Insert("resources.xml", phrase, " ({ after } #BeforeTurn(LANDMARK_GUIDANCE_NAME))");
    }
    /// What directions say of turns and forks.
    static std::string Tell(CRouterI& router, const std::vector<CRtStop>& stops, const CResultRouteI& route) {
        // Start and arrival are items of another kind and are left out. A maneuver without any
        // text makes at(0) throw.
        std::string texts;
        for (const CDirItemI& item : router.BuildDirections(stops, route).items)
            if (item.kind == ItemKind::maneuver) texts += platform::ToUtf8(item.text.lines.at(0).text) + "; ";
        return texts;
    }
    // Takes the stops by value, so Solve works on a copy and not on the shared constants below.
    static std::string Tell(CRouterI& router, std::vector<CRtStop> stops) {
        router.ChangeCosts().SetImpedance(u"Length");
        const CResultRouteI route = router.Solve(stops).value();
        return Tell(router, stops, route);
    }
    std::string Tell(const std::vector<CRtStop>& stops = kThere) {
        CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
        return Tell(router, stops);
    }

    /// From Low Street up West Road into Mid Street, and the same way back.
    static inline const std::vector<CRtStop> kThere{{.flag = CRtFlag{.record = 0, .percent = 25}},
                                                    {.flag = CRtFlag{.record = 2, .percent = 50}}};
    // Copies its stops from kThere, which therefore has to stay declared before it.
    static inline const std::vector<CRtStop> kBack{kThere[1], kThere[0]};

    const TemporaryFolder folder_;
};

TEST_F(RouteLandmarks, TellWhereToTurnAndWhatIsPassed) {
    WriteNine();
    // A landmark counts for one driving direction. The mill and the bank run from 1 to 0, against
    // their streets, which is how street 0 is driven on the way there and street 6 on the way
    // back. The pond runs along street 2 and is told only on the way there.
    writer::AddLandmarks(
        folder_.Native(),
        {{"JG", "Old Mill", {0, 1, 0}}, {"JG", "the bank", {6, 1, 0}}, {"PG", "the pond", {2, 0.25, 0.5}}});
    const char* const there =
        "Turn right after Old Mill onto West Road; Turn right onto Mid Street past the pond; ";
    const char* const back = "Turn left onto West Road; Turn left after the bank onto Low Street; ";
    CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
    EXPECT_EQ(Tell(router, kThere), there);
    EXPECT_EQ(Tell(router, kBack), back);
    // Asks for the first route again on the same router, to show that the way back has left
    // nothing behind.
    EXPECT_EQ(Tell(router, kThere), there);
}

TEST_F(RouteLandmarks, AreTheSameOnRoadsOfAnUpperLevel) {
    // Street 0 of the upper level, which is all of West Road, is another one than that of the mill.
    const writer::Landmark mill{"JG", "Old Mill", {0, 1, 0}}, inn{"JG", "the inn", {6}};
    const writer::Landmark bank{"JG", "the bank", {7}}, pond{"PG", "the pond", {4, 0.25, 0.5}};
    const writer::Landmark upperBank{"JG", "the bank", {0, 0, 1, 1}};
    // Street 4 is the first half of Ring Road, so 0.25 to 0.5 of the street becomes 0.125 to 0.25
    // of the road. The last number is the level.
    const writer::Landmark upperPond{"PG", "the pond", {1, 0.125, 0.25, 1}};
    const CResultSegmentI start{.isReversed = true, .from = 75, .to = 100};
    const std::vector<CResultSegmentI> streets{start,
                                               {.record = 6, .to = 100},
                                               {.record = 7, .to = 100},
                                               {.record = 4, .to = 100},
                                               {.record = 5, .to = 50}};
    const std::vector<CResultSegmentI> roads{
        start, {.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 75}};
    // All cases expect the same text. A landmark listed for a street has to be found from the road
    // above it, and one listed for both levels has to be told just once.
    const struct {
        const char* what;
        std::vector<writer::Landmark> landmarks;
        const std::vector<CResultSegmentI>& route;
    } cases[] = {
        {"over streets", {mill, inn, bank, pond}, streets},
        {"over roads", {mill, inn, bank, pond}, roads},
        {"listed for roads", {mill, upperBank, upperPond}, roads},
        {"listed for both", {mill, bank, upperBank, upperPond, pond}, roads},
    };
    const std::vector<CRtStop> stops{kThere[0], {.flag = CRtFlag{.record = 5, .percent = 50}}};
    for (const auto& [what, landmarks, route] : cases) {
        WriteNine(true);
        writer::AddLandmarks(folder_.Native(), landmarks);
        CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
        EXPECT_EQ(Tell(router, stops, {route}),
                  "Turn right after Old Mill onto West Road; "
                  "Turn right after the bank onto Ring Road past the pond; ")
            << what;
    }
}

// In degrees, the way on climbs at about 27 and Side Road falls at 45, so the two part by about
// 72.
TEST_F(RouteLandmarks, TellOfForksThatATableLists) {
    // At the second junction, a road on the right leaves at too wide an angle from the way on the left.
    writer::WriteDataset(
        folder_.Native(),
        {writer::NumberNetwork({.junctions = {{0, 0}, {0.01, 0}, {0.02, 0.005}, {0.02, -0.01}},
                                .streets = {{.from = 0, .to = 1, .name = "Main Street"},
                                            {.from = 1, .to = 2, .name = "Main Street"},
                                            {.from = 1, .to = 3, .name = "Side Road", .isOneWay = true}}},
                               {.keepOrder = true})});
    Insert("city.xml", "<Facts>",
           R"(<Fact id="Intersection"/><Fact id="ClassChanged">changed(ROADGROUP)</Fact>)");
    Insert("city.xml", "<Recognition>",
           R"(<Recognizer id="Fork" type="eRTFork"><Param name="FactIntersection" value="Intersection"/>)"
           R"(<Param name="FactClassChange" value="ClassChanged"/></Recognizer>)");
    Insert("city.xml", "<Instructions>",
           R"(<Evaluator recognizerId="Fork" type="eETSingle"><Instruction type="eITFork">)"
           R"(<Resource stringId="sFork"/></Instruction></Evaluator>)");
    Insert("city.xml", "<Attributes>", R"(<Attribute name="ROAD_SPLIT_ID"/>)");
    Insert("resources.xml", "<Strings>", R"(<String id="sFork">{Mind the fork}</String>)");
    const std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 50}},
                                     {.flag = CRtFlag{.record = 1, .percent = 50}}};
    // Rules and phrases are complete by now, so the table added next is the only difference
    // between the two calls.
    EXPECT_EQ(Tell(stops), "");
    // The split is reached on street 0 and parts into streets 1 and 2, counted in the order in
    // which the network lists them.
    writer::AddRoadSplits(folder_.Native(), {{1, {0}, {{1}, {2}}}});
    EXPECT_EQ(Tell(stops), "Mind the fork; ");
}

TEST_F(RouteLandmarks, MayBeUnreadable) {
    WriteNine();
    writer::AddLandmarks(folder_.Native(), {{"JG", "Old Mill", {0, 1, 0}}});
    writer::AddRoadSplits(folder_.Native(), {{1, {0, 1, 0}, {{6}}}});
    Insert("city.xml", "<Attributes>", R"(<Attribute name="ROAD_SPLIT_ID"/>)");
    const std::string landmarks = folder_.Read("landmarks.tgx");
    // Read after both tables were added, so this copy of the descriptor names both.
    const std::string descriptor = folder_.Read("city.rs");
    DeveloperLines lines;
    // A table that cannot be used must not cost the route: the turns are told without landmarks,
    // and the reported errors name what was at fault.
    const auto expectNone = [&](const char* named) {
        EXPECT_EQ(Tell(), "Turn right onto West Road; Turn right onto Mid Street; ") << named;
        const std::string errors = lines.TakeErrors();
        EXPECT_NE(errors.find(named), std::string::npos) << errors;
    };
    // Cuts the table to nothing, near its start, in the middle and shortly before its end.
    for (const size_t length : {size_t{0}, size_t{100}, landmarks.size() / 2, landmarks.size() - 20}) {
        SCOPED_TRACE(length);
        folder_.Write("landmarks.tgx", landmarks.substr(0, length));
        expectNone("landmarks.tgx");
    }
    // The splits are read here before the next step overwrites them. This table is complete but of
    // the wrong kind, so the error names LMType and not the file. The damage adds up from here on,
    // as landmarks.tgx is not restored.
    folder_.Write("landmarks.tgx", folder_.Read("splits.tgx"));
    expectNone("LMType");
    folder_.Write("splits.tgx", landmarks);
    expectNone("OBJECTID");
    std::filesystem::remove(folder_.Native() / "splits.tgx");
    expectNone("splits.tgx");
    std::string unnamed = descriptor;
    // Old and new text both have 14 characters, the new one by way of three spaces, so the rest of
    // the descriptor stays in place.
    unnamed.replace(unnamed.find(R"(id="landmarks")"), 14, R"(id="places"   )");
    folder_.Write("city.rs", unnamed);
    expectNone("guidancelandmarks");
}

}  // namespace
