/*
 * Checks the reading of a topology file, from single blocks up to CTopoManager, on the bytes that
 * WriteNine makes. Nine junctions and twelve streets fill three blocks of up to four junctions,
 * and the expected numbers below rest on that layout. Some tests read blocks, header and trailer
 * with CTopoBlockReaderImpl and change bytes to see what is refused. The others open stars and ask
 * for edge ends through a cache.
 */
#include "network/topology/topology.h"

#include <algorithm>
#include <sstream>

#include <gtest/gtest.h>

#include "network/writer/topology_writer.h"
#include "support/damage.h"

namespace {

std::vector<std::byte> WriteNine(uint32_t flags = 0) {
    return writer::WriteTopology(writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout), flags);
}

TEST(TopologyFile, HoldsTheBlocksOfNine) {
    const std::vector<std::byte> bytes = WriteNine();
    CTopoBlockReaderImpl file(CCompStream{MakeMemorySource(bytes)});
    const auto show = [&](uint32_t number) {
        const STopoBlock block = file.ReadBlock(number);
        std::ostringstream shown;
        for (const uint32_t slot : block.firstSlots.GetNumbers())
            shown << slot << ' ';
        shown << '|';
        for (const STopoEdge& edge : block.edges)
            shown << ' ' << edge.record;
        for (const STurnPair& turn : block.bannedTurns)
            shown << " | " << turn.from << " onto " << turn.to;
        return shown.str();
    };
    ASSERT_EQ(file.GetBlockCount(), 3u);
    // The slots of a junction run from its number to the next one, so junction 1 has slots 2, 3
    // and 4. Ten slots belong to seven records, because streets 0, 1 and 6 have both ends in this
    // block and take two slots each.
    EXPECT_EQ(show(0), "0 2 5 7 10 | 0 1 2 6 7 8 10 | 0 onto 8");
    EXPECT_EQ(show(1), "0 4 7 9 12 | 2 3 4 5 7 8 9 10 11");
    EXPECT_EQ(show(2), "0 2 | 5 11");
    EXPECT_THROW(show(3), CArchiveException);
}

TEST(TopologyFile, MayHaveATrailer) {
    constexpr size_t kTrailerBytes = 20;
    const auto show = [](const std::vector<std::byte>& bytes) {
        const CTopoBlockReaderImpl file(CCompStream{MakeMemorySource(bytes)});
        std::ostringstream shown;
        shown << file.GetTopologyValue() << ' ' << file.GetTopologyFlag0() << file.GetTopologyFlag1()
              << file.GetTopologyFlag2();
        return shown.str();
    };
    EXPECT_EQ(show(WriteNine()), "256 110");
    EXPECT_EQ(show(WriteNine(writer::kNoOneWayData | writer::kOneWayIsOptional)), "256 011");

    // The value in the trailer is little-endian and starts as 256, so a low byte of 7 makes it
    // 263. A trailer of another version counts like none: 256 and 110 come back without an
    // exception.
    std::vector<std::byte> file = WriteNine(writer::kNoTurnBans);
    const size_t trailer = file.size() - kTrailerBytes;
    file[trailer + 8] = std::byte{7};
    EXPECT_EQ(show(file), "263 100");
    file[trailer + 4] = std::byte{2};
    EXPECT_EQ(show(file), "256 110") << "another version";
    file.resize(trailer);
    EXPECT_EQ(show(file), "256 110") << "no trailer";
}

TEST(TopologyFile, IsRefusedWhenMalformed) {
    const struct {
        const char* what;
        size_t byte;
        int value;
    } cases[]{
        {"magic", 0, 'X'},
        {"version", 4, 2},
        {"too few edges for a record", 8, 11},
        {"more junctions than the blocks hold", 12, 13},
        {"fewer junctions than the blocks hold", 12, 8},
        {"no junctions per block", 20, 0},
        {"fewer junctions per block than the blocks hold", 20, 3},
    };
    // The good file has 12 streets, 9 junctions and 4 junctions per block. With 13 junctions a
    // fourth block would be needed, and 8 would fill just two.
    for (const auto& test : cases) {
        std::vector<std::byte> bytes = WriteNine();
        bytes[test.byte] = static_cast<std::byte>(test.value);
        // Opening the file does not look into its blocks for the caller, so they are read one by
        // one; the exception may come from either step.
        const auto readAll = [&] {
            CTopoBlockReaderImpl file(CCompStream{MakeMemorySource(bytes)});
            for (uint32_t block = 0; block < file.GetBlockCount(); ++block)
                file.ReadBlock(block);
        };
        EXPECT_THROW(readAll(), CArchiveException) << test.what;
    }
}

TEST(TopologyFile, HasNoMoreEdgesThanBits) {
    std::vector<std::byte> bytes = WriteNine();
    // Byte 10 is the third byte of the edge count that begins at byte 8, so 12 becomes 65,548. The
    // constructor has to throw, before a block is asked for.
    bytes[10] = std::byte{1};
    EXPECT_THROW(CTopoBlockReaderImpl(CCompStream{MakeMemorySource(bytes)}), CXJExceptionEx);
}

TEST(TopologyFile, NoByteCanDoHarm) {
    Sweep(WriteNine(), [](const std::vector<std::byte>& bytes) {
        CBlockCache cache(1 << 20);
        CTopoManager topology(CCompStream{MakeMemorySource(bytes)}, cache);
        const uint32_t junctions = topology.GetFile().GetJunctionCount();
        // The counts come from the damaged bytes and may be huge, so both loops stop at 20.
        for (uint32_t junction = 0; junction < std::min(junctions, 20u); ++junction)
            TryRun([&] {
                const CStarCursorI star = topology.OpenStar(junction, Travel::forward, 0);
                for (const uint32_t slot : star.GetSlots()) {
                    EXPECT_LT(star.GetOtherJunction(slot), junctions);
                    EXPECT_LT(star.GetEdge(slot) / 2, topology.GetFile().GetEdgeCount());
                    star.IsTurnBanned(slot);
                }
            });
        for (uint32_t block = 0; block < std::min(topology.GetFile().GetBlockCount(), 20u); ++block)
            TryRun([&] { topology.GetEdgeEnds(block, 0); });
    });
}

TEST(Topology, LeavesEdgesOutOfStars) {
    const std::vector<std::byte> file = WriteNine();
    CBlockCache cache(1 << 20);
    // The filter is given records, not edges, and keeps those for which it answers true. Junction
    // 4 has four slots in block 1; without records 2 and 8 it shows 3 and 9.
    CTopoManager topology(CCompStream{MakeMemorySource(file)}, cache,
                          [](uint32_t record) { return record != 2 && record != 8; });
    const auto show = [&](uint32_t junction) {
        std::string records;
        const CStarCursorI star = topology.OpenStar(junction, Travel::forward);
        for (const uint32_t slot : star.GetSlots())
            records += std::to_string(star.GetEdge(slot) / 2) + " ";
        return records;
    };
    EXPECT_EQ(show(1), "0 1 ");
    EXPECT_EQ(show(2), "1 10 ");
    EXPECT_EQ(show(3), "6 7 ");
    EXPECT_EQ(show(4), "3 9 ");
    EXPECT_TRUE(topology.GetEdgeEnds(0, 2 * 8)) << "its ends are still known";
}

TEST(Topology, KnowsWhatItDoesNotHold) {
    const std::vector<std::byte> file = WriteNine();
    CBlockCache cache(1 << 20);
    CTopoManager topology(CCompStream{MakeMemorySource(file)}, cache);
    // Street 3 has both ends in block 1, so block 0 cannot tell them and the answer is empty. A
    // junction past the last one, 8, throws instead.
    EXPECT_FALSE(topology.GetEdgeEnds(0, 2 * 3)) << "an edge of other blocks";
    EXPECT_FALSE(topology.GetEdgeEnds(3, 0)) << "no such block";
    EXPECT_THROW(topology.OpenStar(9, Travel::forward), CXJExceptionEx) << "no such junction";
}

}  // namespace
