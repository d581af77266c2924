/*
 * Tells the road class of a street from conditions on its database fields. LoadGroupFilters builds
 * the conditions from an ini file, and the constructor of CNetworkRoadGroupCalcI ties them to the
 * tables of each network level. GetGroup then fetches the record of an edge and evaluates them.
 * The constructor adds one entry per level in ascending order, so an index into levels_ is the
 * level number.
 */
#include "routing/costs/road_groups.h"

#include <optional>

#include "framework/object/error.h"
#include "framework/paths/ini_file.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "platform/number.h"
#include "tables/dataset.h"

namespace {

/// The number that a generator with that many groups gives a kind of roads.
std::optional<uint32_t> RematchGroup(RoadClass kind, int32_t groups) {
    const auto number = static_cast<uint32_t>(kind);
    if (groups == 4 && number < 4) return number;
    // With five groups the numbers move round by one: 0 becomes 1, 3 becomes 4 and 4 becomes 0.
    // With a count other than 4 or 5 no kind gets a group, and LoadGroupFilters returns no
    // conditions.
    if (groups == 5 && number < 5) return (number + 1) % 5;
    return std::nullopt;
}

/// A condition that a field has one of the values of a list such as "1, 3..5".
std::u16string MakeCondition(const std::u16string& field, std::u16string_view values) {
    std::vector<std::u16string> terms;
    for (std::u16string_view value; NextToken(values, u",", value);) {
        const auto quote = [](std::u16string_view text) {
            const std::u16string_view trimmed = StrTrim(text);
            // A blank alone stands for streets without a text.
            return u'"' + std::u16string(trimmed.empty() ? text : trimmed) + u'"';
        };
        const size_t dots = value.find(u"..");
        // For a field F, "1, 3..5" becomes (F = "1") OR (F BETWEEN "3" AND "5"). Limits are
        // trimmed and quoted one by one, so blanks around the dots do no harm.
        terms.push_back(field + (dots == value.npos ? u" = " + quote(value)
                                                    : u" BETWEEN " + quote(value.substr(0, dots)) + u" AND " +
                                                          quote(value.substr(dots + 2))));
    }
    // A single term goes out without brackets.
    if (terms.size() == 1) return terms[0];
    std::u16string condition;
    for (const std::u16string& term : terms)
        condition += (condition.empty() ? u"(" : u" OR (") + term + u")";
    return condition;
}

}  // namespace

RoadGroupConditions LoadGroupFilters(const std::u16string& descriptor) {
    const std::u16string generators = GetProfilePath(u"DrivingDirections", u"Reader", descriptor);
    const int32_t count = platform::ParseInt32(GetRequiredString(u"GenInfo", u"GeneratorsNum", generators));
    for (int32_t number = 1; number <= count; ++number) {
        const std::u16string section = u"Generator" + Int64ToText(number);
        const CMyString id = GetProfileString(section, u"ID", generators);
        // The first section without an ID ends the search, even if GeneratorsNum promises more.
        if (id.IsEmpty()) break;
        if (!StrEqualNoCase(id, u"GROUP_ID_GENERATOR")) continue;
        const int32_t groups = platform::ParseInt32(GetRequiredString(section, u"GroupsNum", generators));
        const std::u16string field = GetRequiredString(section, u"Level1", generators);
        RoadGroupConditions conditions;
        for (const RoadClass kind :
             {RoadClass::ramp, RoadClass::ferry, RoadClass::highway, RoadClass::roundabout}) {
            const std::optional<uint32_t> group = RematchGroup(kind, groups);
            if (!group) continue;
            // Groups count from 0 but their keys from 1, so group 0 is read from "Group1". A kind
            // whose key is missing or empty gets no condition.
            const CMyString values =
                GetProfileString(section, u"Group" + Int64ToText(*group + 1), generators);
            if (!values.IsEmpty()) conditions.emplace(kind, MakeCondition(field, values));
        }
        return conditions;
    }
    ThrowXJException(kXJUnspecified, generators, u"There is no generator GROUP_ID_GENERATOR");
}

CNetworkRoadGroupCalcI::CNetworkRoadGroupCalcI(CStreetsNetDataSourceI& network,
                                               const RoadGroupConditions& conditions) {
    const SNetworkDataset& dataset = network.GetDataset();
    for (uint32_t index = 0; index < network.GetLevelCount(); ++index) {
        // The entry is pushed last, once everything that depends on the fields has been built. A
        // failed attempt thus leaves levels_ as it was, and the next one can fill the same place.
        // The fields must be read before `groups` is moved away.
        const auto add = [&](const CMyUnkPtr<CCommonDatabaseI>& table, const RoadGroupConditions& known) {
            CRoadGroupCalc groups(*table, known);
            CRouteDSTable records(table, groups.GetFields());
            levels_.push_back({network.GetLevel(index), std::move(groups), std::move(records)});
        };
        const auto addStored = [&] { add(dataset.streets[index], conditions); };
        // Conditions name fields as the dataset describes them, or as they are stored.
        if (TryRun([&] { add(dataset.described[index], conditions); })) continue;
        // Streets of upper levels are only asked for where a driver may rest.
        if (index == 0)
            addStored();
        else if (!TryRun(addStored))
            add(dataset.streets[index], {});
    }
}

RoadClass CNetworkRoadGroupCalcI::GetGroup(uint32_t edge, uint32_t level) {
    RequireFound(level < levels_.size());
    // Bound by reference, so that lookups work on the stored `records` and not on a copy.
    auto& [network, groups, records] = levels_[level];
    const std::optional<SRecordPlace> place =
        network.GetLevelTable().CrackRecordID(network.GetEdgeRecord(edge));
    // An edge whose record ID cannot be split into a place ends in the same error as one whose
    // record is not found.
    const CMyUnkPtr<XJ::CSTRecordI> record = place ? records.GetRecord(*place) : nullptr;
    RequireFound(record);
    const std::optional<RoadClass> group = groups.GetRoadGroup(*record);
    Require(group.has_value(), kXJMissing, {},
            u"A street has no value of the field that tells its road group");
    return *group;
}

void CNetworkRoadGroupCalcI::ReleaseCaches() {
    // The entries themselves stay, which keeps index and level number in step.
    for (Level& level : levels_)
        level.records.Reset();
}
