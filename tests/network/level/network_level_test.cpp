/*
 * Opens street networks from datasets on disk and checks what their levels tell of edges, weights,
 * turns, timetables, barriers and the way between levels. The fixture writes a dataset of two
 * levels into a temporary folder and opens it as network_. Tests that need something else replace
 * single files or let Describe write a changed description, and open again. Level() and Get() ask
 * whatever network_ holds at that moment, so references to a level do not outlive a new
 * assignment. Where files have faults, the gathered developer lines are compared with the expected
 * message.
 */
#include <algorithm>
#include <cmath>
#include <numeric>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/spatial_writer.h"
#include "costs/calendar/codes.h"
#include "framework/object/error.h"
#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"
#include "network/writer/layers_writer.h"
#include "network/writer/levels.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/topology_writer.h"
#include "network/writer/turn_writer.h"
#include "network/writer/weights_writer.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

namespace {

/// Lets the weight Time have the numbers of a file at certain times. Stands in a description behind its
/// levels.
std::string DescribeTimes(const std::string& file) {
    // Starts with the closing tag of the hierarchy, because the callers let Describe replace that
    // tag by this text. Without it, the description would no longer be well-formed.
    return "</net:Hierarchy><net:TimeDomains><net:TimeDomain attribute=\"Time\" elementtype=\"Edge\" "
           "href=\"" +
           file + "\"/></net:TimeDomains>";
}

/// The network of nine junctions with its fast roads above it, opened from a dataset of its own.
class NetworkLevel : public testing::Test {
protected:
    NetworkLevel() {
        // The first network becomes level 0, the lowest, and the second one level 1. The dataset
        // can be opened by city.rs or by city.rni.
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                              writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
        network_ = Open("city.rs");
    }

    std::unique_ptr<CStreetsNetDataSourceI> Open(std::string_view file) {
        return std::make_unique<CStreetsNetDataSourceI>(
            SNetworkOptions{.path = folder_.Path(file), .cacheBytes = 1000});
    }
    /// Writes "timed.rs" or "timed.rni", the description in a file with other texts in the place of some.
    void Describe(const std::string& file, const std::vector<std::pair<std::string, std::string>>& changes) {
        std::string text = folder_.Read(file);
        // Changes apply one after the other, each to the first occurrence of its place, and later
        // ones see what earlier ones put in. A place that does not occur makes replace throw, so
        // an outdated text cannot pass unnoticed.
        for (const auto& [place, other] : changes)
            text.replace(text.find(place), place.size(), other);
        // Only the extension is kept: "city.rni" gives "timed.rni".
        folder_.Write("timed" + file.substr(file.find('.')), text);
    }
    CNetworkLevelI& Level() { return network_->GetLevel(0); }
    double Get(uint32_t edge, std::u16string_view weight) {
        // A name that no weight has makes value() throw, which fails the test instead of reading
        // some other weight.
        return Level().GetEdgeValue(edge, Level().GetWeights().FindWeight(weight).value());
    }

    const TemporaryFolder folder_;
    std::unique_ptr<CStreetsNetDataSourceI> network_;
};

TEST_F(NetworkLevel, TellsWhereEdgesRunAndWhatTheyCost) {
    ASSERT_EQ(Level().GetJunctionCount(), 9u);
    ASSERT_EQ(Level().GetEdgeCount(), 24u);
    EXPECT_FALSE(Level().HasTurnAngles());
    // A power of two, so the coordinates are exact in binary and can be compared with EXPECT_EQ.
    constexpr double kCell = 1.0 / 128;
    for (uint32_t edge = 0; edge < 24; ++edge) {
        // Junctions are numbered by rows of three: number 5 lies in column 5 % 3 = 2 and row 5 / 3
        // = 1, at 10 + 2/128 and 50 + 1/128.
        const SEdgeJunctions ends = Level().GetEdgeJunctions(edge);
        EXPECT_EQ(Get(edge, u"FromX"), 10 + ends.from % 3 * kCell) << edge;
        EXPECT_EQ(Get(edge, u"FromY"), 50 + ends.from / 3 * kCell) << edge;
        EXPECT_EQ(Get(edge, u"ToX"), 10 + ends.to % 3 * kCell) << edge;
        EXPECT_EQ(Get(edge, u"ToY"), 50 + ends.to / 3 * kCell) << edge;
        // Streets run either east and west or north and south.
        const bool isNorthSouth = edge >= 12;
        const bool isUp = ends.to > ends.from;
        // Both azimuths look from their junction into the street. An edge to the east leaves at 90
        // degrees, and seen from its end the street lies to the west, at 270.
        EXPECT_EQ(Get(edge, u"FromAzimuth"), isNorthSouth ? (isUp ? 0 : 180) : (isUp ? 90 : 270)) << edge;
        EXPECT_EQ(Get(edge, u"ToAzimuth"), isNorthSouth ? (isUp ? 180 : 0) : (isUp ? 270 : 90)) << edge;
        EXPECT_EQ(ends.isOpen, Get(edge, u"OneWay") == 0) << edge;
        // Edges 17 and 20 are the closed directions of streets 8 and 10. The ends, the weight
        // OneWay and IsOpen must agree on that.
        EXPECT_EQ(ends.isOpen, edge != 17 && edge != 20) << edge;
        EXPECT_EQ(Level().IsOpen(edge), ends.isOpen) << edge;
    }
    std::vector<uint32_t> edges(24);
    std::iota(edges.begin(), edges.end(), 0u);
    // Reading many edges at once must give the same as reading them singly, for a weight that
    // comes from the lines as well as for a stored one.
    for (const std::u16string_view name : {u"FromX", u"Length"}) {
        const uint32_t weight = Level().GetWeights().FindWeight(name).value();
        const std::vector<double> values = Level().GetEdgeValues(edges, weight);
        for (const uint32_t edge : edges)
            EXPECT_EQ(values[edge], Level().GetEdgeValue(edge, weight)) << edge;
    }
    EXPECT_NEAR(Get(8, u"Time"), 20.118, 1e-9);
    // Names of weights are found whatever their case is.
    EXPECT_NEAR(Get(8, u"length"), 0.3472, 1e-4);
    // The edges are numbered 0 to 23, so 24 is the first number that must be refused.
    EXPECT_THROW(Get(24, u"Length"), CXJExceptionEx);
    EXPECT_THROW(Level().GetEdgeJunctions(24), CXJExceptionEx);
}

TEST_F(NetworkLevel, KnowsTheStreetOfEachEdge) {
    for (uint32_t edge = 0; edge < 24; ++edge) {
        // The edges 2n and 2n + 1 belong to record n. Which of them follows the direction in which
        // the street was drawn differs from street to street, so code must ask IsAgainstStreet or
        // GetRecordEdge instead of relying on even numbers.
        const uint32_t record = Level().GetEdgeRecord(edge);
        EXPECT_EQ(record, edge / 2);
        EXPECT_EQ(Level().GetRecordEdge(record, !Level().IsAgainstStreet(edge)), edge);
    }
    // Drawn from junction 5 to junction 4.
    EXPECT_TRUE(Level().IsAgainstStreet(6));
    EXPECT_THROW(Level().GetRecordEdge(12, true), CXJExceptionEx);
}

TEST_F(NetworkLevel, TakesWeightsThatFormulasGive) {
    EXPECT_TRUE(Level().AddWeight(u"IsRing", FormulaKind::boolean, u"True WHERE streets.SPEED = '100'"));
    // The name exists already, apart from its case. The answer is true and the first formula stays
    // in force, as the value of edge 9 shows below; the new formula is not even a valid one.
    EXPECT_TRUE(Level().AddWeight(u"isring", FormulaKind::boolean, u"?"));
    // A formula with an unknown table adds no weight, and the answer tells so.
    EXPECT_FALSE(Level().AddWeight(u"Other", FormulaKind::number, u"missing.field"));
    EXPECT_EQ(Get(9, u"IsRing"), 1);
    EXPECT_EQ(Get(16, u"IsRing"), 0);
}

TEST_F(NetworkLevel, OpensFromAnIniFile) {
    network_ = Open("city.rni");
    ASSERT_EQ(network_->GetLevelCount(), 2u);
    EXPECT_TRUE(Level().HasTurnAngles());
    EXPECT_TRUE(Level().HasUpperExit(0));
    EXPECT_TRUE(Level().GetLevelTable().FindField(u"SPEED")) << "as directions may name it";
    for (uint32_t edge = 0; edge < 24; ++edge) {
        const auto group = static_cast<size_t>(Get(edge, u"RoadGroup"));
        // Must stop the test here, as the group is an index into the array of speeds below.
        ASSERT_LT(group, std::size(writer::kGroupSpeeds));
        EXPECT_NEAR(Get(edge, u"Length2"), Get(edge, u"Length"), 0.001);
        // Time2 is in minutes if speeds are per hour: a length of 0.5 at speed 50 takes 0.5 / 50 *
        // 60 = 0.6.
        EXPECT_NEAR(Get(edge, u"Time2"), Get(edge, u"Length2") / writer::kGroupSpeeds[group] * 60, 1e-4);
    }
    const auto group = static_cast<uint32_t>(Get(0, u"RoadGroup"));
    // The new speed has its effect at once, without opening again, so Time2 is computed when it is
    // read. A speed of -1 gives a time so long that no route would take it, and the default groups
    // keep their own speeds.
    EXPECT_TRUE(network_->GetRoadGroups()->SetSpeed(group, -1));
    EXPECT_EQ(Get(0, u"Time2"), 1e10F);
    EXPECT_EQ(network_->GetDefaultRoadGroups()->GetSpeed(group), writer::kGroupSpeeds[group]);
    // A network from an ini file takes no weights by formula, not even by a constant one.
    EXPECT_FALSE(Level().AddWeight(u"Other", FormulaKind::number, u"1"));
}

TEST_F(NetworkLevel, HeedsTheSwitchesOfItsDataset) {
    // Replacing the switch removes UseTurnTime altogether. Turn angles then count, so a missing
    // switch means yes.
    Describe("city.rs", {{R"("UseTurnTime" value="no")", R"("EnableAllTurns" value="yes")"}});
    network_ = Open("timed.rs");
    EXPECT_TRUE(Level().AllowsBannedTurns());
    EXPECT_TRUE(Level().HasTurnAngles());
    Describe("city.rs", {{R"("UseTurnTime" value="no")", R"("UseTurnTime" value="false")"}});
    DeveloperLines lines;
    network_ = Open("timed.rs");
    EXPECT_TRUE(Level().HasTurnAngles());
    EXPECT_EQ(lines.TakeErrors(), (folder_.Native() / "timed.rs").string() +
                                      " <tgx:Param>: UseTurnTime is neither yes nor no, and counts as yes\n");
    // The weights file now lies only in the subfolder, so opening succeeds only if
    // AlternativeFolder is heeded.
    std::filesystem::create_directory(folder_.Native() / "weights");
    std::filesystem::rename(folder_.Native() / "net0.wt2", folder_.Native() / "weights/net0.wt2");
    // AlternativeFolder goes before the line [Level1] and thus belongs to the section above it,
    // while the three other switches belong to the level.
    Describe("city.rni", {{"[Level1]\r\n",
                           "AlternativeFolder=weights\r\n[Level1]\r\nEnableAllTurns=1\r\n"
                           "DisableTurnAngleTime=1\r\nDisableExits=1\r\n"}});
    network_ = Open("timed.rni");
    EXPECT_TRUE(Level().AllowsBannedTurns());
    EXPECT_FALSE(Level().HasTurnAngles());
    EXPECT_FALSE(Level().HasUpperExit(0));
}

TEST_F(NetworkLevel, LeavesOutWeightsWithoutAField) {
    // One unknown name in the list must cost neither the weights behind it nor the opening.
    Describe("city.rni", {{"Weights=", "Weights=Lanes, "}});
    DeveloperLines lines;
    network_ = Open("timed.rni");
    EXPECT_EQ(lines.TakeErrors(), "Lanes: A level has no field for this weight\n");
    EXPECT_FALSE(Level().GetWeights().FindWeight(u"Lanes"));
    EXPECT_TRUE(Level().GetWeights().FindWeight(u"RoadGroup"));
}

// Whoever lists all columns of a table may have fields that are named like the rules.
TEST_F(NetworkLevel, LetsNoFieldHideItsRules) {
    // Joins the restrictions of both levels into one text, in the order of their indexes. A
    // duplicate, a wrong order, a changed default or a mix-up of streets and turns thus shows as a
    // difference.
    const auto listRestrictions = [&](std::string_view file) {
        network_ = Open(file);
        std::u16string list;
        for (const uint32_t level : {0, 1}) {
            const CNetWeightsCollectionI& weights = network_->GetLevel(level).GetWeights();
            for (uint32_t index = 0; index < weights.GetWeightCount(); ++index) {
                const CNetWeightInfoI& weight = weights.GetWeight(index);
                if (weight.type != weight_type::kRestriction) continue;
                list.append(weight.name).append(weight.isOnByDefault ? u"" : u" off");
                list.append(weight.edge ? u" of streets, " : u" of turns, ");
            }
        }
        return platform::ToUtf8(list);
    };
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout);
    const auto field = [](const std::string& name, const std::string& usage, const std::string& formula) {
        return "<tgx:FieldDef name=\"" + name + "\" type=\"Float\" usagetype=\"" + usage + "\" value=\"" +
               formula + "\"/>";
    };
    const std::string rules = "TurnRestriction of turns, OneWay of streets, ";
    // Only the topology of level 1 is written anew. With flags 3, that level lists neither rule,
    // so the rules appear once instead of twice.
    for (const auto& [flags, expected] : {std::pair(0, rules + rules), {3, rules}}) {
        folder_.Write("net1.tpc", writer::WriteTopology(roads, flags));
        for (const std::string usage : {"None", "Descriptor", "Restriction"}) {
            std::vector<std::pair<std::string, std::string>> changes;
            for (const std::string table : {"streets", "net"}) {
                // The new fields go behind the last field of each level, whose table is "streets"
                // or "net". They are named like the rules, in another case, and hold speeds.
                const std::string last = table + ".CLASS\"/>";
                changes.emplace_back(last, last + field("ONEWAY", usage, table + ".SPEED") +
                                               field("turnrestriction", usage, table + ".SPEED") +
                                               field("Twice", "Descriptor", "OneWay * 2"));
            }
            Describe("city.rs", changes);
            EXPECT_EQ(listRestrictions("timed.rs"), expected) << usage;
            // The rule wins where a weight is asked for by name, while a formula that names OneWay
            // means the field: the speed of 100 on edge 9 gives 200.
            EXPECT_EQ(Get(17, u"OneWay"), 1);
            EXPECT_EQ(Get(9, u"Twice"), 200) << "of the field";
        }
    }
    // The same for the ini form, where fields.ini defines the field and the description lists it
    // as a weight. Level 1 still has the topology with flags 3 that the loop wrote last, so the
    // rules appear once.
    writer::InsertText(folder_.Native() / "fields.ini", "FieldsList=", "OneWay, ");
    writer::InsertText(folder_.Native() / "fields.ini", "[Level1]\r\n", "OneWay=D SPEED\r\n");
    Describe("city.rni", {{"Weights=", "Weights=OneWay, "}});
    EXPECT_EQ(listRestrictions("timed.rni"), rules);
}

// Most datasets store only lengths. A stair leads east, north and east again, over the 180th meridian. It has
// its first point twice and its last one three times.
TEST_F(NetworkLevel, ComputesTimesAndDirectionsThatAreNotStored) {
    constexpr double kCell = 1.0 / 128;
    // Longitudes run on beyond 180 here instead of jumping to -180. Repeated points have no
    // direction between them, so an azimuth must come from the first piece that has a length.
    const writer::LonLat first{180 - kCell, 50};
    const writer::LonLat last{180 + 2 * kCell, 50 + kCell};
    const writer::NumberedNetwork stair = writer::NumberNetwork(
        {.junctions = {first, last},
         .streets = {{.from = 0,
                      .to = 1,
                      .via = {first, {180 + kCell, 50}, {180 + kCell, 50 + kCell}, last, last}}}},
        {.keepOrder = true});
    writer::WriteDataset(folder_.Native(), {stair});
    const writer::WeightColumn length = writer::MeasureStreets(stair.network).front();
    // The column exists, but its only number is the one that means null. The azimuth must be
    // computed then, just as if the column were missing.
    const writer::WeightColumn none{.name = "FromAzimuth", .numbers = {999}, .null = 999};
    for (const std::vector<writer::WeightColumn>& stored : {std::vector{length}, {length, none}}) {
        folder_.Write("net0.wt2", writer::WriteWeights(stair, stored, writer::WeightsForm::parts));
        network_ = Open("city.rni");
        const double speed = writer::kGroupSpeeds[static_cast<size_t>(Get(0, u"RoadGroup"))];
        EXPECT_NEAR(Get(0, u"Time"), Get(0, u"Length") / speed * 60, 1e-4);
        for (const uint32_t edge : {0, 1}) {
            // Edge 0 starts to the east and also arrives eastwards, so from its end the street
            // lies at 270. Edge 1 runs the other way, which swaps the two values.
            EXPECT_EQ(Get(edge, u"FromAzimuth"), edge == 0 ? 90 : 270);
            EXPECT_EQ(Get(edge, u"ToAzimuth"), edge == 0 ? 270 : 90);
        }
    }
}

// Without lines, nobody can measure where streets lie.
TEST_F(NetworkLevel, MayHaveNoLines) {
    const writer::Network nine = writer::MakeNine();
    // The lines are removed in three places that must agree: the first field of the table, the
    // spatial file and the field SHAPE in the description.
    writer::Table table = writer::MakeStreetTable(nine, writer::kNineLayout.recordsPerBlock);
    table.fields.erase(table.fields.begin());
    folder_.Write("streets.tgx", writer::WriteTable(table));
    folder_.Write("streets.tgi", writer::WriteSpatialFile({}));
    Describe("city.rs", {{"<tgx:FieldDef name=\"SHAPE\" type=\"Geometry\" value=\"streets.SHAPE\"/>", ""}});
    network_ = Open("timed.rs");
    // Coordinates can only come from lines and are not a number here, rather than 0, which would
    // be a real place.
    EXPECT_TRUE(std::isnan(Get(0, u"FromX")));
    EXPECT_FALSE(std::isnan(Get(0, u"FromAzimuth"))) << "stored";
}

TEST_F(NetworkLevel, ClosesStreetsInOneDirection) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    // The two columns become one weight named Trucks: FT_ holds for the edge in the direction of
    // drawing, TF_ for the opposite one. With 1 and 0, exactly the edges along their streets are
    // closed.
    for (const auto& [name, isClosed] : {std::pair("FT_Trucks", 1u), {"TF_Trucks", 0u}})
        weights.push_back({.name = name,
                           .numbers = std::vector<uint32_t>(12, isClosed),
                           .type = weight_type::kRestriction | weight_type::kDirectional,
                           .isOnByDefault = true});
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
    network_ = Open("city.rs");
    const CNetWeightsCollectionI& found = Level().GetWeights();
    const CNetWeightInfoI& trucks = found.GetWeight(found.FindWeight(u"Trucks").value());
    // The directional flag belongs to the stored columns and is gone from the joined weight.
    EXPECT_EQ(trucks.type, weight_type::kRestriction);
    EXPECT_TRUE(trucks.isOnByDefault);
    for (uint32_t edge = 0; edge < 24; ++edge)
        EXPECT_EQ(Get(edge, u"Trucks"), !Level().IsAgainstStreet(edge)) << edge;
}

// Weights files may store 0 where a street has none.
TEST_F(NetworkLevel, TakesComputedLimitsFromTheirDefinitions) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    for (const char* name : {"FT_Height", "TF_Height"})
        weights.push_back(
            {.name = name,
             .numbers = std::vector<uint32_t>(12),
             .type = static_cast<uint8_t>(FieldUsage::restrictionMaxAllowed) | weight_type::kDirectional});
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
    // The stored Height is 0, but its definition gives the speed. Edges 8 and 9 belong to street 4
    // with speed 100, so Feet must be 100 * 3 = 300; with the stored numbers it would be 0.
    Describe("city.rs",
             {{"</tgx:Fields>", R"(<tgx:FieldDef name="Height" type="Float" value="streets.SPEED"/>)"
                                R"(<tgx:FieldDef name="Feet" type="Float" usagetype="RestrictionMaxAllowed")"
                                R"( value="Height * 3"/></tgx:Fields>)"}});
    network_ = Open("timed.rs");
    for (const uint32_t edge : {8, 9})
        EXPECT_EQ(Get(edge, u"Feet"), 300) << edge;
}

TEST_F(NetworkLevel, LeadsToTheNextHigherLevelAndBack) {
    CNetworkLevelI& upper = network_->GetLevel(1);
    ASSERT_EQ(upper.GetJunctionCount(), 5u);
    EXPECT_TRUE(Level().HasUpperExit(0));
    // Junction 4 is the middle one, and the roads above do not touch it.
    EXPECT_FALSE(Level().HasUpperExit(4));
    EXPECT_FALSE(upper.HasUpperExit(0));
    EXPECT_FALSE(Level().HasLowerLevel());
    ASSERT_TRUE(upper.HasLowerLevel());
    for (uint32_t edge = 0; edge < upper.GetEdgeCount(); ++edge) {
        double length = 0;
        // The range is in percent of the upper edge. Its pieces must lead back to the same edge
        // and, taken together, be as long as it is, so none may be missing or come twice.
        for (const SEdgeStretch<double>& piece : upper.GetLowerLevelPieces(edge, 0, 100)) {
            length += Get(piece.edge, u"Length");
            EXPECT_EQ(Level().MapToUpperLevel(piece.edge).value().edge, edge);
        }
        const uint32_t weight = upper.GetWeights().FindWeight(u"Length").value();
        EXPECT_NEAR(length, upper.GetEdgeValue(edge, weight), 1e-5) << edge;
    }
    // Not every street has a road above it; the answer is empty then, and callers must check it.
    EXPECT_FALSE(Level().MapToUpperLevel(0));

    // Half of West Road is a quarter of the way from junction 0 to junction 6.
    network_->GetBarriers().AddBarrier(6, 50, 1);
    const uint32_t above = Level().MapToUpperLevel(Level().GetRecordEdge(6, true)).value().edge;
    EXPECT_FALSE(upper.GetBarriers().IsPassable(above, 24.9F, 25.1F));
    EXPECT_TRUE(upper.GetBarriers().IsPassable(above, 25.1F, 100));
    // The opposite edge counts from the other end, so the barrier lies at 100 - 25 = 75.
    EXPECT_FALSE(upper.GetBarriers().IsPassable(above ^ 1, 74.9F, 75.1F));
}

TEST_F(NetworkLevel, TellsOfFilesThatItMissesBetweenLevels) {
    DeveloperLines lines;
    // Each file is put back after its turn, so that the next round misses just one. The network
    // opens nevertheless; the loss is only told.
    for (const std::string file : {"net0.xts", "net0.imc", "net1.ulc"}) {
        const std::string sound = folder_.Read(file);
        std::filesystem::remove(folder_.Native() / file);
        Open("city.rs");
        EXPECT_EQ(lines.TakeErrors(), (folder_.Native() / file).string() + ": There is no such file\n");
        folder_.Write(file, sound);
    }
    // With the files back in place nothing is told, which proves that the messages above came from
    // the missing files alone.
    Open("city.rs");
    EXPECT_EQ(lines.TakeErrors(), "");
}

TEST_F(NetworkLevel, TellsOfFilesThatAreNotOfOneVersion) {
    const TemporaryFolder older;
    // A smaller dataset of 4 streets with the same file names. Exchanging a single file makes one
    // of the three counts 4 while the others stay 12.
    writer::WriteDataset(older.Native(), {writer::NumberNetwork(writer::MakeGrid(2, 2, 1))});
    const std::string folder = folder_.Native().string();
    DeveloperLines lines;
    for (const auto& [file, streets, weights, records] : {std::tuple("net0.tpc", "4", "12", "12"),
                                                          {"net0.wt2", "12", "4", "12"},
                                                          {"streets.tgx", "12", "12", "4"}}) {
        const std::string newer = folder_.Read(file);
        folder_.Write(file, older.Read(file));
        Open("city.rs");
        const std::string errors = lines.TakeErrors();
        // Only the end is compared, as a foreign file may cause other messages before this one.
        EXPECT_TRUE(errors.ends_with(folder + "/net0.tpc: It has " + streets + " streets, but " + folder +
                                     "/net0.wt2 is for " + weights + " and " + folder + "/streets.tgx has " +
                                     records + ": these files are not of one version\n"))
            << errors;
        folder_.Write(file, newer);
    }
}

// Each road is a short street and a long one. Rounding would put some of their ends a little beyond the road.
TEST_F(NetworkLevel, BarsTheEndsOfStreetsOnAllLevels) {
    constexpr double kCell = 1.0 / 128;
    writer::Network roads;
    for (int road = 0; road < 20; ++road) {
        const double latitude = 50 + road * kCell;
        // Three junctions per road: the short street takes (road + 1) / 230 of it, from 0.4
        // percent for the first road to 8.7 percent for the last. Such shares have no exact binary
        // form, which brings out the rounding.
        for (const double longitude : {10.0, 10 + (road + 1) * kCell / 230, 10 + kCell})
            roads.junctions.push_back({longitude, latitude});
        // The junctions of a road are 3n, 3n + 1 and 3n + 2, so its two streets start at the first
        // two.
        for (const int from : {3 * road, 3 * road + 1})
            roads.streets.push_back({.from = from, .to = from + 1, .roadClass = writer::RoadClass::major});
    }
    const writer::NumberedNetwork town = writer::NumberNetwork(roads);
    writer::WriteDataset(folder_.Native(),
                         {town, writer::NumberNetwork(writer::MakeUpperLevel(town.network))});
    network_ = Open("city.rs");
    for (uint32_t record = 0; record < Level().GetEdgeCount() / 2; ++record) {
        const uint32_t edge = Level().GetRecordEdge(record, true);
        const auto above = Level().MapToUpperLevel(edge);
        // The edge above is used without a further check below, so the test must stop here if
        // there is none.
        ASSERT_TRUE(above);
        // The share on the upper edge may come out slightly below 0 or above 100. If it were kept
        // like that, the whole road would seem passable in spite of the barrier.
        for (const float end : {0.0F, 100.0F}) {
            network_->GetBarriers().AddBarrier(record, end, 1);
            const CLevelBarriersImpl& barriers = network_->GetLevel(1).GetBarriers();
            EXPECT_FALSE(barriers.IsPassable(above->edge, 0, 100)) << record;
            EXPECT_FALSE(barriers.IsPassable(above->edge ^ 1, 0, 100)) << record;
            // Otherwise the barrier of the round before would close the road and hide that the
            // next one has no effect.
            network_->GetBarriers().RemoveAllBarriers();
        }
    }
}

TEST_F(NetworkLevel, HasOtherCostsAtCertainTimes) {
    // Street 4 takes 60 seconds from 8 to 10 o'clock.
    writer::WriteTimetable(folder_.Native(), "times", {{4, At(8), At(10), 60}});
    // Time is also defined as the speed here, yet its stored numbers and the timetable go first:
    // the checks below expect 20.118 and 60, not 100. Twice is computed from whatever Time is at
    // that moment.
    Describe("city.rs", {{"</tgx:Fields>",
                          "<tgx:FieldDef name=\"Time\" type=\"Float\" value=\"streets.SPEED\"/>"
                          "<tgx:FieldDef name=\"Twice\" type=\"Float\" value=\"Time * 2\"/></tgx:Fields>"},
                         {"</net:Hierarchy>", DescribeTimes("times.rdc")}});
    network_ = Open("timed.rs");
    const auto getAt = [&](std::u16string_view weight, double hour) {
        // Times are days with a fraction, so 8 o'clock is 45000 + 8/24. Edge 9 belongs to street
        // 4, the one with a row in the timetable.
        return Level().GetEdgeValueAt(9, Level().GetWeights().FindWeight(weight).value(), 45000 + hour / 24);
    };
    EXPECT_NEAR(getAt(u"Time", 7.9), 20.118, 1e-9);
    // The row counts from its first moment on, but no longer at its end: 8 gives 60, 10 the usual
    // cost.
    EXPECT_EQ(getAt(u"Time", 8), 60);
    EXPECT_NEAR(getAt(u"Time", 10), 20.118, 1e-9);
    EXPECT_NEAR(getAt(u"Twice", 7), 40.236, 1e-5);
    EXPECT_EQ(getAt(u"Twice", 9), 120);
    // A weight without a timetable gives its usual value at whatever time.
    EXPECT_EQ(getAt(u"FromX", 9), Get(9, u"FromX"));
    // A time of day without a date lies on the first day of the calendar, and may be on the day before in
    // UTC.
    for (const int day : {0, -1}) {
        // The 45000 cancels out: day -1 at 9 o'clock gives -1 + 9/24 = -0.625. For negative times
        // too, the time of day must be counted from the midnight before, not from the sign.
        EXPECT_EQ(getAt(u"Time", 24 * (day - 45000) + 9), 60) << day;
        EXPECT_NEAR(getAt(u"Time", 24 * (day - 45000) + 15), 20.118, 1e-9) << day;
    }
}

// Streets 8 and 10 are one-way streets, the second one drawn towards its lower junction.
TEST_F(NetworkLevel, TurnsOneWayStreetsRoundAtCertainTimes) {
    // From 8 to 10, "along" closes the direction of drawing and "against" opens the opposite one.
    // Both tables are needed, as either alone would leave the streets closed or open in both
    // directions.
    writer::WriteTimetable(folder_.Native(), "along", {{8, At(8), At(10), 1}, {10, At(8), At(10), 1}});
    writer::WriteTimetable(folder_.Native(), "against", {{8, At(8), At(10), 0}, {10, At(8), At(10), 0}});
    Describe("city.rs", {{"</net:Hierarchy>",
                          "</net:Hierarchy><net:TimeDomains>"
                          R"(<net:TimeDomain attribute="FT_OneWay" elementtype="edge" href="along.rdc"/>)"
                          R"(<net:TimeDomain attribute="TF_OneWay" elementtype="edge" href="against.rdc"/>)"
                          "</net:TimeDomains>"}});
    network_ = Open("timed.rs");
    const uint32_t oneWay = Level().GetWeights().FindWeight(u"OneWay").value();
    for (const uint32_t edge : {16, 17, 20, 21}) {
        // Street 8 has edges 16 and 17, street 10 has 20 and 21. Since street 10 is drawn the
        // other way round, its even edge is the one that is usually closed.
        const bool isClosed = edge == 17 || edge == 20;
        EXPECT_EQ(Level().GetEdgeValueAt(edge, oneWay, 45000 + 7.0 / 24), isClosed) << edge;
        EXPECT_EQ(Level().GetEdgeValueAt(edge, oneWay, 45000 + 9.0 / 24), !isClosed) << edge;
    }
}

// The ban holds from 9 to 10 where the turn begins, an hour ahead of universal time. Where streets have no
// zones, those of turns do not count.
TEST_F(NetworkLevel, BansTurnsByTheTimeWhereTheyBegin) {
    writer::Table zones;
    zones.SetBlocks(2, 2);
    zones.AddIntegers("zone_id", {1, 2});
    // Shifts are parts of a day, so 1/24 is one hour ahead.
    zones.AddDecimals("shift", {0, 1.0 / 24}, 8);
    folder_.Write("zones.tgx", writer::WriteTable(zones));
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    folder_.Write("net0.tur", writer::WriteTurns({{0, 2, 10}}));
    // The rows begin at 10 and end at 9, so they run over midnight. They lift the ban for 23 hours
    // and leave it in force from 9 to 10.
    writer::WriteTimetable(folder_.Native(), "bans", {{0, At(10), At(9), 0}, {1, At(10), At(9), 0}});
    Describe("city.rs",
             {{"<net:Hierarchy>",
               R"(<net:Tables><tgx:TableDef id="timezones" href="zones.tgx"/></net:Tables><net:Hierarchy>)"},
              {"</net:Hierarchy>",
               "</net:Hierarchy><net:TimeDomains><net:TimeDomain attribute=\"TurnRestriction\" "
               "elementtype=\"turn\" href=\"bans.rdc\"/></net:TimeDomains>"}});
    // Only street 0, where the turns begin, lies in zone 2. Taking the zone of a later street
    // would give the wrong hour.
    const writer::WeightColumn zoneIds{.name = "TimeZoneID", .numbers = {2, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}};
    // With zones of streets, 8:30 in universal time is 9:30 at the turn, so the ban holds at 8.5.
    // Without them the time is taken as it is, and the ban holds at 9.5.
    for (const auto& [areOfStreets, bannedHour] : {std::pair(true, 8.5), {false, 9.5}}) {
        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
        // In the second round the zones go into a file for turns instead, and the weights of
        // streets are written anew without them.
        if (areOfStreets)
            weights.push_back(zoneIds);
        else
            folder_.Write("net0tn.wt2", writer::WriteWeights(nine, {zoneIds}));
        folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
        network_ = Open("timed.rs");
        const uint32_t restriction = Level().GetWeights().FindWeight(u"TurnRestriction").value();
        for (const uint32_t turn : {0u, 1u})
            for (const double hour : {7.5, 8.5, 9.5})
                EXPECT_EQ(Level().GetTurnValueAt(turn, restriction, 45000 + hour / 24), hour == bannedHour)
                    << hour;
    }
}

// The weight that tells which streets have rows is stored last.
TEST_F(NetworkLevel, BelievesStoredFlagsOfStreetsWithOtherCosts) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(nine.network);
    // Only street 4 is flagged, though streets 4 and 5 both have rows. The row of street 5 is
    // therefore not used, and its edge 10 keeps the usual time. A writer of such files must set
    // the flag along with the row.
    weights.push_back({.name = "Timetdflag", .numbers = {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0}});
    folder_.Write("net0.wt2", writer::WriteWeights(nine, weights));
    writer::WriteTimetable(folder_.Native(), "times", {{4, At(8), At(10), 60}, {5, At(8), At(10), 60}});
    Describe("city.rs", {{"</net:Hierarchy>", DescribeTimes("times.rdc")}});
    network_ = Open("timed.rs");
    const uint32_t time = Level().GetWeights().FindWeight(u"Time").value();
    EXPECT_EQ(Level().GetEdgeValueAt(8, time, 45000 + 9.0 / 24), 60);
    EXPECT_EQ(Level().GetEdgeValueAt(10, time, 45000 + 9.0 / 24), Get(10, u"Time"));
}

TEST_F(NetworkLevel, KeepsItsUsualCostsWhereThoseOfATimeAreDamaged) {
    // Two edges have other costs, 9 and 16. Only the block that holds the key 9 is damaged below,
    // so that edge 16 can show that the rest of the file still works.
    std::vector<std::byte> file = writer::WriteLayeredFile(
        {{.elements = 24, .layers = {{.slice = {}, .numbers = {{9, 60}, {16, 70}}}}}});
    constexpr size_t kFirstBlock = 20;
    file[kFirstBlock] = std::byte{0x60};  // keys of an unknown kind
    folder_.Write("times.rdt", file);
    Describe("city.rs", {{"</net:Hierarchy>", DescribeTimes("times.rdt")}});
    network_ = Open("timed.rs");
    const uint32_t time = Level().GetWeights().FindWeight(u"Time").value();
    EXPECT_EQ(Level().GetEdgeValueAt(16, time, 45000), 70);
    DeveloperLines lines;
    // Edge 9 is read twice, but the expected text has its messages once. A search reads the same
    // weight very often and would otherwise repeat them without end.
    const EachErrorOnce once;
    // The usual cost stands in for the one that cannot be read, so the caller gets a number and no
    // exception.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Level().GetEdgeValueAt(9, time, 45000), Get(9, u"Time"));
    EXPECT_EQ(lines.TakeErrors(),
              (folder_.Native() / "times.rdt").string() +
                  ": It cannot be read\n"
                  "Time: Some of its values at certain times, or their time zones, cannot be read\n");
}

// Else a search might never learn of the times of a road that is whole again.
TEST_F(NetworkLevel, AsksAgainForTimesAboveWhereRoadsCannotBeRead) {
    writer::WriteTimetable(folder_.Native(), "times", {{4, At(8), At(10), 60}});
    Describe("city.rs", {{"</net:Hierarchy>", DescribeTimes("times.rdc")}});
    network_ = Open("timed.rs");
    const std::string sound = folder_.Read("net1.ulc");
    // Overwrites the last 40 bytes and keeps the length, so the file is there and has its full
    // size but cannot be read properly.
    const std::string damaged = std::string(sound).replace(sound.size() - 40, 40, 40, '\xFF');
    // The caches of the upper level must be released, or it would go on using the map that it has
    // read before.
    const auto areKnown = [&](const std::string& map) {
        folder_.Write("net1.ulc", map);
        network_->GetLevel(1).ReleaseCaches();
        return Level().GetTimesAbove().AreKnown(u"Time");
    };
    // The order of the three calls matters. What was answered with the damaged map must not be
    // kept, so the second call differs from the first. The answer from the sound map is kept, so
    // later damage changes nothing.
    EXPECT_TRUE(areKnown(damaged));
    EXPECT_FALSE(areKnown(sound));
    EXPECT_FALSE(areKnown(damaged)) << "the answer is not remembered";
}

TEST_F(NetworkLevel, KnowsTurnsOverSeveralEdges) {
    EXPECT_FALSE(Level().GetTurns());
    // A file of turns has the name of the lowest level.
    folder_.Write("net0.tur", writer::WriteTurns({{0, 2, 10}}));
    network_ = Open("city.rs");
    ASSERT_TRUE(Level().GetTurns());
    EXPECT_EQ(Level().GetTurns()->GetTurnCount(), 2u);
    const uint32_t restriction = Level().GetWeights().FindWeight(u"TurnRestriction").value();
    EXPECT_EQ(Level().GetTurnValue(0, restriction), 1);
    // A weight of turns has no values for edges. Asking for one throws, rather than giving the
    // value of the turn with the same number.
    EXPECT_THROW(Level().GetEdgeValue(0, restriction), CXJExceptionEx);
    EXPECT_FALSE(network_->GetLevel(1).GetTurns());

    // Only what follows the last dot of the level's name is its extension.
    std::filesystem::rename(folder_.Native() / "net0.tpc", folder_.Native() / "net0.v1.tpc");
    // The 2 is part of the ending for turns: the name net0.v1 without its .tpc, and then "2.tur".
    // Cutting at the first dot would look for net02.tur.
    std::filesystem::rename(folder_.Native() / "net0.tur", folder_.Native() / "net0.v12.tur");
    Describe("city.rs", {{"net0.tpc", "net0.v1.tpc"}});
    EXPECT_TRUE(Open("timed.rs")->GetLevel(0).GetTurns());
}

TEST_F(NetworkLevel, TellsOfFormulasAndTimesWithoutEffect) {
    writer::WriteTimetable(folder_.Native(), "times", {{4, At(8), At(10), 60}});
    // This table calls its column Seconds, so it has no field Value as a timetable needs.
    writer::WriteTimetable(folder_.Native(), "seconds", {{4, At(8), At(10), 60}}, "Seconds");
    const auto domain = [](const std::string& attribute, const std::string& element,
                           const std::string& file = "times.rdc") {
        return "<net:TimeDomain attribute=\"" + attribute + "\" elementtype=\"" + element + "\" href=\"" +
               file + "\"/>";
    };
    const std::string time = domain("Time", "Edge");
    const auto unread = [&](const std::string& attribute) {
        return "timed.rs <net:TimeDomain>: Nobody reads the times of \"" + attribute +
               "\": its elementtype has no such attribute, or the file is neither .rdc nor .rdt\n";
    };
    const auto field = [](const std::string& usage, const std::string& formula) {
        return "<tgx:FieldDef name=\"X\" type=\"Float\" usagetype=\"" + usage + "\" value=\"" + formula +
               "\"/>";
    };
    const auto limit = [](const std::string& name) {
        return "<tgx:FieldDef name=\"" + name +
               "\" type=\"Float\" usagetype=\"RestrictionMaxAllowed\" value=\"streets.CLASS\"/>";
    };
    const auto taken = [](const std::string& name) {
        return "timed.rs <tgx:FieldDef>: \"" + name +
               "\" closes no streets, as its name means something else. Rename it\n";
    };
    const std::string words =
        "streets.tgx: The restriction X has words such as \"Low Street\", which count as 0\n";
    // Each case adds fields to the description and time domains behind its hierarchy. The text
    // told starts with the name of the file at fault and is put behind the folder for the
    // comparison; empty means that nothing may be told.
    const struct {
        std::string fields;
        std::string domains;
        std::string told;
    } cases[] = {
        {"", domain("Times", "Edge"), unread("Times")},
        {"", domain("Time", "Turn"), unread("Time")},
        {"", domain("Time", "Edge", "streets.prj"), unread("Time")},
        {"", domain("Time", "Edge", "seconds.rdc"), "seconds.rdc: This table has no field Value\n"},
        {"", domain("OneWay", "Edge") + time, ""},
        // Others may read these, or there are no turns here.
        {"", time + domain("Time", "Junction") + domain("Time", "Edge", "streets.prj"), ""},
        {"", domain("TurnRestriction", "Turn") + domain("Lights", "Junction"), ""},

        {field("Restriction", "Bridges.CLASS WHERE Bridges.NAME = streets.NAME"), time, ""},
        {field("RestrictionMaxAllowed", "Bridges.CLASS WHERE NAME = streets.NAME"), time,
         "timed.rs: The formula \"Bridges.CLASS WHERE NAME = streets.NAME\" of X gives nothing. Operators "
         "need a value on both sides. Behind WHERE, fields need the names of their tables, and values need "
         "quotes\n"},

        {limit("Length") + field("Cost", "1"), time, taken("Length")},
        {limit("Height") + R"(<tgx:FieldDef name="Length" type="Float" usagetype="Cost" value="1"/>)" +
             field("Cost", "1"),
         time, ""},

        {field("Restriction", "streets.CLASS"), time, ""},
        {field("Restriction", "True WHERE streets.NAME = 'Low Street'"), time, ""},
        {field("Descriptor", "streets.NAME"), time, ""},
        {field("Restriction", "streets.NAME"), time, words},
        {field("RestrictionMaxAllowed", "streets.NAME"), time, words},
    };
    DeveloperLines lines;
    for (const auto& [fields, domains, told] : cases) {
        Describe(
            "city.rs",
            {{"<net:Hierarchy>",
              R"(<net:Tables><tgx:TableDef id="Bridges" href="streets.tgx"/></net:Tables><net:Hierarchy>)"},
             {"</tgx:Fields>", fields + "</tgx:Fields>"},
             {"</net:Hierarchy>", "</net:Hierarchy><net:TimeDomains>" + domains + "</net:TimeDomains>"}});
        // Made anew for each case, so an error that an earlier case has told counts as new again,
        // while the 24 edges of one case tell it once.
        const EachErrorOnce once;
        network_ = Open("timed.rs");
        // Some faults show only when a formula is computed, so X is read for all edges. Cases
        // without fields have no X, and Get would throw.
        for (uint32_t edge = 0; edge < 24 && !fields.empty(); ++edge)
            Get(edge, u"X");
        EXPECT_EQ(lines.TakeErrors(), told.empty() ? "" : (folder_.Native() / told).string())
            << fields << domains;
    }
}

// Without its turns, banned ones would be driven.
TEST_F(NetworkLevel, DoesNotOpenWithoutTurnsThatAreThere) {
    const std::vector<std::byte> file = writer::WriteTurns({{0, 2, 10}});
    const std::string sound(reinterpret_cast<const char*>(file.data()), file.size());
    // The bytes in front shift the whole content, so the file is there but not in its form.
    const std::string damaged = "damaged" + sound;
    const std::string withoutLevels = sound.substr(0, 8) + std::string(12, '\0');
    const struct {
        std::optional<std::string> newer;
        std::optional<std::string> older;
        const char* expected;
    } cases[] = {
        {{}, {}, "no turns"},
        {sound, {}, "turns"},
        {{}, sound, "turns"},
        {damaged, sound, "turns"},
        {sound, damaged, "turns"},
        {damaged, {}, "net02.tur"},
        {{}, damaged, "net0.tur"},
        {damaged, damaged, "net0.tur"},
        {"", sound, "turns"},
        {"", withoutLevels, "no turns"},
        {withoutLevels, {}, "no turns"},
    };
    for (const auto& [newer, older, expected] : cases) {
        for (const auto& [name, content] : {std::pair("net02.tur", newer), {"net0.tur", older}}) {
            // Files of the case before must go first, as an absent content writes nothing.
            std::filesystem::remove(folder_.Native() / name);
            if (content) folder_.Write(name, *content);
        }
        std::string found;
        try {
            found = Open("city.rs")->GetLevel(0).GetTurns() ? "turns" : "no turns";
        } catch (const CXJExceptionEx& error) {
            // The source is a path with backslashes; only the file name behind the last one is
            // compared. Without a backslash, rfind gives npos, and npos + 1 is 0, which keeps the
            // whole text.
            found = std::filesystem::path(error.source.substr(error.source.rfind(u'\\') + 1)).string();
        }
        EXPECT_EQ(found, expected) << newer.value_or("-").size() << ", " << older.value_or("-").size();
    }
}

TEST_F(NetworkLevel, KeepsBarriersOnBothEdgesOfAStreet) {
    CNetworkBarriersCollectionI& barriers = network_->GetBarriers();
    // The arguments are the record of the street, the place in percent and an identifier.
    // Identifiers need not be unique: 7 stands for two barriers here, and 60 percent holds two of
    // them.
    barriers.AddBarrier(0, 30, 7);
    barriers.AddBarrier(0, 60, 8);
    barriers.AddBarrier(0, 60, 7);
    // The reference stays valid while barriers come and go, and shows each change at once.
    const CLevelBarriersImpl& level = Level().GetBarriers();
    // The ends of the range belong to it, so a barrier at exactly 30 closes it.
    EXPECT_FALSE(level.IsPassable(0, 0, 30));
    EXPECT_TRUE(level.IsPassable(0, 30.5, 59));
    // Edge 1 runs the other way and meets the barrier at 100 - 30 = 70. A range of a single point
    // is allowed.
    EXPECT_FALSE(level.IsPassable(1, 70, 70));
    EXPECT_TRUE(level.IsPassable(2, 0, 100));
    // Removes both barriers with identifier 7, at 30 and at 60. The one with identifier 8 stays at
    // 60 and still closes the whole edge below.
    EXPECT_TRUE(barriers.RemoveBarrier(7));
    EXPECT_FALSE(barriers.RemoveBarrier(7));
    EXPECT_TRUE(level.IsPassable(0, 0, 59));
    EXPECT_FALSE(level.IsPassable(0, 0, 100));
    barriers.RemoveAllBarriers();
    EXPECT_TRUE(level.IsPassable(0, 0, 100));
    // Records run from 0 to 11; an unknown street is refused instead of being ignored.
    EXPECT_THROW(barriers.AddBarrier(12, 0, 1), CXJExceptionEx);
}

}  // namespace
