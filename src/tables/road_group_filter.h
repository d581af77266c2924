#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "tables/descriptors/directions_descriptor.h"
#include "tables/road_class.h"
#include "values/queries/query.h"
#include "values/records/common_database.h"

/// Sorts the streets of a table into road groups.
class CRoadGroupCalc {
public:
    /// Throws CException for a filter that cannot be read.
    CRoadGroupCalc(const CCommonDatabaseI& table, const RoadGroupConditions& conditions);

    /// The fields of the table that records must have, in this order. There may be none.
    const std::vector<uint32_t>& GetFields() const { return fields_.GetNumbers(); }
    /// None when the record cannot be read.
    std::optional<RoadClass> GetRoadGroup(XJ::CSTRecordI& record);

private:
    struct SFilter {
        RoadClass group;
        CQueryOperI condition;
    };

    RoadClass FindGroup(XJ::CSTRecordI& record);

    CID2Pos fields_;
    std::vector<SFilter> filters_;  ///< a street belongs to the first whose condition it meets
    /// When all conditions read the same single field: the groups that are known by its text.
    std::unordered_map<std::u16string, RoadClass> known_;
};
