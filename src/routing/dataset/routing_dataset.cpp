/*
 * Gathers what a router needs of a dataset besides its network, from one of two forms of
 * descriptor. ReadRoutingDataset chooses the form by whether the network carries a parsed
 * document, and both readers fill the same SRoutingDataset. Search parameters go through one
 * template that gets its texts from a callback, so the two forms differ just in how they look up a
 * name. A failure to set up preferences leaves them empty, while the readers do not catch failures
 * of road groups or the directions setup.
 */
#include "routing/dataset/routing_dataset.h"

#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/ini_file.h"
#include "framework/paths/moniker.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/number.h"
#include "projections/projection_file.h"
#include "projections/projection_text.h"
#include "routing/directions/directions_setup.h"

namespace {

constexpr std::u16string_view kIsHighway = u"netattr_ishighway";

/// When searches leave a level for the next higher one. `getText` answers the text of a parameter by its
/// name; empty when the level has none.
template <class GetText>
SSolverLevelParams ReadSearchParams(const GetText& getText) {
    SSolverLevelParams params;
    // The pairs point into params, so a missing or empty text leaves that member at its default. A
    // level with nothing but ExitsMin "4" changes exitsMin alone.
    for (const auto& [name, number] : {std::pair(u"AreaMin", &params.areaMin),
                                       {u"AreaMax", &params.areaMax},
                                       {u"ExitsMin", &params.exitsMin}})
        if (const std::u16string text = getText(name); !text.empty()) *number = platform::ParseUInt32(text);
    return params;
}

/// The first projection text that lies beside one of these files.
std::u16string ReadSpatialReference(std::initializer_list<std::u16string_view> files) {
    // The order of the files is their rank: once one has a projection file, the later ones are not
    // tried.
    for (const std::u16string_view data : files)
        if (const std::optional<std::u16string> file = FindProjectionFile(data))
            return AtPlace(*file, [&] { return ReadPrjFileText(*file); });
    return {};
}

/// Drivers may prefer highways or avoid them. Each level gets a weight that tells which streets are highways.
CWeightCorrFactI OpenHighwayPreference(CStreetsNetDataSourceI& network,
                                       const CDirDataDescriptor& directions) {
    const std::u16string* highways = directions.GetRoadGroupFilter(RoadClass::highway);
    if (!highways) return {};
    // The filter of the highway group becomes the condition: "CLASS = 1" gives "TRUE WHERE CLASS =
    // 1".
    const std::u16string formula = u"TRUE WHERE " + *highways;
    CWeightCorrFactI preferences;
    TryRun([&] {
        for (uint32_t level = 0; level < network.GetLevelCount(); ++level)
            RequireValid(network.GetLevel(level).AddWeight(kIsHighway, FormulaKind::boolean, formula));
        // Set after the loop, so a level that fails to take the weight leaves preferences empty.
        // The function finds the weight by its name on whichever level it is given.
        preferences = [](float preference, CNetworkLevelI& level) {
            return PreferFlagged(kIsHighway, preference, level);
        };
    });
    return preferences;
}

/// A table tells how a preference changes the speed of each road group.
CWeightCorrFactI OpenPreferenceTable(const std::u16string& descriptor) {
    CWeightCorrFactI preferences;
    const CMyString name = GetProfileString(u"General", u"PrefTable", descriptor);
    if (name.IsEmpty()) return preferences;
    const std::u16string path = ResolveProfilePath(name, descriptor);
    TryOrTell(path, [&] {
        const CPreferenceCoefTable table(path);
        // The function keeps its own copy of the table, which goes out of scope with this block.
        preferences = [table](float preference, CNetworkLevelI& level) {
            return PreferRoadGroups(table, preference, level);
        };
    });
    return preferences;
}

// Needs a dataset with a document, a descriptor and at least one source, as the projection is
// looked for beside the first source.
SRoutingDataset ReadXmlDataset(CStreetsNetDataSourceI& network) {
    const CDescriptorReader& document = *network.GetDataset().document;
    const CNetworkDataDescriptor& descriptor = *network.GetDataset().descriptor;
    const CDirDataDescriptor directions(document);
    std::vector<SSolverLevelParams> searchParams;
    for (const SLevelDefinition& level : descriptor.levels)
        searchParams.push_back(ReadSearchParams([&](std::u16string_view name) {
            const std::u16string* text = FindParameter(level.parameters, name);
            return text ? *text : std::u16string();
        }));
    // Braced initialisers run from top to bottom, so the road groups are set up before
    // OpenHighwayPreference adds its weight to the network.
    return {.metaData = LoadMetaData(document),
            .roadGroups = {network, directions.GetRoadGroupConditions()},
            .searchParams = std::move(searchParams),
            .preferences = OpenHighwayPreference(network, directions),
            .directionsSetup = CreateDirSetup(directions),
            .spatialReference = ReadSpatialReference({descriptor.sources.front().path})};
}

SRoutingDataset ReadIniDataset(CStreetsNetDataSourceI& network, const std::u16string& descriptor) {
    std::vector<SSolverLevelParams> searchParams;
    // Sections count from 1 but the answer from 0: with three levels, Level1 to Level3 fill
    // searchParams[0] to searchParams[2].
    for (uint32_t level = 1; level <= network.GetLevelCount(); ++level)
        searchParams.push_back(ReadSearchParams([&](std::u16string_view name) {
            return std::u16string(GetProfileString(u"Level" + Int64ToText(level), name, descriptor));
        }));
    return {.metaData = {},
            .roadGroups = {network, LoadGroupFilters(descriptor)},
            .searchParams = std::move(searchParams),
            .preferences = OpenPreferenceTable(descriptor),
            .directionsSetup = CreateIniDirSetup(descriptor),
            .spatialReference =
                ReadSpatialReference({GetProfilePath(u"Level1", u"TGX", descriptor),
                                      GetProfilePath(u"General", u"ProjectionDesc", descriptor)})};
}

}  // namespace

// The path of the descriptor matters for an ini dataset alone; the other form has been parsed into
// the network's dataset.
SRoutingDataset ReadRoutingDataset(CStreetsNetDataSourceI& network, const std::u16string& descriptor) {
    return network.GetDataset().document ? ReadXmlDataset(network) : ReadIniDataset(network, descriptor);
}
