/*
 * Reads the direction of a line at either of its ends, and the turn between two such directions.
 * Both measuring functions count points from the chosen end, so one loop serves for the start and,
 * looking back, for the end.
 */
#include "directions/geometry/angle_attributes.h"

#include "directions/geometry/route_angles.h"
#include "framework/object/error.h"

double MeasureAzimuth(const CDirShapeI& line, ElementEnd end, const CPrjDistance& ground) {
    constexpr double kNearby = 0.1 * kMilesPerMetre;
    if (line.size() < 2) return -1.0;
    const size_t last = line.size() - 1;
    const auto get = [&](size_t i) { return line[end == ElementEnd::from ? i : last - i]; };
    // Passing over a segment below 10 cm needs a third point; a line of two points is measured as
    // it is.
    const std::optional<double> first = ground.Between(get(0), get(1));
    // A first segment of a few centimetres says nothing about the direction.
    for (size_t i = last > 1 && first && *first < kNearby ? 2 : 1; i <= last; ++i)
        if (const std::optional<double> azimuth = ComputeAzimuth(get(0), get(i), ground)) return *azimuth;
    return -1.0;
}

double GetTurn(double back, double ahead, double otherwise) {
    return back == -1.0 || ahead == -1.0 ? otherwise : ComputeTurnAngle(back, ahead);
}

std::optional<double> MeasureDirection(const CDirShapeI& line, ElementEnd end, const CPrjDistance& ground) {
    constexpr double kFirstMiles = 5 * kMilesPerMetre;
    const auto get = [&](size_t i) { return line[end == ElementEnd::from ? i : line.size() - 1 - i]; };
    double miles = 0.0;
    for (size_t i = 1; i < line.size(); ++i) {
        const std::optional<double> step = ground.Between(get(i - 1), get(i));
        RequireFound(step);
        miles += *step;
        // The direction goes to a point of the line itself, not to a place cut at five metres:
        // steps of 2, 2 and 4 metres lead to the third point after the start.
        if (miles >= kFirstMiles) return ComputeAzimuth(get(0), get(i), ground);
    }
    return std::nullopt;
}
