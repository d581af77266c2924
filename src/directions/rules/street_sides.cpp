#include "directions/rules/street_sides.h"

#include <algorithm>
#include <array>

using Side = CDirStopI::Side;
using Turn = SStreetSideRecord::Turn;

std::vector<Side> ChooseStreetSides(std::span<const SStreetSideRecord> streets) {
    if (streets.empty()) return {};
    // The least cost of reaching the current street on its left side, and on its right side. For both,
    // `comesFromRight` keeps whether the cheapest way uses the right side of the street before.
    constexpr int64_t kNever = int64_t{1} << 60;
    int64_t left = 0;
    int64_t right = 0;
    std::vector<std::array<bool, 2>> comesFromRight;
    for (const auto& [roads, turn, wanted] : streets.first(streets.size() - 1)) {
        if (wanted == Side::right) left = kNever;
        if (wanted == Side::left) right = kNever;
        // Each road to cross costs 2, and the outer side of a turn costs 1 more than the inner one. Changing
        // sides costs one crossing more than the better side.
        int64_t stayLeft = 2 * int64_t{roads.left} + (turn == Turn::right ? 2 : 1);
        int64_t stayRight = 2 * int64_t{roads.right} + (turn == Turn::left ? 2 : 1);
        int64_t change = std::min(stayLeft, stayRight) + 2;
        if (turn == Turn::back) stayLeft = stayRight = change = 3;

        comesFromRight.push_back({right + change <= left + stayLeft, right + stayRight <= left + change});
        const int64_t toLeft = std::min(right + change, left + stayLeft);
        right = std::min(right + stayRight, left + change);
        left = toLeft;
    }

    std::vector<Side> sides(streets.size(), Side::right);
    if (streets.back().wanted == Side::left) sides.back() = Side::left;
    for (size_t i = comesFromRight.size(); i-- > 0;)
        if (!comesFromRight[i][sides[i + 1] == Side::right]) sides[i] = Side::left;
    return sides;
}

namespace {

Turn GetTurn(std::optional<double> angle) {
    const auto degrees = static_cast<int32_t>(angle.value_or(0.0));
    if (degrees == 180) return Turn::back;
    if (degrees <= 15 || degrees >= 345) return Turn::none;
    return degrees < 180 ? Turn::right : Turn::left;
}

}  // namespace

void CStreetSideCalcIm::Compute(const CPathI& path) {
    const uint32_t count = path.GetElementCount();
    records_.assign(count, {});
    for (uint32_t i = 0; i < count; ++i) {
        SStreetSideRecord& record = records_[i];
        const uint32_t leg = path.elements[i].leg;
        const bool isLast = i + 1 == count;
        if (i == 0 || path.elements[i - 1].leg != leg)
            record.wanted = path.stops[leg].side;
        else if (isLast)
            record.wanted = path.stops[leg + 1].side;
        if (isLast) break;
        record.turn = GetTurn(azimuths_.GetTurnBetween(i, i + 1));
        if (path.elements[i].street.to == 1.0) record.roads = roads_.Count(i, i + 1);
    }
    sides_ = ChooseStreetSides(records_);
}
