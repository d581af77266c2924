/*
 * Compiles the condition of each road group and sorts records by them. The constructor gathers the
 * fields that the conditions read and binds the conditions to positions in that list, so
 * GetRoadGroup needs records that were read with exactly the fields of GetFields, in that order.
 */
#include "tables/road_group_filter.h"

#include <algorithm>

#include "framework/object/error.h"

CRoadGroupCalc::CRoadGroupCalc(const CCommonDatabaseI& table, const RoadGroupConditions& conditions) {
    const std::vector<SQueryField> names = GetQueryFields(table);
    std::vector<uint32_t> fields;
    for (const auto& [group, text] : conditions) {
        std::optional<CQueryOperI> condition = CompileQuery(text, names);
        Require(
            condition.has_value(), kXJUnspecified, {},
            u"The streets cannot be sorted by a condition that names a field that there is not, or is not "
            u"written as CLASS = \"1\". The condition is \"" +
                text + u"\"");
        for (const uint32_t field : condition->GetFields())
            AddOnce(fields, field);
        filters_.push_back({group, std::move(*condition)});
    }
    fields_ = CID2Pos(std::move(fields));
    // Positions are settled only when the fields of all conditions are gathered, hence a second
    // loop.
    for (SFilter& filter : filters_)
        filter.condition.Bind(fields_);
}

std::optional<RoadClass> CRoadGroupCalc::GetRoadGroup(XJ::CSTRecordI& record) {
    constexpr size_t kMaxKnown = 4096;
    // With a single field its text alone decides the group, so known_ can answer for it; with
    // more, or none, the conditions are tested each time.
    if (GetFields().size() != 1) return FindGroup(record);
    const CRDataType* value = record.GetValue(0);
    if (!value) return std::nullopt;
    const CMyString* text = value->Get<CMyString>();
    if (!text) return FindGroup(record);

    std::u16string key(text->View());
    const auto known = known_.find(key);
    if (known != known_.end()) return known->second;
    const RoadClass group = FindGroup(record);
    // A full known_ keeps what it has, and further texts are tested anew.
    if (known_.size() < kMaxKnown) known_.emplace(std::move(key), group);
    return group;
}

RoadClass CRoadGroupCalc::FindGroup(XJ::CSTRecordI& record) {
    const auto filter =
        std::ranges::find_if(filters_, [&](SFilter& each) { return each.condition.Test(record); });
    return filter == filters_.end() ? RoadClass::street : filter->group;
}
