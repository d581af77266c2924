/*
 * Checks that a thread gets a value of its own which dies with it, and that text functions still
 * work while the process ends.
 */
#include "framework/util/per_thread.h"

#include <cstdlib>
#include <ctime>
#include <memory>
#include <string>
#include <thread>

#include <gtest/gtest.h>

#include "framework/text/clock_text.h"
#include "framework/text/compare.h"
#include "framework/text/letter_case.h"
#include "framework/text/time_text.h"

namespace {

std::shared_ptr<int>& GetNumber() {
    return PerThread([] { return std::make_shared<int>(0); });
}

TEST(PerThread, GoesWithItsThread) {
    *GetNumber() = 1;
    std::weak_ptr<int> other;
    std::thread([&] {
        EXPECT_EQ(++*GetNumber(), 1);
        EXPECT_EQ(++*GetNumber(), 2);
        other = GetNumber();
    }).join();
    EXPECT_TRUE(other.expired());
    EXPECT_EQ(*GetNumber(), 1);
}

std::u16string WriteTexts() {
    std::tm time{};
    // Years count from 1900 and months from 0, so the date is 3/29/15.
    time.tm_year = 115;
    time.tm_mon = 2;
    time.tm_mday = 29;
    return UpperCase(u"é") + FormatTimeLocale(u" %x ", time) + WriteShortDate(0.5) + u' ' +
           WriteShortTime(0.5) + (StrCollate(u"é", u"f") < 0 ? u" é" : u"");
}

TEST(PerThread, IsMadeAnewForThoseWhoWorkWhileTheProcessEnds) {
    const auto endAndWrite = [] {
        // Registered before the first WriteTexts. std::exit destroys the thread-local objects of
        // the calling thread before it runs this handler, so the texts must come out right without
        // them; _Exit then replaces status 2 with 0 or 1.
        std::atexit([] { std::_Exit(WriteTexts() == u"É 3/29/15 12/30/1899 12:00 PM é" ? 0 : 1); });
        WriteTexts();
        std::exit(2);
    };
    EXPECT_EXIT(endAndWrite(), testing::ExitedWithCode(0), "");
}

}  // namespace
