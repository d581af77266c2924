/*
 * Checks that seconds survive the way to local time and back, and that dates after the year 3000
 * are refused.
 */
#include "platform/local_time.h"

#include <gtest/gtest.h>

namespace {

TEST(LocalTime, GoesToSecondsAndBack) {
    // The value -1 is also what mktime returns on failure.
    for (int64_t seconds : {int64_t{0}, int64_t{-1}, int64_t{-2208988800}, int64_t{1425573000}}) {
        const auto local = platform::SecondsToLocal(seconds);
        ASSERT_TRUE(local);
        EXPECT_EQ(platform::LocalToSeconds(*local), seconds);
    }
}

TEST(LocalTime, EndsWithTheYear3000) {
    std::tm local{};
    local.tm_year = 3001 - 1900;
    local.tm_mday = 2;
    EXPECT_FALSE(platform::LocalToSeconds(local));
    EXPECT_FALSE(platform::SecondsToLocal(INT64_MAX));
}

}  // namespace
