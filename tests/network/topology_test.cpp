#include "network/topology/topology.h"

#include <sstream>

#include <gtest/gtest.h>

#include "network/writer/topology_writer.h"

namespace {

TEST(Topology, ReadsTheBlocksOfNine) {
    const auto bytes = writer::WriteTopology(writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout));
    CTopoBlockReaderImpl file(CCompStream{MakeMemorySource(bytes)});
    const auto show = [&](uint32_t number) {
        const STopoBlock block = file.ReadBlock(number);
        std::ostringstream shown;
        for (const uint32_t slot : block.firstSlots)
            shown << slot << ' ';
        shown << '|';
        for (const STopoEdge& edge : block.edges)
            shown << ' ' << edge.record;
        for (const STurn& turn : block.bannedTurns)
            shown << " | " << turn.from << " onto " << turn.to;
        return shown.str();
    };
    ASSERT_EQ(file.GetBlockCount(), 3u);
    EXPECT_EQ(show(0), "0 2 5 7 10 | 0 1 2 6 7 8 10 | 0 onto 8");
    EXPECT_EQ(show(1), "0 4 7 9 12 | 2 3 4 5 7 8 9 10 11");
    EXPECT_EQ(show(2), "0 2 | 5 11");
    EXPECT_THROW(show(3), CArchiveException);
}

}  // namespace
