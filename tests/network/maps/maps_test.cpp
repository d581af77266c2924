/*
 * Checks that edges and junctions of one road level can be mapped to the level above it and back.
 * A fixture numbers two networks, links them and writes the results to byte vectors; a second
 * fixture opens those bytes through readers that share one block cache. The tests then ask for
 * mappings in both directions, first against hand-worked answers on a small network, then against
 * each other on generated towns. The remaining tests truncate, alter or handcraft the bytes and
 * expect a definite failure code, an empty answer or values within range.
 */
#include <algorithm>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/number_writer.h"
#include "network/maps/computed_edge_mapper.h"
#include "network/maps/junction_exits.h"
#include "network/maps/upper_level_map.h"
#include "network/writer/level_maps_writer.h"
#include "network/writer/topology_writer.h"
#include "support/damage.h"
#include "support/failure.h"

namespace {

using Bytes = std::vector<std::byte>;

CCompStream Open(const Bytes& file) {
    return CCompStream(MakeMemorySource(file));
}

/// A level and the one above it, with the files that connect them.
struct TwoLevels {
    // The order of the members matters here: map is built from lower and upper, and the byte
    // vectors have default initializers that read all three. Members are initialized in order of
    // declaration, so moving map or a file above what it reads would use an object that does not
    // exist yet.
    TwoLevels(writer::Network network, writer::Network upperNetwork, const writer::LayoutOptions& layout)
        : lower(writer::NumberNetwork(std::move(network), layout)),
          upper(writer::NumberNetwork(std::move(upperNetwork), layout)),
          map(writer::MapLevels(upper, lower)) {}

    static TwoLevels OfNine() { return {writer::MakeNine(), writer::MakeUpperNine(), writer::kNineLayout}; }
    // The same town is the lower level and the source of the upper one. It is copied into the
    // first argument, so that MakeUpperLevel still sees it whole.
    static TwoLevels OfTown(uint32_t seed) {
        const writer::Network town = writer::MakeGrid(40, 30, seed);
        return {town, writer::MakeUpperLevel(town), {.junctionsPerBlock = 50}};
    }

    writer::NumberedNetwork lower;
    writer::NumberedNetwork upper;
    writer::LevelMap map;
    Bytes lowerTopology = writer::WriteTopology(lower);
    Bytes upperTopology = writer::WriteTopology(upper);
    Bytes exits = writer::WriteJunctionExits(map, lower);
    // Small blocks spread even the few entries of the nine-junction network over several blocks,
    // so lookups have to find the right block and damage to one can leave another readable.
    Bytes upperMap = writer::WriteUpperLevelMap(map, 3);
    Bytes lowerMaps = writer::WriteLowerLevelMaps(map, {.junctionsPerBlock = 2, .streetsPerBlock = 3});
};

/// The readers of those files.
struct OpenLevels {
    // The lambdas given to computed refer to the TwoLevels and to this object. The TwoLevels must
    // therefore outlive the OpenLevels, and an OpenLevels must stay where it was built.
    explicit OpenLevels(const TwoLevels& levels)
        : lower(Open(levels.lowerTopology), cache),
          upper(Open(levels.upperTopology), cache),
          toUpper(Open(levels.upperMap), upper.GetFile().GetEdgeCount(), cache),
          toLower(OpenLevelMaps(Open(levels.lowerMaps), upper.GetFile(), lower.GetFile(), cache)),
          computed(
              [&](uint32_t edge) {
                  // An edge number is twice the index of the edge plus its direction, so edge / 2
                  // finds the entry that knows the block, while the full number still tells
                  // GetEdgeEnds the direction.
                  return upper.GetEdgeEnds(levels.upper.edges[edge / 2].block, edge).value();
              },
              *toLower.junctions, lower, [&](uint32_t edge) { return toUpper.MapEdge(edge); }) {}

    // Declared first because the readers below take it in their constructors; it is also destroyed
    // last, after them.
    CBlockCache cache{1 << 14};
    CTopoManager lower;
    CTopoManager upper;
    CInterLevelMapManager toUpper;
    SLevelMapReaders toLower;
    // Finds the lower edges of an upper edge without the stored street lists: it gets the ends of
    // the upper edge, the junction map, the lower topology and the lower-to-upper map. This makes
    // it an independent check on toLower.edges.
    CULEdgeMapperVrt computed;
};

template <class Percent>
std::string Show(const SEdgeStretch<Percent>& stretch) {
    // The default stream precision of six significant digits is part of the expected texts: a
    // third of the way shows as 33.3333 and 99.99999 as 100. It also lets float and double
    // stretches give the same text.
    std::ostringstream shown;
    shown << stretch.edge << " " << stretch.from << "-" << stretch.to;
    return shown.str();
}
std::string Show(const CULEdgesCollectionI& edges) {
    std::string shown;
    for (const SEdgeStretch<double>& edge : edges)
        shown += (shown.empty() ? "" : ", ") + Show(edge);
    return shown;
}

/// Files hold positions in single precision.
void ExpectEqual(const CULEdgesCollectionI& edges, const CULEdgesCollectionI& expected) {
    // A failed ASSERT leaves this function alone, which keeps the loop from indexing past the
    // shorter collection; the calling test goes on.
    ASSERT_EQ(edges.size(), expected.size()) << Show(edges) << " instead of " << Show(expected);
    for (size_t i = 0; i < edges.size(); ++i) {
        EXPECT_EQ(edges[i].edge, expected[i].edge);
        EXPECT_NEAR(edges[i].from, expected[i].from, 0.001);
        EXPECT_NEAR(edges[i].to, expected[i].to, 0.001);
        EXPECT_NEAR(edges[i].upperTo, expected[i].upperTo, 0.001);
    }
}

TEST(LevelMaps, ConnectTheLevelsOfNine) {
    const TwoLevels nine = TwoLevels::OfNine();
    OpenLevels levels(nine);
    // Reversing an edge mirrors its stretch. Edge 14 covers 50-100 of upper edge 0, so its
    // reverse, 15, covers 100 - 100 to 100 - 50, that is 0-50 of upper edge 1. An empty text
    // stands for no counterpart above.
    const struct {
        uint32_t lowerEdge;
        const char* upper;
    } cases[]{
        {2 * 6, "0 0-50"},      // 0 -> 3, the first half of West Road
        {2 * 7, "0 50-100"},    // 3 -> 6
        {2 * 7 + 1, "1 0-50"},  // 6 -> 3
        {2 * 4, "3 0-50"},      // 6 -> 7, while direction 0 of Ring Road comes from 8
        {2 * 5 + 1, "2 0-50"},  // 8 -> 7
        {2 * 10, "6 0-100"},    // 2 -> 5
        {2 * 0, ""},            // Low Street is slow
        {0xFFFFFFFF, ""},
    };
    for (const auto& test : cases) {
        const auto upper = levels.toUpper.MapEdge(test.lowerEdge);
        EXPECT_EQ(upper ? Show(*upper) : "", test.upper) << test.lowerEdge;
        const auto upperFloat = levels.toUpper.MapEdgeFloat(test.lowerEdge);
        EXPECT_EQ(upperFloat ? Show(*upperFloat) : "", test.upper) << test.lowerEdge;
    }

    // The five upper junctions in order, each answered with its number in the lower level. Number
    // 5 is the first one past the end and must throw.
    std::string junctions;
    for (uint32_t junction = 0; junction < 5; ++junction)
        junctions += std::to_string(levels.toLower.junctions->MapJunction(junction)) + " ";
    EXPECT_EQ(junctions, "0 2 5 8 6 ");
    EXPECT_THROW(levels.toLower.junctions->MapJunction(5), CXJExceptionEx);

    // The stored pieces come in the order of travel. Going the other way reverses their order and
    // flips the low bit of each: 11, 9 becomes 8, 10.
    EXPECT_EQ(Show(levels.toLower.edges->MapEdge(2, 0, 100)), "11 0-100, 9 0-100") << "8 -> 7 -> 6";
    EXPECT_EQ(Show(levels.toLower.edges->MapEdge(3, 0, 100)), "8 0-100, 10 0-100") << "6 -> 7 -> 8";
    EXPECT_THROW(levels.toLower.edges->MapEdge(8, 0, 100), CXJExceptionEx) << "no such edge";
}

TEST(LevelMaps, CutStretchesOutOfAnEdge) {
    // One road of three streets, the second of which runs the other way.
    writer::LevelMap map{
        .junctions = {0, 1},
        .streets = {{{5, true, 0, 40000}, {6, false, 40000, 70000}, {7, true, 70000, 100000}}}};
    const Bytes file = writer::WriteLowerLevelMaps(map);
    const Bytes topology =
        writer::WriteTopology(writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout));
    const CTopoBlockReaderImpl level(Open(topology));
    CBlockCache cache(1 << 20);
    const SLevelMapReaders maps = OpenLevelMaps(Open(file), level, level, cache);
    // Each piece is rescaled to its own street. For 50 to 80, the second street spans 40 to 70, so
    // it starts at (50 - 40) / 30 = 33.3333, and the third ends at (80 - 70) / 30 = 33.3333. On
    // edge 1 positions count from the far end, so the third street comes first and spans 0 to 30.
    // A street that merely touches the stretch is left out, a stretch of no length at a joint
    // belongs to the street that ends there, and a sliver across a joint yields one piece.
    const struct {
        uint32_t edge;
        double from;
        double to;
        const char* pieces;
    } cases[]{
        {0, 0, 100, "10 0-100, 13 0-100, 14 0-100"},
        {0, 50, 80, "13 33.3333-100, 14 0-33.3333"},
        {1, 20, 50, "15 66.6667-100, 12 0-66.6667"},
        {0, 10, 20, "10 25-50"},
        {0, 0, 40, "10 0-100"},
        {0, 40, 70, "13 0-100"},
        {1, 30, 60, "12 0-100"},
        {0, 40, 40, "10 100-100"},
        {1, 30, 30, "15 100-100"},
        {0, 39.999995, 40.000005, "10 100-100"},
        {0, 0, 0, "10 0-0"},
        {1, 100, 100, "11 100-100"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Show(maps.edges->MapEdge(test.edge, test.from, test.to)), test.pieces)
            << test.edge << " from " << test.from << " to " << test.to;

    // Streets of centimetres lie at the ends of a long road.
    map.streets = {{{5, true, 0, 0}, {6, true, 0, 100000}, {7, true, 100000, 100000}}};
    const Bytes tinyFile = writer::WriteLowerLevelMaps(map);
    const SLevelMapReaders tiny = OpenLevelMaps(Open(tinyFile), level, level, cache);
    EXPECT_EQ(Show(tiny.edges->MapEdge(0, 0, 100)), "10 0-100, 12 0-100, 14 0-100");
    EXPECT_EQ(Show(tiny.edges->MapEdge(0, 0, 50)), "10 0-100, 12 0-50");

    // Reversed, below 0, above 100 and not a number. NAN compares false with everything, so a
    // check that merely looks for values outside the range would let it pass.
    const std::pair<double, double> refused[]{{50, 40}, {-1, 40}, {40, 101}, {NAN, 40}};
    for (const auto& [from, to] : refused)
        EXPECT_THROW(maps.edges->MapEdge(0, from, to), CXJExceptionEx) << from << " to " << to;
}

TEST(LevelMaps, AgreeInATown) {
    for (const uint32_t seed : {1, 2, 3}) {
        SCOPED_TRACE(seed);
        const TwoLevels town = TwoLevels::OfTown(seed);
        OpenLevels levels(town);
        std::mt19937 random(seed);
        std::uniform_real_distribution<double> anywhere(0, 100);
        for (uint32_t edge = 0; edge < 2 * town.upper.edges.size(); ++edge) {
            const CULEdgesCollectionI whole = levels.toLower.edges->MapEdge(edge, 0, 100);
            double position = 0;
            // Maps each piece back up: it must return to the edge it came from and begin where the
            // previous piece ended. The last one has to end at exactly 100, so the pieces leave no
            // hole at the end of the road.
            for (const SLowerStretch& piece : whole) {
                const SEdgeStretch<double> upper = levels.toUpper.MapEdge(piece.edge).value();
                EXPECT_EQ(upper.edge, edge);
                EXPECT_NEAR(upper.to, piece.upperTo, 1e-4);
                EXPECT_NEAR(upper.from, position, 1e-9) << "pieces follow each other";
                position = upper.to;
            }
            EXPECT_EQ(position, 100);

            // The end of the first street, used below as a joint to cut at: up to it, from it on,
            // and a stretch of no length right on it. These are where the two mappers could most
            // easily pick different streets. For an edge of a single street it is 100.
            const double meeting = levels.toUpper.MapEdge(whole.front().edge)->to;
            const double end = anywhere(random);
            // Taking the start as 0.3 of the end keeps from at or below to for any random draw.
            for (const auto& [from, to] : {std::pair(end * 0.3, end), std::pair(0.0, meeting),
                                           std::pair(meeting, 100.0), std::pair(meeting, meeting)}) {
                SCOPED_TRACE(std::to_string(edge) + ": " + std::to_string(from) + " to " +
                             std::to_string(to));
                ExpectEqual(levels.computed.MapEdge(edge, from, to),
                            levels.toLower.edges->MapEdge(edge, from, to));
            }
        }
    }
}

TEST(LevelMaps, RefuseStreetsThatLeadNowhere) {
    const TwoLevels nine = TwoLevels::OfNine();
    OpenLevels levels(nine);
    // The ends are upper junctions 0 and 3, which are lower junctions 0 and 8. The gap leads 0 ->
    // 1 -> 4 and stops; the ring comes back to 0. Neither reaches 8, and the walk round the ring
    // has to stop as well instead of going on forever.
    const struct {
        const char* what;
        std::vector<uint32_t> lowerEdges;
    } cases[]{
        {"a gap", {2 * 0, 2 * 8}}, {"a ring", {2 * 0, 2 * 8, 2 * 2 + 1, 2 * 6 + 1}},  // 0 -> 1 -> 4 -> 3 -> 0
    };
    for (const auto& test : cases) {
        CULEdgeMapperVrt mapper(
            [](uint32_t) {
                return SEdgeJunctions{0, 3, true};
            },
            *levels.toLower.junctions, levels.lower,
            [&](uint32_t edge) -> std::optional<SEdgeStretch<double>> {
                // Replaces the real lower-to-upper map, so that exactly the listed edges claim to
                // belong to upper edge 0.
                if (std::ranges::find(test.lowerEdges, edge) == test.lowerEdges.end()) return std::nullopt;
                return SEdgeStretch<double>{0, 0, 50};
            });
        EXPECT_EQ(GetFailure([&] { mapper.MapEdge(0, 0, 100); }).code, kXJNotSupported) << test.what;
    }
}

TEST(JunctionExits, AreWhereTheUpperLevelHasJunctions) {
    const TwoLevels nine = TwoLevels::OfNine();
    const CExitsManager exits(*MakeMemorySource(nine.exits));
    std::string shown;
    for (uint32_t junction = 0; junction < 20; ++junction)
        shown += exits.GetJunctionExit(junction) ? '1' : '0';
    // The ones stand at 0, 2, 5, 6 and 8, the lower junctions that the upper level maps to.
    // Numbers past the nine junctions answer no rather than fail.
    EXPECT_EQ(shown, "10100110100000000000");
}

TEST(JunctionExits, EndWhereTheirFileSays) {
    Bytes file = TwoLevels::OfNine().exits;
    // Holds file by reference, so each call opens the bytes as the lines in between have left
    // them. A code of 0 means that nothing was thrown.
    const auto codeOf = [&] { return GetFailure([&] { CExitsManager(*MakeMemorySource(file)); }).code; };
    EXPECT_EQ(codeOf(), 0);
    file.pop_back();
    EXPECT_EQ(codeOf(), kXJDataEnded);
    file.resize(7);
    EXPECT_EQ(codeOf(), kXJDataEnded);
    // Eight bytes are enough to be judged by their content, so the failure changes from ended data
    // to malformed data.
    file.assign(8, std::byte{0});
    EXPECT_EQ(codeOf(), kXJMalformed);
}

/// Asks everything of two levels, one of whose files is damaged.
void AskAll(const TwoLevels& files) {
    // Opened outside TryRun, so an exception from a file that cannot be opened at all leaves this
    // function. Past this point each question runs in its own TryRun, and a failed one does not
    // hide the rest.
    OpenLevels levels(files);
    const auto expectSound = [](const SEdgeStretch<double>& stretch, uint32_t edges) {
        EXPECT_LT(stretch.edge, edges);
        // Written as a test for being inside the range, so that a position that is not a number
        // fails too.
        for (const double position : {stretch.from, stretch.to})
            EXPECT_TRUE(position >= 0 && position <= 100) << position;
    };
    const uint32_t lowerEdges = 2 * levels.lower.GetFile().GetEdgeCount();
    const uint32_t upperEdges = 2 * levels.upper.GetFile().GetEdgeCount();
    for (uint32_t edge = 0; edge < lowerEdges; ++edge)
        TryRun([&] {
            if (const auto upper = levels.toUpper.MapEdge(edge)) expectSound(*upper, upperEdges);
        });
    for (uint32_t junction = 0; junction < levels.upper.GetFile().GetJunctionCount(); ++junction)
        TryRun([&] {
            EXPECT_LT(levels.toLower.junctions->MapJunction(junction),
                      levels.lower.GetFile().GetJunctionCount());
        });
    std::vector<CULEdgeMapperI*> mappers{&levels.computed};
    // The street lists are optional in the file, so this reader can be null.
    if (levels.toLower.edges) mappers.push_back(levels.toLower.edges.get());
    for (CULEdgeMapperI* mapper : mappers)
        for (uint32_t edge = 0; edge < upperEdges; ++edge)
            TryRun([&] {
                // Starting at 10 and ending at 90 makes the mappers cut into streets instead of
                // returning them whole.
                for (const SEdgeStretch<double>& piece : mapper->MapEdge(edge, 10, 90))
                    expectSound(piece, lowerEdges);
            });
}

TEST(LevelMaps, TellWhatTheyCannotRead) {
    const TwoLevels nine = TwoLevels::OfNine();
    // Every call has its own cache and readers, so no block from an earlier, intact file can
    // answer for a damaged one.
    const auto codeOf = [&](const Bytes& file, const std::function<void(SLevelMapReaders&)>& ask) {
        return GetFailure([&] {
                   CBlockCache cache(1 << 20);
                   const CTopoBlockReaderImpl lower(Open(nine.lowerTopology));
                   const CTopoBlockReaderImpl upper(Open(nine.upperTopology));
                   SLevelMapReaders maps = OpenLevelMaps(Open(file), upper, lower, cache);
                   ask(maps);
               })
            .code;
    };
    // Junction 4 and street 3 are the last of their kind, so their data is what a cut at the end
    // of the file reaches.
    const auto askJunction = [](SLevelMapReaders& maps) { maps.junctions->MapJunction(4); };
    const auto askEdge = [](SLevelMapReaders& maps) { maps.edges->MapEdge(2 * 3, 0, 100); };

    Bytes file = writer::WriteLowerLevelMaps(nine.map, {.hasStreets = false});
    EXPECT_EQ(codeOf(file, askJunction), 0);
    file.resize(file.size() - 4);
    EXPECT_EQ(codeOf(file, askJunction), kXJUnspecified);
    file[0] = std::byte{'X'};
    EXPECT_EQ(codeOf(file, askJunction), kXJMissing);

    file = nine.lowerMaps;
    EXPECT_EQ(codeOf(file, askEdge), 0);
    file.resize(file.size() - 4);
    EXPECT_EQ(codeOf(file, askEdge), kXJMissing);
}

// Blocks may share their bytes, so that a short file could have any number of pieces.
TEST(LevelMaps, HoldThePiecesOfAllStreetsAgainstTheFile) {
    // The block starts after 20 bytes of file head, 20 bytes of street head and one four-byte
    // offset for each of the 8 streets: 20 + 20 + 32 = 72. The offsets written below rely on this
    // sum.
    constexpr uint32_t kStreets = 8, kPieces = 1'000'000, kStart = 20, kBlock = kStart + 20 + 4 * kStreets;
    const TwoLevels town = TwoLevels::OfTown(1);
    writer::BitWriter file;
    file.WriteBytes("ULMC");
    for (const uint32_t number :
         {0x01000000u, kStart, kStart, 0u, kStreets, 1u, kStreets, 1000u, kStart + 20})
        file.WriteU32(number);
    // All streets point to the same block, so eight million pieces are claimed by a file that
    // holds the bits of one million.
    for (uint32_t street = 0; street < kStreets; ++street)
        file.WriteU32(kBlock);
    writer::NumberWriter zeros({0, 0}, {.generation = writer::Generation::first});
    writer::BitWriter firsts;
    zeros.WriteHead(firsts);
    firsts.PadToWord();
    // The count and two offsets take 12 bytes, which puts the first number sequence at kBlock + 12
    // and the next one right behind it. firsts is built separately because its length is needed
    // before it is written.
    for (const uint32_t number : {kPieces, kBlock + 12, kBlock + 12 + firsts.GetByteCount()})
        file.WriteU32(number);
    file.Append(firsts);
    zeros.WriteHead(file);
    zeros.WriteHead(file);
    for (uint32_t piece = 0; piece < kPieces; ++piece)
        file.WriteBit(true);
    file.PadToWord();

    CBlockCache cache(1 << 20);
    const CTopoBlockReaderImpl lower(Open(town.lowerTopology)), upper(Open(town.upperTopology));
    const SLevelMapReaders maps = OpenLevelMaps(Open(file.GetBytes()), upper, lower, cache);
    // The blocks are identical, so the refusal of the fifth street comes from a total kept by the
    // reader across calls. All calls must go to the same maps for the limit to be reached.
    for (uint32_t street = 0; street < 4; ++street)
        EXPECT_NO_THROW(maps.edges->MapEdge(2 * street, 0, 100));
    EXPECT_EQ(GetFailure([&] { maps.edges->MapEdge(2 * 4, 0, 100); }).code, kXJMissing);
}

TEST(LevelMaps, MapNothingFromABlockThatCannotBeRead) {
    TwoLevels nine = TwoLevels::OfNine();
    nine.upperMap.resize(nine.upperMap.size() - 4);
    OpenLevels levels(nine);
    // Upper edge 6 is the answer for this edge when the file is whole. With the end cut off,
    // MapEdge gives an empty result instead of throwing, and edges in other blocks keep their
    // answers.
    EXPECT_FALSE(levels.toUpper.MapEdge(2 * 10));
    EXPECT_TRUE(levels.toUpper.MapEdge(2 * 6)) << "another block";
}

TEST(LevelMaps, NoByteCanDoHarm) {
    for (Bytes TwoLevels::*file : {&TwoLevels::upperMap, &TwoLevels::lowerMaps}) {
        // A new fixture for each file, so that the other files are whole while one is damaged.
        TwoLevels nine = TwoLevels::OfNine();
        // Sweep gets a copy because the callback overwrites the member that the bytes came from.
        Sweep(Bytes(nine.*file), [&](const Bytes& damaged) {
            nine.*file = damaged;
            AskAll(nine);
        });
    }
}

}  // namespace
