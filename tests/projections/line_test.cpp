/*
 * Checks cutting and locating along a polyline by fraction of its length, both through
 * CMeasuredLine, which takes one or more parts, and through CutLine and FindPlace, which take a
 * single one. Measure feeds the parts into a line object, and tables of cases then expect the same
 * points from both ways. The last test has no table: it cuts random lines from either end and
 * compares lengths and end points.
 */
#include "projections/line.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

#include "support/print_point.h"

namespace {

using Points = std::vector<SGeoPoint>;

constexpr CPrjDistance kPlane{};

CMeasuredLine Measure(const std::vector<Points>& parts) {
    CMeasuredLine line(kPlane);
    for (const Points& part : parts)
        line.AddPart(part);
    return line;
}

TEST(Line, CutsBetweenFractions) {
    const std::vector<Points> corner{{{0, 0}, {1, 0}, {1, 1}}};
    const std::vector<Points> repeated{{{0, 0}, {0, 0}, {1, 0}, {1, 0}, {2, 0}, {2, 0}}};
    // The space between two parts has no length. This line measures 2, not 6, so the fraction 0.5
    // is both the end of the first part and the start of the second.
    const std::vector<Points> gap{{{0, 0}, {1, 0}}, {{5, 0}, {6, 0}}};
    const std::vector<Points> place{{{2, 3}, {2, 3}, {2, 3}}};
    // The corner line is 2 long, so 0.25 to 0.75 covers 0.5 to 1.5 and keeps the corner point
    // between the two cut ends. An end within rounding of a corner must not add a second point
    // beside it.
    const struct {
        const char* name;
        const std::vector<Points>& line;
        double from;
        double to;
        Points part;
    } cases[]{
        {"around a corner", corner, 0.25, 0.75, {{0.5, 0}, {1, 0}, {1, 0.5}}},
        {"from a corner", corner, 0.5, 1, {{1, 0}, {1, 1}}},
        {"to a corner", corner, 0, 0.5, {{0, 0}, {1, 0}}},
        {"nearly to a corner", corner, 0, 0.5 - 1e-16, {{0, 0}, {1, 0}}},
        {"one place", corner, 0.25, 0.25, {{0.5, 0}, {0.5, 0}}},
        {"backwards", corner, 0.75, 0.25, {{1, 0.5}, {0.5, 0}}},
        {"more than there is", corner, -1, 2, corner[0]},
        {"from repeated points", repeated, 0, 0.25, {{0, 0}, {0.5, 0}}},
        {"between repeated points", repeated, 0.5, 1, {{1, 0}, {2, 0}}},
        {"over repeated points", repeated, 0.25, 0.75, {{0.5, 0}, {1, 0}, {1, 0}, {1.5, 0}}},
        {"to a gap", gap, 0.25, 0.5, {{0.5, 0}, {1, 0}}},
        {"from a gap", gap, 0.5, 0.75, {{5, 0}, {5.5, 0}}},
        {"over a gap", gap, 0.25, 0.75, {{0.5, 0}, {1, 0}, {5, 0}, {5.5, 0}}},
        {"no length", place, 0.25, 0.75, {{2, 3}, {2, 3}}},
    };
    for (const auto& [name, line, from, to, part] : cases) {
        EXPECT_EQ(Measure(line).Cut(from, to), part) << name;
        // CutLine takes one part, so the cases with a gap end here.
        if (line.size() > 1) continue;
        EXPECT_EQ(CutLine(line[0], from, to, kPlane), part) << name;
    }
    EXPECT_EQ(CutLine(repeated[0], 0, 1, kPlane), repeated[0]) << "a whole line stays as it is";
}

TEST(Line, FindsPlaces) {
    const Points line{{0, 0}, {0, 0}, {1, 0}, {1, 0}, {1, 1}};
    // The index next belongs to the point that ends the segment with the place: 0.5 gives 2, the
    // first of the two points at (1, 0), and 0.75 gives 4.
    const struct {
        double fraction;
        SGeoPoint point;
        size_t next;
    } cases[]{{-1, {0, 0}, 2},     {0, {0, 0}, 2}, {0.25, {0.5, 0}, 2}, {0.5, {1, 0}, 2},
              {0.75, {1, 0.5}, 4}, {1, {1, 1}, 4}, {2, {1, 1}, 4}};
    for (const auto& [fraction, point, next] : cases) {
        for (const CMeasuredLine::SPlace& place :
             {Measure({line}).GetPlace(fraction), FindPlace(line, fraction, kPlane)}) {
            EXPECT_EQ(place.point, point) << fraction;
            EXPECT_EQ(place.next, next) << fraction;
            EXPECT_EQ(Measure({line}).GetFraction(place), std::clamp(fraction, 0.0, 1.0));
        }
    }
    EXPECT_EQ(FindPlace(Points{{2, 3}}, 0.5, kPlane).point, (SGeoPoint{2, 3}));
}

TEST(Line, HasTheSamePartsFromItsOtherEnd) {
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        std::mt19937 random(seed);
        const auto draw = [&random] { return static_cast<double>(random() % 9); };
        Points line(2 + random() % 5);
        for (SGeoPoint& point : line)
            point = {draw(), draw()};
        const double length = kPlane.Along(line).value();
        // The initializer list form of minmax returns values; the form with two arguments would
        // leave references to dead temporaries.
        const auto [from, to] = std::minmax({draw() / 8, draw() / 8});

        const Points part = CutLine(line, from, to, kPlane);
        EXPECT_NEAR(kPlane.Along(part).value(), (to - from) * length, 1e-9) << "seed " << seed;
        // Seen from the other end, from..to becomes 1 - to..1 - from, so the front of one cut
        // meets the back of the other.
        std::ranges::reverse(line);
        const Points back = CutLine(line, 1 - to, 1 - from, kPlane);
        EXPECT_NEAR(kPlane.Between(part.front(), back.back()).value(), 0, 1e-9) << "seed " << seed;
        EXPECT_NEAR(kPlane.Between(part.back(), back.front()).value(), 0, 1e-9) << "seed " << seed;
    }
}

}  // namespace
