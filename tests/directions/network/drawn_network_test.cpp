/*
 * Drives a small drawn town and checks that lengths, angles, valencies, names and neighbours come
 * out as expected, including a street driven against the way it is drawn.
 */
#include "directions/bench/drawn_network.h"

#include <gtest/gtest.h>

namespace {

TEST(DrawnNetwork, TellsARouteAsTheRealNetworkDoes) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, -1}}, {'E', {2, 0}}},
                             {{"AB", u"Main"}, {"CB", u"Oak"}, {"BE", u"Elm"}});
    // Starting halfway along AB leaves a length of 0.5. At B three streets meet, so two remain
    // besides the one driven.
    town.Drive("AB BC", 0.5);
    const auto attribute = [&](std::u16string_view name) { return town.FindAttribute(name).value(); };
    EXPECT_EQ(town.GetDouble(0, attribute(u"LENGTH")), 0.5);
    EXPECT_EQ(town.GetDouble(0, attribute(u"TOAZIMUTH")), 270.0);
    EXPECT_EQ(town.GetLong(1, attribute(u"TURNANGLE")), 90);
    EXPECT_EQ(town.GetLong(0, attribute(u"TOVALENCY")), 2);
    EXPECT_EQ(town.GetLong(0, attribute(u"FROMVALENCY")), 1);
    EXPECT_EQ(town.GetString(1, attribute(u"NAME")), u"Oak");
    const auto ways = town.GetAdjacentElements(0, true, true);
    ASSERT_EQ(ways.size(), 2u);
    EXPECT_EQ(ways[0].street, 1u) << "the route's own next street";
}

}  // namespace
