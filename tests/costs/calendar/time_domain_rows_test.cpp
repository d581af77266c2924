/*
 * Tests how a list of rows, each with its times and a value, is evaluated for a moment: which
 * value counts and how long it stays. Evaluated builds the rows through a TimeDomainSets and puts
 * the result into text. The last test looks at that store by itself.
 */
#include "costs/calendar/time_domain_rows.h"

#include <string>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "costs/calendar/moments.h"

namespace {

struct CodedRow {
    STimeDomainCode start;
    STimeDomainCode stop;
    double value;
};

/// The value, if there is one, and how long it stays.
std::string Evaluated(const std::vector<CodedRow>& codedRows, const char* moment) {
    // The rows keep the pointers that Find returns, so the sets have to live until the evaluation
    // is done.
    TimeDomainSets sets;
    std::vector<TimeDomainRow> rows;
    for (const CodedRow& row : codedRows)
        rows.push_back({sets.Find(row.start, row.stop), row.value});
    const TimeDomainValue result = EvaluateTimeDomainRows(rows, Moment(moment));
    return (result.value ? std::to_string(static_cast<int>(*result.value)) : "none") + ", " +
           Text(result.range);
}

}  // namespace

// 1 July 2024 is a Monday.
TEST(TimeDomainRows, TheFirstRowInForceCounts) {
    // Both rows are in force from 9:00 to 10:00. The first one wins there, so the value 2 begins
    // only at 10:00.
    const std::vector<CodedRow> rows{{At(7), At(10), 1}, {At(9), At(12), 2}};
    EXPECT_EQ(Evaluated(rows, "2024-07-01 08:00"), "1, 2024-07-01 07:00 to 2024-07-01 10:00");
    EXPECT_EQ(Evaluated(rows, "2024-07-01 10:00"), "2, 2024-07-01 10:00 to 2024-07-01 12:00");
    EXPECT_EQ(Evaluated(rows, "2024-07-01 12:00"), "none, 2024-07-01 12:00 to 2024-07-02 07:00");
    EXPECT_EQ(Evaluated({}, "2024-07-01 12:00"), "none, ever to ever");
}

TEST(TimeDomainRows, ExclusionsTakeTimeOut) {
    // The exclusion comes last and still cuts the noon hour out of the row before it. It only ends
    // ranges where there is a value to take away: the weekend stays one range, and alone it gives
    // none for ever.
    const std::vector<CodedRow> rows{{On(kMonday) | kNoTime, On(kFriday) | kNoTime, 1},
                                     {At(12), At(13) | kExclusion, 2}};
    EXPECT_EQ(Evaluated(rows, "2024-07-01 10:00"), "1, 2024-07-01 00:00 to 2024-07-01 12:00");
    EXPECT_EQ(Evaluated(rows, "2024-07-03 12:30"), "none, 2024-07-03 12:00 to 2024-07-03 13:00");
    EXPECT_EQ(Evaluated(rows, "2024-07-03 10:00"), "1, 2024-07-02 13:00 to 2024-07-03 12:00");
    EXPECT_EQ(Evaluated(rows, "2024-07-06 10:00"), "none, 2024-07-06 00:00 to 2024-07-08 00:00");
    EXPECT_EQ(Evaluated({rows[1]}, "2024-07-06 10:00"), "none, ever to ever");
}

TEST(TimeDomainRows, ShareTheirTimes) {
    TimeDomainSets sets;
    CTDSimpleIntervalSet* const mornings = sets.Find(At(7), At(9));
    // The order of the pair matters, and equal pairs share one object. A refused pair gives null
    // each time it is asked for.
    EXPECT_NE(sets.Find(At(9), At(7)), mornings);
    EXPECT_EQ(sets.Find(At(7), At(9)), mornings);
    EXPECT_EQ(sets.Find(At(7), At(25)), nullptr);
    EXPECT_EQ(sets.Find(At(7), At(25)), nullptr);
}
