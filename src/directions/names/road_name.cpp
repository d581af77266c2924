/*
 * Reads the names and shields of streets from a table and tells how two of them differ. The
 * constructor turns the configured fields into entries, the shield first; Read makes a name of
 * each entry for a record, drops repeats and fits the list to the slots. Texts are interned in a
 * cache that the reader only refers to.
 */
#include "directions/names/road_name.h"

#include <algorithm>
#include <span>

#include "directions/network/street_text.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "values/types/conversion.h"

namespace {

// Empty parts leave no extra space: "Main", "" and "St" give "Main St".
std::u16string Join(std::span<const std::u16string_view> parts) {
    std::u16string text;
    for (const std::u16string_view part : parts) {
        if (part.empty()) continue;
        if (!text.empty()) text += u' ';
        text += part;
    }
    return text;
}

}  // namespace

NameDifference Compare(const std::optional<CRoadNameI>& a, const std::optional<CRoadNameI>& b) {
    // A missing name never matches, not even another missing one.
    if (!a || !b) return NameDifference::road;
    if (StrEqualNoCase(a->full, b->full)) return NameDifference::none;
    if (StrEqualNoCase(a->base, b->base)) return NameDifference::details;
    const auto differs = [&](NamePartKey part) { return !StrEqualNoCase((*a)[part], (*b)[part]); };
    // The bases differ here. If the type before the name and the name itself agree, only the type
    // behind can differ, as in "Main St" and "Main Ave".
    return differs(NamePartKey::preType) || differs(NamePartKey::name) ? NameDifference::road
                                                                       : NameDifference::type;
}

CNamesListReader::CNamesListReader(CMyUnkPtr<CCommonDatabaseI> table, const CDirSourceSetupI& setup,
                                   CNamesCache& texts)
    : records_(std::move(table)), texts_(texts) {
    // First, so that the shield takes the first slot when a record has one.
    if (!setup.shield.empty()) {
        Entry& shield = entries_.emplace_back();
        AddField(shield, NamePartKey::name, setup.shield);
        AddField(shield, NamePartKey::preType, setup.shieldType);
    }
    for (const CDirSourceSetupI::NameFields& fields : setup.names) {
        Entry& name = entries_.emplace_back();
        for (size_t part = 0; part < fields.size(); ++part)
            AddField(name, static_cast<NamePartKey>(part), fields[part]);
    }
}

void CNamesListReader::AddField(Entry& entry, NamePartKey part, const std::u16string& name) {
    // A field may be left out by an empty name or the word "null". A field that is named but not
    // found is an error.
    if (name.empty() || StrEqualNoCase(name, u"null")) return;
    const std::optional<uint32_t> position = records_.AddField(name);
    Require(position.has_value(), kXJUnspecified, {}, u"The streets have no field " + name + u" for names");
    entry.push_back({part, *position});
}

std::optional<CRoadNameI> CNamesListReader::ReadName(uint32_t record, const Entry& entry) {
    CRoadNameI road;
    for (const auto& [part, position] : entry) {
        const CRDataType* value = records_.GetValue(record, position);
        Require(value, kXJUnspecified, {}, u"The name of a street cannot be read");
        // No road has such a number: tables that know no null write it where there is nothing.
        if (ValueToDouble(*value).value_or(1.0) <= 0.0) continue;
        road.parts[static_cast<size_t>(part)] = texts_.Intern(ReadStreetText(*value));
    }
    using enum NamePartKey;
    road.full = texts_.Intern(Join(road.parts));
    road.base = texts_.Intern(Join(std::array{road[preType], road[name], road[type]}));
    // Parts outside the base, such as a direction alone, make no name.
    return road.base.empty() ? std::nullopt : std::optional(road);
}

std::vector<std::optional<CRoadNameI>> CNamesListReader::Read(uint32_t record, size_t slots) {
    // The caller still gets as many slots as it asked for, all empty.
    if (!records_.Open(record)) return std::vector<std::optional<CRoadNameI>>(slots);
    std::vector<std::optional<CRoadNameI>> names;
    for (const Entry& entry : entries_) {
        const std::optional<CRoadNameI> name = ReadName(record, entry);
        const auto isSame = [&](const auto& other) { return IsSameRoad(name, other); };
        if (name && std::ranges::none_of(names, isSame)) names.push_back(name);
    }
    // Pads with empty slots or cuts the later names: two names in three slots leave the last one
    // empty.
    names.resize(slots);
    return names;
}
