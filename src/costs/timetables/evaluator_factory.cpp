/*
 * Turns the time domains that a dataset lists into functions that give a weight's number at a
 * universal time. The constructor opens the sources, tables before layered files, and
 * CreateEvaluator goes through them in that order, so a table comes before a file for the same
 * weight and kind of element. The functions that it returns refer to levels and table evaluators
 * that the factory keeps alive. A time is shifted to local time for the lookup, and the range of
 * the answer is shifted back.
 */
#include "costs/timetables/evaluator_factory.h"

#include <algorithm>

#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"

namespace {

/// Lets a table or a level of a file, which may have local times, be asked by universal time.
template <class Values>
CTDWeightsEvalI AskByUniversalTime(Values& values, bool hasLocalTimes, const STimedElements& elements) {
    if (!hasLocalTimes || !elements.zones)
        return [&values](uint32_t element, std::chrono::local_seconds time) {
            return values.Evaluate(element, time);
        };
    // Holds `values` by reference and the zones by pointer, so both must stay in place as long as
    // the function is used.
    return [&values, zones = elements.zones, kind = elements.kind](uint32_t element,
                                                                   std::chrono::local_seconds time) {
        // Asked before the zone: an element without timed rows has no number at any time, whether
        // or not its zone is known. Otherwise it would get the empty range below.
        if (!values.IsTimed(element)) return TimeDomainValue{std::nullopt, kAllTime};
        const std::optional<std::chrono::seconds> shift = zones->GetShift(kind, element);
        if (!shift) return TimeDomainValue{std::nullopt, {time, time}};  // nobody knows its zone
        // With a shift of 3600 s, 12:00 universal time is looked up as 13:00, and a range from
        // 13:00 to 15:00 comes back as 12:00 to 14:00.
        const TimeDomainValue answer = values.Evaluate(element, time + *shift);
        return TimeDomainValue{answer.value, Shift(answer.range, -*shift)};
    };
}

/// Empty when the file does not have the level, or when the level is damaged.
CTDWeightsEvalI CreateFileEvaluator(CRdtReader& file, const STimedElements& elements,
                                    std::u16string_view path) {
    if (elements.level >= file.GetLevelCount()) return {};
    CRdtLevel* level = nullptr;
    // A level that fails to load gives an empty function, so CreateEvaluator goes on to the next
    // source.
    if (!TryOrTell(path, [&] { level = &file.GetLevel(elements.level); })) return {};
    return AskByUniversalTime(*level, file.HasLocalTimes(), elements);
}

}  // namespace

CRtEvaluatorFactory::CRtEvaluatorFactory(const std::vector<STimeDomain>& domains, CBlockCache& cache)
    : cache_(cache) {
    for (const STimeDomain& domain : domains) {
        if (!StrEqualNoCase(GetExtension(domain.path), u".rdc")) continue;
        const auto open = [&] { return std::make_shared<CTDTableReader>(domain.path, domain.attribute); };
        sources_.push_back({domain, AtPlace(domain.path, open), {}});
    }
    for (const STimeDomain& domain : domains) {
        if (!StrEqualNoCase(GetExtension(domain.path), u".rdt")) continue;
        // Weights along and against streets may lie in one file.
        const auto opened = std::ranges::find_if(
            sources_, [&](const Source& source) { return StrEqualNoCase(source.domain.path, domain.path); });
        const auto open = [&] { return std::make_shared<CRdtReader>(CCompStream(domain.path), cache); };
        // Domains with the same path share one reader. `opened->file` is copied into the new
        // Source before push_back can move the vector, after which `opened` must not be used.
        sources_.push_back(
            {domain, {}, opened != sources_.end() ? opened->file : AtPlace(domain.path, open)});
    }
}

CTDWeightsEvalI CRtEvaluatorFactory::CreateEvaluator(std::u16string_view weight,
                                                     const STimedElements& elements) {
    for (Source& source : sources_) {
        if (source.domain.element != elements.kind || !StrEqualNoCase(source.domain.attribute, weight))
            continue;
        // Set before the evaluator is made, so IsRead also counts sources that turn out to have
        // none.
        source.isRead = true;
        CTDWeightsEvalI evaluator = source.table
                                        ? CreateTableEvaluator(source, elements)
                                        : CreateFileEvaluator(*source.file, elements, source.domain.path);
        if (evaluator) return evaluator;
    }
    return {};
}

bool CRtEvaluatorFactory::IsRead(std::u16string_view weight) const {
    return std::ranges::any_of(sources_, [&](const Source& source) {
        return source.isRead && StrEqualNoCase(source.domain.attribute, weight);
    });
}

CTDWeightsEvalI CRtEvaluatorFactory::CreateTableEvaluator(const Source& source,
                                                          const STimedElements& elements) {
    if (!source.table->HasNumbers()) return {};
    const bool isEdge = elements.kind == STimeDomain::Element::edge;
    CWeightsEvalI hasRows;
    // For a weight "Cost" this looks for "Costtdflag". Without such a weight `hasRows` stays
    // empty, and the evaluator asks the table about every element.
    const std::optional<uint32_t> flag = elements.weights.FindWeight(source.domain.attribute + u"tdflag");
    if (flag) {
        const CNetWeightInfoI& info = elements.weights.GetWeight(*flag);
        hasRows = isEdge ? info.edge : info.turn;
    }
    // Functions made earlier hold references to the evaluators in this deque. Adding at its end
    // leaves them valid, which a vector would not do when it grows.
    CTDEvaluator& rows = tableEvaluators_.emplace_back(source.table, elements.level, elements.count, isEdge,
                                                       std::move(hasRows), cache_);
    // The times of a table count as local whenever the level has zones.
    return AskByUniversalTime(rows, true, elements);
}

void CRtEvaluatorFactory::ReleaseCaches() {
    for (CTDEvaluator& rows : tableEvaluators_)
        rows.ReleaseCaches();
    for (const Source& source : sources_) {
        if (source.table) source.table->ReleaseCaches();
        if (source.file) source.file->ReleaseCaches();
    }
}
