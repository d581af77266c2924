/*
 * Checks the lookup of routing units by name and the conversion between them. Both give an empty
 * result instead of an error for what they don't know.
 */
#include "projections/routing_units.h"

#include <gtest/gtest.h>

namespace {

TEST(RoutingUnits, AreFoundByDescriptorName) {
    EXPECT_EQ(FindRoutingUnit(u"Meters"), RoutingUnit::meters);
    EXPECT_EQ(FindRoutingUnit(u"NauticalMiles"), RoutingUnit::nauticalMiles);
    // Names must match the descriptor's spelling; there are no synonyms.
    EXPECT_FALSE(FindRoutingUnit(u"metres"));
    EXPECT_FALSE(FindRoutingUnit(u""));
}

TEST(RoutingUnits, ConvertWithinOneKind) {
    // The mile is 1609.34721869444 metres and exactly 5280 feet, so a foot is about 0.3048006
    // metres here.
    const struct {
        double value;
        RoutingUnit from, to;
        double expected;
    } cases[] = {
        {1.5, RoutingUnit::days, RoutingUnit::seconds, 129600.0},
        {90.0, RoutingUnit::minutes, RoutingUnit::hours, 1.5},
        {1.0, RoutingUnit::miles, RoutingUnit::meters, 1609.34721869444},
        {1.0, RoutingUnit::miles, RoutingUnit::feet, 5280.0},
        {1.0, RoutingUnit::miles, RoutingUnit::yards, 1760.0},
        {1.0, RoutingUnit::nauticalMiles, RoutingUnit::meters, 1853.0},
        {12.0, RoutingUnit::inches, RoutingUnit::feet, 1.0},
        {1.0, RoutingUnit::kilometers, RoutingUnit::decimeters, 10000.0},
    };
    for (const auto& [value, from, to, expected] : cases)
        EXPECT_DOUBLE_EQ(ConvertRoutingUnits(value, from, to).value(), expected);
}

TEST(RoutingUnits, RefuseOtherKindsAndStrayCodes) {
    // A distance has no value in seconds, so units of different kinds don't convert.
    EXPECT_FALSE(ConvertRoutingUnits(1.0, RoutingUnit::miles, RoutingUnit::seconds));
    // Numbers that are no unit are tried on both sides, as source and as target.
    for (const uint32_t stray : {0u, 2u, 13u, 14u, 24u, 0xFFFFFFFFu}) {
        EXPECT_FALSE(ConvertRoutingUnits(1.0, RoutingUnit(stray), RoutingUnit::seconds));
        EXPECT_FALSE(ConvertRoutingUnits(1.0, RoutingUnit::miles, RoutingUnit(stray)));
    }
}

}  // namespace
