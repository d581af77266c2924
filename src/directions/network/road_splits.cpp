/*
 * Finds where a route passes a split of the road and gives the split's id to the element that
 * follows it. The table access reads the splits along a path; the evaluator matches them against
 * successive elements when a number is first asked for after Bind. It keeps two results: the ids
 * by element of the path, and the branches of the splits passed, through which streets beside the
 * route find the same id.
 */
#include "directions/network/road_splits.h"

#include <algorithm>
#include <map>
#include <utility>

#include "framework/util/error_report.h"

namespace {

// Indices into kFields. A stretch takes four adjacent columns: the road has 1 to 4, and branch n
// starts at 5 + 4 * n, so the third begins at 13 with Branch2FCID.
enum Field : uint32_t { objectId, road, roadFid, branches = road + 4 };
constexpr const char16_t* kFields[] = {
    u"OBJECTID",     u"EdgeFCID",      u"EdgeFID",      u"EdgeFrmPos",    u"EdgeToPos",   u"Branch0FCID",
    u"Branch0FID",   u"Branch0FrmPos", u"Branch0ToPos", u"Branch1FCID",   u"Branch1FID",  u"Branch1FrmPos",
    u"Branch1ToPos", u"Branch2FCID",   u"Branch2FID",   u"Branch2FrmPos", u"Branch2ToPos"};

/// Whether an element of a route drives a stretch in its direction, and begins or ends exactly where that
/// does.
bool Drives(const CPathElementI& element, const SStreetStretch& stretch) {
    // An element driven from 0.3 to 1.0 fits a stretch from 0.0 to 1.0, as the ends agree, but not
    // one from 1.0 to 0.0, which runs the other way. An element of no length fits either
    // direction.
    if (!stretch.IsOn(element.street)) return false;
    const double from = element.GetFromPosition();
    const double to = element.GetToPosition();
    const bool isSameWay =
        (from <= to && stretch.from < stretch.to) || (from >= to && stretch.from > stretch.to);
    return isSameWay && (from == stretch.from || to == stretch.to);
}

bool DrivesBranch(const CPathElementI& element, const SRoadSplitRecord& split) {
    return std::ranges::any_of(split.branches,
                               [&element](const SStreetStretch& branch) { return Drives(element, branch); });
}

}  // namespace

CRoadSplitsTableAccess::CRoadSplitsTableAccess(std::u16string path, CMyUnkPtr<CCommonDatabaseI> table)
    : path_(std::move(path)), rows_(std::move(table), kFields) {}

std::vector<SRoadSplitRecord> CRoadSplitsTableAccess::ReadRoadSplits(const CPathI& path) {
    std::vector<SRoadSplitRecord> splits;
    const bool areRead = TryOrTell(path_, [&] {
        for (const uint32_t row : rows_.FindAlong(roadFid, path)) {
            SRoadSplitRecord split{.id = rows_.ReadInt32Field(row, objectId),
                                   .road = rows_.ReadStretch(row, road),
                                   .branches = {}};
            for (uint32_t branch = 0; branch < split.branches.size(); ++branch)
                split.branches[branch] = rows_.ReadStretch(row, branches + 4 * branch);
            // Splits are numbered from 1.
            if (split.id != 0) splits.push_back(split);
        }
    });
    // Rows read before a failure are dropped, too, so a path gets either all its splits or none.
    return areRead ? splits : std::vector<SRoadSplitRecord>();
}

void CRoadSplitAttrEvaluator::Bind(const CPathI& path) {
    CPathNumbers::Bind(path);
    // Only marks the results as outdated; the table is read when the first number is needed.
    isPathKnown_ = false;
}

void CRoadSplitAttrEvaluator::Reset() {
    CPathNumbers::Reset();
    splits_->Reset();
}

std::optional<int32_t> CRoadSplitAttrEvaluator::FindNumber(const CPathI& path, uint32_t element) {
    // The flag is set before the search, so that FollowPath runs once per Bind.
    if (!std::exchange(isPathKnown_, true)) FollowPath(path);
    if (element < path.GetElementCount()) return taken_[element];
    // An element beyond the path is a street beside it. It is looked up among the branches passed,
    // first by itself and then by the streets above it, until one fits or there is no upper
    // street.
    for (std::optional<SDirNetElement> street = elements_.GetElement(element); street && !passed_.empty();
         street = findUpper_ ? findUpper_(*street) : std::nullopt) {
        const auto [begin, end] = passed_.equal_range({street->level, street->number});
        const auto branch = std::find_if(begin, end, [&street](const auto& each) {
            return Drives({.street = *street}, each.second.stretch);
        });
        if (branch != end) return branch->second.split;
    }
    return std::nullopt;
}

void CRoadSplitAttrEvaluator::FollowPath(const CPathI& path) {
    passed_.clear();
    taken_ = FindTaken(path);
    if (!path.undivided) return;
    // This search also adds the branches of the undivided path to passed_, so passed_ must be
    // cleared before both searches and not between them.
    const std::vector<std::optional<int32_t>> taken = FindTaken(path.undivided->path);
    // Ids found on the divided path win. If elements 0 and 1 make up undivided element 0, then
    // element 2 may get the id of undivided element 1.
    for (uint32_t element = 1; element < path.GetElementCount(); ++element)
        if (const auto before = path.undivided->FindEnding(element - 1); before && !taken_[element])
            taken_[element] = taken[*before + 1];
}

/// Each split counts once, even if the path comes there again.
std::vector<std::optional<int32_t>> CRoadSplitAttrEvaluator::FindTaken(const CPathI& path) {
    std::vector<std::optional<int32_t>> taken(path.elements.size());
    const std::vector<SRoadSplitRecord> splits = splits_->ReadRoadSplits(path);
    // Holds pointers into `splits`, which must not change while they are in use.
    std::map<std::pair<uint32_t, uint32_t>, std::vector<const SRoadSplitRecord*>> ahead;  // by the road there
    for (const SRoadSplitRecord& split : splits)
        ahead[{split.road.level, split.road.street}].push_back(&split);
    // Starts at 1, since a split needs a road before it: when element 0 drives the road and
    // element 1 a branch, the id goes to taken[1].
    for (size_t element = 1; element < path.elements.size(); ++element) {
        const CPathElementI& before = path.elements[element - 1];
        const auto there = ahead.find({before.street.level, before.street.number});
        if (there == ahead.end()) continue;
        const auto split = std::ranges::find_if(there->second, [&](const SRoadSplitRecord* each) {
            return Drives(before, each->road) && DrivesBranch(path.elements[element], *each);
        });
        if (split == there->second.end()) continue;
        taken[element] = (*split)->id;
        // All branches are kept, not just the one taken, so that the streets not taken can be
        // given the id as well.
        for (const SStreetStretch& branch : (*split)->branches)
            passed_.insert({{branch.level, branch.street}, {branch, (*split)->id}});
        there->second.erase(split);
    }
    return taken;
}
