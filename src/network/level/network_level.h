#pragma once

#include <chrono>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "costs/timetables/evaluator_factory.h"
#include "costs/timetables/time_zone_converter.h"
#include "costs/turns/turn_index.h"
#include "costs/weights/street_reader.h"
#include "costs/weights/weights.h"
#include "costs/weights/weights_file.h"
#include "framework/util/error_report.h"
#include "network/level/barriers.h"
#include "network/level/level_files.h"
#include "network/level/times_above.h"
#include "network/maps/junction_exits.h"
#include "network/maps/lower_level_maps.h"
#include "network/maps/upper_level_map.h"
#include "network/topology/topology.h"
#include "network/topology/turn_kind.h"
#include "tables/descriptors/network_descriptor.h"

struct SNetLevelParams {
    uint32_t index = 0;
    LevelFiles files;
    CMyUnkPtr<CCommonDatabaseI> streets;             ///< the records of the level's edges
    CMyUnkPtr<CCommonDatabaseI> described;           ///< the same with the fields that are there for weights
    CPrjDistance distance{};                         ///< between places of the map
    std::vector<std::u16string> weightFields{};      ///< those of their fields that are weights
    std::vector<SFieldDefinition> fields{};          ///< to be added to them, as weights too
    std::shared_ptr<CRoadGroupsInfoI> roadGroups{};  ///< null without any
    bool hasExits = true;                            ///< lets searches go on in the next higher level
    std::u16string_view turnSuffix{};  ///< in the names of turn weights files; none without turns
    bool turnsAreClassified = false;   ///< a restriction among the weights of turns replaces the common one
    bool allowsBannedTurns = false;
    bool hasTurnAngles = true;             ///< turns cost by their angles, not only when they lead back
    CTurnsIndexI* turns = nullptr;         ///< null without turns over several edges
    CRtEvaluatorFactory* times = nullptr;  ///< null without values that depend on the time
    std::shared_ptr<const CTimeZoneReader> timeZones{};  ///< null without any
};

/// A level of a street network: its streets as edges between junctions, and what they cost.
///
/// A street has two edges, 2 * its number in the files of the level and 1 more, one for each direction.
/// A number for which there is no edge or no weight is refused with kXJUnexpected. A level belongs to one
/// thread at a time.
class CNetworkLevelI {
public:
    /// The cache must outlive the level. Throws what makes the level unusable: kXJFileNotFound for a missing
    /// file, kXJMissing for missing data.
    CNetworkLevelI(const SNetLevelParams& params, CBlockCache& cache);
    CNetworkLevelI(const CNetworkLevelI&) = delete;
    CNetworkLevelI& operator=(const CNetworkLevelI&) = delete;

    uint32_t GetLevelIndex() const { return index_; }
    bool AllowsBannedTurns() const { return allowsBannedTurns_; }
    /// Whether all turns cost by their angles, and not only U-turns.
    bool HasTurnAngles() const { return hasTurnAngles_; }
    /// The directions in which edges leave their junctions.
    std::vector<AngleClass> GetAngles(std::span<const uint32_t> edges);
    uint32_t GetJunctionCount() const { return topology_.GetFile().GetJunctionCount(); }
    uint32_t GetEdgeCount() const { return 2 * topology_.GetFile().GetEdgeCount(); }
    CTopoManager& GetTopology() { return topology_; }

    const CNetWeightsCollectionI& GetWeights() const { return weights_; }
    /// Adds a weight that a formula over the streets' fields gives, unless there is one of that name. False
    /// when these streets cannot compute it.
    bool AddWeight(std::u16string_view name, FormulaKind kind, std::u16string_view formula);
    /// NaN where an edge has no value. kXJUnexpected for a weight of turns only.
    double GetEdgeValue(uint32_t edge, uint32_t weight);
    /// The same for many edges at once.
    std::vector<double> GetEdgeValues(std::span<const uint32_t> edges, uint32_t weight);
    /// The same at a time, in universal days of the calendar of CMyDateTime.
    double GetEdgeValueAt(uint32_t edge, uint32_t weight, double time);
    // The same for a turn over several edges.
    double GetTurnValue(uint32_t turn, uint32_t weight) const;
    double GetTurnValueAt(uint32_t turn, uint32_t weight, double time);
    /// Whether an edge may have other values of a weight at certain times. None where they cannot be read.
    std::optional<bool> IsTimed(uint32_t edge, uint32_t weight) const;
    /// The same for a turn over several edges.
    std::optional<bool> IsTurnTimed(uint32_t turn, uint32_t weight) const;
    /// The local time at an edge less universal time, in days. None where nobody knows the time zone.
    std::optional<double> GetTimeZoneShift(uint32_t edge) const;
    bool HasTimeZones() const { return zones_.has_value(); }

    SEdgeJunctions GetEdgeJunctions(uint32_t edge);
    /// Whether an edge may be driven.
    bool IsOpen(uint32_t edge) { return GetDirection(edge / 2).IsOpen(edge % 2); }
    /// Whether an edge runs against its street as the record stores it.
    bool IsAgainstStreet(uint32_t edge) { return GetDirection(edge / 2).IsAgainstStreet(edge % 2); }

    CCommonDatabaseI& GetLevelTable() { return *streets_; }
    /// The record in the level's table.
    uint32_t GetEdgeRecord(uint32_t edge) const;
    /// The edge along the street of a record, or against it.
    uint32_t GetRecordEdge(uint32_t record, bool isAlong);

    /// The turns over several edges; null without any.
    CTurnsIndexI* GetTurns() { return turns_; }

    const CLevelBarriersImpl& GetBarriers() const { return barriers_; }
    CLevelBarriersImpl& GetBarriers() { return barriers_; }

    /// Opens what leads from this level to the next higher one and back, as far as there are files for it.
    /// That level must outlive this one.
    void ConnectTo(CNetworkLevelI& upper, CBlockCache& cache);
    /// The next higher level. Null when no way leads there.
    CNetworkLevelI* GetUpperLevel() const { return exits_ && upperMap_ ? upper_ : nullptr; }
    /// What that level knows of the times of this one. There must be one.
    CTimesAbove& GetTimesAbove() { return *timesAbove_; }
    /// Whether a search may go on there from a junction.
    bool HasUpperExit(uint32_t junction) const { return exits_ && exits_->GetJunctionExit(junction); }
    /// The stretch that an edge covers of one in the next higher level. None when it is not part of one.
    std::optional<SEdgeStretch<float>> MapToUpperLevel(uint32_t edge) {
        return upperMap_ ? upperMap_->MapEdgeFloat(edge) : std::nullopt;
    }
    /// Whether GetLowerLevelPieces and GetLowerLevelJunction can answer.
    bool HasLowerLevel() const { return lowerMaps_.edges != nullptr; }
    /// The edges of the next lower level along a stretch of an edge, in percent of its length.
    CULEdgesCollectionI GetLowerLevelPieces(uint32_t edge, double from, double to) {
        return lowerMaps_.edges->MapEdge(edge, from, to);
    }
    /// The junction of the next lower level that lies where a junction of this one does.
    uint32_t GetLowerLevelJunction(uint32_t junction) { return lowerMaps_.junctions->MapJunction(junction); }

    void ReleaseCaches();

private:
    void CompareCounts() const;
    void OpenTimeZones(std::shared_ptr<const CTimeZoneReader> timeZones);
    /// What edges or turns have of a weight at certain times; empty when it has no such values.
    CTDWeightsEvalI CreateTimes(std::u16string_view weight,
                                STimeDomain::Element kind = STimeDomain::Element::edge);
    /// None where no value is stored for the time, or it cannot be read: the usual one has to do then.
    std::optional<double> FindValueAt(uint32_t weight, STimeDomain::Element kind, uint32_t element,
                                      double time);
    void AddEdgeWeight(CNetWeightInfoI weight);
    void AddTurnWeights(bool areClassified);
    void AddOneWay();
    bool AddField(const SFieldDefinition& field);
    bool IsListed(uint32_t street) const;
    DirectionCode GetDirection(uint32_t street) {
        return DirectionCode(edgeFile_.GetValue(street, CWeightsDataI::kDirection));
    }

    uint32_t index_;
    LevelFiles files_;
    bool hasExits_;
    bool allowsBannedTurns_;
    bool hasTurnAngles_;
    uint32_t azimuthWeight_ = 0;
    CMyUnkPtr<CCommonDatabaseI> streets_;
    CTopoManager topology_;
    CWeightsDataI edgeFile_;
    std::optional<CWeightsDataI> turnFile_;
    CKTReader reader_;
    CTurnsIndexI* turns_;
    CRtEvaluatorFactory* times_;
    std::optional<CTimeZoneConverter> zones_{};
    CReportOnce timesReport_{};
    double askedTime_ = std::numeric_limits<double>::quiet_NaN();  ///< for which values were asked for last
    std::optional<std::chrono::local_seconds> universalTime_{};    ///< the same time, converted
    CNetWeightsCollectionI weights_{};
    CLevelBarriersImpl barriers_{};

    CNetworkLevelI* upper_ = nullptr;
    std::optional<CTimesAbove> timesAbove_{};
    std::optional<CExitsManager> exits_{};
    std::unique_ptr<CInterLevelMapManager> upperMap_{};
    SLevelMapReaders lowerMaps_{};
};
