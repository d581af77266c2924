#include "directions/recognition/conflict_resolver.h"

#include <algorithm>

#include "directions/geometry/route_angles.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

/// A result on its way through the conflicts. `start` and `end` say where conflicts look for it: when another
/// result takes its place, they stay.
struct CConflictResolver::Record {
    explicit Record(CRecognitionResult& found) : result(found), start(found.start), end(found.end) {}

    /// Whether another result begins here, or at least on the last element.
    bool Reaches(const Record& other) const {
        return &other != this && other.result.leg == result.leg && other.start >= start &&
               (other.start.element <= end.element || other.start == end);
    }

    /// Takes in the secondary result, and reaches as far as both did.
    void Extend(const Conflict& conflict, const Record& secondary) {
        end = std::max(secondary.end, end);
        result = {conflict.result.value_or(result.recognizer), start, end, result.leg,
                  MergeData(conflict, std::move(result.data), secondary)};
    }
    /// Becomes what a conflict makes of two results. It lies where the secondary does.
    void Replace(const Conflict& conflict, const Record& primary, const Record& secondary) {
        result = {*conflict.result, secondary.start, secondary.end, secondary.result.leg,
                  MergeData(conflict, primary.result.data, secondary)};
    }
    /// Stays as it is, but its instructions see the start of the secondary result as its end.
    void Restrict(const Record& secondary) {
        result.start = start;
        result.end = end;
        result.data = MergeRecognitionData(std::move(result.data), {});
        result.data.Set(DataKey::restrictedBy, secondary.start.element);
    }

    static CRecognitionData MergeData(const Conflict& conflict, CRecognitionData first,
                                      const Record& secondary) {
        CRecognitionData data =
            MergeRecognitionData(std::move(first), secondary.result.data, conflict.origin);
        if (conflict.origin != CRecognitionData::kOwnGroup)
            data.Set(DataKey::secondStart, secondary.start.element, conflict.origin);
        return data;
    }

    CRecognitionResult& result;
    SPathPosition start;
    SPathPosition end;
    double milesBefore = 0.0;  ///< from the start of the route to `start.element`
    bool isRemoved = false;
};

CConflictResolver::CConflictResolver(const std::vector<CDirConfigConflictI>& conflicts,
                                     const CDirectionsNetworkI& network, CIdentifiersCache& recognizers,
                                     CIdentifiersCache& origins)
    : network_(network), length_(network.GetAttribute(u"LENGTH")) {
    for (const CDirConfigConflictI& conflict : conflicts) {
        const std::optional<uint32_t> primary = recognizers.Find(conflict.primary);
        const std::optional<uint32_t> secondary = recognizers.Find(conflict.secondary);
        if (!primary || !secondary) {
            ReportError(conflict.primary + u" and " + conflict.secondary,
                        u"There is a conflict, but not both of these recognizers");
            continue;
        }
        Conflicts& others = conflicts_[conflict.priority];
        Conflict& added = others.emplace_back(Conflict{
            *primary, *secondary, others.size(), conflict.action, {}, CRecognitionData::kOwnGroup, {}});
        if (!conflict.result.empty()) added.result = recognizers.GetNumber(conflict.result);
        if (!conflict.origin.empty()) added.origin = origins.GetNumber(conflict.origin);
        // Styles write -1 for any distance.
        if (conflict.distanceThreshold != -1.0) added.miles = conflict.distanceThreshold;
    }
    // Conflicts without a positive priority are switched off.
    conflicts_.erase(conflicts_.begin(), conflicts_.upper_bound(0));
    for (auto& [priority, list] : conflicts_)
        std::ranges::sort(list, {}, &Conflict::GetKey);
}

std::vector<CRecognitionResult> CConflictResolver::Resolve(std::vector<CRecognitionResult> results,
                                                           CGenericBrkI& breaker) const {
    std::vector<Record> records(results.begin(), results.end());
    std::vector<double> miles{0.0};  // from the start of the route to each element
    for (Record& record : records) {
        while (miles.size() <= record.start.element) {
            const auto last = static_cast<uint32_t>(miles.size() - 1);
            miles.push_back(miles.back() + network_.GetDouble(last, length_));
        }
        record.milesBefore = miles[record.start.element];
    }
    for (const auto& [priority, conflicts] : conflicts_)
        for (Record& primary : records) {
            if (!std::ranges::binary_search(conflicts, primary.result.recognizer, {}, &Conflict::primary))
                continue;
            breaker.ThrowIfStopped();
            ResolveFor(primary, records, conflicts);
        }
    std::erase_if(results, [&](const CRecognitionResult& result) {
        return records[static_cast<size_t>(&result - results.data())].isRemoved;
    });
    return results;
}

void CConflictResolver::ResolveFor(Record& primary, std::vector<Record>& records,
                                   const Conflicts& conflicts) {
    // Results are sorted by their elements, but not within one. What begins at the end of an element may also
    // be stored with the start of the next one.
    size_t first = static_cast<size_t>(&primary - records.data());
    while (first > 0 && records[first - 1].start.element + 1 >= primary.start.element)
        --first;
    // A result that gets another name meets the others once more under it. Conflicts may rename it to and
    // fro, so each name has one turn.
    std::vector<uint32_t> names{primary.result.recognizer};
    for (size_t i = first; i < records.size() && !primary.isRemoved; ++i) {
        Record& secondary = records[i];
        if (secondary.start.element > primary.end.element + 1) break;
        if (!primary.Reaches(secondary)) continue;
        Meet(primary, secondary, conflicts);
        if (std::ranges::find(names, primary.result.recognizer) != names.end()) continue;
        names.push_back(primary.result.recognizer);
        i = first - 1;
    }
}

void CConflictResolver::Meet(Record& primary, Record& secondary, const Conflicts& conflicts) {
    // A conflict may rename the two, and the new names have conflicts of their own. Only those count that
    // come later in the style.
    for (size_t next = 0; !primary.isRemoved && !secondary.isRemoved;) {
        const std::tuple key(primary.result.recognizer, secondary.result.recognizer, next);
        const auto found = std::ranges::lower_bound(conflicts, key, {}, &Conflict::GetKey);
        if (found == conflicts.end() || found->primary != primary.result.recognizer ||
            found->secondary != secondary.result.recognizer)
            return;
        const Conflict& conflict = *found;
        next = conflict.order + 1;
        if (conflict.miles && IsLonger(secondary.milesBefore - primary.milesBefore, *conflict.miles))
            continue;
        const bool reaches = primary.end >= secondary.start;
        const auto absorb = [&](bool applies) {
            if (!applies) return;
            primary.Extend(conflict, secondary);
            secondary.isRemoved = true;
        };
        const auto replace = [&](Record& replaced) {
            if (!reaches) return;
            if (conflict.result)
                replaced.Replace(conflict, primary, secondary);
            else
                primary.isRemoved = true;
        };
        switch (conflict.action) {
            case ConflictAction::restrictBeginning:
                if (primary.start == secondary.start)
                    secondary.isRemoved = true;
                else if (reaches)
                    primary.Restrict(secondary);
                break;
            case ConflictAction::restrict: secondary.isRemoved = reaches; break;
            case ConflictAction::extend: primary.Extend(conflict, secondary); break;
            case ConflictAction::merge: absorb(reaches); break;
            case ConflictAction::restrictContinuation:
                secondary.isRemoved = secondary.start < primary.end;
                break;
            case ConflictAction::absorb:
                absorb(primary.start <= secondary.start && primary.end >= secondary.end);
                break;
            case ConflictAction::replacePrimary: replace(primary); break;
            case ConflictAction::replaceSecondary: replace(secondary); break;
            case ConflictAction::mergeBeginning: absorb(primary.start == secondary.start); break;
            case ConflictAction::mergeEnding: absorb(primary.end == secondary.start); break;
        }
    }
}
