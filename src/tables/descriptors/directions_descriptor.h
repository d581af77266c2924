#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tables/descriptors/descriptor_reader.h"
#include "tables/road_class.h"

/// A kind of landmarks and how it is found. Most types have a parameter "table", the id of one of dd:Tables:
///
///     exits               names of exits
///     signposts           what is written on signs; their streets lie in "signsq.tgx" for "signs.tgx"
///     roadsplits          OBJECTID, from 1 on, the stretch Edge that leads to where a road splits, and up to
///                         three that lead on, Branch0 to Branch2
///     guidancelandmarks   landmarks where drivers turn, and those that they pass. Both may name one table:
///     passagelandmarks    LMType, AssociationID, CalcImportance, Name0, PrepositionCode, the stretch Edge
///     crossadminborder    no table, but "netattribute", a field of streets
///
/// A stretch is four fields, such as EdgeFCID, 0 for the lowest level, EdgeFID, the record of a street there,
/// EdgeFrmPos and EdgeToPos: from where to where it is driven, in fractions of the street's length.
///
/// The LMType of a landmark is JG at the end of its stretch, where drivers turn, or PG at its start. The
/// PrepositionCode RG is for a landmark of the same AssociationID, on a street that follows it.
struct SLandmark {
    std::u16string type;
    std::vector<SParameter> parameters;
};

/// The condition of each road group, which its streets meet, see query.h.
using RoadGroupConditions = std::map<RoadClass, std::u16string>;

/// The parameters of the first landmarks of a type; null without any.
const std::vector<SParameter>* GetLandmarkParameters(const std::vector<SLandmark>& landmarks,
                                                     std::u16string_view type);

/// What driving directions need to know of a dataset, from the part "dd:DrivingDirections" of its descriptor.
class CDirDataDescriptor {
public:
    /// Throws as CNetworkDataDescriptor does, but tables of landmarks and road splits may be missing.
    explicit CDirDataDescriptor(const CDescriptorReader& reader);

    /// Null when there is no such table.
    const std::u16string* GetTablePath(std::u16string_view id) const;
    /// The path of the table that parameters of landmarks name. kXJMissing without one.
    const std::u16string& GetLandmarkTable(const std::vector<SParameter>& parameters) const;
    const RoadGroupConditions& GetRoadGroupConditions() const { return roadGroups_; }
    /// That of one group; null without one.
    const std::u16string* GetRoadGroupFilter(RoadClass kind) const;

    /// What may differ by language and country. Where a locale has no such set, that of the defaults holds.
    struct SLocale {
        std::u16string language{};
        std::u16string country{};
        // Names match whatever their letter case, see FindParameter.
        std::optional<std::vector<SParameter>> attributes{};          ///< of streets
        std::optional<std::vector<SParameter>> junctionAttributes{};  ///< of junctions
        std::optional<std::vector<SLandmark>> landmarks{};
    };
    const SLocale& GetDefaults() const { return defaults_; }  ///< without a name
    /// As they are listed. Of several for one language and country, only the first one counts.
    const std::vector<SLocale>& GetLocales() const { return locales_; }

private:
    static void ReadSet(const CDescriptorReader& reader, const XmlElement& element, SLocale& locale);
    void ReadRoadGroups(const CDescriptorReader& reader, const XmlElement& list);
    void ReadLocales(const CDescriptorReader& reader, const XmlElement& list);
    bool CanDoWithout(std::u16string_view table) const;

    std::vector<STableDefinition> tables_;
    RoadGroupConditions roadGroups_;
    SLocale defaults_;
    std::vector<SLocale> locales_;
};
