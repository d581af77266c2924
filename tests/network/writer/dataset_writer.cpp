/*
 * Writes the files of a routing dataset: for each level a street table, its spatial index, a
 * topology and weights, then the maps to the level below, and at the end descriptors and
 * directions settings. WriteLevel does what needs one level alone, while WriteDataset walks the
 * levels and joins neighbours. File names tie the parts together: the XML and ini texts spell out
 * names that the writing functions build again, so a name has to change in both places. A write
 * that fails throws and leaves the files written before it.
 */
#include "network/writer/dataset_writer.h"

#include <fstream>
#include <span>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "blockdb/storage/writer/spatial_writer.h"
#include "network/writer/directions_settings.h"
#include "network/writer/level_maps_writer.h"
#include "network/writer/topology_writer.h"
#include "network/writer/weights_writer.h"

namespace writer {

namespace {

constexpr std::string_view kDegrees =
    R"(GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],)"
    R"(PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]])";

/// The street table of a level has another name in files and in formulas on higher levels.
std::string TableFile(size_t level) {
    return level == 0 ? "streets.tgx" : "net" + std::to_string(level) + ".rdc";
}

std::string DescribeInXml(size_t levels) {
    std::ostringstream text;
    text << R"(<net:Routing>
 <net:Network version="1.0">
  <net:Sources><tgx:TableDef id="streets" href="streets.tgx"/></net:Sources>
  <net:Hierarchy>
)";
    for (size_t level = 0; level < levels; ++level) {
        const char* table = level == 0 ? "streets" : "net";
        // The order counts from 1 but file names count from 0, so the level of order 1 has
        // net0.tpc.
        text << "   <net:Level order=\"" << level + 1 << "\" href=\"net" << level << ".tpc\">\n"
             << "    <net:Params><tgx:Param name=\"UseTurnTime\" value=\"no\"/></net:Params>\n"
             << "    <net:Attributes><tgx:Fields>\n"
             << "     <tgx:FieldDef name=\"SHAPE\" type=\"Geometry\" value=\"" << table << ".SHAPE\"/>\n"
             << "     <tgx:FieldDef name=\"NAME\" type=\"String\" value=\"" << table << ".NAME\"/>\n"
             << "     <tgx:FieldDef name=\"CLASS\" type=\"Float\" value=\"" << table << ".CLASS\"/>\n"
             << "    </tgx:Fields></net:Attributes>\n"
             << "   </net:Level>\n";
    }
    text << R"(  </net:Hierarchy>
 </net:Network>
 <dd:DrivingDirections version="1.0">
  <dd:AttributesMapping>
   <tgx:Param name="length" value="Length"/>
   <tgx:Param name="time" value="Time"/>
   <tgx:Param name="name" value="NAME"/>
  </dd:AttributesMapping>
  <dd:RoadGroups>
   <dd:RoadGroupDef groupid="highway" filter="CLASS = &quot;0&quot;"/>
   <dd:RoadGroupDef groupid="ramp" filter="CLASS = &quot;1&quot;"/>
   <dd:RoadGroupDef groupid="majorroad" filter="CLASS = &quot;2&quot;"/>
   <dd:RoadGroupDef groupid="roundabout" filter="CLASS = &quot;4&quot;"/>
  </dd:RoadGroups>
 </dd:DrivingDirections>
</net:Routing>
)";
    return text.str();
}

std::string DescribeInIni(size_t levels) {
    std::ostringstream text;
    text << "[General]\r\nLevelsNum=" << levels
         << "\r\nFieldsDesc=fields.ini\r\nProjectionDesc=streets.prj\r\nDefaultGroups=groups.stb\r\n";
    for (size_t level = 0; level < levels; ++level) {
        const std::string table = TableFile(level);
        // The spatial index takes the table's name up to the dot: streets.tgx goes with
        // streets.tgi and net1.rdc with net1.tgi, the same names that WriteLevel gets by replacing
        // the extension.
        text << "[Level" << level + 1 << "]\r\nTGX=" << table
             << "\r\nTGI=" << table.substr(0, table.find('.')) << ".tgi\r\nKTUnit=1100000\r\nTPC=net" << level
             << ".tpc\r\nWeights=Length2, RoadGroup\r\n";
    }
    text << "[DrivingDirections]\r\nReader=generator.ini\r\n";
    return text.str();
}

std::string WriteGroupSpeeds() {
    const auto count = static_cast<uint32_t>(std::size(kGroupSpeeds));
    std::string file = "STBL";
    // Count and speeds go out as they lie in memory, in the byte order of the machine. With five
    // speeds the file has 4 + 4 + 20 = 28 bytes.
    file.append(reinterpret_cast<const char*>(&count), sizeof count);
    return file.append(reinterpret_cast<const char*>(kGroupSpeeds), sizeof kGroupSpeeds);
}

/// Which road classes are roundabouts, ramps, ferries and highways.
constexpr std::string_view kRoadKinds =
    "[GenInfo]\r\nGeneratorsNum=2\r\n[Generator1]\r\nID=OTHER\r\n[Generator2]\r\n"
    "ID=GROUP_ID_GENERATOR\r\nGroupsNum=5\r\nLevel1=RoadGroup\r\n"
    "Group1=4\r\nGroup2=1\r\nGroup4=0\r\n";

std::string DescribeFields(size_t levels) {
    std::ostringstream text;
    for (size_t level = 0; level < levels; ++level) {
        text << "[Level" << level + 1
             << "]\r\nFieldsList=SHAPE, Name, Length2, RoadGroup\r\nSHAPE=D SHAPE\r\n"
             << "Name=D NAME\r\nLength2=EL SHAPE 1.0\r\nRoadGroup=G CLASS\r\nRoadGroupGroupsNum="
             << std::size(kGroupSpeeds) << "\r\n";
        // Groups count from 1 and classes from 0, which gives RoadGroupGroup1=0 up to
        // RoadGroupGroup5=4. The number of groups comes from kGroupSpeeds, as in groups.stb, so
        // the two files agree when a class is added.
        for (size_t group = 0; group < std::size(kGroupSpeeds); ++group)
            text << "RoadGroupGroup" << group + 1 << "=" << group << "\r\n";
    }
    return text.str();
}

void Write(const std::filesystem::path& path, std::span<const std::byte> bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // A stream that did not open fails here too, so a missing folder, which is not created, ends
    // in this exception.
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

void WriteText(const std::filesystem::path& path, std::string_view text) {
    Write(path, std::as_bytes(std::span(text)));
}

void WriteLevel(const std::filesystem::path& folder, const NumberedNetwork& level, size_t index) {
    const Table table = MakeStreetTable(level.network, level.layout.recordsPerBlock);
    // The extents are cut by the record counts of the table itself, so that they follow its
    // blocks.
    const SpatialFile extents{
        .indexes = {{FieldId(0), BlockExtents(StreetShapes(level.network), table.recordCounts)}}};
    std::filesystem::path file = folder / TableFile(index);
    Write(file, WriteTable(table));
    // replace_extension changes the path itself, so the table has to be written before this line,
    // and the topology needs a path built anew. Level 0 ends up with streets.tgx, streets.tgi,
    // net0.tpc and net0.wt2.
    Write(file.replace_extension(".tgi"), WriteSpatialFile(extents));
    file = folder / ("net" + std::to_string(index) + ".tpc");
    Write(file, WriteTopology(level));
    Write(file.replace_extension(".wt2"),
          WriteWeights(level, MeasureStreets(level.network), WeightsForm::parts));
}

}  // namespace

void WriteDataset(const std::filesystem::path& folder, const std::vector<NumberedNetwork>& levels,
                  bool keepsSettings) {
    for (size_t index = 0; index < levels.size(); ++index) {
        WriteLevel(folder, levels[index], index);
        // A map joins a level to the one below it, and the lowest has none below.
        if (index == 0) continue;
        const LevelMap map = MapLevels(levels[index], levels[index - 1]);
        const std::string lower = "net" + std::to_string(index - 1);
        // Two of the files are named after the lower level and one after the upper: levels 1 and 0
        // give net0.xts, net0.imc and net1.ulc.
        Write(folder / (lower + ".xts"), WriteJunctionExits(map, levels[index - 1]));
        Write(folder / (lower + ".imc"), WriteUpperLevelMap(map));
        Write(folder / ("net" + std::to_string(index) + ".ulc"), WriteLowerLevelMaps(map));
    }
    const auto writeSettings = [&](const char* file, std::string_view text) {
        // Settings that are absent are written even when settings are kept. A kept descriptor
        // still tells of as many levels as it was written for, while tables, topologies and
        // weights are replaced either way.
        if (!keepsSettings || !std::filesystem::exists(folder / file)) WriteText(folder / file, text);
    };
    writeSettings("streets.prj", kDegrees);
    writeSettings("city.xml", kDirectionsSettings);
    writeSettings("resources.xml", kDirectionsPhrases);
    writeSettings("city.rs", DescribeInXml(levels.size()));
    writeSettings("city.rni", DescribeInIni(levels.size()));
    writeSettings("fields.ini", DescribeFields(levels.size()));
    writeSettings("groups.stb", WriteGroupSpeeds());
    writeSettings("generator.ini", kRoadKinds);
}

}  // namespace writer
