/*
 * Checks the angles, bearings, shapes and percentages that are worked out for the items of a
 * route. The fixture drives four streets, and each test hands over spans of that path, given as a
 * street's index and a fraction, and compares the results with numbers that follow from the
 * drawing.
 */
#include "directions/generator/item_geometry.h"

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "support/print_point.h"

namespace {

/// East, a few metres south, east again, and north.
class ItemGeometry : public testing::Test {
protected:
    ItemGeometry() { town_.Drive("AB BC CD DE"); }

    bench::DrawnNetwork town_{
        {{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, -0.01}}, {'D', {2, -0.01}}, {'E', {2, 1}}},
        {{"AB"}, {"BC"}, {"CD"}, {"DE"}}};
    CItemGeometry geometry_{town_, town_.FindAttribute(u"SHAPE").value(), 4};
};

TEST_F(ItemGeometry, MeasuresTheTurnsOfManeuvers) {
    CRecognitionData measured;
    // An angle measured earlier belongs to street 1. It wins there, giving 77, but is ignored for
    // an item at street 2, which gets its own 270.
    measured.SetAngle(77.0, 1);
    // Turns count clockwise from 0 to 360. From east (90) to south (180) gives 90, and from south
    // back to east gives -90, thus 270. Turning back is 180 whatever the streets do, and at street
    // 0 no street comes before, so the turn is 0.
    const struct {
        const char* name;
        ManeuverCode maneuver;
        CRecognitionData data;
        SPathSpan span;
        double turn;
        double second;
        double startBearing;
    } cases[] = {
        {"departure", ManeuverCode::departure, {}, {{0, 0.0}, {1, 0.0}}, 0, 0, 0},
        {"arrival on the way", ManeuverCode::arrival, {}, {{1, 0.0}, {2, 0.0}}, 0, 0, 0},
        {"turn", ManeuverCode::turn, {}, {{1, 0.0}, {2, 0.0}}, 90, 0, 180},
        {"turn into the last street", ManeuverCode::turn, {}, {{3, 0.0}, {3, 1.0}}, 270, 0, 0},
        {"two turns", ManeuverCode::complex, {}, {{1, 0.0}, {3, 0.0}}, 90, 270, 180},
        {"two turns, and a stop on the way", ManeuverCode::complex, {}, {{1, 0.0}, {2, 0.5}}, 90, 270, 180},
        {"turning back", ManeuverCode::uTurn, {}, {{1, 0.0}, {2, 0.0}}, 180, 0, 0},
        {"measured before", ManeuverCode::uTurn, measured, {{1, 0.0}, {2, 0.0}}, 77, 0, 180},
        {"measured at the turn before", ManeuverCode::turn, measured, {{2, 0.0}, {3, 0.0}}, 270, 0, 90},
        {"no way", ManeuverCode::tripItem, {}, {{1, 0.0}, {1, 0.0}}, 0, 0, 180},
        {"at the start", ManeuverCode::turn, {}, {{0, 0.0}, {1, 0.0}}, 0, 0, 90},
    };
    for (const auto& [name, maneuver, data, span, turn, second, startBearing] : cases) {
        const CRouteItemI item{.position = span.from, .maneuver = maneuver, .data = data};
        CDirItemI result;
        // The second of two turns is returned, while the first goes into the result.
        EXPECT_NEAR(geometry_.MeasureAngles(item, span, {}, result), second, 1e-6) << name;
        EXPECT_NEAR(result.turnAngle, turn, 1e-6) << name;
        EXPECT_NEAR(result.startBearing, startBearing, 1e-6) << name;
    }
}

TEST_F(ItemGeometry, MeasuresTheGeneralBearingFromARoad) {
    CRouteItemI item;
    const SPathSpan span{{0, 0.0}, {3, 0.0}};
    const auto measure = [&](uint32_t road) {
        item.data.Set(DataKey::sequenceEnd, road);
        CDirItemI result;
        geometry_.MeasureAngles(item, span, {}, result);
        return result.generalBearing;
    };
    // Street 2 runs due east from C to D, where the item ends. A road that starts at D leaves no
    // distance to measure; the line from A to D, with its small drop south, would give about 90.3.
    EXPECT_NEAR(measure(2), 90, 1e-6);
    EXPECT_GT(measure(3), 90.1) << "the road begins where the item ends";
}

TEST_F(ItemGeometry, KnowsWhichPartOfTheRouteAnItemCovers) {
    // An end at the very start of street 1 is told as 100 percent of street 0. Where streets meet,
    // their common point appears twice. A span whose end is written before its start shrinks to a
    // single place, given as two equal points.
    const struct {
        SPathSpan span;
        CDirShapeI shape;
        CDirNetworkInfoI place;
    } cases[] = {
        {{{0, 0.25}, {1, 0.0}}, {{0.25, 0}, {1, 0}}, {0, 25, 0, 100}},
        {{{0, 0.5}, {2, 0.5}},
         {{0.5, 0}, {1, 0}, {1, 0}, {1, -0.01}, {1, -0.01}, {1.5, -0.01}},
         {0, 50, 2, 50}},
        {{{0, 0.5}, {0, 0.5}}, {{0.5, 0}, {0.5, 0}}, {0, 50, 0, 50}},
        {{{1, 0.0}, {0, 1.0}}, {{1, 0}, {1, 0}}, {1, 0, 1, 0}},
    };
    for (const auto& [span, shape, place] : cases) {
        CDirItemI result;
        geometry_.BuildShape(span, result);
        EXPECT_EQ(result.shape, shape);
        const CDirNetworkInfoI found = MakeNetworkInfo(span);
        EXPECT_EQ(found.fromElement, place.fromElement);
        EXPECT_EQ(found.fromPercent, place.fromPercent);
        EXPECT_EQ(found.toElement, place.toElement);
        EXPECT_EQ(found.toPercent, place.toPercent);
    }
}

}  // namespace
