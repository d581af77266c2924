#include "directions/signs/signpost_recognizer.h"

#include <algorithm>
#include <cmath>

namespace {

bool IsSamePlace(double a, double b) {
    return std::abs(a - b) < 1e-6;
}

/// Whether a row covers the end of what is driven of its street.
bool EndsWith(const SStreetStretch& row, const CPathElementI& element) {
    const double end = element.GetToPosition();
    const double driven = end - element.GetFromPosition();
    return (IsSamePlace(end, row.to) && driven * (end - row.from) > 0) ||
           (IsSamePlace(end, row.from) && driven * (end - row.to) > 0);
}

/// Whether a row begins at a place on a driven street, and points in the direction of the drive.
bool GoesOn(const SStreetStretch& row, const CPathElementI& element, double place) {
    const bool isForward = element.GetFromPosition() <= element.GetToPosition();
    return row.IsOn(element.street) && IsSamePlace(row.from, place) &&
           (isForward ? row.from <= row.to : row.to <= row.from);
}

/// Whether a route enters the row's stretch of a street at one of its ends and drives into it.
bool Enters(const CPathElementI& element, const SStreetStretch& row) {
    if (!row.IsOn(element.street)) return false;
    const double start = element.GetFromPosition();
    const bool isBackward = IsSamePlace(start, row.to);
    if (!isBackward && !IsSamePlace(start, row.from)) return false;
    return (element.GetToPosition() - start) * (isBackward ? row.from - row.to : row.to - row.from) > 0;
}

}  // namespace

std::optional<int32_t> CSignpostRecognize::FindSign(const CPathI& path, uint32_t element) {
    const CPathElementI& street = path.elements[element];
    for (const SSignpostRow& row : rows_.FindStreetRows(street.street.number)) {
        if (row.sequence != 1 || !row.stretch.IsOn(street.street) || !EndsWith(row.stretch, street)) continue;
        const bool isFollowed = !isNumberedFromOne_ ? MeetsTarget(path, element, row.sign)
                                : rows_.IsIndexed() ? FollowsStreets(path, element, row.sign)
                                                    : FollowsStretches(path, element, row.sign);
        if (isFollowed) return row.sign;
    }
    return std::nullopt;
}

/// Each row after the first one stands for one element, with which the path must go on.
bool CSignpostRecognize::FollowsStreets(const CPathI& path, uint32_t element, int32_t sign) {
    const auto next = path.elements.begin() + element + 1;
    const auto goesOn = [](const SSignpostRow& row, const CPathElementI& street) {
        return GoesOn(row.stretch, street, street.GetFromPosition());
    };
    if (next == path.elements.end()) return false;
    if (std::ranges::none_of(rows_.FindStreetRows(next->street.number),
                             [&](const SSignpostRow& row) { return row.sign == sign && goesOn(row, *next); }))
        return false;
    if (maxSequence_ <= 2) return true;
    const std::vector<SSignpostRow> rows = rows_.FindSignRows(sign);
    int32_t sequence = 3;
    for (auto street = next + 1; sequence <= static_cast<int32_t>(maxSequence_); ++street, ++sequence) {
        if (street == path.elements.end()) return false;
        const auto isNext = [sequence](const SSignpostRow& row) { return row.sequence == sequence; };
        if (std::ranges::none_of(rows, isNext)) return true;
        if (std::ranges::none_of(
                rows, [&](const SSignpostRow& row) { return isNext(row) && goesOn(row, *street); }))
            return false;
    }
    return true;
}

/// Several rows may lie on one street. The path may end before they do.
bool CSignpostRecognize::FollowsStretches(const CPathI& path, uint32_t element, int32_t sign) {
    auto street = path.elements.begin() + element + 1;
    if (street == path.elements.end()) return false;
    const std::vector<SSignpostRow> rows = rows_.FindSignRows(sign);
    double place = street->GetFromPosition();
    for (int32_t sequence = 2; sequence <= static_cast<int32_t>(maxSequence_); ++sequence) {
        const auto row = std::ranges::find_if(rows, [&](const SSignpostRow& each) {
            return each.sequence == sequence && GoesOn(each.stretch, *street, place);
        });
        if (row == rows.end())
            return sequence > 2 && std::ranges::none_of(rows, [sequence](const SSignpostRow& each) {
                       return each.sequence >= sequence;
                   });
        const double end = street->GetToPosition();
        const bool isForward = street->GetFromPosition() <= end;
        const bool reachesEnd =
            IsSamePlace(row->stretch.to, end) || (isForward ? row->stretch.to > end : row->stretch.to < end);
        if (!reachesEnd) {
            place = row->stretch.to;
            continue;
        }
        if (++street == path.elements.end()) return true;
        place = street->GetFromPosition();
    }
    return true;
}

/// In a table that is numbered from 0, row 0 tells where the sign leads to. The path must come there soon.
bool CSignpostRecognize::MeetsTarget(const CPathI& path, uint32_t element, int32_t sign) {
    constexpr uint32_t kReach = 9;
    const uint32_t end = std::min(element + 1 + kReach, path.GetElementCount());
    const std::span<const CPathElementI> ahead(path.elements.begin() + element + 1,
                                               path.elements.begin() + end);
    return std::ranges::any_of(rows_.FindSignRows(sign), [ahead](const SSignpostRow& row) {
        return row.sequence == 0 && std::ranges::any_of(ahead, [&row](const CPathElementI& street) {
                   return Enters(street, row.stretch);
               });
    });
}
