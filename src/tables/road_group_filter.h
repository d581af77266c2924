#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "tables/descriptors/directions_descriptor.h"
#include "tables/road_class.h"
#include "values/queries/query.h"
#include "values/records/common_database.h"

/// The conditions that streets of road groups meet, see rec_test.h, by their group.
using RoadGroupConditions = std::map<RoadClass, std::u16string>;
RoadGroupConditions GetRoadGroupConditions(const CDirDataDescriptor& directions);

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
    std::vector<SFilter> filters_;  ///< the first that a street meets counts
    /// Groups by the text of the only field, where there is only one.
    std::unordered_map<std::u16string, RoadClass> known_;
};
