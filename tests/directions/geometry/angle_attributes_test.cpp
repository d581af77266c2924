/*
 * Checks the directions at both ends of a line and the turn between two such directions.
 * MeasureAzimuth looks from an end into the line, so a line due north has 0 at its start and 180
 * at its end, and -1 means no direction.
 */
#include "directions/geometry/angle_attributes.h"

#include <gtest/gtest.h>

#include "directions/geometry/route_angles.h"

namespace {

TEST(AngleAttributes, TellTheDirectionsAtTheEndsOfALine) {
    // Five centimetres. Pieces this short at an end are passed over, unless the line has nothing
    // longer to offer.
    constexpr double kShort = 0.05 * kMilesPerMetre;
    const struct {
        const char* name;
        CDirShapeI line;
        double from;
        double to;
    } cases[] = {
        {"straight", {{0, 0}, {0, 10}}, 0, 180},
        {"bent", {{0, 0}, {0, 1}, {1, 1}}, 0, 270},
        {"short pieces at the ends", {{0, 0}, {kShort, 0}, {kShort, 1}, {1, 1}, {1, 1 + kShort}}, 0, 270},
        {"nothing but a short piece", {{0, 0}, {kShort, 0}}, 90, 270},
        {"repeated points", {{0, 0}, {0, 0}, {0, 0}, {1, 0}, {1, 0}}, 90, 270},
        {"one place", {{1, 1}, {1, 1}, {1, 1}}, -1, -1},
    };
    for (const auto& [name, line, from, to] : cases) {
        EXPECT_NEAR(MeasureAzimuth(line, ElementEnd::from, {}), from, 0.01) << name;
        EXPECT_NEAR(MeasureAzimuth(line, ElementEnd::to, {}), to, 0.01) << name;
        // Unknown for lines of less than five metres.
        EXPECT_NEAR(MeasureDirection(line, ElementEnd::from, {}).value_or(from), from, 0.01) << name;
        EXPECT_NEAR(MeasureDirection(line, ElementEnd::to, {}).value_or(to), to, 0.01) << name;
    }
}

TEST(AngleAttributes, TellTurnsBetweenDirections) {
    // The first angle looks back along the way come: 180 means driving north, so leaving at 90 is
    // a right turn of 90. An unknown direction on either side yields the third argument.
    EXPECT_EQ(GetTurn(180, 90, 5), 90);
    EXPECT_EQ(GetTurn(180, 270, 5), 270);
    EXPECT_EQ(GetTurn(180, 180, 5), 180);
    EXPECT_EQ(GetTurn(0, 180, 5), 0) << "not a whole turn";
    EXPECT_EQ(GetTurn(-1, 180, 5), 5);
    EXPECT_EQ(GetTurn(180, -1, 5), 5);
}

}  // namespace
