/*
 * Puts an XML descriptor and the files it names into a temporary folder, reads it with
 * CDescriptorReader and checks the network, directions and metadata made from it. One complete
 * text serves the tests, which read it as it is or with places in it changed. A changed text has
 * to give a certain failure, compared as code and element, or a certain message for developers.
 * Since cases find their place by its literal text, an edit of the complete text can move a case
 * to another element.
 */
#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/temporary_folder.h"
#include "tables/descriptors/directions_descriptor.h"
#include "tables/descriptors/metadata.h"
#include "tables/descriptors/network_descriptor.h"

namespace {

/// A descriptor in which everything is there, and copies of it with one place changed.
class Descriptor : public testing::Test {
protected:
    // One letter is enough for each file, as these tests do not look at the contents. missing.rdc
    // is not among them, although the descriptor names it: the time domain has to fall back on its
    // href2, and without that the expected failure is -14.
    Descriptor() {
        for (const char* name :
             {"streets.tgx", "speeds.dbf", "net0.tpc", "net1.tpc", "speed.rdc", "signs.tgx"})
            folder_.Write(name, "x");
    }

    // The name stays the same for each text, as the expected failures and messages contain
    // city.rs.
    std::u16string Write(const std::string& text) const { return folder_.Write("city.rs", text); }
    // Replaces the first occurrence of the place. If there is none, the expectation names the
    // place and replace then throws std::out_of_range, as npos lies behind the end.
    std::u16string WriteWith(std::string_view place, std::string_view other) const {
        std::string text(kWhole);
        const size_t at = text.find(place);
        EXPECT_NE(at, text.npos) << place;
        return Write(text.replace(at, place.size(), other));
    }
    /// Code and element of the failure, without the path.
    template <class Read>
    std::string Failure(Read read) const {
        const CXJExceptionI error = GetFailure(read);
        if (error.code == 0) return "none";
        std::string source = platform::ToUtf8(error.source);
        const std::string path = platform::ToUtf8(folder_.Path(""));
        // The folder is cut off the front, as the expected texts cannot know it. What remains of
        // the source begins with city.rs or with the name of a file that the descriptor refers to.
        if (source.starts_with(path)) source.erase(0, path.size());
        return std::to_string(error.code) + ' ' + source;
    }

    // The tests need several of its details: the levels stand in reverse order, the types differ
    // in case, Vendor comes twice, and the usage "price" and the group "3" lead to no usage and no
    // filter. The comma in 1,0 also keeps the cases that replace this version away from the XML
    // declaration, which has 1.0.
    static constexpr std::string_view kWhole = R"(<?xml version="1.0"?>
<net:Routing>
 <net:Network version="1,0">
  <net:Sources><tgx:TableDef id="streets" href="streets.tgx"/></net:Sources>
  <net:Tables><tgx:TableDef id="speeds" href="./speeds.dbf"/></net:Tables>
  <net:Hierarchy>
   <net:Level order="2" href="net1.tpc"><net:Params/>
    <net:Attributes><tgx:Fields><tgx:FieldDef name="Name" type="STRING" value="net.NAME"/></tgx:Fields></net:Attributes>
   </net:Level>
   <net:Level order="1" href="net0.tpc">
    <net:Params><tgx:Param name="UseTurnTime" value="no"/></net:Params>
    <net:Attributes><tgx:Fields>
     <tgx:FieldDef name="Time" type="float" value="a &lt; b" units="Seconds" usagetype="COST"/>
     <tgx:FieldDef name="Price" type="Float" value="1" usagetype="price"/>
    </tgx:Fields></net:Attributes>
   </net:Level>
  </net:Hierarchy>
  <net:TimeDomains>
   <net:Other/>
   <net:TimeDomain attribute="Time" elementtype="Edge" href="missing.rdc" href2="speed.rdc"/>
  </net:TimeDomains>
  <net:Junctions><net:Attributes><tgx:Fields><tgx:FieldDef name="J" type="Boolean" value="True"/></tgx:Fields></net:Attributes></net:Junctions>
 </net:Network>
 <dd:DrivingDirections version="2">
  <dd:Tables><tgx:TableDef id="Signs" href="signs.tgx"/></dd:Tables>
  <dd:AttributesMapping><tgx:Param name="name" value="NAME"/></dd:AttributesMapping>
  <dd:JunctionAttributesMapping><tgx:Param name="j" value="J"/></dd:JunctionAttributesMapping>
  <dd:Landmarks><dd:Landmark type="exit"><tgx:Param name="table" value="signs"/></dd:Landmark></dd:Landmarks>
  <dd:RoadGroups><dd:RoadGroupDef groupid="ramp" filter="CLASS = 1"/><dd:RoadGroupDef groupid="3" filter="x"/></dd:RoadGroups>
  <dd:Locales>
   <dd:Locale language="de" country="AT"><dd:Landmarks/></dd:Locale>
   <dd:Locale language="fr" country="CH"><dd:AttributesMapping><tgx:Param name="name" value="NOM"/></dd:AttributesMapping></dd:Locale>
  </dd:Locales>
 </dd:DrivingDirections>
 <meta:MetaData version="1.0">
  <meta:MetaTag name="Vendor" value="a"/><meta:MetaTag name="Vendor" value="b"/>
  <meta:MetaTag name="time" value="x"/><meta:MetaTag name="Geography" value=""/>
 </meta:MetaData>
</net:Routing>)";

    const TemporaryFolder folder_;
};

TEST_F(Descriptor, DescribesTheNetwork) {
    // The braces matter: with parentheses throughout, this line would declare a function named
    // network.
    const CNetworkDataDescriptor network(CDescriptorReader{Write(std::string(kWhole))});
    ASSERT_EQ(network.sources.size(), 1u);
    EXPECT_EQ(network.sources[0].path, folder_.Path("streets.tgx"));
    EXPECT_EQ(network.tables.at(0).id, u"speeds");
    ASSERT_EQ(network.levels.size(), 2u);
    // Levels are sorted by their order attribute: net0.tpc has order 1 and comes first, though it
    // stands second in the text.
    EXPECT_EQ(network.levels[0].path, folder_.Path("net0.tpc"));
    // The name is found without regard to case, as the text has UseTurnTime.
    EXPECT_EQ(*FindParameter(network.levels[0].parameters, u"useturntime"), u"no");
    ASSERT_EQ(network.levels[0].fields.size(), 2u);
    const SFieldDefinition& time = network.levels[0].fields[0];
    EXPECT_EQ(time.formula, u"a < b");
    // The type attribute decides here, not the formula: "a < b" is a comparison, yet its field is
    // a number because the type is float.
    EXPECT_EQ(time.kind, FormulaKind::number);
    EXPECT_EQ(time.unit, RoutingUnit::seconds);
    EXPECT_EQ(time.usage, FieldUsage::cost);
    // An unknown usage such as "price" is no failure; the field is kept without a usage.
    EXPECT_EQ(network.levels[0].fields[1].usage, FieldUsage::none);
    EXPECT_EQ(network.levels[1].fields[0].kind, FormulaKind::text);
    ASSERT_EQ(network.timeDomains.size(), 1u);
    EXPECT_EQ(network.timeDomains[0].path, folder_.Path("speed.rdc"));
    EXPECT_EQ(network.junctionFields.at(0).kind, FormulaKind::boolean);
}

// What others add is nobody's concern, but what seems to be meant for the engine is.
TEST_F(Descriptor, TellsOfWhatNobodyReads) {
    const std::string parts =
        ": This element is misspelt or in the wrong place. A network has net:Sources, net:Tables, "
        "net:Hierarchy, net:TimeDomains and net:Junctions, in this order";
    const std::string ofDirections =
        ": This element is misspelt or in the wrong place. Directions have dd:Tables, dd:RoadGroups, "
        "dd:Locales and, like each dd:Locale, dd:AttributesMapping, dd:JunctionAttributesMapping and "
        "dd:Landmarks";
    // The same element again, in its right spelling. Behind net:Hierarchy it comes too late, so it
    // is told of like a misspelt one.
    const std::string tables = R"(<net:Tables><tgx:TableDef id="speeds" href="./speeds.dbf"/></net:Tables>)";
    // A case replaces one place of the sound text below and gives the message without the path of
    // the file; an empty message demands silence. Foreign prefixes and names unlike the known
    // ones, such as net:Surveys, stay silent, while a name that differs from a known one in case
    // or by a letter is told of.
    const struct {
        std::string place;
        std::string other;
        std::string told;
    } cases[] = {
        {"\"COST\"", "\"\"", ""},
        {"\"COST\"", "\"hierarchy\"", ""},
        {"\"COST\"", "\"MaxAllowed\"",
         "<tgx:FieldDef>: Nobody reads usagetype=\"MaxAllowed\". These fit: Cost, Hierarchy, Restriction, "
         "Descriptor, RestrictionMinAllowed, RestrictionMaxAllowed"},
        {"usagetype=\"COST\"", "comment=\"Cost\" xmlns:a=\"b\"", ""},
        {"usagetype=\"COST\"", "usageType=\"Cost\"",
         "<tgx:FieldDef>: Nobody reads the attribute usageType, as its name should be usagetype"},
        {"</net:Hierarchy>", "</net:Hierarchy><other:Tables/><net:Surveys/>", ""},
        {"</net:Hierarchy>", "</net:Hierarchy>" + tables, "<net:Tables>" + parts},
        {"</net:Hierarchy>", "</net:Hierarchy><net:timeDomains/>", "<net:timeDomains>" + parts},
        {"</net:Hierarchy>", "</net:Hierarchy><net:TimeDomain/>", "<net:TimeDomain>" + parts},
        {"name=\"Price\"", "name=\"TIME\"",
         "<tgx:FieldDef>: Only the first \"TIME\" counts. Join them by OR, or rename one"},
        {"</net:Network>", "<net:TimeDomains/></net:Network>", "<net:TimeDomains>" + parts},
        {"<net:Other/>", "<net:Timedomain/>",
         "<net:Timedomain>: Nobody reads this element, as its name should be net:TimeDomain"},
        {"\"ramp\"", "\"Highway\"", ""},
        {"\"ramp\"", "\"motorway\"",
         "<dd:RoadGroupDef>: Nobody reads groupid=\"motorway\". These fit: ramp, ferry, highway, roundabout, "
         "majorroad"},
        {"groupid=\"street\"", "groupid=\"Ramp\"",
         "<dd:RoadGroupDef>: Only the first filter of Ramp counts. Join them by OR"},
        {"<dd:RoadGroups>", "<other:Groups/><dd:RoadGroups>", ""},
        {"<dd:RoadGroups>", "<dd:RoadGroup/><dd:RoadGroups>", "<dd:RoadGroup>" + ofDirections},
        {"<dd:Locale language=\"de\" country=\"AT\">",
         "<dd:Locale language=\"de\" country=\"AT\"><dd:Tables/>", "<dd:Tables>" + ofDirections},
        {"\"NOM\"", "\"null\"", ""},
        {"name=\"name\" value=\"NOM\"", "name=\"shield_num\" value=\"NOM\"", ""},
        {"name=\"name\" value=\"NOM\"", "name=\"names\" value=\"NOM\"",
         "<dd:AttributesMapping>: Where this holds, streets have no names, as it lacks the parameter "
         "\"name\""},
    };
    // Two places of the complete text get known values first, so that the cases that demand
    // silence can hold. The case for groupid="street" finds its place only after this step.
    std::string sound(kWhole);
    for (const auto& [place, other] : {std::pair("\"price\"", "\"Cost\""), {"\"3\"", "\"street\""}})
        sound.replace(sound.find(place), std::string_view(place).size(), other);
    DeveloperLines lines;
    for (const auto& [place, other, told] : cases) {
        std::string text = sound;
        ASSERT_NE(text.find(place), text.npos) << place;
        // Both descriptors are made from one reader, so a case need not say whether the network or
        // the directions tell of its change.
        const CDescriptorReader reader(Write(text.replace(text.find(place), place.size(), other)));
        const CNetworkDataDescriptor network(reader);
        const CDirDataDescriptor directions(reader);
        const std::string file = (folder_.Native() / "city.rs").string();
        // The whole output is compared, so a second message fails a case as well. Lines left over
        // from the case before would do so too.
        EXPECT_EQ(lines.TakeErrors(), told.empty() ? "" : file + " " + told + "\n") << other;
    }
}

TEST_F(Descriptor, IsRefusedWithTheElementThatIsWrong) {
    struct Case {
        std::string_view place;
        std::string_view other;
        std::string_view failure;
    };
    // A failure of -19 names the descriptor and an element or attribute, -14 the path of a file
    // that is not there. The two levels need the orders 1 and 2: a 3 beside the 1 leaves a gap, a
    // second 1 is a duplicate, and both are blamed on net:Hierarchy.
    const Case kNetworkCases[] = {
        {"<net:Routing>", "<net:routing>", "-19 city.rs <net:Routing>"},
        {"version=\"1,0\"", "version=\"0.9\"", "-19 city.rs <version>"},
        {"version=\"1,0\"", "", "-19 city.rs <version>"},
        {"<net:Sources>", "<net:Source>", "-19 city.rs <net:Sources>"},
        {"id=\"streets\"", "id=\"\"", "-19 city.rs <tgx:TableDef>"},
        {"\"./speeds.dbf\"", "\"other.dbf\"", "-14 other.dbf"},
        {"order=\"2\"", "order=\"3\"", "-19 city.rs <net:Hierarchy>"},
        {"order=\"2\"", "order=\"1\"", "-19 city.rs <net:Hierarchy>"},
        {"<net:Params/>", "", "-19 city.rs <net:Params>"},
        {"name=\"UseTurnTime\"", "", "-19 city.rs <tgx:Param>"},
        {"type=\"STRING\"", "type=\"Integer\"", "-19 city.rs <tgx:FieldDef>"},
        {"\"Seconds\"", "\"parsecs\"", "-19 city.rs <tgx:FieldDef>"},
        {"\"Edge\"", "\"road\"", "-19 city.rs <net:TimeDomains>"},
        {"href2=\"speed.rdc\"", "", "-14 missing.rdc"},
    };
    for (const Case& test : kNetworkCases)
        EXPECT_EQ(Failure([&] {
                      CNetworkDataDescriptor network(CDescriptorReader{WriteWith(test.place, test.other)});
                  }),
                  test.failure);

    const Case kDirectionsCases[] = {
        {"version=\"2\"", "version=\"0.5\"", "-19 city.rs <version>"},
        {"<dd:DrivingDirections", "<dd:Directions", "-19 city.rs <dd:DrivingDirections>"},
        {"value=\"NAME\"", "value=\"\"", "-19 city.rs <tgx:Param>"},
        {"country=\"AT\"", "country=\"\"", "-19 city.rs <dd:Locale>"},
        {"type=\"exit\"", "", "-19 city.rs <dd:Landmark>"},
        {"groupid=\"ramp\"", "", "-19 city.rs <dd:RoadGroupDef>"},
    };
    for (const Case& test : kDirectionsCases)
        EXPECT_EQ(Failure([&] {
                      CDirDataDescriptor directions(CDescriptorReader{WriteWith(test.place, test.other)});
                  }),
                  test.failure);
}

TEST_F(Descriptor, MapsAttributesByLocale) {
    const CDirDataDescriptor directions(CDescriptorReader{Write(std::string(kWhole))});
    EXPECT_EQ(*directions.GetTablePath(u"signs"), folder_.Path("signs.tgx"));
    EXPECT_EQ(directions.GetTablePath(u"other"), nullptr);
    EXPECT_EQ(*directions.GetRoadGroupFilter(RoadClass::ramp), u"CLASS = 1");
    EXPECT_EQ(directions.GetRoadGroupFilter(RoadClass::highway), nullptr);
    // The filter of the group "3" must not pass for that of the streets.
    EXPECT_EQ(directions.GetRoadGroupFilter(RoadClass::street), nullptr);

    const CDirDataDescriptor::SLocale& defaults = directions.GetDefaults();
    EXPECT_EQ(*FindParameter(defaults.attributes.value(), u"NAME"), u"NAME");
    EXPECT_EQ(defaults.junctionAttributes.value().size(), 1u);
    EXPECT_NE(GetLandmarkParameters(defaults.landmarks.value(), u"Exit"), nullptr);
    ASSERT_EQ(directions.GetLocales().size(), 2u);
    // An empty element and a missing one differ. The Austrian dd:Landmarks is empty and gives a
    // value of size 0, which replaces the defaults; its dd:AttributesMapping is missing and gives
    // no value, so the defaults hold. Code that uses a locale must therefore ask for the value and
    // not for the size.
    const CDirDataDescriptor::SLocale& austrian = directions.GetLocales()[0];
    EXPECT_EQ(austrian.language + austrian.country, u"deAT");
    EXPECT_EQ(austrian.landmarks.value().size(), 0u) << "this locale has none";
    EXPECT_FALSE(austrian.attributes) << "but those that hold everywhere";
    EXPECT_EQ(*FindParameter(directions.GetLocales()[1].attributes.value(), u"name"), u"NOM");
    EXPECT_FALSE(directions.GetLocales()[1].landmarks);
}

TEST_F(Descriptor, TellsWhereTheDatasetComesFrom) {
    const std::optional<CRoutingMetaData> data = LoadMetaData(CDescriptorReader(Write(std::string(kWhole))));
    ASSERT_TRUE(data);
    // Of two tags with the same name the last one counts, here "b" after "a".
    EXPECT_EQ(data->vendor, u"b");
    EXPECT_EQ(data->time, u"");
    // A lower version, or a tag without its value, yields no metadata at all: neither an exception
    // nor a partly filled result.
    for (const auto& [place, other] :
         {std::pair("<meta:MetaData version=\"1.0\"", "<meta:MetaData version=\"0.9\""),
          {"name=\"time\" value=\"x\"", "name=\"time\""}})
        EXPECT_FALSE(LoadMetaData(CDescriptorReader(WriteWith(place, other)))) << other;
}

}  // namespace
