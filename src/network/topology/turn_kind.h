#pragma once

#include <array>
#include <cstdint>
#include <optional>

/// What a turn costs depends on its kind.
enum class TurnKind : uint8_t { straight, left, right, uTurn, unknown };
inline constexpr size_t kTurnKinds = 5;

/// The sector of 30 degrees in which an edge leaves its junction: 1 to 12 counterclockwise, 3 from north to
/// 30 degrees east of it. 0 when the edge has no azimuth there.
using AngleClass = uint8_t;
inline constexpr AngleClass kNoAngle = 0;
inline constexpr AngleClass kAngleClasses = 13;

/// The class of an azimuth in degrees, clockwise from north.
AngleClass GetAngleClass(std::optional<double> azimuth);

namespace turn_kind {

constexpr TurnKind Find(AngleClass from, AngleClass to) {
    if (from == kNoAngle || to == kNoAngle) return TurnKind::unknown;
    const int steps = (to - from + 12) % 12;
    return steps == 0  ? TurnKind::uTurn
           : steps < 5 ? TurnKind::right
           : steps < 8 ? TurnKind::straight
                       : TurnKind::left;
}

inline constexpr auto kTable = [] {
    std::array<std::array<TurnKind, kAngleClasses>, kAngleClasses> table{};
    for (AngleClass from = 0; from < kAngleClasses; ++from)
        for (AngleClass to = 0; to < kAngleClasses; ++to)
            table[from][to] = Find(from, to);
    return table;
}();

}  // namespace turn_kind

/// The turn from an edge that arrives onto one that leaves, by the sectors in which both leave the junction.
inline TurnKind GetTurnKind(AngleClass arriving, AngleClass leaving) {
    return turn_kind::kTable[arriving][leaving];
}
