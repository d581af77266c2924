/*
 * Builds one level of a street network from its topology, weights and street table, and answers
 * what edges and turns cost. Plain and timed values, turn values, one-way streets and formula
 * fields end as entries of weights_, which the getters address by index. Each street has two
 * edges, 2n and 2n + 1; plain values are asked by street, timed ones by edge. Getters for a time
 * try the timed value first and fall back to the plain one. ConnectTo links a finished level to
 * the one above.
 */
#include "network/level/network_level.h"

#include <algorithm>
#include <cmath>

#include "costs/formulas/formula_weight.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "framework/text/date_time.h"
#include "framework/text/number_text.h"
#include "framework/util/missing_data.h"
#include "network/maps/computed_edge_mapper.h"

namespace {

CWeightsDataI OpenWeights(const LevelFiles& files, CBlockCache& cache) {
    const std::optional<std::u16string> path = files.FindWeights();
    if (!path) ThrowXJException(kXJFileNotFound, ReplaceExtension(files.GetTopology(), u".wt2"));
    return AtPlace(*path, [&] { return CWeightsDataI(std::make_unique<CCompStream>(*path), cache); });
}

/// The values that a file has of a weight; empty when there is no such weight.
CWeightsEvalI FindEvaluator(CWeightsDataI& file, std::u16string_view name) {
    const std::optional<uint32_t> index = file.FindWeight(name);
    if (!index) return {};
    // Holds the file by reference and the index by value: the file must stay at its address as
    // long as the evaluator is used.
    return [&file, index = *index](std::span<const uint32_t> elements, std::span<double> numbers) {
        file.GetValues(elements, index, numbers);
    };
}

/// Whether an element may have other values at certain times. None where they cannot be read.
std::optional<bool> MayChange(const CTDWeightsEvalI& values, uint32_t element) {
    if (!values) return false;
    // Without any, the answer for one time holds for all.
    TimeDomainValue answer{std::nullopt, kAllTime};
    if (!TryRun([&] { answer = values(element, {}); })) return std::nullopt;
    // Only no value for all time means that nothing changes. A value counts even if its range is
    // all time, as it takes the place of the plain one.
    return answer.value || answer.range != kAllTime;
}

/// Tells of a file without which others are of little use.
void ReportMissing(const LevelFiles& files, std::u16string_view extension) {
    ReportError(ReplaceExtension(files.GetTopology(), extension), u"There is no such file");
}

}  // namespace

// Members start in the order of their declaration: topology_ and reader_ use streets_, so it has
// to be declared before them. The steps in the body build on earlier ones too, as fields and times
// refer to weights_ as filled so far.
CNetworkLevelI::CNetworkLevelI(const SNetLevelParams& params, CBlockCache& cache)
    : index_(params.index),
      files_(params.files),
      hasExits_(params.hasExits),
      allowsBannedTurns_(params.allowsBannedTurns),
      hasTurnAngles_(params.hasTurnAngles),
      streets_(params.streets),
      topology_(AtPlace(params.files.GetTopology(),
                        [&] {
                            // IsListed is passed on only when some block of the street table is
                            // not valid; otherwise the function is empty.
                            return CTopoManager(
                                CCompStream(params.files.GetTopology()), cache,
                                streets_->AreAllBlocksValid()
                                    ? std::function<bool(uint32_t)>()
                                    : [this](uint32_t street) { return IsListed(street); });
                        })),
      edgeFile_(OpenWeights(params.files, cache)),
      reader_(streets_, params.described, params.distance, cache),
      turns_(params.turns),
      times_(params.times) {
    if (!params.turnSuffix.empty())
        if (const std::optional<std::u16string> path = params.files.FindWeights(params.turnSuffix))
            turnFile_.emplace(std::make_unique<CCompStream>(*path), cache);
    CompareCounts();
    // Has to follow the opening of the turn file, whose zones it reads, and precede the calls of
    // CreateTimes, which would otherwise pass on null for the zones.
    if (params.timeZones) OpenTimeZones(params.timeZones);
    // The plain values of all stored weights come first, since CreateTimes hands weights_ to the
    // time source. The second pass names the same weights again and counts on AddEdgeWeight to
    // keep what is already there.
    for (const SStoredWeight& stored : edgeFile_.GetWeights())
        weights_.AddEdgeWeight({.name = stored.name,
                                .type = stored.type,
                                .isOnByDefault = stored.isOnByDefault,
                                .edge = FindEvaluator(edgeFile_, stored.name)});
    // Some of them tell which streets have other values at certain times.
    for (const SStoredWeight& stored : edgeFile_.GetWeights())
        AddEdgeWeight({.name = stored.name});
    reader_.AddEnds(weights_);
    // Kept for GetAngles. value() throws if there is no such weight, so the ends must have been
    // added before.
    azimuthWeight_ = weights_.FindWeight(u"FromAzimuth").value();
    if (!params.weightFields.empty()) reader_.AddFields(weights_, params.weightFields, params.roadGroups);
    // Order counts: a formula over weights is compiled against those entered so far, so a field
    // can build on the fields before it, not on later ones.
    for (const SFieldDefinition& field : params.fields)
        Require(AddField(field), kXJMissing, {},
                u"The formula of " + field.name +
                    u" names what there is not, or its parentheses do not match. Fields need the names of "
                    u"their tables, and values behind WHERE need quotes. The formula is \"" +
                    field.formula + u"\"");
    // Datasets need not list the lines of their streets.
    const std::optional<uint32_t> shapes = streets_->FindShapeField();
    if (!shapes || streets_->GetFieldInfo(*shapes)->type.shapeKind != ShapeKind::line)
        streets_->AddFormulaField({}, FormulaKind::geometry, {});
    AddTurnWeights(params.turnsAreClassified);
    if (topology_.GetFile().GetTopologyFlag0()) AddOneWay();
    weights_.BindEnds();
    // Looked for at the end, since a field may supply Length as well as the weights file.
    const std::optional<uint32_t> length = weights_.FindWeight(weight_name::kLength);
    Require(length && weights_.GetWeight(*length).edge, kXJMissing, {}, u"There is no weight Length");
}

/// After half an update, routes would lead over wrong streets, and nobody would know why. A table may have
/// more lines than there are streets.
void CNetworkLevelI::CompareCounts() const {
    const uint32_t streets = topology_.GetFile().GetEdgeCount();
    const uint32_t weights = edgeFile_.GetElementCount();
    const uint32_t records = streets_->GetRecordCount();
    // 1000 streets with 1000 weights and 1200 records pass; 1000 streets with 998 weights or 990
    // records are reported, but the level still opens.
    if (streets == weights && streets <= records) return;
    const auto show = [](uint32_t count) { return Int64ToText(count); };
    ReportError(files_.GetTopology(), u"It has " + show(streets) + u" streets, but " +
                                          ShowPlace(edgeFile_.GetPath()) + u" is for " + show(weights) +
                                          u" and " + ShowPlace(streets_->GetPath()) + u" has " +
                                          show(records) + u": these files are not of one version");
}

void CNetworkLevelI::OpenTimeZones(std::shared_ptr<const CTimeZoneReader> timeZones) {
    CNetWeightInfoI ids{.name = u"TimeZoneID"};
    ids.edge = FindEvaluator(edgeFile_, ids.name);
    if (turnFile_) ids.turn = FindEvaluator(*turnFile_, ids.name);
    // Without this weight in the edge file zones_ stays empty, even if the turn file has one. The
    // lambda uses turns_ untested, as CreateTimes makes no evaluator for turns without them.
    if (ids.edge)
        zones_.emplace(std::move(timeZones), ids,
                       [this](uint32_t turn) { return turns_->GetFirstEdge(turn); });
}

CTDWeightsEvalI CNetworkLevelI::CreateTimes(std::u16string_view weight, STimeDomain::Element kind) {
    const bool isEdge = kind == STimeDomain::Element::edge;
    if (!times_ || !(isEdge || turns_)) return {};
    const uint32_t count = isEdge ? edgeFile_.GetElementCount() : turns_->GetTurnCount();
    return times_->CreateEvaluator(weight, {index_, kind, count, weights_, zones_ ? &*zones_ : nullptr});
}

void CNetworkLevelI::AddEdgeWeight(CNetWeightInfoI weight) {
    if (CTDWeightsEvalI times = CreateTimes(weight.name)) weight.edgeAtTime = std::move(times);
    weights_.AddEdgeWeight(std::move(weight));
}

void CNetworkLevelI::AddTurnWeights(bool areClassified) {
    // A topology without bans is true of the crossings of a higher level, but not of longer turns there.
    bool hasRestriction = topology_.GetFile().GetTopologyFlag1() || (index_ > 0 && turns_);
    if (turnFile_) {
        for (const SStoredWeight& stored : turnFile_->GetWeights()) {
            // With classified turns, a restriction stored in the turn file replaces the general
            // TurnRestriction, which gives 1 for every turn alike.
            if (areClassified && stored.type == weight_type::kRestriction) hasRestriction = false;
            weights_.AddTurnWeight({.name = stored.name,
                                    .type = stored.type,
                                    .isOnByDefault = stored.isOnByDefault,
                                    .turn = FindEvaluator(*turnFile_, stored.name)});
        }
    }
    if (hasRestriction)
        weights_.AddTurnWeight({.name = u"TurnRestriction",
                                .type = weight_type::kRestriction,
                                .isOnByDefault = true,
                                .turn = [](uint32_t) { return 1.0; }});
    // Times are added in a pass of their own, so that TurnRestriction can get them too and the
    // time source is handed all turn weights.
    for (uint32_t index = 0; index < weights_.GetWeightCount(); ++index) {
        const CNetWeightInfoI& weight = weights_.GetWeight(index);
        if (weight.turn)
            weights_.AddTurnWeight(
                {.name = weight.name, .turnAtTime = CreateTimes(weight.name, STimeDomain::Element::turn)});
    }
}

void CNetworkLevelI::AddOneWay() {
    weights_.AddOneWay(!topology_.GetFile().GetTopologyFlag2(), CreateTimes(u"OneWay"));
    CTDWeightsEvalI along = CreateTimes(u"FT_OneWay");
    // Both or neither: with times for FT_OneWay alone, no pair is added and OneWay stands by
    // itself.
    CTDWeightsEvalI against = along ? CreateTimes(u"TF_OneWay") : CTDWeightsEvalI();
    if (!against) return;
    // A copy, because weights are added while its evaluators are still needed. The lookup counts
    // on the weight that AddOneWay has just entered.
    const CNetWeightInfoI oneWay = weights_.GetWeight(*weights_.FindWeight(u"OneWay"));
    constexpr uint32_t kType = weight_type::kRestriction | weight_type::kDirectional;
    weights_.AddEdgeWeight({.name = u"FT_OneWay",
                            .type = kType,
                            .isOnByDefault = true,
                            .edge = oneWay.edge,
                            .reverse = oneWay.reverse,
                            .edgeAtTime = std::move(along)});
    // The mirror image: the reverse evaluator of OneWay is the forward one here, and the other way
    // round.
    weights_.AddEdgeWeight({.name = u"TF_OneWay",
                            .type = kType,
                            .isOnByDefault = true,
                            .edge = oneWay.reverse,
                            .reverse = oneWay.edge,
                            .edgeAtTime = std::move(against)});
}

bool CNetworkLevelI::AddField(const SFieldDefinition& field) {
    // Runs for rules and for formulas over weights too, so a field that the reader cannot take
    // fails before anything is entered in weights_.
    CWeightsEvalI values = reader_.AddFormulaField(field);
    if (!values) return false;
    if (IsRule(field.name)) return true;
    std::optional<CNetWeightInfoI> weight;
    // A number formula is first tried as a formula over other weights. If it is none, the values
    // of the reader fill an empty weight.
    if (field.kind == FormulaKind::number) weight = CompileFormulaWeight(field.formula, weights_);
    if (!weight) weight.emplace();
    if (!weight->edge || IsLimit(field.usage)) {
        // In both directions: a formula over weights takes a missing limit for 0, which closes the street.
        weight->edge = std::move(values);
        // Empty means that one evaluator serves both directions; GetEdgeValue then does not ask
        // for the direction.
        weight->reverse = {};
    }
    weight->name = field.name;
    weight->type = field.usage == FieldUsage::none ? weight_type::kNone : static_cast<uint32_t>(field.usage);
    // The name must be set by now, as AddEdgeWeight looks for times under it.
    AddEdgeWeight(*std::move(weight));
    return true;
}

bool CNetworkLevelI::AddWeight(std::u16string_view name, FormulaKind kind, std::u16string_view formula) {
    // A weight of this name counts as success whatever its formula is; the new formula is not
    // compared with it.
    return weights_.FindWeight(name) ||
           AddField({.name = std::u16string(name), .formula = std::u16string(formula), .kind = kind});
}

double CNetworkLevelI::GetEdgeValue(uint32_t edge, uint32_t weight) {
    Require(weight < weights_.GetWeightCount(), kXJUnexpected);
    const CNetWeightInfoI& info = weights_.GetWeight(weight);
    Require(info.edge != nullptr, kXJUnexpected);
    // Edges 6 and 7 both ask for street 3. The direction is looked up only if the weight has
    // reverse values.
    return info.GetEvaluator(info.reverse && IsAgainstStreet(edge))(edge / 2);
}

std::vector<double> CNetworkLevelI::GetEdgeValues(std::span<const uint32_t> edges, uint32_t weight) {
    Require(weight < weights_.GetWeightCount(), kXJUnexpected);
    const CNetWeightInfoI& info = weights_.GetWeight(weight);
    Require(info.edge != nullptr, kXJUnexpected);
    std::vector<uint32_t> streets(edges.size());
    std::ranges::transform(edges, streets.begin(), [](uint32_t edge) { return edge / 2; });
    std::vector<double> along(edges.size());
    info.GetEvaluator(false)(streets, along);
    if (!info.reverse) return along;
    std::vector<double> against(edges.size());
    info.GetEvaluator(true)(streets, against);
    std::vector<double> values(edges.size());
    // `values` holds the direction codes at first; each is read once and then overwritten by the
    // result at its place. Edge 7 asks the code of street 3 with 7 % 2 = 1 and takes its number
    // from `against` or `along`.
    edgeFile_.GetValues(streets, CWeightsDataI::kDirection, values);
    for (size_t i = 0; i < edges.size(); ++i)
        values[i] = (DirectionCode(values[i]).IsAgainstStreet(edges[i] % 2) ? against : along)[i];
    return values;
}

std::vector<AngleClass> CNetworkLevelI::GetAngles(std::span<const uint32_t> edges) {
    std::vector<AngleClass> angles(edges.size());
    std::ranges::transform(GetEdgeValues(edges, azimuthWeight_), angles.begin(), GetAngleClass);
    return angles;
}

std::optional<double> CNetworkLevelI::FindValueAt(uint32_t weight, STimeDomain::Element kind,
                                                  uint32_t element, double time) {
    const CNetWeightInfoI& info = weights_.GetWeight(weight);
    const CTDWeightsEvalI& values = kind == STimeDomain::Element::edge ? info.edgeAtTime : info.turnAtTime;
    std::optional<double> value;
    if (!values) return value;
    // Searches ask for many values at the same time.
    if (askedTime_ != time) universalTime_ = CMyDateTime::ToSeconds(askedTime_ = time);
    if (!universalTime_) return value;
    // There are two kinds of failure. If the reading fails, both CMissingData and the report are
    // told. If the range of the answer leaves out the asked time, only the report is, and a value
    // that came along is still returned.
    bool isKnown = false;
    const bool isRead = TryRun([&] {
        const TimeDomainValue answer = values(element, *universalTime_);
        value = answer.value;
        isKnown = answer.range.Contains(*universalTime_);
    });
    if (!isRead) CMissingData::Note();
    if (!isKnown)
        timesReport_.Report(info.name,
                            u"Some of its values at certain times, or their time zones, cannot be read");
    return value;
}

double CNetworkLevelI::GetEdgeValueAt(uint32_t edge, uint32_t weight, double time) {
    Require(weight < weights_.GetWeightCount(), kXJUnexpected);
    const std::optional<double> value = FindValueAt(weight, STimeDomain::Element::edge, edge, time);
    return value ? *value : GetEdgeValue(edge, weight);
}

std::optional<bool> CNetworkLevelI::IsTimed(uint32_t edge, uint32_t weight) const {
    return MayChange(weights_.GetWeight(weight).edgeAtTime, edge);
}

std::optional<bool> CNetworkLevelI::IsTurnTimed(uint32_t turn, uint32_t weight) const {
    return MayChange(weights_.GetWeight(weight).turnAtTime, turn);
}

double CNetworkLevelI::GetTurnValue(uint32_t turn, uint32_t weight) const {
    Require(weight < weights_.GetWeightCount() && weights_.GetWeight(weight).turn, kXJUnexpected);
    return weights_.GetWeight(weight).turn(turn);
}

double CNetworkLevelI::GetTurnValueAt(uint32_t turn, uint32_t weight, double time) {
    Require(weight < weights_.GetWeightCount(), kXJUnexpected);
    const std::optional<double> value = FindValueAt(weight, STimeDomain::Element::turn, turn, time);
    return value ? *value : GetTurnValue(turn, weight);
}

std::optional<double> CNetworkLevelI::GetTimeZoneShift(uint32_t edge) const {
    using Days = std::chrono::duration<double, std::chrono::days::period>;
    std::optional<std::chrono::seconds> shift;
    if (zones_) TryRun([&] { shift = zones_->GetShift(STimeDomain::Element::edge, edge); });
    // As a fraction of a day: 3600 seconds become 1/24, about 0.0417.
    return shift ? std::optional(Days(*shift).count()) : std::nullopt;
}

SEdgeJunctions CNetworkLevelI::GetEdgeJunctions(uint32_t edge) {
    const double block = edgeFile_.GetValue(edge / 2, CWeightsDataI::kBlockID);
    std::optional<SEdgeJunctions> ends;
    // The block comes from the weights file as a double. Testing the range before the cast keeps
    // out negative and too large numbers, and NaN, which fails both comparisons.
    if (block >= 0 && block < topology_.GetFile().GetBlockCount())
        ends = topology_.GetEdgeEnds(static_cast<uint32_t>(block), edge);
    Require(ends.has_value(), kXJUnexpected, {}, u"The junctions at the ends of a street cannot be read");
    return *ends;
}

uint32_t CNetworkLevelI::GetEdgeRecord(uint32_t edge) const {
    const std::optional<uint32_t> record = streets_->PositionToRecordID(edge / 2);
    Require(record.has_value(), kXJUnexpected);
    return *record;
}

uint32_t CNetworkLevelI::GetRecordEdge(uint32_t record, bool isAlong) {
    const std::optional<uint32_t> street = streets_->RecordIDToPosition(record);
    // The table may have lines beyond the streets of the topology, so a position that is found has
    // to be compared with the count as well.
    Require(street && *street < topology_.GetFile().GetEdgeCount(), kXJUnspecified, {},
            u"There is no street of this number");
    // Asks whether the even edge runs against the street. If it does for street 5, along gives
    // edge 11 and against gives 10; if it does not, along gives 10 and against 11.
    return 2 * *street + (GetDirection(*street).IsAgainstStreet(0) == isAlong ? 1 : 0);
}

bool CNetworkLevelI::IsListed(uint32_t street) const {
    const std::optional<SRecordPlace> place = streets_->FindRecord(street);
    return place && streets_->IsBlockValid(place->block);
}

// Called on the lower level, but it also fills lowerMaps_ of the upper one. The lambdas for the
// computed mapper keep references to both levels, so neither may move or go while the mapper is
// used.
void CNetworkLevelI::ConnectTo(CNetworkLevelI& upper, CBlockCache& cache) {
    upper_ = &upper;
    timesAbove_.emplace(upper, *this);
    if (hasExits_) {
        if (const std::optional<std::u16string> path = files_.Find(u".xts"))
            AtPlace(*path, [&] { exits_.emplace(*OpenFileSource(*path)); });
        if (const std::optional<std::u16string> path = files_.Find(u".imc"))
            upperMap_ = AtPlace(*path, [&] {
                return std::make_unique<CInterLevelMapManager>(CCompStream(*path), upper.GetEdgeCount() / 2,
                                                               cache);
            });
        // Searches need both to go up.
        if (exits_ && !upperMap_) ReportMissing(files_, u".imc");
        if (upperMap_ && !exits_) ReportMissing(files_, u".xts");
    }
    const std::optional<std::u16string> path = upper.files_.Find(u".ulc");
    if (!path) {
        // Directions cannot tell then what lies between the ends of a longer street.
        if (GetUpperLevel()) ReportMissing(upper.files_, u".ulc");
        return;
    }
    upper.lowerMaps_ = AtPlace(*path, [&] {
        return OpenLevelMaps(CCompStream(*path), upper.topology_.GetFile(), topology_.GetFile(), cache);
    });
    // The .ulc file may come without a map of edges. It is then computed from the ends of the
    // upper edge and the way up through upperMap_, so .imc has to be opened first. Without
    // upperMap_, `edges` stays null.
    if (!upper.lowerMaps_.edges && upperMap_)
        upper.lowerMaps_.edges = std::make_unique<CULEdgeMapperVrt>(
            [&upper](uint32_t edge) { return upper.GetEdgeJunctions(edge); }, *upper.lowerMaps_.junctions,
            topology_, [this](uint32_t edge) { return upperMap_->MapEdge(edge); });
}

// Can run before ConnectTo as well: parts that a level may lack are tested first, the others exist
// from construction on.
void CNetworkLevelI::ReleaseCaches() {
    topology_.ReleaseCaches();
    edgeFile_.ReleaseCaches();
    if (turnFile_) turnFile_->ReleaseCaches();
    if (turns_) turns_->ReleaseCaches();
    if (timesAbove_) timesAbove_->ReleaseCaches();
    if (upperMap_) upperMap_->ReleaseCaches();
    if (lowerMaps_.junctions) lowerMaps_.junctions->ReleaseCaches();
    if (lowerMaps_.edges) lowerMaps_.edges->ReleaseCaches();
    reader_.ReleaseCaches();
    streets_->ReleaseCaches();
}
