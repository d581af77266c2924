#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

#include "costs/weights/weights.h"
#include "framework/util/block_cache.h"
#include "projections/distance.h"
#include "tables/descriptors/network_descriptor.h"
#include "tables/road_groups.h"
#include "values/records/common_database.h"

/// Reads what weights take from the records of the streets: where a street begins and ends, and its fields.
/// Whole blocks are read at once, field by field.
class CKTReader {
public:
    /// `described` has the records of `streets` with the fields that weights name. The cache must outlive the
    /// reader, and the reader all evaluators that it makes. `distance` knows whether the map of the streets
    /// has a seam.
    CKTReader(CMyUnkPtr<CCommonDatabaseI> streets, CMyUnkPtr<CCommonDatabaseI> described,
              const CPrjDistance& distance, CBlockCache& cache)
        : streets_(std::move(streets)),
          described_(std::move(described)),
          distance_(distance),
          cache_(cache) {}

    /// Adds FromX, FromY, ToX, ToY, FromAzimuth and ToAzimuth, or what these lack. Azimuths are degrees
    /// clockwise from north in which the street leaves either end; there is none where all its points
    /// coincide. A level without lines has none of all these.
    void AddEnds(CNetWeightsCollectionI& weights);
    /// Adds weights with the numbers of fields, as far as there are none of these names, and before them the
    /// travel times Time and Time2, which are Length and Length2 over the speed of the street's RoadGroup.
    /// Leaves out names that are neither a field nor a weight, as in a line copied from another level.
    void AddFields(CNetWeightsCollectionI& weights, const std::vector<std::u16string>& fields,
                   const std::shared_ptr<CRoadGroupsInfoI>& roadGroups);
    /// Gives the numbers of a new field that is computed from others. Empty when these streets cannot compute
    /// it.
    CWeightsEvalI AddFormulaField(const SFieldDefinition& field);
    void ReleaseCaches();

private:
    using Ends = std::array<float, 6>;  ///< in the order of AddEnds

    CWeightsEvalI MakeFieldEvaluator(uint32_t field);
    /// kXJUnexpected for a street that the table does not have.
    SRecordPlace GetPlace(uint32_t street) const;
    float GetNumber(uint32_t street, uint32_t field);
    std::vector<float> ReadNumbers(uint32_t block, uint32_t field);
    std::vector<Ends> ReadEnds(uint32_t block);

    CMyUnkPtr<CCommonDatabaseI> streets_;
    CMyUnkPtr<CCommonDatabaseI> described_;
    CPrjDistance distance_;
    CBlockCache& cache_;
    std::unordered_map<uint32_t, CBlockTable<std::vector<float>>> fields_{};
    std::set<uint32_t> restrictions_{};  ///< fields that close streets, unless their words were reported
    std::unique_ptr<CBlockTable<std::vector<Ends>>> ends_{};
};
