/*
 * Checks how CRtFlagCreatorI moves a point onto a street and what flag it makes of it: the street,
 * the percentage along it, the side and, with a bearing, the heading. The first tests compare
 * single points with flags worked out beforehand, on a grid of nine junctions or around a sharp
 * bend, and Prohibit makes the restrictions that close streets to a driver. The last test compares
 * random points with FindNearest, a plain search over all lines, in towns at many latitudes and
 * across the 180th meridian.
 */
#include "routing/places/flag_creator.h"

#include <random>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "routing/places/street_town.h"

namespace {

constexpr double kMilesPerMetre = 1 / 1609.33;
constexpr double kCell = 1.0 / 128;  ///< between neighbouring junctions, in degrees

/// A place some metres east and north of another one.
SGeoPoint Move(SGeoPoint from, double east, double north) {
    // A degree is 111319.49 m from south to north, but only that times the cosine of the latitude
    // from west to east: 71555 m at 50 degrees, where 120 m are 0.001677 degrees.
    constexpr double kMetresPerDegree = 6378137 * kRadiansPerDegree;
    return {from.x + east / kMetresPerDegree / std::cos(from.y * kRadiansPerDegree),
            from.y + north / kMetresPerDegree};
}

writer::NumberedNetwork Nine() {
    return writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
}

TEST(FlagCreator, PutsPointsOnStreets) {
    StreetTown town(Nine());
    CRtFlagCreatorI creator(town.Map());
    const SGeoPoint origin{10, 50};
    const SGeoPoint centre{10 + kCell, 50 + kCell};
    const SGeoPoint east{10 + 2 * kCell, 50 + kCell};
    const SGeoPoint north{10 + kCell, 50 + 2 * kCell};
    // Street 0 is 559.02 m long and street 6 is 869.68 m. From 120 m east and 150 m north of the
    // origin, 6 is nearer, and 150 / 869.68 gives 17.2474 percent. The points at 249 and 251 m
    // show that a search without a limit of its own ends between them. Beside a junction with
    // branches, a flag 0.8 m away moves to the end of the street, while one 1.2 m away stays at
    // 99.7853 percent. At the mere bend in the origin, 0.8 m stays as well.
    const struct {
        const char* what;
        SGeoPoint point;
        std::optional<CRtFlag> flag;
    } cases[] = {
        {"nearer to the east than to the north", Move(origin, 120, 150),
         CRtFlag{6, 17.2474F, {}, StreetSide::right}},
        {"west of a street to the north", Move(origin, -120, 150),
         CRtFlag{6, 17.2474F, {}, StreetSide::left}},
        {"on a street", {10 + kCell / 4, 50}, CRtFlag{0, 25, {}, StreetSide::right}},
        {"too far away", Move(origin, -251, 0), std::nullopt},
        {"just near enough", Move(origin, -249, 300), CRtFlag{6, 34.4949F, {}, StreetSide::left}},
        {"nowhere", {std::nan(""), 50}, std::nullopt},
        {"beyond the world", {std::numeric_limits<double>::infinity(), 50}, std::nullopt},
        {"at a junction with branches", Move(centre, -0.8, 0.1), CRtFlag{2, 100, {}, StreetSide::left}},
        {"not quite at a junction", Move(centre, -1.2, 0.1), CRtFlag{2, 99.7853F, {}, StreetSide::left}},
        {"at a bend", Move(origin, 0.8, -0.1), CRtFlag{0, 0.1431F, {}, StreetSide::right}},
        {"at the other street of a bend", Move(origin, 0.15, 0.8), CRtFlag{6, 0.092F, {}, StreetSide::right}},
        {"on a bend, but for rounding", Move(origin, 0.02, 0.05), CRtFlag{0, 0.0036F, {}, StreetSide::left}},
        {"at the closed end of a street", Move(east, 5, -0.9), CRtFlag{10, 0.1035F, {}, StreetSide::left}},
        {"at the end of a street", Move(north, -0.9, 5), CRtFlag{4, 100, {}, StreetSide::left}},
        {"at the start of a street", Move(north, 0.9, 5), CRtFlag{5, 0, {}, StreetSide::left}},
    };
    // Next to a bend, centimetres do not decide: the point for rounding lies 0.02 m from street 6
    // and 0.05 m from street 0, and 0 is expected.
    for (const auto& [what, point, expected] : cases) {
        const std::optional<CRtFlag> flag = creator.CreateFlag({.point = point});
        // Ends the test if only one of the flags is there, so both can be read after the next
        // line.
        ASSERT_EQ(flag.has_value(), expected.has_value()) << what;
        if (!flag) continue;
        EXPECT_EQ(flag->record, expected->record) << what;
        EXPECT_NEAR(flag->percent, expected->percent, 0.001) << what;
        EXPECT_EQ(flag->side, expected->side) << what;
        EXPECT_FALSE(flag->heading) << what;
    }
}

// A street leads north to a bend, and back at once. Houses lie around the bend.
TEST(FlagCreator, TellsTheSideOfHousesOutsideASharpBend) {
    // At 180 the street lies across the meridian, with its west end just below 180 and its east
    // end just above.
    for (const double x : {10.0, 180.0}) {
        const writer::LonLat west{x - kCell / 4, 50 - kCell};
        const writer::LonLat east{x + kCell / 4, 50 - kCell};
        const writer::LonLat bend{x, 50};
        // Outside a turn to the right is the left side, and the other way round. The loop runs
        // south from the bend, then east and back north, which turns left, so houses beyond its
        // ends are on the right.
        const struct {
            const char* what;
            writer::Street street;
            StreetSide side;
        } cases[] = {
            {"to the right", {0, 1, {bend}}, StreetSide::left},
            {"to the left", {1, 0, {bend}}, StreetSide::right},
            {"where a loop ends", {2, 2, {west, east}}, StreetSide::right},
        };
        for (const auto& [what, street, side] : cases) {
            StreetTown town(writer::NumberNetwork({.junctions = {west, east, bend}, .streets = {street}}));
            CRtFlagCreatorI creator(town.Map());
            // The legs leave the bend about 9 degrees from south, so for houses up to 80 degrees
            // from north the bend itself is nearest. It belongs to both legs, and one alone could
            // give the wrong side: at 40 degrees, the first leg of the turn to the right has the
            // house on its right, but it lies outside the turn and thus on the left.
            for (const double direction : {-80, -40, -10, 10, 40, 80}) {
                const double angle = direction * kRadiansPerDegree;
                const std::optional<CRtFlag> flag =
                    creator.CreateFlag({.point = Move({x, 50}, 50 * std::sin(angle), 50 * std::cos(angle))});
                ASSERT_TRUE(flag);
                EXPECT_EQ(flag->side, side) << what << " at " << x << ", " << direction;
            }
        }
    }
}

TEST(FlagCreator, PassesOverLinesThatAreNoStreets) {
    writer::NumberedNetwork nine = Nine();
    // The line is added after Nine has numbered the streets. It passes 141 m from the point and
    // Low Street 174 m, so a creator that took it for a street would choose it.
    nine.network.streets.push_back({.from = 0, .to = 4, .name = "Footpath"});
    StreetTown town(nine);
    const std::optional<CRtFlag> flag =
        CRtFlagCreatorI(town.Map()).CreateFlag({.point = {10 + kCell / 2, 50 + kCell / 5}});
    ASSERT_TRUE(flag);
    EXPECT_EQ(flag->record, 0u);
}

// Makes a single prohibition. This throws CXJExceptionEx for an unknown weight, for one such as
// Length that closes nothing, and for OpenTo without a limit.
CWeightEvaluator Prohibit(StreetTown& town, std::u16string weight, std::optional<float> limit = {}) {
    return MakeFlagRestrictions(
        town.Level(),
        std::array{CRouterRestrictionI{std::move(weight), CRouterRestrictionI::Kind::prohibit, limit}});
}

// Low Street leads east from the origin, and Centre Lane north from its end, one-way.
TEST(FlagCreator, TellsHowDriversGo) {
    StreetTown town(Nine());
    CRtFlagCreatorI creator(town.Map());
    const SGeoPoint north = Move({10 + kCell / 4, 50}, 0, 5);
    const SGeoPoint east = Move({10 + kCell, 50 + kCell / 2}, 5, 0);
    // In miles, as `milesAhead` is: going on for half the length turns 25 percent into 75.
    const double length = town.Map().GetLength(0);
    // A bearing is a heading in degrees from north with a tolerance: 80 with 20 fits 90, the way
    // east, but not 270. When one direction fits, the flag has that heading, and its side follows
    // the drive and not the point, which lies north of the street both times. With a tolerance of
    // 180 both directions fit, so there is no heading, and the side is that of the point: left of
    // a street to the east.
    const struct {
        const char* what;
        SGeoPoint point;
        std::optional<SBearing> bearing;
        double milesAhead;
        CRtFlag flag;
    } cases[] = {
        {"to the east", north, {{80, 20}}, 0, {0, 25, {}, StreetSide::right, 90}},
        {"to the west", north, {{280, 20}}, 0, {0, 25, {}, StreetSide::left, 270}},
        {"in any direction", north, {{80, 180}}, 0, {0, 25, {}, StreetSide::left}},
        {"for a while", north, {{80, 20}}, length / 2, {0, 75, {}, StreetSide::right, 90}},
        {"on a one-way street", east, {}, 0, {8, 50, {}, StreetSide::right}},
    };
    for (const auto& [what, point, bearing, milesAhead, expected] : cases) {
        const std::optional<CRtFlag> flag = creator.CreateFlag({.point = point,
                                                                .restrictions = Prohibit(town, u"OneWay"),
                                                                .bearing = bearing,
                                                                .milesAhead = milesAhead});
        ASSERT_TRUE(flag) << what;
        EXPECT_EQ(flag->record, expected.record) << what;
        EXPECT_NEAR(flag->percent, expected.percent, 0.01) << what;
        EXPECT_EQ(flag->side, expected.side) << what;
        // Without this check, a missing heading and one of 0 would look the same below.
        ASSERT_EQ(flag->heading.has_value(), expected.heading.has_value()) << what;
        EXPECT_NEAR(flag->heading.value_or(0), expected.heading.value_or(0), 0.01) << what;
    }
}

// The speed of a street serves as the bound for the limit of the driver: OpenTo admits limits up
// to it, OpenFrom those from it on. Slow needs no limit and closes the streets with 30.
constexpr char kOpenTo[] =
    R"(<tgx:FieldDef name="OpenTo" type="Float" usagetype="restrictionmaxallowed" value="streets.SPEED"/>
       <tgx:FieldDef name="OpenFrom" type="Float" usagetype="restrictionminallowed" value="streets.SPEED"/>
       <tgx:FieldDef name="Slow" type="Boolean" usagetype="restriction"
           value="True WHERE streets.SPEED = '30'"/>)";

TEST(FlagCreator, LeavesOutStreetsThatAreClosedToTheDriver) {
    StreetTown town(Nine(), kOpenTo);
    CRtFlagCreatorI creator(town.Map());
    // The point is 20 m from street 9 and 50 m from street 3, which is the next choice when 9 is
    // closed.
    const SGeoPoint point =
        Move({10 + kCell, 50 + kCell}, 20, 50);  // Centre Lane, 30 km/h; Mid Street, 50 km/h
    // A limit equal to the bound still passes: 30 keeps street 9, 30.5 leaves only street 3 with
    // its 50, and 50.5 leaves none. OneWay does not close street 9, since one direction remains
    // open.
    const struct {
        std::u16string_view weight;
        std::optional<float> limit;
        std::optional<uint32_t> record;
    } cases[] = {
        {u"OpenTo", 30.0F, 9},
        {u"OpenTo", 30.5F, 3},
        {u"OpenTo", 50.5F, std::nullopt},
        {u"OpenFrom", 30.0F, 9},
        {u"OpenFrom", 29.5F, std::nullopt},
        {u"Slow", std::nullopt, 3},
        {u"OneWay", std::nullopt, 9},
    };
    for (const auto& [weight, limit, record] : cases) {
        const std::optional<CRtFlag> flag = creator.CreateFlag(
            {.point = point, .restrictions = Prohibit(town, std::u16string(weight), limit)});
        EXPECT_EQ(flag ? std::optional(flag->record) : std::nullopt, record) << limit.value_or(0);
    }
    // Avoiding an unknown weight is no error, whereas prohibiting one is.
    EXPECT_NO_THROW(MakeFlagRestrictions(
        town.Level(), std::array{CRouterRestrictionI{u"Unknown", CRouterRestrictionI::Kind::avoid}}));
    for (const char16_t* weight : {u"Unknown", u"Length", u"OpenTo"})
        EXPECT_THROW(Prohibit(town, weight), CXJExceptionEx);
}

// The nearest street by a plain search

writer::Network MoveTo(writer::Network town, SGeoPoint corner) {
    // Shifts a place from a town with its corner at 10, 50. Points between junctions have to move
    // as well, or streets would lead back to the old place. Longitudes may pass 180 here and are
    // not wrapped.
    const auto move = [&](writer::LonLat& place) {
        place = {place.lon - 10 + corner.x, place.lat - 50 + corner.y};
    };
    std::ranges::for_each(town.junctions, move);
    for (writer::Street& street : town.streets)
        std::ranges::for_each(street.via, move);
    return town;
}

/// Where somebody is nearest to a line of two points.
SGeoPoint FindFoot(SGeoPoint point, SGeoPoint a, SGeoPoint b) {
    // Longitudes are scaled to the width of a degree at the point, so that the foot is found at a
    // right angle on the ground. A share outside 0 to 1 is cut to an end of the line, so 1.5 gives
    // b. The two ends must differ, or the share would be 0 / 0.
    const double narrowing = std::cos(point.y * kRadiansPerDegree);
    const double dx = (b.x - a.x) * narrowing;
    const double dy = b.y - a.y;
    const double along = (point.x - a.x) * narrowing * dx + (point.y - a.y) * dy;
    const double share = std::clamp(along / (dx * dx + dy * dy), 0.0, 1.0);
    return {std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share)};
}

double MilesBetween(SGeoPoint a, SGeoPoint b) {
    constexpr double kRadius = 6378137 / 1609.33;
    // The remainder takes the short way round: 179.9 and -179.9 are 0.2 degrees apart, not 359.8.
    // Treating the ground as flat suits the short distances compared here.
    const double x =
        std::remainder(a.x - b.x, 360) * kRadiansPerDegree * std::cos((a.y + b.y) / 2 * kRadiansPerDegree);
    return kRadius * std::hypot(x, (a.y - b.y) * kRadiansPerDegree);
}

/// Infinite when no street that counts lies within `limit`.
double FindNearest(const StreetTown& town, const CRtFlagCreatorContextI& context, bool obeysOneWay) {
    double nearest = std::numeric_limits<double>::infinity();
    for (uint32_t street = 0; street < town.Drawn().streets.size(); ++street) {
        const std::vector<SGeoPoint> line = town.LineOf(street);
        // Starting with the limit leaves `heading` empty unless some part of the street is nearer
        // than that. Afterwards both values belong to the nearest part, and on a tie to the
        // earlier one.
        double distance = context.searchMiles;
        std::optional<double> heading;
        for (size_t i = 1; i < line.size(); ++i) {
            const double miles = MilesBetween(context.point, FindFoot(context.point, line[i - 1], line[i]));
            if (miles >= distance) continue;
            distance = miles;
            const double narrowing = std::cos(line[i].y * kRadiansPerDegree);
            // With east as the first argument and north as the second, atan2 gives degrees
            // clockwise from north: a line to the east has 90.
            heading = std::atan2((line[i].x - line[i - 1].x) * narrowing, line[i].y - line[i - 1].y) /
                      kRadiansPerDegree;
        }
        if (!heading) continue;
        const bool isOneWay = obeysOneWay && town.Drawn().streets[street].isOneWay;
        // Turns are measured the short way round, so 350 and 10 are 20 apart. The bearing is read
        // without a check, so the condition below must ask for one first.
        const auto isNear = [&](double direction) {
            const double turn = std::abs(std::remainder(direction - context.bearing->heading, 360));
            return turn <= context.bearing->tolerance;
        };
        // Without a bearing, one-way streets count like the others. With one, a street is judged
        // by its nearest part alone, and unless it is one-way it may also be driven backwards,
        // hence the 180.
        if (!context.bearing || isNear(*heading) || (!isOneWay && isNear(*heading + 180)))
            nearest = std::min(nearest, distance);
    }
    return nearest;
}

TEST(FlagCreator, FindsTheNearestStreetAllOverTheWorld) {
    constexpr int kSize = 8;
    constexpr double kMetre = kMilesPerMetre;
    std::mt19937 random(5);
    std::uniform_real_distribution<double> share(0, 1);
    // A cell is 870 m wide at the equator but only 76 m at 85 degrees, so the same radius reaches
    // over many more streets there.
    const struct {
        SGeoPoint corner;
        std::string_view file;
    } towns[] = {
        {{10, -35}, "city.rs"},
        {{10, 0}, "city.rs"},
        {{10, 47}, "city.rs"},
        {{10, 85}, "city.rs"},
        {{10, 0}, "city.rni"},
        {{10, 70}, "city.rni"},
        // The 180th meridian leads through the town, between junctions or over them.
        {{180 - 3.5 * kCell, 50}, "city.rs"},
        {{180 - 3 * kCell, 70}, "city.rni"},
        // Here the dataset has it in one piece, which begins beyond the meridian.
        {{-180 - 3.5 * kCell, 50}, "city.rs"},
        {{-180 - 3 * kCell, 70}, "city.rni"},
    };
    for (const auto& [corner, file] : towns) {
        SCOPED_TRACE(std::string(file) + " at " + std::to_string(corner.x) + ", " + std::to_string(corner.y));
        StreetTown town(
            writer::NumberNetwork(MoveTo(writer::MakeGrid(kSize, kSize, 3), corner), {.recordsPerBlock = 9}),
            {}, {}, file);
        CRtFlagCreatorI creator(town.Map());
        int found = 0;
        for (int round = 0; round < 600; ++round) {
            // Points are drawn from one cell before the corner to eight cells beyond it, so some
            // lie outside the town.
            CRtFlagCreatorContextI context{.point = {corner.x + (share(random) * (kSize + 1) - 1) * kCell,
                                                     corner.y + (share(random) * (kSize + 1) - 1) * kCell},
                                           .searchMiles = share(random) * 0.5};
            // Three kinds of rounds take turns: no bearing, a bearing, and a bearing with one-way
            // streets obeyed. Tolerances do not exceed 80 degrees, so two opposite directions
            // cannot both fit, and a flag has a heading exactly when a bearing was given.
            const bool obeysOneWay = round % 3 == 2;
            if (round % 3 > 0) context.bearing = {share(random) * 360, 10 + share(random) * 70};
            if (obeysOneWay) context.restrictions.emplace(Prohibit(town, u"OneWay"));
            // FindFoot subtracts longitudes without wrapping them, so the plain search needs the
            // point as it was drawn. Only afterwards is it brought into -180 to 180, in every
            // other round: 180.02 becomes -179.98, and the creator has to cope with both forms.
            const double nearest = FindNearest(town, context, obeysOneWay);
            if (round % 2 == 0) context.point.x = std::remainder(context.point.x, 360);
            const std::optional<CRtFlag> flag = creator.CreateFlag(context);
            ASSERT_EQ(flag.has_value(), std::isfinite(nearest)) << round;
            if (!flag) continue;
            // A place near a junction is moved onto it.
            ASSERT_NEAR(MilesBetween(context.point, flag->point), nearest, kMetre) << round;
            ASSERT_EQ(flag->heading.has_value(), context.bearing.has_value());
            ++found;
        }
        // More than a third of the rounds must yield a flag, since rounds in which neither search
        // finds a street would agree, too.
        EXPECT_GT(found, 200);
        // Half the way round the earth is about 12451 miles, so 13000 reach the town from anywhere
        // on the equator.
        for (double x = -180; x <= 180; x += 45)
            EXPECT_TRUE(creator.CreateFlag({.point = {x, 0}, .searchMiles = 13000})) << "from " << x;
    }
}

}  // namespace
