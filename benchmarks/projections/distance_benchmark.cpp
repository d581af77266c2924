/*
 * Compares CPrjDistance with hand-written formulas for the distance from 4096 random points to one
 * goal, once on a flat map and once along a great circle. Each pair runs through MeasureAll over
 * the same points, so that the two times differ only by the way of measuring.
 */
#include <cmath>
#include <random>
#include <vector>

#include <benchmark/benchmark.h>

#include "projections/coordinate_system.h"
#include "projections/distance.h"

// A search by length asks for the distance to its goal at every edge. Each measure stands beside its bare
// formula, written out with everything about the goal computed beforehand.

namespace {

constexpr SGeoPoint kGoal{-73.9857, 40.7484};

// The fixed seed gives each benchmark the same points. Longitude is drawn before latitude, since
// braces evaluate from left to right.
std::vector<SGeoPoint> Junctions() {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> longitude(-125, -66);
    std::uniform_real_distribution<double> latitude(24, 50);
    std::vector<SGeoPoint> points(4096);
    for (SGeoPoint& point : points)
        point = {longitude(random), latitude(random)};
    return points;
}

template <class Distance>
void MeasureAll(benchmark::State& state, Distance distance) {
    const std::vector<SGeoPoint> points = Junctions();
    for (auto _ : state)
        for (const SGeoPoint& point : points)
            benchmark::DoNotOptimize(distance(point));
    // One iteration measures every point, so the rate is reported per distance, not per pass.
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(points.size()));
}

void MeasureToGoal(benchmark::State& state, const CPrjDistance& distance) {
    const CPrjDistance::Prepared goal = distance.Prepare(kGoal);
    // The goal is prepared once, but each point inside the timed loop, as a search meets it for
    // the first time.
    MeasureAll(state,
               [&](const SGeoPoint& point) { return *distance.Between(distance.Prepare(point), goal); });
}

CMyUnkPtr<CProjectionI> Network() {
    return MakeCounted<CGeographicCS>(*GetDatumRow(kDatumWgs84));
}

void OnMapBareFormula(benchmark::State& state) {
    const EquidistantCylindrical map(*GetSpheroidRow(kWgs1984), 37.5);
    const double xScale = map.MilesPerLongitude();
    const double yScale = map.MilesPerLatitude();
    const double goalX = kGoal.x * xScale;
    const double goalY = kGoal.y * yScale;
    MeasureAll(state, [=](const SGeoPoint& point) {
        const double dx = point.x * xScale - goalX;
        const double dy = point.y * yScale - goalY;
        return std::sqrt(dx * dx + dy * dy);
    });
}
BENCHMARK(OnMapBareFormula);

void OnMap(benchmark::State& state) {
    MeasureToGoal(state, CPrjDistance::OnMap(*Network(), 37.5));
}
BENCHMARK(OnMap);

void GreatCircleBareFormula(benchmark::State& state) {
    const double diameter = 2.0 * GetSpheroidRow(kWgs1984)->semiMajorAxis / kMetresPerMile;
    const double goalX = kGoal.x * kRadiansPerDegree;
    const double goalY = kGoal.y * kRadiansPerDegree;
    const double goalCosine = std::cos(goalY);
    // Haversine formula on a sphere with the semi-major axis as its radius. For a point one degree
    // due north of the goal sineX is 0, asin returns half a degree in radians, and the diameter
    // turns that into an arc of one degree.
    MeasureAll(state, [=](const SGeoPoint& point) {
        const double latitude = point.y * kRadiansPerDegree;
        const double sineY = std::sin((latitude - goalY) * 0.5);
        const double sineX = std::sin((point.x * kRadiansPerDegree - goalX) * 0.5);
        return diameter *
               std::asin(std::sqrt(sineY * sineY + std::cos(latitude) * goalCosine * sineX * sineX));
    });
}
BENCHMARK(GreatCircleBareFormula);

void GreatCircle(benchmark::State& state) {
    MeasureToGoal(state, CPrjDistance::InMiles(*Network()));
}
BENCHMARK(GreatCircle);

}  // namespace
