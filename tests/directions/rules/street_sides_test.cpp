/*
 * Compares ChooseStreetSides with an exhaustive search: for random routes of 1 to 10 streets it
 * tries all combinations of sides, at most 1024, and takes the lowest costs among the allowed
 * ones. The chosen sides have to be allowed and cost just as little, so it does not matter which
 * of several equal choices is returned.
 */
#include "directions/rules/street_sides.h"

#include <random>

#include <gtest/gtest.h>

namespace {

using Side = CDirStopI::Side;
using Turn = SStreetSideRecord::Turn;

/// What it costs to keep to some sides along a route, as plainly as it can be said.
int GetCosts(const std::vector<SStreetSideRecord>& streets, const std::vector<Side>& sides) {
    // The last street is free, as no turn follows it. With 2 roads on the left, none on the right
    // and a right turn, left costs 2 * 2 + 1 + 1 = 6 and right 1, and changing sides costs 1 + 2 =
    // 3.
    int costs = 0;
    for (size_t i = 0; i + 1 < streets.size(); ++i) {
        const auto& [roads, turn, wanted] = streets[i];
        const int left = static_cast<int>(roads.left) * 2 + (turn == Turn::right) + 1;
        const int right = static_cast<int>(roads.right) * 2 + (turn == Turn::left) + 1;
        if (turn == Turn::back)
            costs += 3;
        else if (sides[i] != sides[i + 1])
            costs += std::min(left, right) + 2;
        else
            costs += sides[i] == Side::left ? left : right;
    }
    return costs;
}

TEST(StreetSides, AreThoseWithTheFewestCrossings) {
    for (unsigned seed = 0; seed < 300; ++seed) {
        auto choose = [random = std::mt19937(seed)](uint32_t count) mutable {
            return static_cast<uint32_t>(random() % count);
        };
        std::vector<SStreetSideRecord> streets(1 + choose(10));
        for (SStreetSideRecord& street : streets) {
            street = {{choose(4), choose(4)}, static_cast<Turn>(choose(4))};
            if (choose(5) == 0) street.wanted = static_cast<Side>(1 + choose(2));
        }
        const auto isAllowed = [&](const std::vector<Side>& sides) {
            for (size_t i = 0; i < streets.size(); ++i) {
                // Where no side is wanted, the last street must be on the right and the others may
                // have either side.
                const Side free = i + 1 == streets.size() ? Side::right : sides[i];
                if (sides[i] != (streets[i].wanted == Side::none ? free : streets[i].wanted)) return false;
            }
            return true;
        };
        // More than can occur, since at most 9 turns cost at most 9.
        int fewest = 1000;
        for (unsigned bits = 0; bits < 1u << streets.size(); ++bits) {
            std::vector<Side> sides;
            for (size_t i = 0; i < streets.size(); ++i)
                sides.push_back(bits >> i & 1 ? Side::left : Side::right);
            if (isAllowed(sides)) fewest = std::min(fewest, GetCosts(streets, sides));
        }
        const std::vector<Side> chosen = ChooseStreetSides(streets);
        EXPECT_TRUE(isAllowed(chosen)) << "seed " << seed;
        EXPECT_EQ(GetCosts(streets, chosen), fewest) << "seed " << seed;
    }
}

}  // namespace
