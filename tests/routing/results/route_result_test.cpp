#include "routing/results/route_result.h"

#include <cstring>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

namespace {

CResultRouteI::ReadBytes ReadFrom(std::span<const std::byte> bytes) {
    return [bytes](std::span<std::byte> buffer) mutable {
        RequireValid(bytes.size() >= buffer.size());
        std::memcpy(buffer.data(), bytes.data(), buffer.size());
        bytes = bytes.subspan(buffer.size());
    };
}

TEST(RouteResult, NamesTheStreetsOfAPath) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    CStreetsNetDataSourceI network({.path = folder.Path("city.rs")});
    // Along street 2, then against street 3, which is drawn from junction 5 to junction 4.
    const CResultPath path{
        {.edge = 4, .level = 0, .leg = 0, .from = 20, .to = 100, .cost = 1},
        {.edge = 6, .level = 0, .leg = 1, .from = 0, .to = 50, .cost = 2, .time = SDrivingTime{45000.5, 30}}};
    const CResultRouteI route = CResultRouteI::Build(path, network, 0.125);
    ASSERT_EQ(route.segments.size(), 2u);
    EXPECT_EQ(route.segments[0].record, 2u);
    EXPECT_FALSE(route.segments[0].isReversed);
    EXPECT_FALSE(route.segments[0].time);
    EXPECT_EQ(route.segments[1].record, 3u);
    EXPECT_TRUE(route.segments[1].isReversed);
    EXPECT_EQ(route.segments[1].time->start, 45000.625);
    EXPECT_EQ(route.segments[1].time->seconds, 30);

    std::vector<std::byte> stored = route.Save();
    ASSERT_EQ(stored.size(), 12u + 2 * 26);
    EXPECT_EQ(stored[3], std::byte{0x90});
    CResultRouteI loaded;
    ASSERT_TRUE(loaded.Load(ReadFrom(stored)));
    EXPECT_EQ(loaded.Save(), stored);
    EXPECT_EQ(loaded.segments[1].leg, 1);
    EXPECT_EQ(loaded.segments[1].to, 50);
    EXPECT_FALSE(loaded.segments[1].time);

    EXPECT_FALSE(loaded.Load(ReadFrom(std::span(stored).first(12 + 30))));
    EXPECT_EQ(loaded.segments.size(), 1u);
    stored[4] = std::byte{1};
    EXPECT_FALSE(loaded.Load(ReadFrom(stored)));
    EXPECT_TRUE(loaded.segments.empty());
}

}  // namespace
