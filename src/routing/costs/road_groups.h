#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "network/source/data_source.h"
#include "tables/road_group_filter.h"
#include "values/records/record_reader.h"

/// Reads the conditions of road groups for a dataset with an ini descriptor, from the group generator that
/// its section "DrivingDirections" names. The plain exception when there is none.
RoadGroupConditions LoadGroupFilters(const std::u16string& descriptor);

/// Tells the road groups of edges.
class CNetworkRoadGroupCalcI {
public:
    /// kXJUnspecified for a condition that cannot be read. The network must outlive this.
    CNetworkRoadGroupCalcI(CStreetsNetDataSourceI& network, const RoadGroupConditions& conditions);

    /// kXJMissing when the edge's street cannot be read.
    RoadClass GetGroup(uint32_t edge, uint32_t level);
    void ReleaseCaches();

private:
    struct Level {
        CNetworkLevelI& level;
        CRoadGroupCalc groups;
        CRouteDSTable records;  ///< with the fields that tell the group
    };
    std::vector<Level> levels_;
};
