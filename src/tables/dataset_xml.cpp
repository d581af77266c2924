/*
 * Opens a dataset that an XML document describes. The descriptor is parsed first, as it names the
 * tables, sources and levels; OpenTables then opens the tables for formulas and sets the time
 * zones and speeds of the dataset on the way. The coordinate system found for the first source
 * gives the unit and the distances. These must be known before the levels are opened, because the
 * formulas of every level take the tables and the line measure with them.
 */
#include <algorithm>

#include "blockdb/storage/database/open_streets.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "projections/plane_distance.h"
#include "projections/projection_file.h"
#include "projections/projection_text.h"
#include "tables/dataset.h"
#include "tables/network_level.h"
#include "tables/table_factory.h"

namespace {

CPrjDistance MakeDistance(const SPrjDescription& system, const SCSUnitInfo& unit) {
    const double radius = system.semiMajorAxis / kMetresPerRoundMile;
    // Checked for plane systems as well, although the radius serves only the sphere.
    RequireValid(radius != 0.0);
    const double milesPerUnit = unit.factor / kMetresPerMile;
    // The factor of an angular unit is in radians, so the quotient is degrees per unit: 1 for a
    // system in degrees. A linear unit has its factor in metres, which gives the miles per unit
    // for both axes.
    return unit.kind == SCSUnitInfo::angular ? CPrjDistance::OnSphere(radius, unit.factor / kRadiansPerDegree)
                                             : CPrjDistance::InPlane(milesPerUnit, milesPerUnit);
}

/// The tables that formulas may name. The dataset has the first one of time zones and the last one of speeds.
std::vector<SNamedTable> OpenTables(SNetworkDataset& dataset) {
    const std::vector<STableDefinition>& definitions = dataset.descriptor->tables;
    const auto speeds =
        std::find_if(definitions.rbegin(), definitions.rend(), [](const STableDefinition& definition) {
            return StrEqualNoCase(definition.id, u"speeds") || StrEqualNoCase(definition.id, u"speedstgx");
        });
    std::vector<SNamedTable> tables;
    for (const STableDefinition& definition : definitions) {
        CMyUnkPtr<CCommonDatabaseI> table = OpenTable(definition.path);
        AtPlace(definition.path, [&] {
            if (!dataset.timeZones && StrEqualNoCase(definition.id, u"timezones"))
                dataset.timeZones = std::make_shared<const CTimeZoneReader>(*table);
            // The test against rend() must come first, as there is nothing to dereference without
            // speeds. Comparing addresses picks this one definition even if an earlier one has the
            // same id. The editor takes the place of the plain table, so that formulas read the
            // very speeds that users change.
            if (speeds != definitions.rend() && &definition == &*speeds)
                table = dataset.speeds = MakeCounted<CRoadGroupsSpeedInfoEditor>(table);
        });
        tables.push_back({definition.id, table});
    }
    return tables;
}

}  // namespace

SNetworkDataset OpenXmlNetworkDataset(const std::u16string& path) {
    SNetworkDataset dataset;
    dataset.document = std::make_shared<const CDescriptorReader>(path);
    dataset.descriptor = std::make_shared<const CNetworkDataDescriptor>(*dataset.document);
    const CNetworkDataDescriptor& descriptor = *dataset.descriptor;
    const std::vector<SNamedTable> tables = OpenTables(dataset);
    // Needed before front() is called on the sources.
    dataset.document->Require(!descriptor.sources.empty(), u"net:Sources");
    const STableDefinition& source = descriptor.sources.front();
    const std::optional<std::u16string> projection = FindProjectionFile(source.path);
    // Names the file that would have been expected: for a source "city.rdc" the error tells of
    // "city.prj".
    if (!projection) ThrowXJException(kXJFileNotFound, ReplaceExtension(source.path, u".prj"));
    const SPrjDescription system = ParsePrjText(*projection);
    dataset.unit = system.GetUnitInfo();
    dataset.distance = dataset.lineMeasure = MakeDistance(system, dataset.unit);
    // Without a projection, streets are measured by `distance` itself, so no line between two
    // points can come out shorter than it.
    dataset.leastDistance = system.projected ? MeasureBelowStreets(system.projected->projection,
                                                                   dataset.unit.factor / kMetresPerMile)
                                             : std::optional(dataset.distance);

    for (const SLevelDefinition& definition : descriptor.levels) {
        // True in the first round only. That level opens the source itself, and its formulas know
        // the table by the id of the source; later ones open the .rdc file of their own definition
        // and go by "net".
        const bool isLowest = dataset.described.empty();
        const CMyUnkPtr<CKTBlockSetI> blocks = OpenStreets(
            isLowest ? source.path : ReplaceExtension(definition.path, u".rdc"), ComputeKTUnit(dataset.unit));
        CFormulaFieldFactory formulas{
            .tableName = isLowest ? source.id : u"net",
            .fields = {},
            .attributes = {},
            .otherTables = tables,
            .lineLength = [measure = dataset.lineMeasure](std::span<const SGeoPoint> line) {
                return measure.Along(line);
            }};
        for (const SFieldDefinition& field : definition.fields)
            formulas.attributes.push_back({field.name, field.kind, field.formula});
        dataset.described.emplace_back(MakeCounted<CNetLevelCommonDB>(blocks, std::move(formulas), path));
    }
    // Copies the pointers, so both lists share the same databases, whereas the ini form makes two
    // wrappers for a level.
    dataset.streets = dataset.described;
    return dataset;
}
