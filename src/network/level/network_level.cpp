#include "network/level/network_level.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "network/maps/computed_edge_mapper.h"

namespace {

CWeightsDataI OpenWeights(const std::optional<std::u16string>& path, CBlockCache& cache) {
    ThrowIfFalse(path.has_value(), kXJFileNotFound);
    return CWeightsDataI(std::make_unique<CCompStream>(*path), cache);
}

/// Calls `add` with each weight of a file and its evaluator.
template <class Add>
void VisitWeights(CWeightsDataI& file, Add add) {
    for (uint32_t index = 0; index < file.GetWeights().size(); ++index) {
        const SStoredWeight& stored = file.GetWeights()[index];
        add(CNetWeightInfoI{.name = stored.name, .type = stored.type, .isOnByDefault = stored.isOnByDefault},
            [&file, index](uint32_t element) { return file.GetValue(element, index); });
    }
}

}  // namespace

CNetworkLevelI::CNetworkLevelI(const SNetLevelParams& params, CBlockCache& cache)
    : index_(params.index),
      files_(params.files),
      hasExits_(params.hasExits),
      allowsBannedTurns_(params.allowsBannedTurns),
      hasTurnAngles_(params.hasTurnAngles),
      streets_(params.streets),
      topology_(
          CCompStream(params.files.GetTopology()), cache,
          streets_->AreAllBlocksValid() ? std::function<bool(uint32_t)>()
                                        : [this](uint32_t street) { return IsListed(street); }),
      edgeFile_(OpenWeights(params.files.FindWeights(), cache)),
      reader_(streets_, cache) {
    VisitWeights(edgeFile_, [this](CNetWeightInfoI weight, CWeightsEvalI evaluator) {
        weight.edge = std::move(evaluator);
        weights_.AddEdgeWeight(std::move(weight));
    });
    reader_.AddEnds(weights_);
    if (!params.weightFields.empty()) reader_.AddFields(weights_, params.weightFields, params.roadGroups);
    for (const SFieldDefinition& field : params.fields)
        ThrowIfFalse(AddField(field), kXJMissing);
    AddTurnWeights(params, cache);
    const CTopoBlockReaderImpl& file = topology_.GetFile();
    if (file.GetTopologyFlag0()) weights_.AddOneWay(!file.GetTopologyFlag2());
    weights_.BindEnds();
    const std::optional<uint32_t> length = weights_.FindWeight(u"Length");
    ThrowIfFalse(length && weights_.GetWeight(*length).edge, kXJMissing);
}

void CNetworkLevelI::AddTurnWeights(const SNetLevelParams& params, CBlockCache& cache) {
    bool hasRestriction = topology_.GetFile().GetTopologyFlag1();
    const std::optional<std::u16string> path =
        params.turnSuffix.empty() ? std::nullopt : params.files.FindWeights(params.turnSuffix);
    if (path) {
        turnFile_ = std::make_unique<CWeightsDataI>(OpenWeights(path, cache));
        VisitWeights(*turnFile_, [&](CNetWeightInfoI weight, CWeightsEvalI evaluator) {
            if (params.turnsAreClassified && weight.type == weight_type::kRestriction) hasRestriction = false;
            weight.turn = std::move(evaluator);
            weights_.AddTurnWeight(std::move(weight));
        });
    }
    if (hasRestriction)
        weights_.AddTurnWeight({.name = u"TurnRestriction",
                                .type = weight_type::kRestriction,
                                .isOnByDefault = true,
                                .turn = [](uint32_t) { return 1.0; }});
}

bool CNetworkLevelI::AddField(const SFieldDefinition& field) {
    if (!streets_->AddFormulaField(field.name, field.kind, field.formula)) return false;
    const uint32_t type =
        field.usage == FieldUsage::none ? weight_type::kNone : static_cast<uint32_t>(field.usage);
    weights_.AddEdgeWeight({.name = field.name,
                            .type = type,
                            .edge = reader_.MakeFieldEvaluator(streets_->GetFieldCount() - 1)});
    return true;
}

bool CNetworkLevelI::AddWeight(std::u16string_view name, FormulaKind kind, std::u16string_view formula) {
    return weights_.FindWeight(name) ||
           AddField({.name = std::u16string(name), .formula = std::u16string(formula), .kind = kind});
}

double CNetworkLevelI::GetEdgeValue(uint32_t edge, uint32_t weight) {
    ThrowIfFalse(weight < weights_.GetWeightCount(), kXJUnexpected);
    const CNetWeightInfoI& info = weights_.GetWeight(weight);
    ThrowIfFalse(info.edge != nullptr, kXJUnexpected);
    return (info.reverse && IsAgainstStreet(edge) ? info.reverse : info.edge)(edge / 2);
}

CTopoManager::Azimuths CNetworkLevelI::GetAzimuths() {
    return [this, azimuth = weights_.FindWeight(u"FromAzimuth")](uint32_t edge) -> std::optional<double> {
        const double degrees = GetEdgeValue(edge, *azimuth);
        return std::isnan(degrees) ? std::nullopt : std::optional(degrees);
    };
}

SEdgeJunctions CNetworkLevelI::GetEdgeJunctions(uint32_t edge) {
    const double block = edgeFile_.GetValue(edge / 2, CWeightsDataI::kBlockID);
    ThrowIfFalse(block >= 0 && block < topology_.GetFile().GetBlockCount(), kXJUnexpected);
    const std::optional<SEdgeJunctions> ends = topology_.GetEdgeEnds(static_cast<uint32_t>(block), edge);
    ThrowIfFalse(ends.has_value(), kXJUnexpected);
    return *ends;
}

uint32_t CNetworkLevelI::GetEdgeRecord(uint32_t edge) const {
    const std::optional<uint32_t> record = streets_->PositionToRecordID(edge / 2);
    ThrowIfFalse(record.has_value(), kXJUnexpected);
    return *record;
}

uint32_t CNetworkLevelI::GetRecordEdge(uint32_t record, bool isAlong) {
    const std::optional<uint32_t> street = streets_->RecordIDToPosition(record);
    ThrowIfFalse(street && *street < topology_.GetFile().GetEdgeCount(), kXJUnexpected);
    return 2 * *street + (GetDirection(*street).IsAgainstStreet(0) == isAlong ? 1 : 0);
}

bool CNetworkLevelI::IsListed(uint32_t street) const {
    const std::optional<uint32_t> record = streets_->PositionToRecordID(street);
    const std::optional<SRecordPlace> place = record ? streets_->CrackRecordID(*record) : std::nullopt;
    return place && streets_->IsBlockValid(place->block);
}

void CNetworkLevelI::ConnectTo(CNetworkLevelI& upper, CBlockCache& cache) {
    if (hasExits_) {
        if (const std::optional<std::u16string> path = files_.Find(u".xts"))
            exits_.emplace(*OpenFileSource(*path));
        if (const std::optional<std::u16string> path = files_.Find(u".imc"))
            upperMap_ =
                std::make_unique<CInterLevelMapManager>(CCompStream(*path), upper.GetEdgeCount() / 2, cache);
    }
    const std::optional<std::u16string> path = upper.files_.Find(u".ulc");
    if (!path) return;
    upper.lowerMaps_ =
        OpenLevelMaps(CCompStream(*path), upper.topology_.GetFile(), topology_.GetFile(), cache);
    if (!upper.lowerMaps_.edges && upperMap_)
        upper.lowerMaps_.edges = std::make_unique<CULEdgeMapperVrt>(
            [&upper](uint32_t edge) { return upper.GetEdgeJunctions(edge); }, *upper.lowerMaps_.junctions,
            topology_, [this](uint32_t edge) { return upperMap_->MapEdge(edge); });
}

void CNetworkLevelI::ReleaseCaches() {
    topology_.ReleaseCaches();
    if (upperMap_) upperMap_->ReleaseCaches();
    if (lowerMaps_.junctions) lowerMaps_.junctions->ReleaseCaches();
    if (lowerMaps_.edges) lowerMaps_.edges->ReleaseCaches();
    reader_.ReleaseCaches();
    streets_->ReleaseCaches();
}
