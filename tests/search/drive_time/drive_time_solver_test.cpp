/*
 * Runs the search for drive time zones on generated towns and checks the outlines and street
 * pieces that come back. The fixture's tests call Open to build a town, Ask for a start on one of
 * its streets and Solve to run a CDriveTimeSolver with a progress and a breaker. AreaOf, Surrounds
 * and ListLines then measure the zones. The last two tests work on a CDTZoneDump and a
 * CDTLineReader directly. Edges have a direction, edge ^ 1 being the same street driven the other
 * way, and positions along them are percentages.
 */
#include "search/drive_time/drive_time_solver.h"

#include <algorithm>
#include <array>
#include <random>
#include <regex>
#include <string>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/levels.h"
#include "platform/clock.h"
#include "projections/line.h"
#include "search/drive_time/line_reader.h"
#include "search/opened_town.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/print_point.h"
#include "values/shapes/geometry.h"

namespace {

/// Stops the work when it was asked so many times.
class Breaker final : public CGenericBrkI {
public:
    explicit Breaker(int questions) : questionsLeft_(questions) {}
    // Says yes once, when the count reaches zero, so the solver has to act on that one answer. A
    // count that starts at -1 moves away from zero and lets the work run to its end.
    bool ShouldStop() override { return --questionsLeft_ == 0; }

private:
    int questionsLeft_;
};

class DriveTimeSolver : public testing::Test {
protected:
    // Replaces the town of an earlier call, so edges and solvers taken from that one must not be
    // used afterwards. The first network is the lowest level, on which Ask looks up its street.
    void Open(const std::vector<writer::Network>& levels) {
        std::vector<writer::NumberedNetwork> numbered;
        for (const writer::Network& level : levels)
            numbered.push_back(writer::NumberNetwork(level));
        town_.emplace(numbered);
    }
    /// Asks for zones around the middle of a street.
    CDTInputsI Ask(uint32_t street, std::vector<float> limits) {
        const uint32_t edge = town_->GetLevel().GetRecordEdge(street, true);
        CDTShapeStore lines;
        // The half from 50 to 100 percent begins in the middle of the street, so its first point
        // is the start.
        const uint32_t half = CDTLineReader(town_->GetNetwork(), {}, lines).Read({edge, 50, 100});
        const SGeoPoint point = lines.GetLine(half).front();
        // Both directions are given as places, so that the search can set out either way from the
        // middle.
        return {.start = {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = point},
                .limits = std::move(limits)};
    }
    std::optional<std::vector<CDTZoneInfoI>> Solve(const CDTInputsI& inputs, int questions = -1,
                                                   const SDTLevelParams& params = {}) {
        CDriveTimeSolver solver(town_->GetNetwork(), {.impedance = u"Time", .turnCosts = {}}, params);
        return Solve(solver, inputs, questions);
    }
    std::optional<std::vector<CDTZoneInfoI>> Solve(CDriveTimeSolver& solver, const CDTInputsI& inputs,
                                                   int questions = -1) {
        XJ::CProgressIndI progress;
        Breaker breaker(questions);
        const auto zones = solver.Solve(inputs, progress, breaker);
        // A search that yields zones must have moved the progress to its end. One that is refused
        // may leave it anywhere, and one that is stopped throws before this check.
        EXPECT_TRUE(!zones || progress.GetPos() == progress.GetHigh());
        return zones;
    }

    std::optional<OpenedTown> town_;
};

constexpr double kBlock = 1.0 / 128;  ///< of the grids

// Adds up the trapezoids under the sides, the last of which leads back to the first point. The
// sign tells the direction: with y pointing up, a clockwise ring is positive. As no absolute value
// is taken, comparing areas also requires outlines that run clockwise.
double AreaOf(const std::vector<SGeoPoint>& ring) {
    double area = 0;
    for (size_t i = 0; i < ring.size(); ++i) {
        const SGeoPoint next = ring[(i + 1) % ring.size()];
        area += (next.x - ring[i].x) * (next.y + ring[i].y) / 2;
    }
    return area;
}

/// Whether an outline goes around all points, give or take so many degrees: by default, a metre.
bool Surrounds(const std::vector<SGeoPoint>& outline, std::span<const SGeoPoint> points,
               double tolerance = 1e-5) {
    // Tests the points alone, not the lines between them. A point just outside still passes if it
    // is close to a side, since rounding can put a street that forms the border on the wrong side
    // of it.
    return std::ranges::all_of(points, [&](SGeoPoint point) {
        if (PointInRing({.withBoundary = true}, outline, point)) return true;
        for (size_t i = 0; i < outline.size(); ++i)
            if (PointSegmentDistance(outline[i], outline[(i + 1) % outline.size()], point) < tolerance)
                return true;
        return false;
    });
}

bool Surrounds(const std::vector<SGeoPoint>& outline, const CDTZoneDump& streets) {
    return std::ranges::all_of(streets.GetPieces(), [&](const SDTStreetPiece& piece) {
        return Surrounds(outline, streets.GetLine(piece));
    });
}

/// The straight lines of a zone's streets, or only of those that are in it as a whole, as they are driven.
std::vector<std::array<double, 4>> ListLines(const CDTZoneDump& streets, bool areWhole) {
    std::vector<std::array<double, 4>> lines;
    for (const SDTStreetPiece& piece : streets.GetPieces()) {
        // A piece that covers less than the full 100 percent is a street on which the zone ends or
        // starts.
        if (areWhole && piece.to - piece.from < 100) continue;
        std::vector<SGeoPoint> points;
        std::ranges::copy(streets.GetLine(piece), std::back_inserter(points));
        // GetLine follows the street's own direction, so the points are turned round for pieces
        // driven against it. The two directions of a street thus give different entries and do not
        // pass for duplicates.
        if (piece.isAgainstStreet) std::ranges::reverse(points);
        for (size_t i = 1; i < points.size(); ++i)
            lines.push_back({points[i - 1].x, points[i - 1].y, points[i].x, points[i].y});
    }
    // Both adjacent_find and includes, which the callers use, need sorted input.
    std::ranges::sort(lines);
    return lines;
}

TEST_F(DriveTimeSolver, DrawsAZoneForEachLimit) {
    Open({writer::MakeGrid(30, 30, 1)});
    for (const bool leavesStart : {true, false}) {
        CDTInputsI inputs = Ask(900, {60, 300, 600});
        inputs.leavesStart = leavesStart;
        auto zones = Solve(inputs);
        ASSERT_TRUE(zones);
        ASSERT_EQ(zones->size(), 3U);
        for (size_t i = 0; i < 3; ++i) {
            EXPECT_TRUE(Surrounds((*zones)[i].outline, (*zones)[i].streets)) << i;
            // The streets of a smaller zone must also lie within the next outline, as more time
            // cannot reach less.
            EXPECT_TRUE(i == 0 || Surrounds((*zones)[i].outline, (*zones)[i - 1].streets)) << i;
        }
        // Five times the limit should give far more than five times the area on a grid. The factor
        // of four leaves room for one-way streets and the edge of the town.
        EXPECT_GT(AreaOf((*zones)[1].outline), 4 * AreaOf((*zones)[0].outline));
        const std::vector<SDTStreetPiece>& pieces = (*zones)[0].streets.GetPieces();
        const auto start = std::ranges::find(pieces, inputs.start.places[0].edge, &SDTStreetPiece::edge);
        ASSERT_NE(start, pieces.end());
        // Setting out from the middle covers the street from 50 percent on; arriving there covers
        // it from 0 up to the middle.
        EXPECT_EQ(start->from, leavesStart ? 50 : 0) << "the street on which one sets out or arrives";
    }
}

TEST_F(DriveTimeSolver, GoesOnWithFastRoadsWhereZonesGetLarge) {
    writer::Network town = writer::MakeGrid(60, 60, 1);
    for (writer::Street& street : town.streets)
        street.isOneWay = false;
    Open({town, writer::MakeUpperLevel(town)});
    CDTInputsI inputs = Ask(3500, {100, 1000});
    // Low bounds make the search change levels early: the zone of 100 stays on the streets, while
    // that of 1000 ends on the level above.
    const SDTLevelParams early{.areaMin = 300, .areaMax = 600};
    auto zones = Solve(inputs, -1, early);
    inputs.usesUpperLevels = false;
    auto below = Solve(inputs, -1, early);
    ASSERT_TRUE(zones && below);

    // The smaller zone is done before the change of levels, so its outline must not depend on
    // whether upper levels are allowed.
    EXPECT_EQ((*zones)[0].outline, (*below)[0].outline);
    // The last piece stands for the highest level reached, which relies on pieces being listed
    // from the lowest level up.
    EXPECT_EQ((*zones)[1].streets.GetPieces().back().level, 1U);
    EXPECT_EQ((*below)[1].streets.GetPieces().back().level, 0U);
    EXPECT_LT((*zones)[1].streets.GetPieces().size(), (*below)[1].streets.GetPieces().size());
    EXPECT_TRUE(Surrounds((*zones)[1].outline, (*zones)[1].streets));
    EXPECT_TRUE(Surrounds((*below)[1].outline, (*zones)[1].streets));
    // Fast roads near the start are reached as streets, and as roads of the upper level.
    const auto lines = ListLines((*zones)[1].streets, false);
    // A road has other edge numbers on each level, so repeats show up by coordinates and not by
    // edge.
    EXPECT_EQ(std::ranges::adjacent_find(lines), lines.end()) << "a road is listed twice";
    // Streets driven in full within 100 must still be listed in the zone of 1000, although the
    // search has left their level by then.
    EXPECT_TRUE(std::ranges::includes(lines, ListLines((*below)[0].streets, true))) << "a road is missing";
    const SGeoExtent reached = ExtentOf((*zones)[1].outline);
    const SGeoExtent expected = ExtentOf((*below)[1].outline);
    // Leaving out slow streets may move the border a little, but by no more than a block on each
    // side.
    EXPECT_NEAR(reached.left, expected.left, kBlock);
    EXPECT_NEAR(reached.right, expected.right, kBlock);
    EXPECT_NEAR(reached.top, expected.top, kBlock);
    EXPECT_NEAR(reached.bottom, expected.bottom, kBlock);

    // The weight is added to the lowest level alone. The search therefore has to stay there, even
    // with upper levels allowed and a limit large enough to leave it.
    ASSERT_TRUE(town_->GetLevel().AddWeight(u"Toll", FormulaKind::number, u"streets.SPEED"));
    CDriveTimeSolver solver(town_->GetNetwork(), {.impedance = u"Toll", .turnCosts = {}}, early);
    inputs.usesUpperLevels = true;
    inputs.limits = {2000};
    zones = Solve(solver, inputs);
    ASSERT_TRUE(zones);
    EXPECT_EQ((*zones)[0].streets.GetPieces().back().level, 0U) << "the level above does not know the costs";
}

// What can be reached in five minutes can be reached in ten, on whatever level the search ended.
TEST_F(DriveTimeSolver, KeepsEachZoneWithinTheNext) {
    size_t zonesAbove = 0;
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        const writer::Network town = writer::MakeGrid(31, 31, seed);
        std::vector<writer::Network> levels{town, writer::MakeUpperLevel(town)};
        // Even seeds get a third level, a copy of the second. Together with the choice of
        // direction by seed % 4, leaving and arriving are both tried with two levels and with
        // three.
        if (seed % 2 == 0) levels.push_back(levels.back());
        Open(levels);
        std::vector<float> limits;
        // Adds 50 to 349 to the limit before, so the four limits rise strictly, as the solver
        // demands.
        for (float limit = 0; limits.size() < 4;)
            limits.push_back(limit += static_cast<float>(50 + random() % 300));
        CDTInputsI inputs = Ask(random() % town.streets.size(), limits);
        inputs.leavesStart = seed % 4 < 2;
        for (const bool usesUpperLevels : {true, false}) {
            SCOPED_TRACE("seed " + std::to_string(seed) + (usesUpperLevels ? ", upper levels" : ""));
            inputs.usesUpperLevels = usesUpperLevels;
            auto zones = Solve(inputs, -1, {.areaMin = 50, .areaMax = 200});
            ASSERT_TRUE(zones);
            for (size_t i = 1; i < limits.size(); ++i) {
                EXPECT_TRUE(Surrounds((*zones)[i].outline, (*zones)[i - 1].streets)) << i;
                // Compares the outlines too, since an outline can bulge out between streets that
                // are themselves well inside the next one.
                EXPECT_TRUE(Surrounds((*zones)[i].outline, (*zones)[i - 1].outline)) << i;
            }
            // Zones share the lines of whole streets.
            CDTShapeStore lines;
            // Reads the pieces again with one reader for each level and compares them point by
            // point. Sharing a whole street's line between zones must not change the part that
            // another zone shows of it.
            std::vector<CDTLineReader> readers;
            while (readers.size() < levels.size())
                readers.emplace_back(town_->GetNetwork(), inputs.start.point, lines);
            for (const CDTZoneInfoI& zone : *zones)
                for (const SDTStreetPiece& piece : zone.streets.GetPieces()) {
                    const uint32_t line = readers[piece.level].Read(piece);
                    ASSERT_TRUE(std::ranges::equal(zone.streets.GetLine(piece), lines.GetLine(line)));
                }
            zonesAbove += std::ranges::count_if(
                *zones, [](const CDTZoneInfoI& zone) { return zone.streets.GetPieces().back().level == 1; });
        }
    }
    // Makes sure that the checks above were not passed by searches that stayed on the lowest
    // level.
    EXPECT_GT(zonesAbove, 20U);
}

TEST_F(DriveTimeSolver, TellsDevelopersHowMuchItSearched) {
    writer::Network town = writer::MakeGrid(60, 60, 1);
    Open({town, writer::MakeUpperLevel(town)});
    DeveloperLines lines;
    // A clock that stands still makes the measured times 0, so the text can be compared as a
    // whole.
    platform::SetTickSource([] { return 5u; });
    ASSERT_TRUE(Solve(Ask(3500, {1000}), -1, {.areaMin = 300, .areaMax = 600}));
    platform::SetTickSource(nullptr);
    // The areas depend on the search, so they are masked. The pattern needs a first digit other
    // than 0, so an area of 0 stays in the text and fails the comparison.
    EXPECT_EQ(std::regex_replace(lines.Take(), std::regex("Area = [1-9][0-9]*"), "Area = #"),
              "KT: L0Time = 0, KT: L0Area = #\nKT: L1Time = 0, KT: L1Area = #\nKT: Solve = 0\n"
              "KT: L0ShapeRead = 0KT: L1ShapeRead = 0KT: Poligon = 0\n");
}

TEST_F(DriveTimeSolver, RefusesWhatHasNoZone) {
    Open({writer::MakeNine()});
    const struct {
        const char* name;
        // Limits have to be above zero and rise strictly. NaN compares false with everything, so a
        // check that merely looks for values that are too small would let it pass.
        std::vector<float> limits;
    } cases[] = {{"no limits", {}},   {"nothing", {0}},     {"below nothing", {-1, 10}},
                 {"equal", {10, 10}}, {"falling", {10, 5}}, {"no number", {NAN}}};
    DeveloperLines lines;
    for (const auto& [name, limits] : cases)
        EXPECT_FALSE(Solve(Ask(2, limits))) << name;
    // Refused limits leave no developer lines behind, not even the one that a stopped search
    // writes.
    EXPECT_EQ(lines.Take(), "");

    CDTInputsI inputs = Ask(2, {60});
    EXPECT_TRUE(Solve(inputs));
    inputs.start.places.clear();
    EXPECT_FALSE(Solve(inputs)) << "no way to leave the start";
    EXPECT_NE(lines.Take().find("KT: Poligon = "), std::string::npos);
    // The unknown impedance does not show when the solver is made; solving with it throws rather
    // than returning no zones.
    CDriveTimeSolver byFuel(town_->GetNetwork(), {.impedance = u"Fuel"});
    EXPECT_THROW(Solve(byFuel, inputs), CXJExceptionEx);
}

TEST_F(DriveTimeSolver, StopsWhenTheHostWantsIt) {
    Open({writer::MakeGrid(30, 30, 1)});
    const CDTInputsI inputs = Ask(900, {300, 600});
    CDriveTimeSolver solver(town_->GetNetwork(), {.impedance = u"Time", .turnCosts = {}});
    DeveloperLines lines;
    // Stopping at the first, second and up to the fortieth question breaks off the same solver at
    // different stages. The exception must reach the caller, and the closing line must be written
    // nonetheless.
    for (int questions = 1; questions <= 40; ++questions) {
        EXPECT_THROW(Solve(solver, inputs, questions), CUserException) << questions;
        EXPECT_NE(lines.Take().find("KT: Poligon = "), std::string::npos) << questions;
    }
    // After forty broken searches the solver must draw the same outline as a new one, so nothing
    // of an unfinished search may remain in it.
    EXPECT_EQ(Solve(solver, inputs).value()[1].outline, Solve(inputs).value()[1].outline);
}

// The more limits, the longer it takes to list the streets of their zones once the search is over.
TEST_F(DriveTimeSolver, AsksTheHostWhileItListsStreets) {
    class StopWhenSolved final : public CGenericBrkI {
    public:
        bool ShouldStop() override {
            ++questions_;
            // Says yes at the first question after the solve time has been written, so the count
            // covers the questions up to and including that one.
            return lines_.Take().find("KT: Solve") != std::string::npos;
        }
        int GetQuestions() const { return questions_; }

    private:
        DeveloperLines lines_;
        int questions_ = 0;
    };
    Open({writer::MakeGrid(30, 30, 1)});
    const auto countQuestions = [&](float limitCount) {
        CDTInputsI inputs = Ask(900, {});
        // The limits lie close together, from 1001 to 1100 at most, so more of them hardly
        // lengthen the search itself. The difference in questions then comes from the zones, at
        // least one for each limit added.
        for (float limit = 1; limit <= limitCount; ++limit)
            inputs.limits.push_back(1000 + limit);
        CDriveTimeSolver solver(town_->GetNetwork(), {.impedance = u"Time"});
        XJ::CProgressIndI progress;
        StopWhenSolved breaker;
        EXPECT_THROW(solver.Solve(inputs, progress, breaker), CUserException);
        return breaker.GetQuestions();
    };
    EXPECT_GE(countQuestions(100), countQuestions(1) + 99);
}

TEST(ZoneDump, ListsWholeStreetsAfterTheirParts) {
    OpenedTown town({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    CNetworkLevelI& level = town.GetLevel();
    const uint32_t along = level.GetRecordEdge(2, true);
    const uint32_t other = level.GetRecordEdge(1, true);
    const auto store = std::make_shared<CDTShapeStore>();
    CDTZoneDump dump(store);
    CW32UICntxNull quiet;
    // The whole street is passed before a part of its other direction, but the dump must list it
    // last.
    dump.AddLevel(level, {{other, 0, 50}, {along, 0, 100}, {along ^ 1, 10, 30}}, quiet.GetBreaker());
    const std::vector<SDTStreetPiece>& pieces = dump.GetPieces();
    ASSERT_EQ(pieces.size(), 3U);
    EXPECT_EQ(pieces[0].edge, other);
    EXPECT_EQ(pieces[1].from, 10);
    EXPECT_TRUE(pieces[2].IsWhole());

    // The reader fills the store that the dump was made with, because the dump looks up its lines
    // there.
    CDTLineReader lines(town.GetNetwork(), {}, *store);
    for (const size_t piece : {1U, 2U})
        dump.ReadLine(piece, lines);
    // The part runs from 10 to 30 percent against the street, which is 70 to 90 percent along it:
    // 100 - 30 and 100 - 10. Its points are still in the street's direction, so they equal a cut
    // of the whole line.
    const std::vector<SGeoPoint> part =
        CutLine(dump.GetLine(pieces[2]), 0.7, 0.9, town.GetNetwork().GetDataset().lineMeasure);
    EXPECT_TRUE(std::ranges::equal(dump.GetLine(pieces[1]), part));
}

TEST(ZoneDump, SaysThatAStreetCannotBeRead) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    CStreetsNetDataSourceI network({.path = folder.Path("city.rs")});
    CDTShapeStore lines;
    const auto read = [&] {
        return lines.GetLine(CDTLineReader(network, {}, lines).Read({0, 0, 100})).size();
    };
    const std::string streets = folder.Read("streets.tgx");
    // Emptied before the first read, so that no cached line can hide the failure.
    folder.Write("streets.tgx", "");
    EXPECT_EQ(GetFailure(read).message, u"The line of a street cannot be read");
    folder.Write("streets.tgx", streets);
    // Drops what the network kept from the failed attempt, so the next read goes back to the
    // restored file.
    network.ReleaseCaches();
    EXPECT_GT(read(), 0U);
}

}  // namespace
