/*
 * Draws a chain of major roads with known corners, writes it as a dataset and checks that
 * directions give back the turns and headings it was drawn with. The first test goes through the
 * router, with both descriptors and both levels; the second looks at the fields that the streets
 * of a drive get. Both rely on the numbers of streets: the chain has the numbers 0 to 6 in the
 * order of the drive, so corner i lies between streets i and i + 1.
 */
#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "platform/utf8.h"
#include "routing/directions/town.h"
#include "routing/router/router.h"
#include "support/temporary_folder.h"

namespace {

// From the first heading, 35, these turns lead to 125, 93, 243, 153, 185 and 35 again, since they
// add up to 0.
constexpr struct {
    double turn;  ///< in degrees to the right
    std::string_view told;
} kCorners[] = {{90, "Turn right"}, {-32, "Bear left"}, {150, "Turn sharp right"},
                {-90, "Turn left"}, {32, "Bear right"}, {-150, "Turn sharp left"}};
constexpr double kFirstHeading = 35;

/// Major roads with these corners. At each of them, a street leads to the other side.
writer::Network DrawRoads(writer::LonLat start) {
    writer::Network town{.junctions = {start}};
    const auto draw = [&](int from, double heading, writer::RoadClass roadClass) {
        constexpr double kLength = 1.0 / 512;  // in degrees of latitude
        const double radians = heading * std::numbers::pi / 180;
        const auto [lon, lat] = town.junctions[static_cast<size_t>(from)];
        const auto to = static_cast<int>(town.junctions.size());
        // A degree of longitude shrinks with the cosine of the latitude, so the width is divided
        // by it: at 63 degrees the cosine is 0.454 and a road spans 2.2 times as many degrees.
        // Below, the remainder brings a longitude of 180.001 back to -179.999.
        const double width = kLength * std::sin(radians) / std::cos(lat * std::numbers::pi / 180);
        town.junctions.push_back({std::remainder(lon + width, 360), lat + kLength * std::cos(radians)});
        const std::string name = "Street " + std::to_string(town.streets.size());
        town.streets.push_back({.from = from, .to = to, .name = name, .roadClass = roadClass});
        return to;
    };
    double heading = kFirstHeading;
    int corner = draw(0, heading, writer::RoadClass::major);
    // Side streets wait until the chain is complete. Drawn at once, they would take the numbers
    // between its roads.
    std::vector<std::pair<int, double>> sideStreets;
    for (const auto& [turn, told] : kCorners) {
        // This needs the heading before the turn is added. At the first corner, 35 - 90 = -55
        // leads to the left, while the road goes on to the right at 125.
        sideStreets.emplace_back(corner, heading - std::copysign(90, turn));
        corner = draw(corner, heading += turn, writer::RoadClass::major);
    }
    for (const auto& [from, to] : sideStreets)
        draw(from, to, writer::RoadClass::street);
    return town;
}

// The nearer the poles, the less is a degree of longitude. The last roads cross the 180th meridian.
TEST(Corners, AreToldAsTheyAreEverywhere) {
    constexpr auto kLast = static_cast<uint32_t>(std::size(kCorners));
    for (const writer::LonLat start :
         {writer::LonLat{10, 0}, {10, -35}, {10, 47}, {10, 63}, {10, 78}, {179.999, -17}}) {
        const writer::Network town = DrawRoads(start);
        const TemporaryFolder folder;
        // The route below uses the same street numbers at both levels, so both must keep the order
        // of the drawing.
        writer::WriteDataset(folder.Native(),
                             {writer::NumberNetwork(town, {.keepOrder = true}),
                              writer::NumberNetwork(writer::MakeUpperLevel(town), {.keepOrder = true})});
        folder.CopyFrom(SAMPLE_DIRECTIONS);
        const SGeoPoint place{start.lon, start.lat};
        const std::vector<CRtStop> stops{{.flag = CRtFlag{.record = 0, .percent = 0, .point = place}},
                                         {.flag = CRtFlag{.record = kLast, .percent = 100, .point = place}}};
        for (const char* dataset : {"city.rs", "city.rni"})
            for (const uint32_t level : {0, 1}) {
                SCOPED_TRACE(dataset + (" at " + std::to_string(start.lat)) + " on level " +
                             std::to_string(level));
                CResultRouteI route;
                for (uint32_t street = 0; street <= kLast; ++street)
                    route.segments.push_back({.record = street, .level = level, .to = 100});
                CRouterI router(folder.Path(dataset), folder.Path("city.xml"));
                const std::vector<CDirItemI> items = router.BuildDirections(stops, route).items;
                // A start, six corners and an arrival make eight items, so corner i is told by
                // item i + 1.
                ASSERT_EQ(items.size(), kLast + 2);
                double heading = kFirstHeading;
                for (uint32_t i = 0; i < kLast; ++i) {
                    const auto& [turn, told] = kCorners[i];
                    const CDirItemI& item = items[i + 1];
                    heading += turn;
                    const std::string text = platform::ToUtf8(item.text.lines.front().text);
                    EXPECT_TRUE(text.starts_with(told)) << turn << ": " << text;
                    // The remainder of the difference is near 0 however the angles are written, as
                    // with 243 and -117.
                    EXPECT_NEAR(std::remainder(item.turnAngle - turn, 360), 0, 0.1) << text;
                    EXPECT_NEAR(std::remainder(item.azimuth - heading, 360), 0, 0.1) << text;
                }
            }
    }
}

TEST(Corners, AreKnownFromStoredAzimuths) {
    for (const writer::LonLat start : {writer::LonLat{10, 63}, {179.999, -17}}) {
        SCOPED_TRACE(start.lat);
        Town town({writer::NumberNetwork(DrawRoads(start), {.keepOrder = true})});
        town.Configure({u"NAME", u"ALT_NAME", u"TURNANGLE"});
        std::vector<SDirNetElement> streets;
        for (uint32_t street = 0; street <= std::size(kCorners); ++street)
            streets.push_back({.number = street});
        town.Drive(streets);
        // A whole degree on the map is up to 2.2 on the ground at 63 degrees north.
        double heading = kFirstHeading;
        for (uint32_t i = 0; i < std::size(kCorners); ++i) {
            const double turn = kCorners[i].turn;
            // TOAZIMUTH looks back along the street from its end, hence the 180. Rounding to whole
            // degrees errs by up to half of one, or 1.1 on the ground, and a turn takes in two
            // such errors, up to 2.2. The limits 1.2 and 3 leave room for that.
            EXPECT_NEAR(std::remainder(town.GetNumber(u"TOAZIMUTH", i) - heading - 180, 360), 0, 1.2) << i;
            heading += turn;
            EXPECT_NEAR(std::remainder(town.GetNumber(u"FROMAZIMUTH", i + 1) - heading, 360), 0, 1.2) << i;
            EXPECT_NEAR(std::remainder(town.GetNumber(u"TURNANGLE", i + 1) - turn, 360), 0, 3) << i;
        }
    }
}

}  // namespace
