/*
 * Checks that a line can be cut between two fractions of its length. Chosen cases cover corners,
 * repeated points and lines without length, and random ones compare a cut with the same cut made
 * from the line's other end. Distances are those of a flat plane, so expected points can be worked
 * out by hand.
 */
#include "directions/geometry/line.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

#include "support/print_point.h"

namespace {

constexpr CPrjDistance kPlane{};

TEST(Line, CutsBetweenFractions) {
    const CDirShapeI line{{0, 0}, {1, 0}, {1, 1}};
    const CDirShapeI place{{2, 3}, {2, 3}, {2, 3}};
    const CDirShapeI withRepeatedPoint{{0, 0}, {1, 0}, {1, 0}, {2, 0}};
    const struct {
        CDirShapeI line;
        double from;
        double to;
        CDirShapeI part;
    } cases[]{
        {line, 0, 1, line},
        {line, 0.25, 0.75, {{0.5, 0}, {1, 0}, {1, 0.5}}},
        {line, 0.5, 1, {{1, 0}, {1, 1}}},
        {line, 0, 0.5, {{0, 0}, {1, 0}}},
        {line, 0.25, 0.25, {{0.5, 0}, {0.5, 0}}},
        {place, 0.25, 0.75, {{2, 3}, {2, 3}}},
        {withRepeatedPoint, 0.25, 0.5, {{0.5, 0}, {1, 0}}},
    };
    // A part has at least two points, even if both are the same.
    for (const auto& [whole, from, to, part] : cases)
        EXPECT_EQ(CutLine(whole, from, to, kPlane), part) << from << " to " << to;
    EXPECT_EQ(GetPointAt(line, 0.75, kPlane), (SGeoPoint{1, 0.5}));
}

TEST(Line, HasTheSamePartsFromItsOtherEnd) {
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        std::mt19937 random(seed);
        // Whole numbers from 0 to 8 make repeated points and lines that return on themselves
        // likely. Divided by 8 they give fractions that include both ends.
        const auto draw = [&random] { return static_cast<double>(random() % 9); };
        CDirShapeI line(2 + random() % 5);
        for (SGeoPoint& point : line)
            point = {draw(), draw()};
        const double length = kPlane.Along(line).value();
        const auto [from, to] = std::minmax({draw() / 8, draw() / 8});

        const CDirShapeI part = CutLine(line, from, to, kPlane);
        EXPECT_NEAR(kPlane.Along(part).value(), (to - from) * length, 1e-9) << "seed " << seed;
        std::ranges::reverse(line);
        // Seen from the other end, the fractions change places and count from 1, and so the first
        // point of one part is the last of the other.
        const CDirShapeI back = CutLine(line, 1 - to, 1 - from, kPlane);
        EXPECT_NEAR(kPlane.Between(part.front(), back.back()).value(), 0, 1e-9) << "seed " << seed;
        EXPECT_NEAR(kPlane.Between(part.back(), back.front()).value(), 0, 1e-9) << "seed " << seed;
    }
}

}  // namespace
