#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/util/block_cache.h"
#include "network/level/barriers.h"
#include "network/level/network_level.h"
#include "tables/dataset.h"

struct SNetworkOptions {
    std::u16string path;  ///< of the dataset's descriptor
    size_t cacheBytes = size_t{64} << 20;
};

/// The street network of a dataset: its levels, the lowest and most detailed one first.
class CStreetsNetDataSourceI {
public:
    /// Throws what makes the network unusable.
    explicit CStreetsNetDataSourceI(const SNetworkOptions& options);

    uint32_t GetLevelCount() const { return static_cast<uint32_t>(levels_.size()); }
    CNetworkLevelI& GetLevel(uint32_t index) { return *levels_[index]; }
    /// The edges of the lowest level along a stretch of one of any level; empty when the dataset does not
    /// tell. Throws when its maps cannot be read.
    CULEdgesCollectionI Descend(uint32_t level, const SEdgeStretch<double>& stretch);
    CNetworkBarriersCollectionI& GetBarriers() { return barriers_; }
    const SNetworkDataset& GetDataset() const { return dataset_; }

    // Null when the dataset has no speeds.
    CRoadGroupsInfoI* GetRoadGroups() { return roadGroups_.get(); }  ///< their speeds may be changed
    const CRoadGroupsInfoI* GetRoadGroups() const { return roadGroups_.get(); }
    const CRoadGroupsInfoI* GetDefaultRoadGroups() const { return defaultRoadGroups_.get(); }

    /// Drops what can be read again.
    void ReleaseCaches();

private:
    /// Opens the turns over several edges. Answers what stands in the names of their weights files.
    std::u16string_view OpenTurns(std::u16string_view lowestLevel);
    void AddXmlLevels();
    /// Tells developers of jams and closed hours that nobody obeys.
    void ReportUnreadTimes() const;
    void AddIniLevels(const std::u16string& path);

    SNetworkDataset dataset_;
    std::shared_ptr<CRoadGroupsInfoI> roadGroups_{};
    std::shared_ptr<const CRoadGroupsInfoI> defaultRoadGroups_{};
    CBlockCache cache_;
    std::unique_ptr<CTurnsDatabaseIm> turns_{};
    std::optional<CRtEvaluatorFactory> times_{};
    std::vector<std::unique_ptr<CNetworkLevelI>> levels_{};
    CNetworkBarriersCollectionI barriers_;
};
