/*
 * Opens a small dataset of two levels, once from the XML descriptor city.rs and once from the ini
 * file city.rni, and checks the levels, fields, units, measures, speeds and errors that come out.
 * The fixture writes both descriptors and the files they name into a temporary folder. A test then
 * overwrites single files before it opens the dataset, so what it changes is the only difference
 * from a whole one. The last test opens no dataset: it builds a town with chosen names and
 * classes, and takes only the road group filters from city.rs.
 */
#include "tables/dataset.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "blockdb/storage/database/open_streets.h"
#include "blockdb/storage/writer/spatial_writer.h"
#include "framework/object/error.h"
#include "platform/utf8.h"
#include "projections/prj_text.h"
#include "support/failure.h"
#include "support/temporary_folder.h"
#include "tables/dbf_writer.h"
#include "tables/road_group_filter.h"
#include "tables/street_table.h"
#include "tables/town.h"

namespace {

// Goes into streets.prj. The ini file names that file; the XML descriptor does not, and yet gets
// its unit from it.
constexpr std::string_view kDegrees =
    R"(GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],)"
    R"(PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]])";

// Speeds are joined by class: a street of CLASS 3 finds the row named 3 in speeds.dbf and gets 30.
// The filters name classes 0, 2 and 4, so a street of class 3 is in a group only by its name.
constexpr std::string_view kNetwork = R"(
<net:Routing>
 <net:Network version="1.0">
  <net:Sources><tgx:TableDef id="streets" href="streets.tgx"/></net:Sources>
  <net:Tables>
   <tgx:TableDef id="Speeds" href="speeds.dbf"/><tgx:TableDef id="TimeZones" href="zones.dbf"/>
  </net:Tables>
  <net:Hierarchy>
   <net:Level order="1" href="net0.tpc"><net:Params/><net:Attributes><tgx:Fields>
    <tgx:FieldDef name="Speed" type="Float" value="Speeds.speed WHERE Speeds.name = streets.CLASS"/>
   </tgx:Fields></net:Attributes></net:Level>
   <net:Level order="2" href="net1.tpc"><net:Params/><net:Attributes><tgx:Fields>
    <tgx:FieldDef name="Name" type="String" value="net.NAME"/>
   </tgx:Fields></net:Attributes></net:Level>
  </net:Hierarchy>
 </net:Network>
 <dd:DrivingDirections version="1.0"><dd:RoadGroups>
  <dd:RoadGroupDef groupid="highway" filter='CLASS = "0"'/><dd:RoadGroupDef groupid="majorroad" filter='CLASS = "2"'/>
  <dd:RoadGroupDef groupid="roundabout" filter='CLASS = "4"'/>
  <dd:RoadGroupDef groupid="ramp" filter='NAME = "Exit*"'/><dd:RoadGroupDef groupid="ferry" filter='NAME = "Ferry"'/>
 </dd:RoadGroups></dd:DrivingDirections>
</net:Routing>)";

/// A dataset of two levels in both forms. The upper one has the streets of the lower one too.
class Dataset : public testing::Test {
protected:
    Dataset() : town_(writer::MakeGrid(3, 2, 1)) {
        for (const char* copy : {"streets", "net1"}) {
            const std::string name(copy);
            Copy("streets.tgx", name == "net1" ? "net1.rdc" : "streets.tgx");
            Copy("streets.tgi", name + ".tgi");
        }
        folder_.Write("streets.prj", kDegrees);
        folder_.Write("net0.tpc", "");
        folder_.Write("net1.tpc", "");
        folder_.Write("speeds.dbf",
                      WriteDbf({{"name", 'C', 4}, {"speed", 'N', 4, 1}}, {{"2", "70"}, {"3", "30"}}));
        folder_.Write("zones.dbf", WriteDbf({{"zone_id", 'N', 3}, {"shift", 'N', 3}}, {{"7", "1"}}));
        folder_.Write("city.rs", kNetwork);
        folder_.Write("city.rni", kIni);
        folder_.Write("fields.ini",
                      "[Level1]\r\nFieldsList=Name\r\nName=D NAME\r\n[Level2]\r\nFieldsList=SHAPE\r\nSHAPE=D "
                      "SHAPE\r\n");
    }

    void Copy(const char* from, const std::string& to) {
        std::filesystem::copy_file(town_.GetFolder() / from, folder_.Native() / to);
    }
    int32_t Failure(std::string_view file) {
        return GetFailure([&] { OpenNetworkDataset(folder_.Path(file)); }).code;
    }

    // Tests change this text by searching for pieces of it. A piece that is no longer there makes
    // `replace` throw, so change both together.
    static constexpr std::string_view kIni =
        "[General]\r\nLevelsNum=2\r\nFieldsDesc=fields.ini\r\nProjectionDesc=streets.prj\r\n"
        "[Level1]\r\nTGX=streets.tgx\r\nTGI=streets.tgi\r\nKTUnit=1100000\r\n"
        "[Level2]\r\nTGX=net1.rdc\r\nTGI=net1.tgi\r\nKTUnit=0\r\n";

    const Town town_;
    // Each test has a folder of its own, so it may overwrite or delete files without harm to the
    // others.
    const TemporaryFolder folder_;
};

TEST_F(Dataset, OpensFromAnXmlDescriptor) {
    const SNetworkDataset dataset = OpenNetworkDataset(folder_.Path("city.rs"));
    ASSERT_EQ(dataset.described.size(), 2u);
    EXPECT_EQ(dataset.streets.size(), 2u);
    EXPECT_EQ(dataset.unit.kind, SCSUnitInfo::angular);
    // One degree on a sphere with a radius of 6378137 m is 111319.5 m, or 69.17 miles.
    EXPECT_NEAR(*dataset.distance.Between(SGeoPoint{0, 0}, SGeoPoint{0, 1}), 69.17, 0.01);
    EXPECT_TRUE(dataset.timeZones->GetShift(7));

    // A field of the descriptor, in terms of a table of speeds that may change.
    CCommonDatabaseI& level = *dataset.described[0];
    // The streets shown have the speed 30, and twice that is 60. Once row 1 says 40, it is 80.
    ASSERT_TRUE(level.AddFormulaField(u"Kmh", FormulaKind::number, u"Speed * 2"));
    EXPECT_EQ(ShowColumn(level, 1, 0), "60 60");
    EXPECT_TRUE(dataset.speeds->SetSpeed(1, 40));
    // Or values worked out with the old speed might still be shown.
    level.ReleaseCaches();
    EXPECT_EQ(ShowColumn(level, 1, 0), "80 80");
    EXPECT_TRUE(dataset.described[1]->AddFormulaField(u"N", FormulaKind::text, u"net.NAME"));
    // A grid of 3 by 2 junctions has 4 streets one way and 3 the other.
    EXPECT_EQ(dataset.described[1]->GetRecordCount(), 7u);
}

TEST_F(Dataset, ReadsOnlyTheLastTableOfSpeeds) {
    std::string network = folder_.Read("city.rs");
    // Goes before TimeZones, and so after Speeds, which makes it the last table of speeds. Its
    // first row says 130 where the other says 70, which tells them apart.
    network.insert(network.find("<tgx:TableDef id=\"TimeZones\""),
                   R"(<tgx:TableDef id="SpeedsTGX" href="faster.dbf"/>)");
    folder_.Write("city.rs", network);
    folder_.Write("faster.dbf", WriteDbf({{"name", 'C', 4}, {"speed", 'N', 4}}, {{"2", "130"}}));
    EXPECT_EQ(OpenNetworkDataset(folder_.Path("city.rs")).speeds->GetSpeed(0), 130);
}

TEST_F(Dataset, OpensFromAnIniFile) {
    const SNetworkDataset dataset = OpenNetworkDataset(folder_.Path("city.rni"));
    ASSERT_EQ(dataset.described.size(), 2u);
    EXPECT_EQ(dataset.described[0]->GetFieldCount(), 1u);
    EXPECT_EQ(dataset.described[0]->GetFieldInfo(0)->name, CMyString(u"Name"));
    EXPECT_EQ(dataset.described[1]->GetFieldInfo(0)->type.type, CDFieldType::ShapeF64);
}

TEST_F(Dataset, ShowsStreetsWithTheirOwnFieldsBeforeTheDescribedOnes) {
    // Name is described as CLASS, but the streets have a NAME of their own, which must win. Kind
    // exists only by description.
    folder_.Write("fields.ini",
                  "[Level1]\r\nFieldsList=Name, Kind\r\nName=D CLASS\r\nKind=D CLASS\r\n"
                  "[Level2]\r\nFieldsList=Kind\r\nKind=D CLASS\r\n");
    const SNetworkDataset dataset = OpenNetworkDataset(folder_.Path("city.rni"));
    ASSERT_EQ(dataset.streets.size(), 2u);
    for (const CMyUnkPtr<CCommonDatabaseI>& streets : dataset.streets) {
        const auto show = [&](std::u16string_view name) {
            return ShowColumn(*streets, 1, streets->FindField(name).value());
        };
        // Names are found whatever their case.
        EXPECT_EQ(show(u"KIND"), show(u"Class"));
        EXPECT_NE(show(u"Name"), show(u"Class"));
        EXPECT_EQ(streets->GetShapeField(), streets->FindField(u"SHAPE"));
    }
}

// By an ini file, streets are measured on a map that is true along the parallel of 37.5 degrees, unless it
// wants otherwise.
TEST_F(Dataset, MeasuresDegreesInMiles) {
    folder_.Write("exact.rni", std::string(kIni).insert(kIni.find("[Level1]"), "DistanceVersion=2\r\n"));
    // At 60 degrees north, a degree of longitude is half as long as on the equator: 69.17 / 2. The
    // map that is true at 37.5 degrees makes it 69.17 * cos(37.5), about 54.87, wherever the
    // street lies.
    constexpr double kMiles = 34.58;
    for (const auto& [file, alongStreet] :
         {std::pair("city.rs", kMiles), {"city.rni", 54.87}, {"exact.rni", kMiles}}) {
        const SNetworkDataset dataset = OpenNetworkDataset(folder_.Path(file));
        const auto measure = [](const CPrjDistance& distance) {
            return distance.Between(SGeoPoint{10, 60}, SGeoPoint{11, 60}).value();
        };
        EXPECT_NEAR(measure(dataset.distance), kMiles, 0.01) << file;
        EXPECT_NEAR(measure(dataset.lineMeasure), alongStreet, 0.01) << file;
        // A least distance may be too short but never too long.
        EXPECT_LE(measure(dataset.leastDistance.value()), kMiles + 0.01) << file;
    }
}

// But stored lengths stay in the unit of the coordinates, unless the dataset wants otherwise.
TEST_F(Dataset, MeasuresInMilesWhateverTheUnit) {
    folder_.Write("fields.ini",
                  "[Level1]\r\nFieldsList=Name, Length\r\nName=D NAME\r\nLength=L SHAPE 1.0\r\n"
                  "[Level2]\r\nFieldsList=SHAPE\r\nSHAPE=D SHAPE\r\n");
    for (const PrjUnit& unit : {PrjUnit{"Meter", 1.0}, PrjUnit{"Foot", 0.3048}}) {
        folder_.Write(
            "streets.prj",
            PrjText(ProjectedPrj{.base = {.datum = "D_WGS_1984", .spheroid = "WGS_1984"},
                                 .projection = "Albers",
                                 .parameters = {{"Central_Meridian", 10}, {"Standard_Parallel_1", 50}},
                                 .unit = unit}));
        for (const char* file : {"city.rs", "city.rni"}) {
            const SNetworkDataset dataset = OpenNetworkDataset(folder_.Path(file));
            // 1609.344 for metres and 5280 for feet.
            const double mile = 1609.344 / unit.size;
            for (const CPrjDistance& measure : {dataset.distance, dataset.lineMeasure})
                EXPECT_NEAR(*measure.Between(SGeoPoint{0, 0}, SGeoPoint{0, mile}), 1, 1e-5);
            // From 0.8 to 1, so never above the true mile.
            EXPECT_NEAR(*dataset.leastDistance->Between(SGeoPoint{0, 0}, SGeoPoint{0, mile}), 0.9, 0.1);
            EXPECT_NEAR(ComputeKTUnit(dataset.unit), 16'000 / mile, 1e-4) << "files store parts of a mile";
            // Only the ini file names fields.ini, where Length comes from.
            if (dataset.descriptor) continue;
            // 0.0078125 is 1/128 in coordinates, the same number for metres and feet.
            EXPECT_EQ(ShowColumn(*dataset.described[0], 1, 1), "0.0080676730213 0.0078125");
        }
    }
}

TEST_F(Dataset, IsRefusedWhenAPartIsMissing) {
    // Neither file exists. The different codes show that the ending of a name is judged before the
    // file is looked for.
    EXPECT_EQ(Failure("city.txt"), kXJUnspecified);
    EXPECT_EQ(Failure("other.rs"), kXJFileNotFound);
    // Each case replaces `place` by `other` in kIni. With two thousand million levels, the error
    // must come from Level3, the first section that is not there. An empty message fits any error.
    const struct {
        const char* place;
        const char* other;
        int32_t code;
        const char* message;
    } kIniCases[] = {
        {"LevelsNum=2", "LevelsNum=abc", kXJNotSupported, "LevelsNum is no number of levels"},
        {"LevelsNum=2", "LevelsNum=2000000000", kXJUnspecified, "There is no TGX in section Level3"},
        {"LevelsNum=2\r\n", "", kXJUnspecified, "There is no LevelsNum in section General"},
        {"ProjectionDesc=streets.prj\r\n", "", kXJNotSupported,
         "There is no ProjectionDesc in section General"},
        {"[Level1]", "DistanceVersion=3\r\n[Level1]", kXJNotSupported, "DistanceVersion is neither 1 nor 2"},
        {"KTUnit=1100000\r\n[Level2]", "[Level2]", kXJUnspecified, "There is no KTUnit in section Level1"},
        {"TGX=net1.rdc", "TGX=net2.rdc", kXJFileNotFound, ""},
    };
    // In files of their own: one that changes twice in a moment may be read only once.
    int files = 0;
    const auto getFailure = [&](std::string_view place, std::string_view other) {
        std::string text(kIni);
        text.replace(text.find(place), place.size(), other);
        const std::u16string path = folder_.Write("broken" + std::to_string(++files) + ".rni", text);
        return GetFailure([&] { OpenNetworkDataset(path); });
    };
    for (const auto& [place, other, code, message] : kIniCases) {
        const CXJExceptionI failure = getFailure(place, other);
        EXPECT_EQ(failure.code, code) << other;
        EXPECT_NE(platform::ToUtf8(failure.message).find(message), std::string::npos) << other;
    }
    // The error names the file that is missing, not the one that asks for it.
    EXPECT_EQ(getFailure("fields.ini", "none.ini").source, folder_.Path("none.ini"));
    // Zero, a negative number, one too large for a double, and no number at all.
    for (const std::string factor : {"0", "-1", "1e999", "long"}) {
        const std::string file = "length" + factor + ".ini";
        folder_.Write(file, "[Level1]\r\nFieldsList=Length\r\nLength=L SHAPE " + factor);
        EXPECT_EQ(getFailure("fields.ini", file).code, kXJMalformed) << factor;
    }

    // Three states of one file: no table at all, a table whose speed has another type, and no
    // file.
    folder_.Write("speeds.dbf", "x");
    EXPECT_EQ(Failure("city.rs"), kXJMissing);
    folder_.Write("speeds.dbf", WriteDbf({{"name", 'C', 4}, {"speed", 'D', 8}}, {{"2", "fast"}}));
    EXPECT_EQ(Failure("city.rs"), kXJMissing);
    std::filesystem::remove(folder_.Native() / "speeds.dbf");
    EXPECT_EQ(Failure("city.rs"), kXJFileNotFound);

    for (const auto& [file, field] : {std::pair("speeds.dbf", u"name"), {"zones.dbf", u"zone_id"}}) {
        // The speeds are made whole first, so that in the second round only the zones are at
        // fault. The table that takes the place of `file` has speed and shift, and lacks only the
        // field by which rows are found.
        folder_.Write("speeds.dbf", WriteDbf({{"name", 'C', 4}, {"speed", 'N', 4}}, {{"2", "70"}}));
        folder_.Write(file, WriteDbf({{"speed", 'N', 4}, {"shift", 'N', 4}}, {{"1", "1"}}));
        const CXJExceptionI failure = GetFailure([&] { OpenNetworkDataset(folder_.Path("city.rs")); });
        EXPECT_EQ(failure.source, folder_.Path(file));
        EXPECT_EQ(failure.message, std::u16string(u"This table has no field ") + field);
    }
}

TEST_F(Dataset, SortsStreetsIntoRoadGroups) {
    // The fifth street is a highway by class and a ramp by name, and the last one has a class
    // without a group. The name decides in both.
    const struct {
        const char* name;
        writer::RoadClass roadClass;
        RoadClass expected;
    } cases[] = {
        {"Quay", writer::RoadClass::highway, RoadClass::highway},
        {"Quay", writer::RoadClass::major, RoadClass::majorRoad},
        {"Quay", writer::RoadClass::street, RoadClass::street},
        {"Quay", writer::RoadClass::roundabout, RoadClass::roundabout},
        {"Exit to the quay", writer::RoadClass::highway, RoadClass::ramp},
        {"Ferry", writer::RoadClass::street, RoadClass::ferry},
    };
    writer::Network network = town_.network;
    for (size_t i = 0; i < std::size(cases); ++i) {
        network.streets.at(i).name = cases[i].name;
        network.streets[i].roadClass = cases[i].roadClass;
    }
    const Town town(network);
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    const CDirDataDescriptor directions(CDescriptorReader{folder_.Path("city.rs")});
    // All groups, then one by its text alone, and one by its number.
    for (const RoadClass only : {RoadClass::unknown, RoadClass::ferry, RoadClass::roundabout}) {
        const bool hasAll = only == RoadClass::unknown;
        RoadGroupConditions conditions = directions.GetRoadGroupConditions();
        if (!hasAll) std::erase_if(conditions, [&](const auto& each) { return each.first != only; });
        CRoadGroupCalc groups(*table, conditions);
        for (uint32_t i = 0; i < std::size(cases); ++i) {
            // Record i is street i, so the cases can be looked up by the same number.
            const auto [block, index] = table->CrackRecordID(i).value();
            // The block is read with the fields that `groups` names, since GetRoadGroup takes its
            // values from the record.
            const auto record = table->GetBlock(block, groups.GetFields())->GetRecord(index);
            const RoadClass expected = cases[i].expected;
            // With the ferry condition alone, the Ferry street stays a ferry and the other five
            // fall back to street.
            EXPECT_EQ(groups.GetRoadGroup(*record), hasAll || expected == only ? expected : RoadClass::street)
                << i;
        }
    }
}

}  // namespace
