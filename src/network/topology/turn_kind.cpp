/*
 * Sorts azimuths into twelve sectors of 30 degrees.
 */
#include "network/topology/turn_kind.h"

#include <cmath>

AngleClass GetAngleClass(std::optional<double> azimuth) {
    if (!azimuth || !std::isfinite(*azimuth)) return kNoAngle;
    // Hardly any azimuth needs the slow fmod.
    int degrees = static_cast<int>(std::abs(*azimuth) < 360 ? *azimuth : std::fmod(*azimuth, 360));
    if (degrees < 0) degrees += 360;
    // 45 degrees gives (14 - 1) % 12 + 1 = 2.
    return static_cast<AngleClass>((14 - degrees / 30) % 12 + 1);
}
