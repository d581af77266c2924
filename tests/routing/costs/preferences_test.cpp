/*
 * Checks how a driver's liking for roads becomes factors on the weights of edges, and how roads
 * are sorted into groups. A table of preferences turns a preference from 0 to 100 into one speed
 * factor for each road group, and the correction of an edge is the inverse of its group's factor.
 * A flag field needs no table and tells just two kinds of streets apart. The fixture writes and
 * opens a new dataset of one level for each test.
 */
#include "routing/costs/preferences.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "routing/costs/road_groups.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

/// A triangle of a highway, a ramp and a street.
class RoadCosts : public testing::Test {
protected:
    RoadCosts() {
        writer::Network town{.junctions = {{10, 50}, {10.125, 50}, {10, 50.125}},
                             .streets = {{.from = 0, .to = 1, .roadClass = writer::RoadClass::highway},
                                         {.from = 1, .to = 2, .roadClass = writer::RoadClass::ramp},
                                         {.from = 2, .to = 0, .roadClass = writer::RoadClass::street}}};
        // Street n has the edges 2n and 2n + 1, one for each direction. So edges 0 and 1 are the
        // highway, 2 and 3 the ramp, 4 and 5 the street.
        writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(std::move(town), writer::kNineLayout)});
        network_ =
            std::make_unique<CStreetsNetDataSourceI>(SNetworkOptions{.path = folder_.Path("city.rni")});
    }
    CNetworkLevelI& Level() { return network_->GetLevel(0); }

    const TemporaryFolder folder_;
    std::unique_ptr<CStreetsNetDataSourceI> network_;
};

TEST_F(RoadCosts, FollowTheDriversPreference) {
    // The comma in 1,25 counts as a decimal point, and the fifth speed, 7, is beyond the four
    // groups.
    const CPreferenceCoefTable table(
        folder_.Write("preferences.txt", "4\r\nSpeeds\r\n1 1.5 1,25 1 7\r\nSensitivities\r\n1 -0.5 2 0\r\n"));
    // A preference of 50 gives the speeds of the table. From there the factors run straight
    // towards 3 at one end and 0.33 at the other, as far as the sensitivity tells; a negative one
    // swaps the ends. For 1.5 and -0.5, 100 gives 1.5 - 0.5 * (1.5 - 0.33) = 0.915, and 75 gives
    // half of that change, 1.2075. For 1.25 and 2, 100 would give 4.75, which is held at 3.
    const struct {
        float preference;
        std::vector<double> speeds;
    } kCases[] = {
        {50, {1, 1.5, 1.25, 1}},
        {100, {3, 0.915, 3, 1}},
        {0, {0.33, 2.25, 0.33, 1}},
        {75, {2, 1.2075, 3, 1}},
    };
    for (const auto& test : kCases) {
        const std::vector<float> factors = table.GetFactors(test.preference);
        ASSERT_EQ(factors.size(), 4u);
        for (size_t group = 0; group < 4; ++group)
            EXPECT_NEAR(factors[group], test.speeds[group], 1e-6) << test.preference << " " << group;
    }
    const CWeightCorrI correction = PreferRoadGroups(table, 100, Level());
    EXPECT_NEAR(correction(1), 1.0 / 3, 1e-6);
    EXPECT_NEAR(correction(2), 1 / 0.915, 1e-6);
    EXPECT_NEAR(correction(5), 1, 1e-6);

    const CPreferenceCoefTable one(folder_.Write("one.txt", "1\r\n\r\n1\r\n\r\n1\r\n"));
    const CXJExceptionI failure = GetFailure([&] { PreferRoadGroups(one, 100, Level())(2); });
    EXPECT_EQ(failure.source, folder_.Path("one.txt"));
    EXPECT_EQ(failure.message, u"It lacks the road group of a street");

    EXPECT_THROW(table.GetFactors(100.5F), CXJExceptionEx);
    EXPECT_THROW(table.GetFactors(-1), CXJExceptionEx);
    for (const char* text : {"", "0\r\n\r\n1\r\n\r\n1\r\n", "2\r\n\r\n1\r\n\r\n1 1\r\n", "1\r\n\r\n1\r\n",
                             "2000000000\r\n\r\n1\r\n\r\n1\r\n"})
        EXPECT_THROW(CPreferenceCoefTable(folder_.Write("broken.txt", text)), CException) << text;
}

TEST_F(RoadCosts, FollowAFlag) {
    // The ramp is the only street of road group 1.
    EXPECT_EQ(PreferFlagged(u"RoadGroup", 25, Level())(2), 2);
    EXPECT_EQ(PreferFlagged(u"RoadGroup", 75, Level())(2), 0.5);
    // The street is of group 3, so the flag is not set for it and its weight stays.
    EXPECT_EQ(PreferFlagged(u"RoadGroup", 75, Level())(4), 1);
    EXPECT_EQ(PreferFlagged(u"RoadGroup", 50, Level())(2), 1);
    EXPECT_THROW(PreferFlagged(u"RoadGroup", 101, Level()), CXJExceptionEx);
    EXPECT_THROW(PreferFlagged(u"Missing", 50, Level()), CNotSupportedException);
}

TEST_F(RoadCosts, KnowTheKindsOfRoads) {
    const std::u16string descriptor = folder_.Path("city.rni");
    CNetworkRoadGroupCalcI groups(*network_, LoadGroupFilters(descriptor));
    EXPECT_EQ(groups.GetGroup(0, 0), RoadClass::highway);
    EXPECT_EQ(groups.GetGroup(3, 0), RoadClass::ramp);
    EXPECT_EQ(groups.GetGroup(4, 0), RoadClass::street);
    EXPECT_THROW(groups.GetGroup(0, 1), CXJExceptionEx);
    EXPECT_THROW(groups.GetGroup(6, 0), CXJExceptionEx);

    // The first four characters, such as ;one, are both a comment line of the ini text and the
    // name of its file, so each call writes files of its own.
    const auto load = [&](const std::string& generators) {
        folder_.Write(generators.substr(0, 4), generators);
        return LoadGroupFilters(
            folder_.Write(generators.substr(0, 4) + ".rni",
                          "[DrivingDirections]\r\nReader=" + generators.substr(0, 4) + "\r\n"));
    };
    // With four groups, Group1 to Group3 are ramps, ferries and highways. A range becomes BETWEEN,
    // spaces around a value go, and a value of mere spaces stays as one space. Group5 is beyond
    // GroupsNum.
    const RoadGroupConditions conditions = load(
        ";one\r\n[GenInfo]\r\nGeneratorsNum=1\r\n[Generator1]\r\nID=group_id_generator\r\nGroupsNum=4\r\n"
        "Level1=F\r\nGroup1=a\r\nGroup2=1 .. 3,7\r\nGroup3=a , b, ,c\r\nGroup5=x\r\n");
    EXPECT_EQ(conditions,
              (RoadGroupConditions{
                  {RoadClass::ramp, u"F = \"a\""},
                  {RoadClass::ferry, u"(F BETWEEN \"1\" AND \"3\") OR (F = \"7\")"},
                  {RoadClass::highway, u"(F = \"a\") OR (F = \"b\") OR (F = \" \") OR (F = \"c\")"}}));
    // With five groups the same numbers mean other kinds: Group1 is roundabouts and Group2 ramps.
    // The absent Group3 gives no condition, and neither does Group5, although it is within the
    // count.
    EXPECT_EQ(load(";six\r\n[GenInfo]\r\nGeneratorsNum=1\r\n[Generator1]\r\nID=GROUP_ID_GENERATOR\r\n"
                   "GroupsNum=5\r\nLevel1=F\r\nGroup1=a\r\nGroup2=b\r\nGroup4=c\r\nGroup5=x\r\n"),
              (RoadGroupConditions{{RoadClass::roundabout, u"F = \"a\""},
                                   {RoadClass::ramp, u"F = \"b\""},
                                   {RoadClass::highway, u"F = \"c\""}}));
    EXPECT_THROW(load(";two\r\n[GenInfo]\r\nGeneratorsNum=1\r\n[Generator1]\r\nID=OTHER\r\n"), CException);
}

}  // namespace
