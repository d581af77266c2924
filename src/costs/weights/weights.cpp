/*
 * Keeps the weights of a network by name and derives some from others. What is added under a known
 * name mostly fills gaps, so the earlier source wins. Direction must be there before AddOneWay,
 * and before a pair with evaluators for times is joined. BindEnds copies evaluators, so it has to
 * come after both ends are complete, AddMeasured included.
 */
#include "costs/weights/weights.h"

#include <cmath>

#include "framework/object/error.h"

namespace {

/// 1 when a street may not be driven along, or against it.
double IsClosed(DirectionCode code, bool against) {
    // Picks which of the directions 0 and 1 is meant. If direction 0 runs against the street and
    // the way along it is asked for, direction 1 is tested.
    return code.IsOpen(code.IsAgainstStreet(0) == against ? 0 : 1) ? 0.0 : 1.0;
}

}  // namespace

std::optional<uint32_t> CNetWeightsCollectionI::FindWeight(std::u16string_view name) const {
    // Case does not count, so "time" finds "Time". The first match wins.
    for (uint32_t index = 0; index < weights_.size(); ++index)
        if (StrEqualNoCase(weights_[index].name, name)) return index;
    return std::nullopt;
}

CNetWeightInfoI* CNetWeightsCollectionI::Find(std::u16string_view name) {
    const std::optional<uint32_t> index = FindWeight(name);
    return index ? &weights_[*index] : nullptr;
}

void CNetWeightsCollectionI::AddEdgeWeight(CNetWeightInfoI weight) {
    CNetWeightInfoI* known = Find(weight.name);
    // The known weight keeps its edge evaluator, type and default; the new one only adds what is
    // missing.
    if (known) {
        if (!known->reverse) known->reverse = std::move(weight.reverse);
        if (!known->edgeAtTime) known->edgeAtTime = std::move(weight.edgeAtTime);
    } else {
        known = &weights_.emplace_back(std::move(weight));
    }
    // JoinPair gets a copy because it may add a weight, which can move the one that `known` points
    // to.
    if (known->type & weight_type::kDirectional) JoinPair(CNetWeightInfoI(*known));
}

void CNetWeightsCollectionI::AddMeasured(std::u16string_view name, CWeightsEvalI measured) {
    CNetWeightInfoI* const known = Find(name);
    if (!known) return AddEdgeWeight({.name = std::u16string(name), .edge = std::move(measured)});
    // The stored numbers are fetched for all streets at once, then only gaps are measured. With 5
    // and NaN stored, just the second street is measured; if that gives NaN too, it stays.
    known->edge = [stored = std::move(known->edge), measured = std::move(measured)](
                      std::span<const uint32_t> streets, std::span<double> numbers) {
        stored(streets, numbers);
        for (size_t i = 0; i < streets.size(); ++i)
            if (std::isnan(numbers[i])) numbers[i] = measured(streets[i]);
    };
}

void CNetWeightsCollectionI::AddTurnWeight(CNetWeightInfoI weight) {
    if (CNetWeightInfoI* known = Find(weight.name)) {
        // An evaluator for turns is taken over only between weights of the same type, one for
        // times regardless of it.
        if (!known->turn && known->type == weight.type) known->turn = std::move(weight.turn);
        if (!known->turnAtTime) known->turnAtTime = std::move(weight.turnAtTime);
    } else {
        weights_.push_back(std::move(weight));
    }
}

void CNetWeightsCollectionI::JoinPair(const CNetWeightInfoI& half) {
    constexpr size_t kPrefix = 3;
    // A name that is nothing but the prefix would leave an empty name for the whole.
    if (half.name.size() <= kPrefix) return;
    const std::u16string name = half.name.substr(kPrefix);
    // The first half of a pair ends here; the second one completes it. FT_Cost and TF_Cost make
    // Cost.
    if (!Find(u"FT_" + name) || !Find(u"TF_" + name)) return;
    // The exclusive or clears the directional bit, which is set in each half that AddEdgeWeight
    // passes.
    if (!Find(name))
        weights_.push_back({.name = name,
                            .type = half.type ^ weight_type::kDirectional,
                            .isOnByDefault = half.isOnByDefault});
    // These references are taken only now, since adding the whole may have moved the halves.
    CNetWeightInfoI& whole = *Find(name);
    const CNetWeightInfoI& along = *Find(u"FT_" + name);
    const CNetWeightInfoI& against = *Find(u"TF_" + name);
    // Unlike elsewhere, the pair replaces evaluators that the whole already had.
    whole.edge = along.edge;
    whole.reverse = against.edge;
    if (!along.edgeAtTime || !against.edgeAtTime) return;
    const CNetWeightInfoI* direction = Find(u"Direction");
    RequireFound(direction && direction->edge);
    whole.edgeAtTime = [codes = direction->edge, alongAtTime = along.edgeAtTime,
                        againstAtTime = against.edgeAtTime](uint32_t edge, std::chrono::local_seconds time) {
        // An edge number holds the street and one of its two directions: edge 15 is street 7,
        // direction 1.
        const bool isAgainst = DirectionCode(codes(edge / 2)).IsAgainstStreet(edge % 2);
        return (isAgainst ? againstAtTime : alongAtTime)(edge, time);
    };
}

void CNetWeightsCollectionI::AddOneWay(bool isOnByDefault, CTDWeightsEvalI codesAtTime) {
    const CNetWeightInfoI* direction = Find(u"Direction");
    RequireFound(direction && direction->edge);
    const CWeightsEvalI codes = direction->edge;
    const auto isClosed = [codes](bool against) {
        return [codes, against](std::span<const uint32_t> streets, std::span<double> numbers) {
            // The codes are written to the output first and then replaced there by 0 or 1.
            codes(streets, numbers);
            for (double& number : numbers)
                number = IsClosed(DirectionCode(number), against);
        };
    };
    CNetWeightInfoI weight{.name = u"OneWay",
                           .type = weight_type::kRestriction,
                           .isOnByDefault = isOnByDefault,
                           .edge = isClosed(false),
                           .reverse = isClosed(true)};
    if (codesAtTime)
        weight.edgeAtTime = [codes, codesAtTime](uint32_t edge, std::chrono::local_seconds time) {
            TimeDomainValue answer = codesAtTime(edge, time);
            // The permanent code tells which way the edge runs; the code at that time only decides
            // whether this way is closed.
            const bool against = DirectionCode(codes(edge / 2)).IsAgainstStreet(edge % 2);
            // An answer without a value is passed on as it is.
            if (answer.value) answer.value = IsClosed(DirectionCode(*answer.value), against);
            return answer;
        };
    weights_.push_back(std::move(weight));
}

void CNetWeightsCollectionI::BindEnds() {
    for (const std::u16string_view name : {u"X", u"Y", u"Azimuth", u"Sector", u"StaticValency"}) {
        CNetWeightInfoI* from = Find(std::u16string(u"From").append(name));
        CNetWeightInfoI* to = Find(std::u16string(u"To").append(name));
        if (!from || !to || !from->edge || !to->edge) continue;
        // Against the street its ends change places: with FromX 1 and ToX 4, FromX is 4 in reverse
        // and ToX is 1.
        from->reverse = to->edge;
        to->reverse = from->edge;
    }
}
