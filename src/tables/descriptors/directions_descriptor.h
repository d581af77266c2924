#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tables/descriptors/descriptor_reader.h"
#include "tables/road_class.h"

/// A kind of landmarks and how it is found. Most types have a parameter "table", the id of one of dd:Tables:
///
///     exits               names of exits, each at a place
///     signposts           what is written on signs; beside it, "signsq.tgx" for "signs.tgx", their streets
///     roadsplits          where a road splits: OBJECTID from 1 on, the stretch Edge that comes there, and up
///                         to three that lead on, Branch0 to Branch2
///     guidancelandmarks   LMType, Name0, CalcImportance (higher ones first), PrepositionCode, AssociationID
///     passagelandmarks    and the stretch Edge. Both may name one table. Its rows are landmarks for who
///     turns
///                         where their stretch ends (JG) or who passes where it begins (PG), or prepositions
///                         on the streets behind the landmarks with the same AssociationID (RG)
///     crossadminborder    no table: "netattribute" names a field of streets
///
/// A stretch has four fields, such as EdgeFCID, the level of its street (0 for the lowest), EdgeFID, its
/// record, EdgeFrmPos and EdgeToPos: from where to where it is for, in fractions of the street's length.
struct SLandmark {
    std::u16string type;
    std::vector<SParameter> parameters;
};

/// What driving directions need to know of a dataset, from the part "dd:DrivingDirections" of its descriptor.
/// Mappings and landmarks may differ by language and country: one set of them is current.
class CDirDataDescriptor {
public:
    /// Failures as those of CNetworkDataDescriptor. The sets that hold everywhere are current.
    explicit CDirDataDescriptor(std::u16string_view path);

    /// Null without such a table.
    const std::u16string* GetTablePath(std::u16string_view id) const;
    /// The condition that the streets of a kind meet, see rec_test.h; null without one.
    const std::u16string* GetRoadGroupFilter(RoadClass kind) const;

    // The current sets. Their names match whatever their letter case, see FindParameter.
    const std::vector<SParameter>& GetAttributes() const;          ///< of streets
    const std::vector<SParameter>& GetJunctionAttributes() const;  ///< of junctions
    const std::vector<SLandmark>& GetLandmarks() const;
    /// The parameters of the first landmarks of a type; null without any.
    const std::vector<SParameter>* GetLandmarkParameters(std::u16string_view type) const;
    /// The path of the table that parameters of landmarks name. Code -16 without one.
    const std::u16string& GetLandmarkTable(const std::vector<SParameter>& parameters) const;

    struct SLocaleName {
        std::u16string language;
        std::u16string country;
    };
    std::vector<SLocaleName> GetLocales() const;
    /// Makes the sets of a locale current; what it has not keeps to what holds everywhere. False, and
    /// everything as it was, without such a locale.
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
    template <class Set>
    const Set& GetCurrent(std::optional<Set> SLocale::*set) const;

    std::vector<STableDefinition> tables_;
    std::vector<SParameter> roadGroups_;  ///< conditions by the name of their group
    SLocale everywhere_;
    std::vector<SLocale> locales_;
    std::optional<size_t> current_;  ///< locale; none: what holds everywhere
};
