/*
 * Opens tables of features for directions and checks which of them become sources and which field
 * gives the label. One test declares them as landmarks in an XML descriptor, the other lists them
 * in an ini file that the dataset's descriptor names. The two differ in strictness: a label field
 * that does not exist costs a landmark just its label, but an entry of the ini file its whole
 * source.
 */
#include "routing/directions/data_sources.h"

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

namespace {

/// The streets of the network of nine junctions serve as features: their fields are SHAPE, NAME and others.
class DataSources : public testing::Test {
protected:
    DataSources() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    }
    static std::u16string GetLabel(const CCustomDataSourceI& source) {
        return source.labelField ? std::u16string(source.table->GetFieldInfo(*source.labelField)->name) : u"";
    }

    const TemporaryFolder folder_;
};

TEST_F(DataSources, TakeTheirLabelsFromAField) {
    // A label needs %a and the name of a field that the table has, in closed quotes and brackets;
    // the case of letters does not matter. Whatever fails this leaves the label empty.
    const struct {
        const char* format;
        const char16_t* label;
    } cases[] = {
        {"%a&lt;'NAME'&gt;", u"NAME"}, {"%A&lt;'name'&gt;", u"NAME"}, {"%a&lt;'ROAD'&gt;", u""},
        {"%a&lt;'NAME'", u""},         {"%b&lt;'NAME'&gt;", u""},     {"%a&lt;'&gt;", u""},
    };
    for (const auto& [format, label] : cases) {
        // The signposts come first and name a table that is not declared, yet they are passed over
        // without an error and only the exits become a source.
        const std::string text =
            R"(<net:Routing><dd:DrivingDirections version="1.0">
                <dd:Tables><tgx:TableDef id="streets" href="streets.tgx"/></dd:Tables><dd:Landmarks>
                 <dd:Landmark type="signposts"><tgx:Param name="table" value="none"/></dd:Landmark>
                 <dd:Landmark type="exits"><tgx:Param name="table" value="streets"/>
                  <tgx:Param name="format" value=")" +
            std::string(format) + R"("/></dd:Landmark></dd:Landmarks></dd:DrivingDirections></net:Routing>)";
        const CDirDataDescriptor directions(CDescriptorReader(folder_.Write("exits.rs", text)));
        const CDataSourceCollection found =
            OpenDataSources(directions, directions.GetDefaults().landmarks.value());
        ASSERT_EQ(found.sources.size(), 1u) << format;
        EXPECT_EQ(found.sources[0].name, u"exits");
        EXPECT_TRUE(found.sources[0].shapeField);
        EXPECT_EQ(GetLabel(found.sources[0]), label) << format;
    }
}

TEST_F(DataSources, AreListedInAFileOfIniDatasets) {
    const std::string start = "[GenInfo]\r\nDataSourceNum=1\r\n[DataSource1]\r\n";
    const std::string streets = start + "ID=exits\r\nDatabase=streets.tgx\r\nDatabaseUnit=1100000,0\r\n";
    // Without ShapeFld and LabelFld a source still finds SHAPE and has no label. A named field
    // that the table lacks, a missing ID or a database that is not there drops the source.
    const struct {
        std::string list;
        size_t count;
        const char16_t* label = u"";
    } cases[] = {
        {streets, 1},
        {streets + "Index=streets.tgi\r\nShapeFld=Shape\r\nLabelFld=Name\r\n", 1, u"NAME"},
        {streets + "ShapeFld=ROAD\r\n", 0},
        {streets + "LabelFld=ROAD\r\n", 0},
        {start + "Database=streets.tgx\r\nDatabaseUnit=1\r\n", 0},
        {start + "ID=exits\r\nDatabase=none.tgx\r\nDatabaseUnit=1\r\n", 0},
        {"[GenInfo]\r\nDataSourceNum=0\r\n", 0},
        {"", 0},
    };
    int files = 0;  // a file that changes twice in a moment may be read only once
    for (const auto& [list, count, label] : cases) {
        const std::string name = "sources" + std::to_string(++files);
        folder_.Write(name + ".ini", list);
        const CDataSourceCollection found = OpenIniDataSources(
            folder_.Write(name + ".rni", "[DrivingDirections]\r\nDatabases=" + name + ".ini\r\n"));
        ASSERT_EQ(found.sources.size(), count) << list;
        // The checks below look at the first source, which an empty collection lacks.
        if (count == 0) continue;
        EXPECT_TRUE(found.FindByName(u"Exits"));
        EXPECT_EQ(GetLabel(found.sources[0]), label) << list;
        EXPECT_EQ(found.sources[0].shapeField, found.sources[0].table->FindField(u"SHAPE")) << list;
    }
}

}  // namespace
