#pragma once

#include <array>
#include <cstdint>
#include <optional>

/// What a turn costs depends on its kind. A sharp turn onto another street may be a `uTurn`, too: only
/// CSearchStar::IsUTurn tells who turns round.
enum class TurnKind : uint8_t { straight, left, right, uTurn, unknown };

/// The sector of 30 degrees in which an edge leaves its junction: 1 to 12 counterclockwise, 3 from north to
/// 30 degrees east of it. 0 when the edge has no azimuth there.
using AngleClass = uint8_t;
inline constexpr AngleClass kNoAngle = 0;
inline constexpr size_t kAngleClasses = 13;

/// The class of an azimuth in degrees, clockwise from north.
AngleClass GetAngleClass(std::optional<double> azimuth);

/// The kinds of turns by the classes of the edge that arrives and of the one that leaves.
inline constexpr auto kTurnKinds = [] {
    std::array<std::array<TurnKind, kAngleClasses>, kAngleClasses> kinds{};
    for (size_t arriving = 0; arriving < kAngleClasses; ++arriving)
        for (size_t leaving = 0; leaving < kAngleClasses; ++leaving) {
            const size_t sectors = (leaving + 12 - arriving) % 12;
            kinds[arriving][leaving] = arriving == kNoAngle || leaving == kNoAngle ? TurnKind::unknown
                                       : sectors == 0                              ? TurnKind::uTurn
                                       : sectors < 5                               ? TurnKind::right
                                       : sectors < 8                               ? TurnKind::straight
                                                                                   : TurnKind::left;
        }
    return kinds;
}();
