/*
 * Builds small networks by hand, numbers them with NumberNetwork and passes the result to the
 * writers, which return files as bytes or, for a whole dataset, write them to a folder. Numbering
 * comes first in each path: the topology and the maps between levels are made from a
 * NumberedNetwork, and LevelMap joins two of these. Expected words are literal numbers, so a
 * change of layout shows up as a differing word at a known offset. Text input is tested through
 * the message of the exception it causes.
 */
#include <algorithm>
#include <set>
#include <tuple>

#include <gtest/gtest.h>

#include "framework/util/little_endian.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_settings.h"
#include "network/writer/level_maps_writer.h"
#include "network/writer/topology_writer.h"
#include "support/temporary_folder.h"

// What the writers of a network's files write, compared with what was worked out by hand.

namespace {

using namespace writer;

// Numbering may move junctions and streets, so the two networks are compared by coordinates and
// names, not by index.
TEST(Writer, KeepsANetworkWhileItOrdersIt) {
    Network grid = MakeGrid(20, 15, 3);
    grid.bans = {{5, 6}, {100, 101}};
    const NumberedNetwork numbered = NumberNetwork(grid, {.junctionsPerBlock = 16});
    const auto describe = [](const Network& network, const Street& street) {
        const LonLat from = network.junctions.at(static_cast<size_t>(street.from));
        const LonLat to = network.junctions.at(static_cast<size_t>(street.to));
        return std::tuple(from.lon, from.lat, to.lon, to.lat, street.name, street.isOneWay);
    };
    const auto describeAll = [&](const Network& network) {
        // A set forgets the order of streets, which numbering is free to change; streets with
        // equal ends, name and direction would count once.
        std::set<std::tuple<double, double, double, double, std::string, bool>> streets;
        for (const Street& street : network.streets)
            streets.insert(describe(network, street));
        return streets;
    };
    EXPECT_EQ(describeAll(numbered.network), describeAll(grid));
    for (size_t i = 0; i < grid.bans.size(); ++i) {
        // The ban at index i is expected at the same index after numbering, with its street
        // numbers translated. The member pointer picks which side of the ban is looked up.
        const auto street = [&](const Network& network, int TurnBan::*side) {
            return describe(network, network.streets.at(static_cast<size_t>(network.bans[i].*side)));
        };
        EXPECT_EQ(street(numbered.network, &TurnBan::fromStreet), street(grid, &TurnBan::fromStreet));
        EXPECT_EQ(street(numbered.network, &TurnBan::toStreet), street(grid, &TurnBan::toStreet));
    }

    EXPECT_TRUE(std::ranges::is_sorted(numbered.edges, {}, &Edge::lower));
    // An edge is stored in one block, and it leaves that block when its upper end belongs to
    // another.
    const auto leavesItsBlock = [&](const Edge& edge) { return numbered.BlockOf(edge.upper) != edge.block; };
    // A square of 4 by 4 junctions has 4 edges across each side, 16 in all. Each is shared with a
    // neighbour, which makes the 8 per square, so the limit fails if blocks are long strips or
    // scattered junctions.
    EXPECT_LT(std::ranges::count_if(numbered.edges, leavesItsBlock), 180)
        << "squares of 16 junctions have 8 edges to others";
}

// With keepOrder the street numbers below are those of the list. Streets 0 and 2 run 0-1 and 1-2
// and share junction 1. Street 3 is a loop at 2, whose two equal ends must count as one meeting
// point with street 2.
TEST(Writer, FindsTheJunctionOfABan) {
    const Network network{.junctions = {{0, 0}, {1, 0}, {2, 0}}, .streets = {{0, 1}, {1, 0}, {1, 2}, {2, 2}}};
    const NumberedNetwork numbered = NumberNetwork(network, {.keepOrder = true});
    EXPECT_EQ(numbered.JunctionOf({0, 2}), 1u);
    EXPECT_EQ(numbered.JunctionOf({3, 2}), 2u);
}

TEST(Writer, NamesLinesOfATownThatDoNotFit) {
    // In an order that the files of a dataset do not keep.
    const std::string town =
        "street\t2\t2\t0\t50\tstreet\n"
        "street\t1\t2\t0\t50\tstreet\n"
        "street\t0\t1\t0\t50\tstreet\n"
        "street\t1\t0\t0\t50\tstreet\n"
        "junction\t0\t0\njunction\t1\t0\njunction\t2\t0\n";
    // Errors within a line are told by line number, wrong references by the numbers themselves.
    // Streets count from 0 in the order written: 2-2, 1-2, 0-1, 1-0. Thus ban 2 0 joins 0-1 with
    // the loop 2-2, which share nothing, and ban 3 2 joins 1-0 with 0-1, which share both ends.
    // The byte F6 cannot begin a character in UTF-8.
    const struct {
        const char* line;
        const char* message;
    } cases[]{
        {"junction 9.5 47.25", "line 8: lines begin with junction, street or ban, and a tab"},
        {"junction\t9.5 47.25", "line 8: \"9.5 47.25\" is no number"},
        {"junction\t9.5", "line 8: a number is missing"},
        {"junction\t2757880\t1224040", "line 8: places are longitudes and latitudes in degrees"},
        {"street\t0\t1\t0\t0\tstreet", "line 8: the speed must be above 0"},
        {"street\t0\t1\t0\tinf\tstreet", "line 8: \"inf\" is no number"},
        {"street\t0\t10930943234\t0\t50\tstreet", "line 8: \"10930943234\" is out of range"},
        {"street\t0\t1\t-1\t50\tstreet",
         "line 8: one-way must be 0 or 1, and the street written as it is driven"},
        {"street\t0\t1\t0\t50\tstreet\tD\xF6rfle", "line 8: it is not written in UTF-8"},
        {"street\t2\t3\t0\t50\tstreet", "street 2 3: there are 3 junctions, numbered from 0"},
        {"street\t-1\t2\t0\t50\tstreet", "street -1 2: there are 3 junctions, numbered from 0"},
        {"ban\t3\t4", "ban 3 4: there are 4 streets, numbered from 0"},
        {"ban\t2\t0", "ban 2 0: these streets do not meet at exactly one junction"},
        {"ban\t3\t2", "ban 3 2: these streets do not meet at exactly one junction"},
    };
    for (const auto& [line, message] : cases) {
        // Stays empty if nothing is thrown, which no expected message equals, so a line accepted
        // by mistake fails too.
        std::string told;
        try {
            NumberNetwork(ReadNetwork(town + line));
        } catch (const std::runtime_error& error) {
            told = error.what();
        }
        EXPECT_EQ(told, message);
    }
}

TEST(Writer, KeepsSettingsIfAskedTo) {
    const TemporaryFolder folder;
    folder.Write("city.xml", "changed");
    folder.Write("city.rs", "with a field more");
    // The last argument asks to keep settings that exist. One that is missing, here resources.xml,
    // is still written with its default text.
    WriteDataset(folder.Native(), {NumberNetwork(MakeNine(), kNineLayout)}, true);
    EXPECT_EQ(folder.Read("city.xml"), "changed");
    EXPECT_EQ(folder.Read("city.rs"), "with a field more");
    EXPECT_EQ(folder.Read("resources.xml"), kDirectionsPhrases);
}

// Edges are listed by their lower junction, so the block numbers need not ascend. Seven of the
// twelve edges are in block 0, the count that the packed word of the first block holds in the next
// test.
TEST(Writer, KnowsTheDirectionCodesOfNine) {
    std::string codes;
    std::string blocks;
    for (const Edge& edge : NumberNetwork(MakeNine(), kNineLayout).edges) {
        codes += std::to_string(edge.code) + " ";
        blocks += std::to_string(edge.block) + " ";
    }
    EXPECT_EQ(codes, "7 7 7 3 7 7 7 7 5 7 2 7 ");
    EXPECT_EQ(blocks, "0 0 0 1 1 1 0 0 0 1 0 1 ");
}

TEST(Writer, FramesATopologyFile) {
    const std::vector<std::byte> file = WriteTopology(NumberNetwork(MakeNine(), kNineLayout), kNoTurnBans);
    const auto word = [&](size_t byte) { return LoadLittle<uint32_t>(&file.at(byte)); };
    // Eight words fill bytes 0 to 31, and offsets from the start of the file follow up to byte 48,
    // where the first block begins.
    const uint32_t header[]{0x54525845, 1, 12, 9, 3, 4, 0, 0};  // "EXRT"
    for (size_t i = 0; i < std::size(header); ++i)
        EXPECT_EQ(word(4 * i), header[i]) << "word " << i;

    const uint32_t firstBlock = word(32);
    EXPECT_EQ(firstBlock, 48u);
    // Four words lead the block, the last of them with the counts packed six bits apart from the
    // lowest bit on: 4 + (7 << 12) + (10 << 18) + (1 << 24) = 0x01287004.
    EXPECT_EQ(word(firstBlock), firstBlock + 16) << "the first column follows the counts";
    // 4 junctions from 0 on, 7 edges, 10 slots, 1 ban: 00100 0  00000 0  11100 0  01010 0  10000 0
    EXPECT_EQ(word(firstBlock + 12), 0x01287004u);

    // The last offset before the first block tells where the trailer begins; its five words, 20
    // bytes, end the file.
    const uint32_t trailer = word(44);
    EXPECT_EQ(file.size(), trailer + 20);
    const uint32_t expected[]{0x4E4C4156, 1, 256, 2, 0};  // "VALN"
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(word(trailer + 4 * i), expected[i]) << "word " << i << " of the trailer";
}

TEST(Writer, FramesTheFilesBetweenLevels) {
    const NumberedNetwork lower = NumberNetwork(MakeNine(), kNineLayout);
    const LevelMap map = MapLevels(NumberNetwork(MakeUpperNine(), kNineLayout), lower);
    const auto show = [](const std::vector<std::byte>& file, size_t start, size_t words) {
        std::string shown;
        for (size_t i = 0; i < words; ++i)
            shown += std::to_string(LoadLittle<uint32_t>(&file.at(start + 4 * i))) + " ";
        return shown;
    };

    // Two words of header and one bit per junction, rounded up to bytes: 8 + 2 = 10.
    std::vector<std::byte> exits = WriteJunctionExits(map, lower);
    EXPECT_EQ(exits.size(), 10u);
    // Two zero bytes complete the third word, so that the bits can be read as one number.
    exits.resize(12);
    EXPECT_EQ(show(exits, 0, 3), "1414092869 9 357 ") << "EXIT, 9 junctions, 0x165: 0, 2, 5, 6 and 8";

    const std::vector<std::byte> upperMap = WriteUpperLevelMap(map, 4);
    EXPECT_EQ(show(upperMap, 0, 8), "1346456904 6 2 4 1000 4 10 40 ")
        << "HMAP, 6 entries in 2 blocks of 4, from streets 4 and 10 on, the first after 40 bytes";
    // Three offsets stand at bytes 28, 32 and 36, one for the start of each block and one for the
    // end of the last, which must be the size of the file.
    EXPECT_EQ(show(upperMap, 36, 1), std::to_string(upperMap.size()) + " ") << "where the last one ends";

    const std::vector<std::byte> lowerMaps =
        WriteLowerLevelMaps(map, {.junctionsPerBlock = 3, .streetsPerBlock = 5});
    // The word at byte 12 is the offset of the part for streets, as the one at byte 8 is that for
    // junctions.
    const auto streets = LoadLittle<uint32_t>(&lowerMaps[12]);
    EXPECT_EQ(show(lowerMaps, 0, 3), "1129139285 16777216 20 ") << "ULMC, version, junctions";
    EXPECT_EQ(show(lowerMaps, 20, 4), "5 3 2 44 ") << "5 junctions in 2 blocks of 3";
    EXPECT_EQ(show(lowerMaps, streets, 4), "4 5 1 1000 ") << "4 streets in a block of 5";
}

// Streets become one road as long as a junction joins just two of them and traffic passes through
// alike. The direction in which a two-way street was drawn must not matter, a ring has no end to
// start from, and a fork or a change to one-way splits the road.
TEST(Writer, JoinsFastStreetsToRoads) {
    const auto fast = [](int from, int to, bool isOneWay = false) {
        return Street{.from = from, .to = to, .isOneWay = isOneWay, .roadClass = RoadClass::major};
    };
    const struct {
        const char* what;
        std::vector<Street> streets;
        size_t roads;
    } cases[]{
        {"a line drawn from its middle", {fast(1, 2), fast(1, 0), fast(2, 3)}, 1},
        {"a ring", {fast(0, 1), fast(1, 2), fast(0, 2)}, 1},
        {"a fork", {fast(0, 1), fast(1, 2), fast(1, 3)}, 3},
        {"one-way streets in a row", {fast(1, 2, true), fast(0, 1, true)}, 1},
        {"one-way streets that meet", {fast(0, 1, true), fast(2, 1, true)}, 2},
        {"a road that becomes one-way", {fast(0, 1), fast(1, 2, true)}, 2},
    };
    for (const auto& test : cases) {
        const Network network{.junctions = {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, .streets = test.streets};
        const NumberedNetwork lower = NumberNetwork(network);
        const LevelMap map = MapLevels(NumberNetwork(MakeUpperLevel(network)), lower);
        EXPECT_EQ(map.streets.size(), test.roads) << test.what;
        // Collects the distinct lower streets behind the roads; as many as went in means that none
        // was lost in joining.
        std::set<uint32_t> streets;
        for (const std::vector<LevelMap::Piece>& pieces : map.streets)
            for (const LevelMap::Piece& piece : pieces)
                streets.insert(piece.street);
        EXPECT_EQ(streets.size(), test.streets.size()) << test.what;
    }
}

}  // namespace
