#pragma once

#include <cstdint>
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

/// What driving directions need to know of a dataset, from the part "dd:DrivingDirections" of its descriptor.
/// Mappings and landmarks may differ by language and country: one set of them is current.
class CDirDataDescriptor {
public:
    /// Throws as CNetworkDataDescriptor does, but tables of landmarks and road splits may be missing. The
    /// sets that hold everywhere are current.
    explicit CDirDataDescriptor(const CDescriptorReader& reader);

    /// Null when there is no such table.
    const std::u16string* GetTablePath(std::u16string_view id) const;
    const RoadGroupConditions& GetRoadGroupConditions() const { return roadGroups_; }
    /// That of one group; null without one.
    const std::u16string* GetRoadGroupFilter(RoadClass kind) const;

    // The current sets. Their names match whatever their letter case, see FindParameter.
    const std::vector<SParameter>& GetAttributes() const;          ///< of streets
    const std::vector<SParameter>& GetJunctionAttributes() const;  ///< of junctions
    const std::vector<SLandmark>& GetLandmarks() const;
    /// The parameters of the first landmarks of a type; null without any.
    const std::vector<SParameter>* GetLandmarkParameters(std::u16string_view type) const;
    /// The path of the table that parameters of landmarks name. kXJMissing without one.
    const std::u16string& GetLandmarkTable(const std::vector<SParameter>& parameters) const;

    struct SLocaleName {
        std::u16string language;
        std::u16string country;
    };
    std::vector<SLocaleName> GetLocales() const;
    /// Makes the sets of a locale current, and those that hold everywhere in place of sets that it lacks.
    /// When there is no such locale, answers false and changes nothing.
    bool SelectLocale(std::u16string_view language, std::u16string_view country);
    void SelectDefaults() { current_.reset(); }

private:
    struct SLocale {
        SLocaleName name;
        std::optional<std::vector<SParameter>> attributes;
        std::optional<std::vector<SParameter>> junctionAttributes;
        std::optional<std::vector<SLandmark>> landmarks;
    };

    static void ReadSet(const CDescriptorReader& reader, const XmlElement& element, SLocale& locale);
    void ReadRoadGroups(const CDescriptorReader& reader, const XmlElement& list);
    void ReadLocales(const CDescriptorReader& reader, const XmlElement& list);
    bool CanDoWithout(std::u16string_view table) const;
    template <class Set>
    const Set& GetCurrent(std::optional<Set> SLocale::*set) const;

    std::vector<STableDefinition> tables_;
    RoadGroupConditions roadGroups_;
    SLocale everywhere_;
    std::vector<SLocale> locales_;
    std::optional<size_t> current_;  ///< the locale; none: the sets that hold everywhere
};
