/*
 * Builds the setup that tells directions which fields and tables to use, for a whole dataset and
 * for its locales. CreateDirSetup reads the defaults first and then lets each locale change a copy
 * of them, so a locale without attributes or landmarks of its own keeps the default ones. Within
 * one call, OpenTables shares sign posts, road splits and landmark tables between locales by path.
 * CreateIniDirSetup uses fixed names and reads just the tables of features from the dataset.
 */
#include "routing/directions/directions_setup.h"

#include <array>
#include <map>
#include <utility>

#include "blockdb/storage/database/open_streets.h"
#include "costs/weights/weights.h"
#include "directions/network/landmark_table.h"
#include "directions/network/road_splits.h"
#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "routing/directions/data_sources.h"
#include "tables/street_table.h"

namespace {

/// Empty without such a parameter.
std::u16string GetParameter(const std::vector<SParameter>& parameters, std::u16string_view name) {
    const std::u16string* value = FindParameter(parameters, name);
    return value ? *value : std::u16string();
}

/// Streets may have several names. The parameters of the first one are "name", "type" and so on, those of the
/// next ones "name1", "name2".
std::vector<CDirSourceSetupI::NameFields> ReadNames(const std::vector<SParameter>& attributes) {
    // By NamePartKey.
    constexpr std::array kParts{u"prefix", u"pretype", u"name", u"type", u"suffix", u"direction"};
    // This checks the number of parts alone. Their order must follow NamePartKey too, as the
    // fields are indexed by it below.
    static_assert(kParts.size() == std::tuple_size_v<CDirSourceSetupI::NameFields>);
    std::vector<CDirSourceSetupI::NameFields> names;
    for (uint64_t number = 0;; ++number) {
        const std::u16string suffix = number == 0 ? std::u16string() : Int64ToText(number);
        CDirSourceSetupI::NameFields fields;
        for (size_t part = 0; part < fields.size(); ++part)
            fields[part] = GetParameter(attributes, kParts[part] + suffix);
        // The first number without a name part ends the list. With "name", "name1" and "name3"
        // there are two names, and "name3" is not reached. Other parts without a name do not
        // count.
        if (fields[static_cast<size_t>(NamePartKey::name)].empty()) return names;
        names.push_back(std::move(fields));
    }
}

bool HasDirections(const std::vector<CDirSourceSetupI::NameFields>& names) {
    for (const CDirSourceSetupI::NameFields& fields : names)
        if (!fields[static_cast<size_t>(NamePartKey::direction)].empty()) return true;
    return false;
}

void ReadAttributes(const std::vector<SParameter>& attributes, CDirSetupI& setup) {
    // A locale may only have other names for streets, which are as long as everywhere.
    if (const std::u16string* length = FindParameter(attributes, u"length")) setup.lengthAttribute = *length;
    if (const std::u16string* time = FindParameter(attributes, u"time")) setup.timeAttribute = *time;
    // Names, shields and directions are replaced as a whole: a locale that lists just "name" does
    // not keep the default shield. The border attribute is carried over because it comes from the
    // landmarks, not from these attributes.
    CDirSourceSetupI streets{.names = ReadNames(attributes),
                             .shield = GetParameter(attributes, u"shield_num"),
                             .shieldType = GetParameter(attributes, u"shield"),
                             .crossAdminBorder = setup.streets.crossAdminBorder};
    // When "shield" is given without "shield_num", its field is the shield itself and there is no
    // type.
    if (streets.shield.empty()) std::swap(streets.shield, streets.shieldType);
    std::u16string along = GetParameter(attributes, u"dir_ft_fld");
    std::u16string against = GetParameter(attributes, u"dir_tf_fld");
    // The pair of fields for the two ways along a street is used when both are given and no name
    // has a direction field of its own.
    if (!along.empty() && !against.empty() && !HasDirections(streets.names)) {
        streets.directionAlong = std::move(along);
        streets.directionAgainst = std::move(against);
    }
    setup.streets = std::move(streets);
}

template <class Table>
using TablesByPath = std::map<std::u16string, std::shared_ptr<Table>>;

/// Locales mostly share their tables, which are opened once.
struct OpenTables {
    // The keys are the paths as listed, so sign posts are found under "signs.tgx" although
    // "signsq.tgx" is opened. The setups share ownership, and the tables outlive these maps.
    TablesByPath<const CSignPostsI> signPosts;
    TablesByPath<CRoadSplitsTableAccess> roadSplits;
    TablesByPath<CLandmarkTable> landmarks;
};

/// The signs that name the streets they point along lie beside the listed table: in "signsq.tgx" for
/// "signs.tgx".
std::shared_ptr<const CSignPostsI> OpenSignPosts(const CDirDataDescriptor& directions,
                                                 const std::vector<SLandmark>& landmarks,
                                                 OpenTables& tables) {
    const std::vector<SParameter>* parameters = GetLandmarkParameters(landmarks, u"signposts");
    if (!parameters) return nullptr;
    const std::u16string& path = directions.GetLandmarkTable(*parameters);
    std::shared_ptr<const CSignPostsI>& signPosts = tables.signPosts[path];
    if (signPosts) return signPosts;
    // The letter goes before the old extension: "q" and ".tgx" make "q.tgx", which replaces ".tgx"
    // in "signs.tgx". Failures are not caught here, in contrast to OpenTable, so they end the
    // reading of the setup.
    std::u16string extension(u"q");
    extension.append(GetExtension(path));
    return signPosts = std::make_shared<CSignPostsI>(MakeCounted<CKTDB2CommonDBWrap>(
               OpenStreets(ReplaceExtension(path, extension, Extension::fromLastDot))));
}

/// Null for a table that cannot be read: directions can do without it.
template <class Table>
std::shared_ptr<Table> OpenTable(const CDirDataDescriptor& directions, const SLandmark& landmarks,
                                 TablesByPath<Table>& opened) {
    std::u16string path;
    // The path is not known yet if this fails, so the message names the type of the landmarks.
    if (!TryOrTell(landmarks.type, [&] { path = directions.GetLandmarkTable(landmarks.parameters); }))
        return nullptr;
    // The entry is made before the table is opened and stays null on failure. Later locales with
    // the same path then get null without another attempt or message.
    const auto [known, isNew] = opened.try_emplace(path);
    std::shared_ptr<Table>& table = known->second;
    if (isNew)
        TryOrTell(path, [&] {
            table = std::make_shared<Table>(path, MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(path)));
        });
    return table;
}

// The setup may be a copy of the defaults, so whatever comes from landmarks is replaced here, not
// added to. A locale with its own set therefore inherits no tables from the default set.
void OpenLandmarks(const CDirDataDescriptor& directions, const std::vector<SLandmark>& set,
                   OpenTables& tables, CDirSetupI& setup) {
    const std::vector<SParameter>* border = GetLandmarkParameters(set, u"crossadminborder");
    setup.streets.crossAdminBorder = border ? GetParameter(*border, u"netattribute") : u"";
    setup.signPosts = OpenSignPosts(directions, set, tables);
    setup.roadSplits.reset();
    setup.landmarks.clear();
    // Of several "roadsplits" entries the last one counts, even if it cannot be opened. Landmark
    // tables add up in the order of the set, and those that cannot be opened are left out.
    for (const SLandmark& landmarks : set) {
        if (StrEqualNoCase(landmarks.type, u"roadsplits"))
            setup.roadSplits = OpenTable(directions, landmarks, tables.roadSplits);
        for (const auto& [name, type] : {std::pair(u"guidancelandmarks", LandmarkRecognizerType::guidance),
                                         {u"passagelandmarks", LandmarkRecognizerType::passage}})
            if (StrEqualNoCase(landmarks.type, name))
                if (const auto table = OpenTable(directions, landmarks, tables.landmarks))
                    setup.landmarks.push_back({type, table});
    }
    // These tables are not kept in OpenTables; each set of landmarks opens its own.
    setup.sources = OpenDataSources(directions, set);
}

}  // namespace

CDirSetupLocaleIm CreateDirSetup(const CDirDataDescriptor& directions) {
    CDirSetupLocaleIm setup;
    OpenTables tables;
    const auto read = [&](const CDirDataDescriptor::SLocale& locale, CDirSetupI& local) {
        if (locale.attributes) ReadAttributes(*locale.attributes, local);
        if (locale.landmarks) OpenLandmarks(directions, *locale.landmarks, tables, local);
    };
    // The defaults must be complete before the loop, as each locale starts from a copy of them.
    read(directions.GetDefaults(), setup.everywhere);
    for (const CDirDataDescriptor::SLocale& locale : directions.GetLocales()) {
        // Addresses are compared, not contents: an answer other than the default setup means that
        // an entry added earlier already fits this locale. The first one listed counts.
        const bool isListedTwice =
            &setup.SelectLocale({locale.language, locale.country}) != &setup.everywhere;
        if (isListedTwice) continue;
        setup.locales.push_back({locale.language, locale.country, setup.everywhere});
        // The reference to the last entry is used up before the next push_back, which may move the
        // entries.
        read(locale, setup.locales.back().setup);
    }
    return setup;
}

CDirSetupLocaleIm CreateIniDirSetup(std::u16string_view datasetPath) {
    CDirSourceSetupI::NameFields fields;
    // The other name parts stay empty, so directions get the name of a street from this one field.
    fields[static_cast<size_t>(NamePartKey::name)] = u"Name";
    return {.everywhere = {.lengthAttribute = weight_name::kLength,
                           .timeAttribute = weight_name::kTime,
                           .streets = {.names = {fields}},
                           .sources = OpenIniDataSources(datasetPath)}};
}
