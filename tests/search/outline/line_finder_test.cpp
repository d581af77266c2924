/*
 * Compares a line finder with a plain measurement of every segment: 300 random lines go into a
 * store, and for 1000 random circles the finder must report as many segments as lie within the
 * radius.
 */
#include "search/outline/line_finder.h"

#include <algorithm>
#include <array>
#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "values/shapes/geometry.h"

namespace {

TEST(LineFinder, FindsAllThatPassesNearby) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> step(-1, 1);
    const auto store = std::make_shared<CDTShapeStore>();
    SDTLines streets{store};
    std::vector<std::array<SGeoPoint, 2>> segments;
    for (int line = 0; line < 300; ++line) {
        // Six of the 300 lines take steps of up to 20 along each axis instead of 1, so some
        // segments are far longer than the rest.
        const double length = line % 50 == 0 ? 20 : 1;  // ferries among streets
        std::vector<SGeoPoint> points{{10 * step(random), 10 * step(random)}};
        for (int i = 0; i < 4; ++i) {
            const SGeoPoint last = points.back();
            points.push_back({last.x + length * step(random), last.y + length * step(random)});
            segments.push_back({last, points.back()});
        }
        streets.numbers.push_back(store->AddLine(points));
    }
    const CDTLineFinder finder(streets);
    for (int i = 0; i < 1000; ++i) {
        const SGeoPoint centre{12 * step(random), 12 * step(random)};
        const double radius = 1 + step(random);
        const auto isNear = [&](SGeoPoint from, SGeoPoint to) {
            return PointSegmentDistance(from, to, centre) <= radius;
        };
        const auto found = finder.FindNear(centre, radius, std::numeric_limits<double>::infinity());
        ptrdiff_t count = 0;
        for (size_t k = 1; k < found.size(); ++k) {
            // The result is a row of points in which isConnected marks the end of a segment that
            // began at the point before. The first point can end none, hence the start at 1.
            if (!found[k].isConnected) continue;
            EXPECT_TRUE(isNear(found[k - 1].place, found[k].place)) << i;
            ++count;
        }
        // As each reported segment was found to be near, a smaller count here means that the
        // finder missed one.
        EXPECT_EQ(count, std::ranges::count_if(
                             segments, [&](const auto& segment) { return isNear(segment[0], segment[1]); }))
            << i;
    }
}

}  // namespace
