/*
 * Opens the tables of signs and exits and finds in each the field of shapes and the field of
 * labels. OpenDataSources takes them from landmarks of a descriptor and derives the unit of
 * coordinates from a projection file, while OpenIniDataSources follows a list file that states the
 * unit itself. They treat failures differently: the first drops just the table that fails, the
 * second drops the whole collection.
 */
#include "routing/directions/data_sources.h"

#include "blockdb/storage/database/open_streets.h"
#include "framework/object/error.h"
#include "framework/paths/ini_file.h"
#include "framework/paths/moniker.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/number.h"
#include "projections/projection_file.h"
#include "projections/projection_text.h"
#include "tables/dataset.h"
#include "tables/street_table.h"

namespace {

/// The field that a format such as "%a<'EXIT'>" names.
std::optional<uint32_t> FindLabelField(const CCommonDatabaseI& table, std::u16string_view format) {
    constexpr std::u16string_view kBefore = u"%a<'";
    constexpr std::u16string_view kAfter = u"'>";
    // The size is checked first, since prefix and suffix could share the quote: "%a<'>" has 5
    // characters, fewer than the 6 of both, and is refused. "%a<'EXIT'>" has 10 and leaves EXIT.
    // The case of the prefix does not matter.
    if (format.size() < kBefore.size() + kAfter.size() || !format.ends_with(kAfter) ||
        !StrEqualNoCase(format.substr(0, kBefore.size()), kBefore))
        return std::nullopt;
    format.remove_prefix(kBefore.size());
    format.remove_suffix(kAfter.size());
    return table.FindField(format);
}

/// The first field of shapes. Signs and exits may have lines as well, such as their roads.
std::optional<uint32_t> FindPlaces(const CCommonDatabaseI& table) {
    for (uint32_t field = 0; field < table.GetFieldCount(); ++field)
        if (table.GetFieldInfo(field)->type.IsShape()) return field;
    return std::nullopt;
}

CCustomDataSourceI OpenLandmarks(const CDirDataDescriptor& directions, const SLandmark& landmarks) {
    const std::u16string& path = directions.GetLandmarkTable(landmarks.parameters);
    const std::optional<std::u16string> projection = FindProjectionFile(path);
    // The projection is required because the unit of the coordinates comes from it. The error
    // names the .prj file that was expected beside the table.
    Require(projection.has_value(), kXJFileNotFound, ReplaceExtension(path, u".prj"));
    const SCSUnitInfo unit = ParsePrjText(*projection).GetUnitInfo();
    if (unit.kind == SCSUnitInfo::unknown) ThrowNotSupportedException();

    const auto table = MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(path, ComputeKTUnit(unit)));
    // Without a format, or with one of another form, the source is still opened but has no label
    // field.
    const std::u16string* format = FindParameter(landmarks.parameters, u"format");
    return {.name = landmarks.type,
            .table = table,
            .shapeField = FindPlaces(*table),
            .labelField = format ? FindLabelField(*table, *format) : std::nullopt};
}

/// Reads a section of the list. The files that it names lie beside the dataset.
CCustomDataSourceI OpenIniSource(const std::u16string& section, const std::u16string& list,
                                 std::u16string_view datasetPath) {
    const auto getOptional = [&](std::u16string_view key) {
        return std::u16string(GetProfileString(section, key, list));
    };
    const std::u16string index = getOptional(u"Index");
    // The paths are resolved against the dataset, not against the list that names them. An empty
    // index name is passed on as it is, not resolved.
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(
        OpenStreets(ResolveProfilePath(GetRequiredString(section, u"Database", list), datasetPath),
                    ParseDoubleAnySeparator(GetRequiredString(section, u"DatabaseUnit", list)),
                    index.empty() ? index : ResolveProfilePath(index, datasetPath)));

    // A key that is left out gives no field and lets the caller fall back. A key that names a
    // field which the table lacks is an error instead, and costs the dataset its whole collection.
    const auto findField = [&](std::u16string_view key) -> std::optional<uint32_t> {
        const std::u16string name = getOptional(key);
        if (name.empty()) return std::nullopt;
        const std::optional<uint32_t> field = table->FindField(name);
        RequireFound(field);
        return field;
    };
    const std::optional<uint32_t> shape = findField(u"ShapeFld");
    const std::optional<uint32_t> label = findField(u"LabelFld");
    // The fallback may find nothing either; the source then has no label field.
    return {.name = GetRequiredString(section, u"ID", list),
            .table = table,
            .shapeField = shape ? shape : FindPlaces(*table),
            .labelField = label ? label : table->FindField(u"EXIT")};
}

}  // namespace

CDataSourceCollection OpenDataSources(const CDirDataDescriptor& directions,
                                      const std::vector<SLandmark>& landmarks) {
    CDataSourceCollection collection;
    for (const char16_t* type : {u"exits", u"signposts"}) {
        const std::vector<SParameter>* parameters = GetLandmarkParameters(landmarks, type);
        if (!parameters) continue;
        // Each type has its own attempt, so exits that fail do not keep signposts out. The source
        // is added once it has been opened completely.
        TryOrTell(type, [&] {
            collection.sources.push_back(OpenLandmarks(directions, {type, *parameters}));
        });
    }
    return collection;
}

CDataSourceCollection OpenIniDataSources(std::u16string_view datasetPath) {
    CDataSourceCollection collection;
    // A dataset that names no list is normal and gives no message.
    if (GetProfileString(u"DrivingDirections", u"Databases", datasetPath).IsEmpty()) return collection;
    const bool areOpen = TryOrTell(u"Databases of the directions", [&] {
        const std::u16string list = GetProfilePath(u"DrivingDirections", u"Databases", datasetPath);
        const int32_t count = platform::ParseInt32(GetRequiredString(u"GenInfo", u"DataSourceNum", list));
        // Sections count from 1: a count of 2 reads DataSource1 and DataSource2, and a count of 0
        // gives an empty collection.
        for (int32_t number = 1; number <= count; ++number) {
            const std::u16string section = u"DataSource" + Int64ToText(number);
            collection.sources.push_back(OpenIniSource(section, list, datasetPath));
        }
    });
    // Sources opened before a failure are dropped as well, so callers never get part of a list.
    return areOpen ? collection : CDataSourceCollection();
}
