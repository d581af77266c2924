/*
 * Checks that the lock can be taken again by the thread that holds it, keeps other threads out,
 * and outlives its own destruction while held.
 */
#include "framework/object/locks.h"

#include <memory>
#include <thread>

#include <gtest/gtest.h>

namespace {

TEST(CriticalSection, MayBeDestroyedWhileItsThreadHoldsIt) {
    auto section = std::make_unique<CStCriticalSec>();
    CStSingleLock outer(*section);
    {
        CStSingleLock inner(*section);
        // Two locks still refer to the section, and both must release without touching freed
        // memory.
        section.reset();
    }
    outer.Unlock();
}

TEST(CriticalSection, KeepsOtherThreadsOut) {
    CStCriticalSec section;
    int count = 0;
    const auto countUp = [&] {
        for (int i = 0; i < 50'000; ++i) {
            const CStSingleLock outer(section);
            const CStSingleLock inner(section);
            // A plain int, so increments from two threads at once would get lost and the sum fall
            // short.
            ++count;
        }
    };
    std::thread other(countUp);
    countUp();
    other.join();
    EXPECT_EQ(count, 100'000);
}

}  // namespace
