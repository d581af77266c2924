/*
 * Checks how the steps of a found path become the segments of a route, and how a route is written
 * to a file and read back. The stored bytes are spelled out, so a change of the format fails here
 * even if Save and Load still agree with each other.
 */
#include "routing/results/route_result.h"

#include <gtest/gtest.h>

#include "framework/files/std_file.h"
#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;

TEST(RouteResult, NamesTheStreetsOfAPath) {
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    CStreetsNetDataSourceI network({.path = folder.Path("city.rs")});
    // Along street 2, then against street 3, which is drawn from junction 5 to junction 4.
    const CResultPath path{
        {.edge = 4, .level = 0, .leg = 0, .from = 20, .to = 100, .cost = 1},
        {.edge = 6, .level = 0, .leg = 1, .from = 0, .to = 50, .cost = 2, .time = SDrivingTime{45000.5, 30}}};
    // The last argument is added to the start of a step that has a time: 45000.5 + 0.125 =
    // 45000.625. Doubles hold these numbers exactly, so the test may compare them for equality.
    const CResultRouteI route = CResultRouteI::Build(path, network, 0.125);
    ASSERT_EQ(route.segments.size(), 2u);
    EXPECT_EQ(route.segments[0].record, 2u);
    EXPECT_FALSE(route.segments[0].isReversed);
    EXPECT_FALSE(route.segments[0].time);
    EXPECT_EQ(route.segments[1].record, 3u);
    EXPECT_EQ(route.segments[1].leg, 1);
    EXPECT_TRUE(route.segments[1].isReversed);
    EXPECT_EQ(route.segments[1].time->start, 45000.625);
    EXPECT_EQ(route.segments[1].time->seconds, 30);
}

TEST(RouteResult, KeepsItsStoredForm) {
    const TemporaryFolder folder;
    const auto save = [&](const CResultRouteI& route) {
        route.Save(*OpenStdFile(folder.Path("route"), CFile::writeOnly | CFile::create));
        return folder.Read("route");
    };
    const CResultRouteI route{
        .segments = {
            {.record = 0x01020304, .level = 1, .leg = 0xFFFF, .isReversed = true, .to = 50, .cost = 2},
            {.record = 3, .from = 25, .to = 100, .cost = 3, .time = SDrivingTime{45000.5, 30}}}};
    std::string stored = save(route);
    EXPECT_EQ(stored,
              "\x67\x78\x89\x90\0\0\0\0\2\0\0\0"
              "\4\3\2\1\1\0\0\0\xFF\xFF\1\0\0\0\0\0\0\0\0\0\x48\x42\0\0\0\x40"
              "\3\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\xC8\x41\0\0\xC8\x42\0\0\x40\x40"s);

    CResultRouteI loaded;
    const auto load = [&](std::string_view bytes) {
        return loaded.Load(*OpenStdFile(folder.Write("route", bytes), CFile::readOnly));
    };
    EXPECT_TRUE(load(stored));
    EXPECT_EQ(save(loaded), stored);
    // The times of segments are not stored: the second one had a time when it was saved and has
    // none after loading.
    EXPECT_FALSE(loaded.segments.at(1).time);

    // The cut leaves the 12 bytes at the front, the first segment whole and a part of the second.
    // Load reports failure but keeps the segment that it could read.
    EXPECT_FALSE(load(stored.substr(0, 12 + 30)));
    EXPECT_EQ(loaded.segments.size(), 1u);
    // A change in the bytes at the front makes Load refuse the file before it reads a segment, and
    // what was loaded earlier is gone too.
    stored[4] = 1;
    EXPECT_FALSE(load(stored));
    EXPECT_TRUE(loaded.segments.empty());
}

}  // namespace
