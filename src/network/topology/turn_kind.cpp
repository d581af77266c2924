#include "network/topology/turn_kind.h"

#include <cmath>

AngleClass GetAngleClass(std::optional<double> azimuth) {
    if (!azimuth || !std::isfinite(*azimuth)) return kNoAngle;
    int degrees = static_cast<int>(std::fmod(*azimuth, 360));
    if (degrees < 0) degrees += 360;
    return static_cast<AngleClass>((14 - degrees / 30) % 12 + 1);
}
