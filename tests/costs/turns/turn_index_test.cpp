/*
 * Writes small files of turns, opens them from memory and compares what the index finds with a
 * plain search through lists of edges. In the first test a Journey drives at random over the
 * levels that Streets made up. For each step the index is asked for candidates, and IsDriven
 * follows them back along the drives. The expected answer comes from edges of the lowest level
 * alone, without the index. Later tests let two searches meet on an edge, use fixed turns, or
 * damage the bytes of a sound file.
 */
#include "costs/turns/turn_index.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <numeric>
#include <optional>
#include <random>

#include <gtest/gtest.h>

#include "network/writer/turn_writer.h"
#include "support/damage.h"
#include "support/failure.h"

namespace {

using State = CCTBrowserI::State;
using writer::LevelMap;
using writer::Manoeuvre;

struct Database {
    /// Keeps no block longer than it is used.
    explicit Database(std::vector<std::byte> bytes)
        : file(std::move(bytes)), cache(1), turns(CCompStream{MakeMemorySource(file)}, cache) {}

    // The order of these three matters: members are built in the order of their declaration, and
    // turns is built from both the file and the cache.
    std::vector<std::byte> file;
    CBlockCache cache;
    CTurnsDatabaseIm turns;
};

/// The edges that a search drove on a level, the first one from a position on, and there it came from the
/// level below. A backward search drove them the other way round: the first one up to the position.
struct Drive {
    std::vector<uint32_t> edges;
    // In percent of the edge, counted in the direction of the edge. IsDriven ignores it on level
    // 0.
    float start = 0;
};

/// Whether a search has driven a turn when it came to the end of the last drive. The lowest level is first.
bool IsDriven(CCTBrowserI turn, const std::vector<Drive>& drives) {
    // Goes backwards from the newest edge of the turn's current level to the oldest, then down a
    // level. The loop has no limit of its own, so it needs GoDown to return false on level 0,
    // before level would wrap around.
    for (uint32_t level = turn.GetCurrentLevel();; --level) {
        const Drive& drive = drives[level];
        for (size_t i = drive.edges.size(); i-- > 0;) {
            // An upper level was joined on its first edge, perhaps midway, so there the position
            // decides how much of the turn was driven. The first edge of level 0 counts as a
            // whole.
            const bool isStart = i == 0 && level > 0;
            const State state =
                isStart ? turn.AdvanceTo(drive.edges[i], drive.start) : turn.Advance(drive.edges[i]);
            // If the state is still goesOn after the first edge of this level, the rest of the
            // turn can only lie further back, on the level below.
            if (state != State::goesOn) return state == State::complete;
        }
        if (!turn.GoDown()) return false;
    }
}

/// Whether a search would drive a turn if it went on to another edge of the same level.
bool IsTurnBanned(CTurnsDatabaseIm& turns, const std::vector<Drive>& drives, uint32_t next, TurnOrder order) {
    CTurnsIndexI& index = turns.GetIndex(static_cast<uint32_t>(drives.size()) - 1);
    // These ban the edge whatever was driven before it. The turns from the cursor depend on the
    // drives, and IsDriven checks each on a copy of its browser.
    if (!index.FindSingleTurns(next, order).empty()) return true;
    return std::ranges::any_of(index.OpenCursor(drives.back().edges.back(), order).GetBrowsers(next),
                               [&](const CCTBrowserI& turn) { return IsDriven(turn, drives); });
}

/// Whether it would drive one if it went on to a position on an edge of the next higher level.
bool IsExitBanned(CTurnsDatabaseIm& turns, const std::vector<Drive>& drives, uint32_t upperEdge,
                  float position, TurnOrder order) {
    // This is the index of the level that the search leaves, not that of upperEdge: with one
    // drive, index 0 answers for an edge of level 1.
    CTurnsIndexI& index = turns.GetIndex(static_cast<uint32_t>(drives.size()) - 1);
    return std::ranges::any_of(index.FindUpperTurns(upperEdge, position, order),
                               [&](const CCTBrowserI& turn) { return IsDriven(turn, drives); });
}

constexpr uint32_t kStreets = 40;  // of the lowest level

/// Streets of three levels without places. Two thirds of those of a level lie one after another along streets
/// of the next one.
class Streets {
public:
    // The second call needs the first, whose streets are its lower ones. So maps_[0] describes
    // level 1 and maps_[1] level 2, and level 0 has no map.
    explicit Streets(std::mt19937& random) : random_(random) {
        AddLevel(kStreets);
        AddLevel(static_cast<uint32_t>(maps_[0].streets.size()));
    }

    const std::vector<LevelMap>& GetMaps() const { return maps_; }
    // Draws from the caller's generator, so another order of calls changes the case that a seed
    // stands for. The end must not be 0.
    uint32_t Below(uint32_t end) { return static_cast<uint32_t>(random_() % end); }
    // A street has two edges: 2 * street runs along it and 2 * street + 1 against it. The 40
    // streets of level 0 have the edges 0 to 79.
    uint32_t ChooseEdge(uint32_t level) {
        return Below(2 * (level == 0 ? kStreets : static_cast<uint32_t>(maps_[level - 1].streets.size())));
    }

    struct Piece {
        uint32_t edge;
        float entry;  ///< where the search comes onto it, on the upper edge
    };
    /// The edges of the next lower level along an edge, as a search drives them.
    std::vector<Piece> GetPieces(uint32_t level, uint32_t edge, TurnOrder order) const {
        std::vector<Piece> pieces;
        const bool isAlong = edge % 2 == 0;
        // A forward search goes with TurnOrder::reversed, since it looks back over a turn from its
        // last edge to its first.
        const bool isForward = order == TurnOrder::reversed;
        for (const LevelMap::Piece& piece : maps_[level - 1].streets[edge / 2]) {
            // The search enters a piece at the end it reaches first, and an edge against its
            // street counts from the other end. For a piece from 20 to 50 percent, a forward
            // search gets 20 along the street and 100 - 50 = 50 against it; a backward one gets 50
            // and 100 - 20 = 80.
            const double percent =
                static_cast<double>(isAlong == isForward ? piece.from : piece.to) / writer::kPositionScale;
            pieces.push_back({2 * piece.street + (piece.runsTheSameWay == isAlong ? 0 : 1),
                              static_cast<float>(isAlong ? percent : 100 - percent)});
        }
        // The pieces are stored along the street. Either an edge against it or a backward search
        // turns them round, and both together cancel out.
        if (isAlong != isForward) std::ranges::reverse(pieces);
        return pieces;
    }
    /// Those of the lowest level.
    std::vector<uint32_t> Expand(uint32_t level, uint32_t edge, TurnOrder order) const {
        if (level == 0) return {edge};
        std::vector<uint32_t> edges;
        for (const Piece& piece : GetPieces(level, edge, order))
            std::ranges::copy(Expand(level - 1, piece.edge, order), std::back_inserter(edges));
        return edges;
    }
    /// Whether edges of the lowest level that belong to one upper edge follow each other as they do there.
    bool CanFollow(uint32_t edge, uint32_t next, TurnOrder order) const {
        if (edge == next) return false;
        for (const uint32_t level : {1u, 2u})
            for (uint32_t upper = 0; upper < 2 * maps_[level - 1].streets.size(); ++upper) {
                const std::vector<uint32_t> edges = Expand(level, upper, order);
                const auto found = std::ranges::find(edges, edge);
                if (found == edges.end() || std::ranges::find(edges, next) == edges.end()) continue;
                // The first edge may follow the last one, as when the upper edge is driven again.
                // With 0, 2, 4 on an upper edge, 2 may follow 0 and 0 may follow 4, but 4 may not
                // follow 0.
                if (next != (found + 1 == edges.end() ? edges.front() : found[1])) return false;
            }
        return true;
    }

private:
    void AddLevel(uint32_t lowerStreets) {
        LevelMap map;
        // The last street may go beyond the two thirds: of 40 lower streets the loop aims at 26
        // and uses 26 to 29. The others belong to no upper street.
        for (uint32_t street = 0; street < lowerStreets * 2 / 3;) {
            std::vector<LevelMap::Piece>& pieces = map.streets.emplace_back();
            const uint32_t count = std::min(1 + Below(4), lowerStreets - street);
            for (uint32_t i = 0; i < count; ++i, ++street) {
                const uint32_t from = i == 0 ? 0 : pieces.back().to;
                // The last piece takes what is left up to 100 percent, so the pieces cover the
                // street without a gap. The ones before it, three at most, take 1 to 30000 each
                // and so no more than 90000 together.
                const uint32_t to = i + 1 == count ? 100 * writer::kPositionScale : from + 1 + Below(30000);
                pieces.push_back({street, Below(2) == 0, from, to});
            }
        }
        maps_.push_back(map);
    }

    std::mt19937& random_;
    std::vector<LevelMap> maps_;
};

/// A search that drives at random, and goes on to higher levels now and then.
struct Journey {
    /// The next edge, on the level of the last drive or, with a position, on the next higher one.
    struct Step {
        std::vector<Drive> drives;
        uint32_t edge;
        std::optional<float> position;
        size_t end;  ///< how many edges of the lowest level the search has driven after it
    };
    std::vector<Step> steps;
    std::vector<uint32_t> edges;  ///< of the lowest level

    /// Nothing when it would jump.
    static std::optional<Journey> Make(Streets& streets, TurnOrder order) {
        Journey journey;
        // Holds one drive for each level so far, as a step goes up by one level at most and the
        // search does not come down again.
        std::vector<Drive> drives{{{streets.ChooseEdge(0)}}};
        journey.edges = drives[0].edges;
        for (int i = 0; i < 7; ++i) {
            auto level = static_cast<uint32_t>(drives.size()) - 1;
            const bool goesUp = level < 2 && streets.Below(3) == 0;
            if (goesUp) ++level;
            const uint32_t edge = streets.ChooseEdge(level);
            // An upper edge that follows itself has to be refused here, because CanFollow lets its
            // first lower edge come after its last.
            if (!goesUp && edge == drives.back().edges.back()) return std::nullopt;
            // Copies the drives before they are extended below, since the index is asked before
            // the step is taken.
            Step step{drives, edge, {}, 0};
            std::vector<uint32_t> driven;
            if (goesUp) {
                std::vector<Streets::Piece> pieces = streets.GetPieces(level, edge, order);
                pieces.erase(pieces.begin(),
                             pieces.begin() + streets.Below(static_cast<uint32_t>(pieces.size())));
                step.position = pieces.front().entry;
                for (const Streets::Piece& piece : pieces)
                    std::ranges::copy(streets.Expand(level - 1, piece.edge, order),
                                      std::back_inserter(driven));
                drives.push_back({{edge}, *step.position});
            } else {
                driven = streets.Expand(level, edge, order);
                drives.back().edges.push_back(edge);
            }
            if (!streets.CanFollow(journey.edges.back(), driven.front(), order)) return std::nullopt;
            journey.edges.insert(journey.edges.end(), driven.begin(), driven.end());
            step.end = journey.edges.size();
            journey.steps.push_back(std::move(step));
        }
        return journey;
    }

    /// Whether the search drives a turn completely between two places.
    bool Contains(const Manoeuvre& turn, size_t begin, size_t end) const {
        // Here last is the place of the turn's final edge; its start may lie before begin.
        // Beginning no lower than turn.size() - 1 keeps the comparison inside the edges: three
        // edges with begin 1 are first compared with the edges 0 to 2. The turn must not be empty.
        for (size_t last = std::max(begin, turn.size() - 1); last < end; ++last)
            if (std::equal(turn.begin(), turn.end(),
                           edges.begin() + static_cast<ptrdiff_t>(last + 1 - turn.size())))
                return true;
        return false;
    }
};

TEST(TurnIndex, FindsTheTurnsThatASearchDrives) {
    int banned = 0;
    int free = 0;
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        Streets streets(random);
        const TurnOrder order = seed % 2 == 0 ? TurnOrder::reversed : TurnOrder::driven;
        const std::optional<Journey> journey = Journey::Make(streets, order);
        if (!journey) continue;

        // Some that it drives, and some that it leaves or joins on the way.
        std::vector<Manoeuvre> turns;
        for (int i = 0; i < 3; ++i) {
            const size_t length = 2 + streets.Below(4);
            if (length > journey->edges.size()) continue;
            const auto first = journey->edges.begin() +
                               streets.Below(static_cast<uint32_t>(journey->edges.size() - length + 1));
            Manoeuvre& turn = turns.emplace_back(first, first + static_cast<ptrdiff_t>(length));
            // The edges of the journey end at 79, so it never drives edge 80. About half of the
            // turns get it as their first or last edge and are then not driven.
            const uint32_t sideStreet = 2 * kStreets;
            if (streets.Below(2) == 0) turn[streets.Below(2) == 0 ? 0 : length - 1] = sideStreet;
        }
        std::vector<Manoeuvre> driven = turns;
        // The turns are kept in the order of the search, to be compared with the journey. The file
        // needs the order of driving, which is the opposite for a backward search.
        if (order == TurnOrder::driven)
            for (Manoeuvre& turn : driven)
                std::ranges::reverse(turn);
        Database database(
            writer::WriteTurns(driven, streets.GetMaps(), {.turnsPerBlock = 2, .recordsPerBlock = 2}));

        // The journey starts with one edge driven, and a turn has two at least, so none can end
        // before index 1. Each step then answers for the turns that end on the edges it added.
        size_t begin = 1;
        for (const Journey::Step& step : journey->steps) {
            const bool expected = std::ranges::any_of(
                turns, [&](const Manoeuvre& turn) { return journey->Contains(turn, begin, step.end); });
            const bool isBanned =
                step.position ? IsExitBanned(database.turns, step.drives, step.edge, *step.position, order)
                              : IsTurnBanned(database.turns, step.drives, step.edge, order);
            EXPECT_EQ(isBanned, expected) << "after " << begin << " edges";
            ++(expected ? banned : free);
            begin = step.end;
        }
    }
    // Many seeds may be skipped, so these make sure that both answers came up often enough to mean
    // something.
    EXPECT_GT(banned, 300);
    EXPECT_GT(free, 300);
}

/// Whether a search that came to the last edge has driven the part of a turn before that edge or behind it.
bool HasDrivenPart(CCTBrowserI turn, const std::vector<Drive>& drives, TurnOrder order) {
    // StartAt has to come first, as it places the browser on the last edge. IsDriven then begins
    // with that same edge and goes back from there.
    return turn.StartAt(drives.back().edges.back(), order) && IsDriven(std::move(turn), drives);
}

TEST(TurnIndex, FindsTheTurnsOnWhichTwoSearchesMeet) {
    constexpr uint32_t kEdges = 6;
    int banned = 0;
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        const auto choose = [&](size_t length) {
            std::vector<uint32_t> edges(kEdges);
            std::iota(edges.begin(), edges.end(), 0);
            std::ranges::shuffle(edges, random);
            edges.resize(length);
            return edges;
        };
        const std::vector<Manoeuvre> turns{choose(2), choose(2), choose(3), choose(3), choose(4)};
        Database database(writer::WriteTurns(turns));

        const std::vector<uint32_t> route = choose(5);
        const size_t meeting = random() % route.size();
        const auto place = route.begin() + static_cast<ptrdiff_t>(meeting);
        // Both parts end with the edge where the searches meet. With the route 5 1 4 0 2 and the
        // meeting at index 2, before is 5 1 4 and behind is 2 0 4.
        const std::vector<uint32_t> before(route.begin(), place + 1);
        const std::vector<uint32_t> behind(route.rbegin(), std::reverse_iterator(place));
        const bool isBanned = std::ranges::any_of(
            database.turns.GetIndex(0).FindListedTurns(*place), [&](const CCTBrowserI& turn) {
                return HasDrivenPart(turn, {{before}}, TurnOrder::reversed) &&
                       HasDrivenPart(turn, {{behind}}, TurnOrder::driven);
            });
        const bool expected = std::ranges::any_of(turns, [&](const Manoeuvre& turn) {
            const auto first = std::search(route.begin(), route.end(), turn.begin(), turn.end());
            // When the turn is not on the route, first is route.end(), which lies behind place.
            // The first comparison then fails, and nothing is added to the end iterator.
            return first <= place && place < first + static_cast<ptrdiff_t>(turn.size());
        });
        EXPECT_EQ(isBanned, expected);
        banned += expected;
    }
    EXPECT_GT(banned, 100);
}

/// One street of an upper level along the streets 0 to 3, and a side street 4.
const LevelMap kRoad{
    .junctions = {},
    .streets = {
        {{0, true, 0, 20000}, {1, true, 20000, 50000}, {2, true, 50000, 90000}, {3, true, 90000, 100000}}}};

TEST(TurnBrowser, KnowsWhereASearchCameOntoAnEdge) {
    // Edge 2 covers 20 to 50 percent of the road and edge 4 covers 50 to 90. At 30 a forward
    // search began on edge 2, which completes the turn. At 50 it came on between the two edges, so
    // only the level below can tell whether it drove edge 2, and the state is goesOn.
    const struct {
        const char* what;
        Manoeuvre turn;
        TurnOrder order;
        float position;
        State state;
    } cases[]{
        {"it drove the whole turn", {2, 4}, TurnOrder::reversed, 20, State::complete},
        {"and came there earlier", {2, 4}, TurnOrder::reversed, 0, State::complete},
        {"it began on the first edge of the turn", {2, 4}, TurnOrder::reversed, 30, State::complete},
        {"it may have driven the first edge below", {2, 4}, TurnOrder::reversed, 50, State::goesOn},
        {"it began on the second edge", {2, 4}, TurnOrder::reversed, 70, State::differs},
        {"it came there behind the turn", {2, 4}, TurnOrder::reversed, 90, State::differs},
        {"it may have come from the side street", {8, 4}, TurnOrder::reversed, 50, State::goesOn},
        {"it came past the side street", {8, 4}, TurnOrder::reversed, 20, State::differs},
        {"backwards it drove the whole turn", {2, 4}, TurnOrder::driven, 90, State::complete},
        {"backwards it began on the last edge of the turn", {2, 4}, TurnOrder::driven, 60, State::complete},
        {"backwards it may drive the last edge below", {2, 4}, TurnOrder::driven, 50, State::goesOn},
        {"backwards it began before the turn", {2, 4}, TurnOrder::driven, 20, State::differs},
    };
    for (const auto& test : cases) {
        Database database(writer::WriteTurns({test.turn}, {kRoad}));
        std::vector<CCTBrowserI> found = database.turns.GetIndex(1).FindListedTurns(0);
        ASSERT_EQ(found.size(), 1u);
        ASSERT_TRUE(found[0].StartAt(0, test.order));
        EXPECT_EQ(found[0].AdvanceTo(0, test.position), test.state) << test.what;

        Database above(writer::WriteTurns({test.turn}, {kRoad}, {.hasLowerTurns = false}));
        EXPECT_TRUE(above.turns.GetIndex(0).FindUpperTurns(0, test.position, test.order).empty())
            << test.what << ", but the turn is banned above only";
    }
}

TEST(TurnIndex, AnswersForNine) {
    for (const bool hasLongLists : {false, true}) {
        Database database(writer::WriteTurns({{3, 16, 18}, {3, 16}}, {},
                                             {.hasLongLists = hasLongLists, .edgesWithoutTurns = {17}}));
        CTurnsIndexI& index = database.turns.GetIndex(0);
        EXPECT_EQ(index.GetTurnCount(), 4u);
        const auto count = [&](uint32_t settled, uint32_t next, TurnOrder order) {
            return index.OpenCursor(settled, order).GetBrowsers(next).size();
        };
        EXPECT_EQ(count(16, 18, TurnOrder::reversed), 1u);
        // Both turns go from 3 to 16, but forwards only the one that ends with 16 counts.
        // Backwards both are completed by 3, so the next line expects two.
        EXPECT_EQ(count(3, 16, TurnOrder::reversed), 1u);
        EXPECT_EQ(count(16, 3, TurnOrder::driven), 2u);
        EXPECT_EQ(count(16, 3, TurnOrder::reversed), 0u);
        EXPECT_EQ(count(17, 18, TurnOrder::reversed), 0u);
        EXPECT_EQ(index.FindListedTurns(16).size(), 2u);
        EXPECT_TRUE(index.FindListedTurns(17).empty());
        EXPECT_TRUE(index.FindUpperTurns(16, 0, TurnOrder::reversed).empty()) << "there is no upper level";
    }
}

TEST(TurnFile, IsRefusedWhenMalformed) {
    const std::vector<std::byte> sound = writer::WriteTurns({});
    EXPECT_EQ(sound.size(), 40u);
    EXPECT_EQ(Database(sound).turns.GetLevelCount(), 1u);
    const struct {
        const char* what;
        size_t byte;
        int value;
    } cases[]{
        {"magic", 0, 0},
        {"version", 4, 1},
        {"index behind the levels", 8, 36},
        {"more levels than there are", 16, 2},
        {"more blocks than there are", 36, 1},
    };
    for (const auto& test : cases) {
        std::vector<std::byte> file = sound;
        file[test.byte] = static_cast<std::byte>(test.value);
        EXPECT_ANY_THROW(Database{file}) << test.what;
    }
    CBlockCache cache(1);
    // A missing file is not an error that throws: the result just tests as false.
    EXPECT_FALSE(CTurnsDatabaseIm::Open(u"no such file.tur", cache));
}

// Equal edges take no bits, so a short file could ask for any amount of memory.
TEST(TurnFile, HoldsCountsAgainstItsLength) {
    const std::vector<std::byte> sound = writer::WriteTurns({{3, 16, 18}});
    uint32_t levels;
    std::memcpy(&levels, &sound[12], sizeof levels);
    const struct {
        const char* what;
        size_t number;
    } cases[]{{"records of lists", levels - 16}, {"length of lists", levels - 12}, {"edges", levels + 12}};
    for (const auto& test : cases) {
        std::vector<std::byte> file = sound;
        // This is the highest byte of a little-endian number, so the count becomes at least
        // 16,777,216, far more than the short file could hold.
        file[test.number + 3] = std::byte{1};
        EXPECT_THROW(Database{file}, CXJExceptionEx) << test.what;
    }
}

TEST(TurnFile, NoByteCanDoHarm) {
    const std::vector<std::byte> sound =
        writer::WriteTurns({{2, 4}, {8, 4, 6}, {0, 8}, {0, 2, 4}}, {kRoad}, {2, 2, true});
    const uint32_t edges[]{0, 2, 4, 8};
    // What it cannot read, it has to tell.
    const auto tryRun = [](auto run) {
        const CXJExceptionI failure = GetFailure(run);
        EXPECT_TRUE(failure.code == 0 || !failure.message.empty()) << failure.code;
    };
    Sweep(sound, [&](const std::vector<std::byte>& file) {
        Database database(file);
        // A damaged file may claim many more levels, so no more than two are tried.
        for (uint32_t level = 0; level < std::min(database.turns.GetLevelCount(), 2u); ++level)
            for (const TurnOrder order : {TurnOrder::driven, TurnOrder::reversed})
                for (const uint32_t edge : edges) {
                    // IsDriven looks up the drives by level, so there is one for each level up to
                    // this one. The edge in question comes last, where the search stands.
                    const std::vector<Drive> drives(level + 1, Drive{{0, 2, 8, edge}});
                    tryRun([&] { IsExitBanned(database.turns, drives, 0, 50, order); });
                    for (const uint32_t next : edges)
                        tryRun([&] { IsTurnBanned(database.turns, drives, next, order); });
                    tryRun([&] {
                        for (const CCTBrowserI& turn : database.turns.GetIndex(level).FindListedTurns(edge))
                            HasDrivenPart(turn, drives, order);
                    });
                }
    });
}

}  // namespace
