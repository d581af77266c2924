/*
 * Checks the outlines drawn around streets, and the joining of two such outlines, in two ways.
 * Small cases compare the ring, rounded to tenths, with a text of its points, which also fixes
 * where it begins and which way it runs. Randomly grown streets check what has to hold for any
 * shape: no point of a street lies outside, and the ring does not cross itself. A ring is a list
 * of points whose last one is joined to the first without repeating it, so the helpers wrap their
 * indices round.
 */
#include "search/outline/zone_outline.h"

#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "platform/exceptions.h"
#include "search/outline/joined_outline.h"
#include "support/print_point.h"
#include "values/shapes/geometry.h"

namespace {

using Line = std::vector<SGeoPoint>;

// The outline is computed from numbers of lines in a store. Each call fills a store of its own, so
// nothing passes from one outline to the next.
std::vector<SGeoPoint> OutlineOf(const std::vector<Line>& streets, SGeoPoint start,
                                 uint32_t sectorCount = kUsualSectorCount) {
    const auto store = std::make_shared<CDTShapeStore>();
    SDTLines lines{store};
    for (const Line& street : streets)
        lines.numbers.push_back(store->AddLine(street));
    XJ::CProgressIndI progress;
    CW32UICntxNull quiet;
    return ComputeZoneOutline(lines, start, sectorCount, progress, quiet.GetBreaker());
}

/// Rounded to tenths.
std::string Show(const std::vector<SGeoPoint>& ring) {
    // Adding 0.0 turns a negative zero into a positive one. Otherwise -0.04 would be shown as -0
    // and not match an expected 0.
    const auto tenths = [](double value) { return std::round(value * 10.0) / 10.0 + 0.0; };
    std::ostringstream shown;
    for (const SGeoPoint& point : ring)
        shown << '(' << tenths(point.x) << ' ' << tenths(point.y) << ')';
    return shown.str();
}

/// The streets around square blocks of length 1, as far as `hasBlock` (column, row).
template <class HasBlock>
std::vector<Line> Blocks(int size, HasBlock hasBlock) {
    // Each block brings its own closed line of five points, so a side between two blocks is there
    // twice.
    std::vector<Line> streets;
    for (double x = 0; x < size; ++x)
        for (double y = 0; y < size; ++y)
            if (hasBlock(x, y)) streets.push_back({{x, y}, {x + 1, y}, {x + 1, y + 1}, {x, y + 1}, {x, y}});
    return streets;
}

TEST(ZoneOutline, FollowsTheStreets) {
    const std::vector<Line> square = Blocks(4, [](double, double) { return true; });
    // Leaves out the four blocks whose column and row are both 4 or 5, which cuts the upper right
    // corner from a town of 6 by 6.
    const std::vector<Line> withoutCorner = Blocks(6, [](double x, double y) { return x < 4 || y < 4; });
    const std::vector<Line> street{{{0, 0}, {10, 0}}};
    const std::vector<Line> bend{{{0, 0}, {10, 0}, {10, 10}}};
    // The points run clockwise with y upwards. The full square is reduced to its four corners from
    // either start. A single street encloses no area, so its outline goes out to each end and back
    // through the start; points that differ by less than the rounding look repeated.
    const struct {
        const char* name;
        std::vector<Line> streets;
        SGeoPoint start;
        const char* outline;
    } cases[] = {
        {"a corner between two sectors", square, {2, 2}, "(4 4)(4 0)(0 0)(0 4)"},
        {"start aside", square, {1, 3}, "(4 4)(4 0)(0 0)(0 4)"},
        {"a quarter without streets",
         withoutCorner,
         {2, 2},
         "(4 6)(4 4.4)(4 4.3)(4 4.1)(4.1 4)(4.3 4)(4.4 4)(6 4)(6 0)(0 0)(0 6)"},
        {"a straight street is thin", street, {5, 0}, "(5 0)(10 0)(5 0)(5 0)(0 0)(5 0)"},
        {"start at a dead end",
         bend,
         {0, 0},
         "(0 0)(1.4 0.8)(7.5 0.8)(9.3 1.4)(9.3 8.6)(10 10)(10 0)(0 0)(0 0)(0 0)"},
        {"a spike between two ends stays out",
         {{{5, 5}, {6, 3}}, {{5, 5}, {3, 1}}, {{5, 5}, {3, 2}}},
         {5, 5},
         "(5 5)(5 5)(6 3)(5 5)(3 1)(3 1.1)(3.3 1.7)(3 2)(5 5)(5 5)"},
        {"nothing reached", {}, {0, 0}, ""},
        {"no length reached", {{{3, 3}, {3, 3}}}, {3, 3}, ""},
    };
    for (const auto& [name, streets, start, outline] : cases)
        EXPECT_EQ(Show(OutlineOf(streets, start)), outline) << name;
}

TEST(ZoneOutline, UsesTheUsualSectorsForCountsOutOfRange) {
    const std::vector<Line> bend{{{0, 0}, {10, 0}, {10, 10}}};
    const std::vector<SGeoPoint> usual = OutlineOf(bend, {5, 0});
    // 2 and 1001 lie just outside the accepted range and fall back to the usual count, while 3 and
    // 1000 are its ends and are used as given. The bend is a shape on which these counts give
    // different rings.
    EXPECT_EQ(OutlineOf(bend, {5, 0}, 2), usual);
    EXPECT_EQ(OutlineOf(bend, {5, 0}, 1001), usual);
    EXPECT_NE(OutlineOf(bend, {5, 0}, 3), usual);
    EXPECT_NE(OutlineOf(bend, {5, 0}, 1000), usual);
}

/// Connected streets, as they grew from their first point without any plan.
std::vector<Line> GrowStreets(uint32_t seed) {
    std::mt19937 random(seed);
    const auto below = [&](size_t count) { return static_cast<int>(random() % count); };
    // Every third seed keeps all places exactly on the grid, so that streets lie along one line or
    // on top of each other. The other seeds shift each place by up to 0.1 along each axis.
    const double disorder = seed % 3 == 0 ? 0.0 : 0.1;
    const auto near = [&](double x, double y) {
        std::uniform_real_distribution<double> shift(-disorder, disorder);
        return SGeoPoint{x + shift(random), y + shift(random)};
    };

    struct Junction {
        int x, y;
        SGeoPoint place;
    };
    std::vector<Junction> junctions{{0, 0, near(0, 0)}};
    std::vector<Line> streets;
    for (int count = 1 + below(200); count > 0; --count) {
        // Each street sets out from a junction that is already there. Hence the first one begins
        // at junctions[0], and any number of streets taken from the front of the list is connected
        // too.
        const Junction from = junctions[random() % junctions.size()];
        const int way = 1 - 2 * below(2);
        const bool isAlongX = below(2) == 0;
        Junction to{from.x + (isAlongX ? way : 0), from.y + (isAlongX ? 0 : way), {}};
        const auto known = std::ranges::find_if(
            junctions, [&](const Junction& junction) { return junction.x == to.x && junction.y == to.y; });
        // A grid point met again keeps its first, shifted place, so that streets meet exactly.
        // Such a street closes a loop or runs beside an earlier one.
        to.place = known == junctions.end() ? near(to.x, to.y) : known->place;
        if (known == junctions.end()) junctions.push_back(to);
        streets.push_back({from.place, near((from.x + to.x) / 2.0, (from.y + to.y) / 2.0), to.place});
    }
    return streets;
}

double DistanceTo(const std::vector<SGeoPoint>& ring, SGeoPoint point) {
    double distance = std::numeric_limits<double>::infinity();
    // The modulo adds the edge from the last point back to the first. An empty ring is infinitely
    // far from everything, so it cannot pass for a good outline.
    for (size_t i = 0; i < ring.size(); ++i)
        distance = std::min(distance, PointSegmentDistance(ring[i], ring[(i + 1) % ring.size()], point));
    return distance;
}

/// The largest distance from a ring to a point outside of it.
double FarthestOutside(const std::vector<SGeoPoint>& ring, const std::vector<Line>& streets) {
    double farthest = 0.0;
    for (const Line& street : streets)
        for (const SGeoPoint& point : street) {
            // Points on the ring count as held. One that rounding puts just outside adds a tiny
            // distance, so callers compare with a small bound and not with zero.
            if (PointInRing({.withBoundary = true}, ring, point)) continue;
            farthest = std::max(farthest, DistanceTo(ring, point));
        }
    return farthest;
}

bool CrossesItself(const std::vector<SGeoPoint>& ring) {
    // Edges that share a point are left out: j starts two further on, and the test of next skips
    // the closing edge against the first. In a ring of four, edge 3 ends at point 0, where edge 0
    // begins. Writing i + 2 on the left keeps the unsigned size from wrapping for very short
    // rings.
    for (size_t i = 0; i + 2 < ring.size(); ++i)
        for (size_t j = i + 2; j < ring.size(); ++j) {
            const size_t next = (j + 1) % ring.size();
            if (next != i && SegmentsCross(ring[i], ring[i + 1], ring[j], ring[next])) return true;
        }
    return false;
}

TEST(ZoneOutline, HoldsAllStreetsWithoutCrossingItself) {
    constexpr double kNothing = 1e-4;  // of the length of a street
    const uint32_t sectorCounts[] = {kUsualSectorCount, 5, 8, 200};
    for (uint32_t seed = 1; seed <= 300; ++seed) {
        const std::vector<Line> streets = GrowStreets(seed);
        // The sector count goes by seed % 4 and the disorder by seed % 3, so among 300 seeds each
        // count meets 25 exact grids and 50 shifted ones.
        const std::vector<SGeoPoint> ring = OutlineOf(streets, streets[0][0], sectorCounts[seed % 4]);
        ASSERT_GE(ring.size(), 3U) << "seed " << seed;
        EXPECT_LT(FarthestOutside(ring, streets), kNothing) << "seed " << seed;
        EXPECT_FALSE(CrossesItself(ring)) << "seed " << seed;
    }
}

/// The largest distance from a ring to a point within it.
double FarthestInside(const std::vector<SGeoPoint>& ring, const std::vector<SGeoPoint>& points) {
    double farthest = 0.0;
    for (const SGeoPoint& point : points)
        if (PointInRing({}, ring, point)) farthest = std::max(farthest, DistanceTo(ring, point));
    return farthest;
}

TEST(JoinedOutline, TakesInWhatSticksOut) {
    const std::vector<SGeoPoint> square{{0, 0}, {0, 4}, {4, 4}, {4, 0}};
    // What sticks out to the right cuts the side x = 4, and the cuts become new points, such as (4
    // 1) and (4 3). The points at x = 1 lie within the square and vanish. A street has no width,
    // so both its cuts are at (4 2).
    const struct {
        const char* name;
        std::vector<SGeoPoint> other;
        const char* joined;
    } cases[] = {
        {"nothing", {{1, 1}, {1, 3}, {3, 3}, {3, 1}}, "(4 4)(4 0)(0 0)(0 4)"},
        {"the same", square, "(4 4)(4 0)(0 0)(0 4)"},
        {"a part", {{1, 1}, {1, 3}, {6, 3}, {6, 1}}, "(6 3)(6 1)(4 1)(4 0)(0 0)(0 4)(4 4)(4 3)"},
        {"a part along the same side",
         {{1, 0}, {1, 3}, {6, 3}, {6, 0}},
         "(6 3)(6 0)(1 0)(0 0)(0 4)(4 4)(4 3)"},
        {"a street", {{1, 2}, {6, 2}}, "(6 2)(4 2)(4 0)(0 0)(0 4)(4 4)(4 2)"},
        {"too small to see", {{1, 1}, {1, 1 + 1e-9}, {1 + 1e-9, 1}}, "(4 4)(4 0)(0 0)(0 4)"},
    };
    for (const auto& [name, other, joined] : cases)
        EXPECT_EQ(Show(JoinOutlines(square, other, {1, 1})), joined) << name;
}

TEST(JoinedOutline, GoesAroundBothOutlinesAndNothingElse) {
    constexpr double kNothing = 1e-6;  // of the length of a street
    for (uint32_t seed = 1; seed <= 300; ++seed) {
        const std::vector<Line> streets = GrowStreets(seed);
        const SGeoPoint start = streets[0][0];
        const std::vector<SGeoPoint> larger = OutlineOf(streets, start);
        // Takes the first streets, one more than half of them: 101 of 200, and the only one of 1.
        // They are connected and contain the start, so both outlines belong to the same place.
        const std::vector<SGeoPoint> smaller = OutlineOf(
            {streets.begin(), streets.begin() + static_cast<ptrdiff_t>(streets.size() / 2 + 1)}, start);
        const std::vector<SGeoPoint> joined = JoinOutlines(larger, smaller, start);
        // Both outlines are passed as if they were streets, so each of their points has to lie
        // within the joined ring. The next two checks are the other direction: no point of the
        // joined ring may lie deep within either outline.
        EXPECT_LT(FarthestOutside(joined, {larger, smaller}), kNothing) << "seed " << seed;
        EXPECT_LT(FarthestInside(larger, joined), kNothing) << "seed " << seed;
        EXPECT_LT(FarthestInside(smaller, joined), kNothing) << "seed " << seed;
        EXPECT_FALSE(CrossesItself(joined)) << "seed " << seed;
    }
}

TEST(ZoneOutline, StopsWhenTheCallerWantsIt) {
    class StopAtThird final : public CGenericBrkI {
        // Says yes to the third question only. A computation that went on regardless would hear no
        // from then on and finish without the exception.
        bool ShouldStop() override { return ++questions_ == 3; }
        int questions_ = 0;
    };
    const auto store = std::make_shared<CDTShapeStore>();
    const SDTLines bend{store, {store->AddLine(Line{{0, 0}, {10, 0}, {10, 10}})}};
    XJ::CProgressIndI progress;
    StopAtThird breaker;
    EXPECT_THROW(ComputeZoneOutline(bend, {0, 0}, kUsualSectorCount, progress, breaker), CUserException);
}

TEST(ZoneOutline, DropsPointsThatShowNothing) {
    // The rings are closed, so a last point equal to the first counts as repeated. With a single
    // place left there is no ring, and the result is empty.
    const struct {
        const char* name;
        std::vector<SGeoPoint> ring;
        const char* left;
    } cases[] = {
        {"straight through", {{0, 0}, {0, 1}, {0, 2}, {2, 0}}, "(0 0)(0 2)(2 0)"},
        {"repeated, then due south", {{0, 0}, {0, 2}, {2, 2}, {2, 2}, {2, 0}}, "(0 0)(0 2)(2 2)(2 0)"},
        {"repeated over the end", {{0, 0}, {0, 2}, {2, 0}, {0, 0}}, "(0 0)(0 2)(2 0)"},
        {"nothing else", {{1, 1}, {1, 1}, {1, 1}}, ""},
    };
    for (const auto& [name, points, left] : cases) {
        std::vector<SGeoPoint> ring = points;
        RemoveDegeneratePoints(ring);
        EXPECT_EQ(Show(ring), left) << name;
    }
}

}  // namespace
