/*
 * Opens the levels of a street network with the turns, times and speeds they use, and maps
 * stretches of edges down to the lowest level. The constructor builds the levels from the
 * dataset's descriptor when there is one, and otherwise from the sections of an ini file. Both
 * ways fill `levels_` from the lowest up, and only then is each level connected to the next. With
 * a descriptor, the levels get plain pointers to the turns and times, so these must be opened
 * first and stay in place as long as the levels live.
 */
#include "network/source/data_source.h"

#include <algorithm>
#include <iterator>

#include "framework/object/error.h"
#include "framework/paths/ini_file.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/paths.h"
#include "tables/road_groups_file.h"
#include "values/records/field_list.h"

namespace {

/// Stands in the names of turn weights files that tell banned turns from others.
constexpr std::u16string_view kClassifiedTurns = u"_tn";

// The deleter frees nothing itself. It holds a copy of `speeds`, which keeps the object until the
// last shared_ptr lets go of it.
std::shared_ptr<CRoadGroupsInfoI> Share(const CMyUnkPtr<CRoadGroupsSpeedInfoEditor>& speeds) {
    if (!speeds) return nullptr;
    return {speeds.Get(), [speeds](CRoadGroupsInfoI*) {}};
}

/// Whether a parameter says yes. What is neither yes nor no counts as what is usual.
bool IsYes(const CDescriptorReader& document, const std::vector<SParameter>& parameters,
           std::u16string_view name, bool isUsual) {
    // A single opposite value settles the answer, wherever it stands among parameters of the same
    // name. With `isUsual` false, "maybe" is reported and leaves false, while a "YES" before or
    // after it gives true.
    bool isYes = isUsual;
    for (const SParameter& parameter : parameters) {
        if (!StrEqualNoCase(parameter.name, name)) continue;
        if (StrEqualNoCase(parameter.value, isUsual ? u"no" : u"yes"))
            isYes = !isUsual;
        else if (!StrEqualNoCase(parameter.value, isUsual ? u"yes" : u"no"))
            document.Report(u"tgx:Param", parameter.name + u" is neither yes nor no, and counts as " +
                                              (isUsual ? u"yes" : u"no"));
    }
    return isYes;
}

/// Tells developers of restrictions that are lost, as a rule or a stored weight such as Length has their
/// name.
void ReportLostRestrictions(const CDescriptorReader& document, const std::vector<SFieldDefinition>& fields,
                            const CNetWeightsCollectionI& weights) {
    for (const SFieldDefinition& field : fields) {
        if (field.usage != FieldUsage::restriction && !IsLimit(field.usage)) continue;
        // Rules are not looked up, and a name that is not found has no weight either. Both go on
        // as kNone.
        const std::optional<uint32_t> weight =
            IsRule(field.name) ? std::nullopt : weights.FindWeight(field.name);
        const uint32_t type = weight ? weights.GetWeight(*weight).type : weight_type::kNone;
        // A weight that differs from the usage only in its direction bits still counts as the
        // restriction.
        if ((type & ~weight_type::kDirectional) != static_cast<uint32_t>(field.usage))
            document.Report(
                u"tgx:FieldDef",
                u"\"" + field.name + u"\" closes no streets, as its name means something else. Rename it");
    }
}

}  // namespace

// `barriers_` is given `levels_` while that is still empty. It must stay declared behind it, so
// that the vector exists by then.
CStreetsNetDataSourceI::CStreetsNetDataSourceI(const SNetworkOptions& options)
    : dataset_(OpenNetworkDataset(options.path)), cache_(options.cacheBytes), barriers_(levels_) {
    if (dataset_.descriptor)
        AddXmlLevels();
    else
        AddIniLevels(options.path);
    // Made before any caller can reach `roadGroups_` and change its speeds, so this second object
    // keeps those that were loaded.
    if (roadGroups_) defaultRoadGroups_ = std::make_shared<const CRoadGroupsInfoImpl>(*roadGroups_);
    // Needs all levels in place. Of three levels, 0 is connected to 1 and 1 to 2; a single level
    // is connected to nothing.
    for (size_t upper = 1; upper < levels_.size(); ++upper)
        levels_[upper - 1]->ConnectTo(*levels_[upper], cache_);
}

std::u16string_view CStreetsNetDataSourceI::OpenTurns(std::u16string_view lowestLevel) {
    // Both names come from that of the lowest level without its last extension: "streets.abc"
    // leads to "streets.tur" and "streets2.tur".
    const std::u16string path =
        CombinePath(GetFolder(lowestLevel), GetFileTitle(lowestLevel, Extension::fromLastDot));
    const std::u16string file = path + u".tur";
    const std::u16string newerFile = path + u"2.tur";
    const auto openNewer = [&] { turns_ = CTurnsDatabaseIm::Open(newerFile, cache_); };
    // Without the turns, routes would drive those that are banned. So a damaged file can only be borne with
    // where the older one takes its place.
    if (platform::Exists(file))
        TryOrTell(newerFile, openNewer);
    else
        openNewer();
    // When opening the newer file failed above, `turns_` is still null and the older one gets its
    // chance. Errors of that one are not caught here. The answers are views of constants, so they
    // stay valid.
    if (turns_) return kClassifiedTurns;
    turns_ = CTurnsDatabaseIm::Open(file, cache_);
    return turns_ ? u"tn" : u"";
}

void CStreetsNetDataSourceI::AddXmlLevels() {
    const CNetworkDataDescriptor& descriptor = *dataset_.descriptor;
    // The first level is read below to find the turns, so an empty list has to end here.
    if (descriptor.levels.empty()) ThrowNotSupportedException();
    roadGroups_ = Share(dataset_.speeds);
    const std::u16string_view turnSuffix = OpenTurns(descriptor.levels.front().path);
    times_.emplace(descriptor.timeDomains, cache_);
    for (const SLevelDefinition& definition : descriptor.levels) {
        // The count before the new level is added is its index, which also picks its entries in
        // `streets` and `described`.
        const uint32_t index = GetLevelCount();
        levels_.push_back(std::make_unique<CNetworkLevelI>(
            SNetLevelParams{
                .index = index,
                .files = LevelFiles(definition.path),
                .streets = dataset_.streets[index],
                .described = dataset_.described[index],
                .distance = dataset_.distance,
                .fields = definition.fields,
                .turnSuffix = turnSuffix,
                .turnsAreClassified = turnSuffix == kClassifiedTurns,
                .allowsBannedTurns =
                    IsYes(*dataset_.document, definition.parameters, u"EnableAllTurns", false),
                .hasTurnAngles = IsYes(*dataset_.document, definition.parameters, u"UseTurnTime", true),
                .turns = turns_ && index < turns_->GetLevelCount() ? &turns_->GetIndex(index) : nullptr,
                .times = &*times_,
                .timeZones = dataset_.timeZones},
            cache_));
        ReportLostRestrictions(*dataset_.document, definition.fields, levels_.back()->GetWeights());
    }
    // Waits until all levels are built, as each is handed `times_` and a domain that one of them
    // reads must not be reported.
    ReportUnreadTimes();
}

// Judges by the weights of the lowest level alone, so at least one level must exist.
void CStreetsNetDataSourceI::ReportUnreadTimes() const {
    const CNetWeightsCollectionI& weights = levels_.front()->GetWeights();
    for (const STimeDomain& domain : dataset_.descriptor->timeDomains) {
        const std::optional<uint32_t> weight = weights.FindWeight(domain.attribute);
        // Others may read times of junctions, or of turns that there are not.
        const bool isOfNetwork = domain.element == STimeDomain::Element::edge ||
                                 (domain.element == STimeDomain::Element::turn && turns_) ||
                                 (weight && weights.GetWeight(*weight).edge);
        if (isOfNetwork && !times_->IsRead(domain.attribute))
            dataset_.document->Report(
                u"net:TimeDomain", u"Nobody reads the times of \"" + domain.attribute +
                                       u"\": its elementtype has no such attribute, or the file is neither "
                                       u".rdc nor .rdt");
    }
}

void CStreetsNetDataSourceI::AddIniLevels(const std::u16string& path) {
    const std::u16string otherFolder = GetProfileString(u"General", u"AlternativeFolder", path).IsEmpty()
                                           ? u""
                                           : GetProfilePath(u"General", u"AlternativeFolder", path);
    // Every level below gets this same object, not one of its own.
    roadGroups_ = std::make_shared<CRoadGroupsInfoImpl>(GetProfilePath(u"General", u"DefaultGroups", path));
    // Sections count from one, so index 0 reads "Level1". How many there are was settled when the
    // dataset was opened.
    for (uint32_t index = 0; index < dataset_.described.size(); ++index) {
        const std::u16string section = u"Level" + Int64ToText(index + 1);
        const auto isOn = [&](std::u16string_view key) {
            // Only a value that reads as 1 is on. Exits and turn angles therefore stay unless they
            // are disabled, while banned turns must be allowed expressly.
            return StrToInt64(GetProfileString(section, key, path)) == 1;
        };
        levels_.push_back(std::make_unique<CNetworkLevelI>(
            SNetLevelParams{.index = index,
                            .files = LevelFiles(GetProfilePath(section, u"TPC", path), otherFolder),
                            .streets = dataset_.streets[index],
                            .described = dataset_.described[index],
                            .distance = dataset_.distance,
                            .weightFields = SplitFieldList(GetRequiredString(section, u"Weights", path)),
                            .roadGroups = roadGroups_,
                            .hasExits = !isOn(u"DisableExits"),
                            .allowsBannedTurns = isOn(u"EnableAllTurns"),
                            .hasTurnAngles = !isOn(u"DisableTurnAngleTime")},
            cache_));
    }
}

CULEdgesCollectionI CStreetsNetDataSourceI::Descend(uint32_t level, const SEdgeStretch<double>& stretch) {
    CULEdgesCollectionI pieces(1, {stretch});
    // Each round replaces the pieces by those one level further down, in the same order. From
    // level 2 the maps of levels 2 and 1 are used; from level 0 the stretch comes back as it is. A
    // level without a lower one leaves `lower` empty, and the result stays empty from there on.
    for (; level > 0; --level) {
        CULEdgesCollectionI lower;
        for (const SEdgeStretch<double>& piece : pieces)
            if (GetLevel(level).HasLowerLevel())
                std::ranges::copy(GetLevel(level).GetLowerLevelPieces(piece.edge, piece.from, piece.to),
                                  std::back_inserter(lower));
        pieces = std::move(lower);
    }
    return pieces;
}

void CStreetsNetDataSourceI::ReleaseCaches() {
    for (const std::unique_ptr<CNetworkLevelI>& level : levels_)
        level->ReleaseCaches();
    // Only networks with a descriptor have times.
    if (times_) times_->ReleaseCaches();
}
