#include "search/waves/exit_criteria.h"

#include <gtest/gtest.h>

namespace {

// The waves found their first exits at radius 1. The stops are 10 miles apart.
TEST(ExitCriteria, LeavesLargeSearchesThatHaveExits) {
    using enum CExitCriteria::Growth;
    const struct {
        uint32_t edges;
        uint32_t exits;
        float radius;
        double milesCovered;
        bool expected;
        CExitCriteria::Growth growth = squared;
    } cases[]{
        {900, 5, 2.0F, 1, true},        {900, 5, 1.9F, 1, false},  // not gone on far enough
        {1001, 5, 1.9F, 1, true},                                  // but over many edges
        {299, 5, 2.0F, 1, false},                                  // too few edges
        {900, 4, 2.0F, 1, false},                                  // too few exits
        {900, 5, 2.0F, 5, false},                                  // 7200 edges up to the end
        {900, 5, 2.0F, 4, true},                                   // 11250 edges
        {900, 5, 2.0F, 4, false, even},                            // 4500 edges
        {900, 5, 2.0F, 1, true, even},                             // 18000 edges
        {900, 5, 2.0F, 12, false},                                 // 1800 edges
        {5001, 5, 2.0F, 12, true},      {900, 5, 2.0F, 0, false},
    };
    for (const auto& test : cases) {
        CExitCriteria criteria({}, 10, test.growth);
        CSimpleWave wave(Travel::forward, 0, 0);
        const auto check = [&] { return criteria.Check(wave, wave, [&] { return test.milesCovered; }); };
        wave.exitCount = 1;
        wave.radius = 1;
        EXPECT_FALSE(check());
        wave.edgeCount = test.edges;
        wave.exitCount = test.exits;
        wave.radius = test.radius;
        EXPECT_EQ(check(), test.expected) << test.edges << " edges, " << test.exits << " exits, radius "
                                          << test.radius << ", miles " << test.milesCovered;
        CSimpleWave other(Travel::backward, 0, 0);
        EXPECT_FALSE(criteria.Check(wave, other, [] { return 0.01; }));
        criteria.Reset(2 * test.exits);
        EXPECT_FALSE(check());
    }
}

}  // namespace
