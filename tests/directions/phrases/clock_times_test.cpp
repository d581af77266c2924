/*
 * Writes clock times and dates through phrases and compares the text. The Write helper puts one
 * time into both the context and the window of a stop, so a phrase can ask for either. The tests
 * cover rounding, locales, formats given by the style, the times of a planned trip and absent
 * times. Times are days as floating point numbers, with the time of day in the fraction.
 */
#include <cmath>

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/text/date_time.h"
#include "platform/utf8.h"
#include "support/in_locale.h"

namespace {

double GetTime(int hour, int minute, int second) {
    double days = 0.0;
    EXPECT_TRUE(CMyDateTime::SetDateTime(2015, 3, 5, hour, minute, second, days));
    return days;
}

/// Writes a clock time, and a date with a time.
class ClockTimes : public testing::Test {
protected:
    // The stop is local and the context points to it, so the text has to be made before returning.
    std::string Write(double time, const char16_t* phrase) {
        bench_.plan.hasStartTime = true;
        STextGenContext context = bench_.MakeContext(1);
        CDirStopI stop;
        stop.window = {time, time};
        context.stop = &stop;
        context.startTime = time;
        return bench_.Write(phrase, context);
    }

    bench::PhraseBench bench_;
};

TEST_F(ClockTimes, AreRoundedToTheMinute) {
    // The two kinds of words part at exactly 30 seconds: the clock goes up to 10:15 and the window
    // stays at 10:14. From 31 seconds on both go up.
    const struct {
        int second;
        const char* clock;
        const char* window;
    } cases[] = {{0, "10:14 AM", "3/5/2015 10:14 AM"},
                 {29, "10:14 AM", "3/5/2015 10:14 AM"},
                 {30, "10:15 AM", "3/5/2015 10:14 AM"},
                 {31, "10:15 AM", "3/5/2015 10:15 AM"}};
    for (const auto& [second, clock, window] : cases) {
        EXPECT_EQ(Write(GetTime(10, 14, second), u"#ArriveTime"), clock) << second;
        EXPECT_EQ(Write(GetTime(10, 14, second), u"#StopTimeWindowStart"), window) << second;
    }
    // Rounding up carries over midnight into the next date.
    EXPECT_EQ(Write(GetTime(23, 59, 45), u"#StopTimeWindowEnd"), "3/6/2015 12:00 AM");
    EXPECT_EQ(Write(0.5, u"#StopTimeWindowEnd"), "12:00 PM") << "a time without a date";
    // Half a minute is seldom exact as a fraction of a day. Trying each minute shows that second
    // 30 goes up as surely as second 59.
    for (int minute = 0; minute < 60; ++minute)
        EXPECT_EQ(Write(GetTime(11, minute, 30), u"#ArriveTime"),
                  Write(GetTime(11, minute, 59), u"#ArriveTime"));
}

TEST_F(ClockTimes, FollowTheLocale) {
    const struct {
        const char* locale;
        const char* text;
    } cases[] = {{"de_DE", "05.03.2015 16:30"},
                 {"en_GB", "05/03/2015 16:30"},
                 {"ja_JP", "2015/03/05 16:30"},
                 {"he_IL", "5.3.2015 16:30"}};
    for (const auto& test : cases)
        InLocale(test.locale, [&] {
            EXPECT_EQ(Write(GetTime(16, 30, 0), u"#StopTimeWindowStart"), test.text) << test.locale;
        });
    InLocale("ar_EG", [&] { EXPECT_EQ(Write(GetTime(16, 30, 0), u"#ArriveTime"), "4:30 م"); });
}

TEST_F(ClockTimes, FollowTheFormatOfTheStyle) {
    // At 16:30:45 a format of the style cuts the seconds off and gives 16:30, while the locale's
    // own format rounds to 4:31 PM. The latter also serves where the style yields no format, as
    // with the empty text or the group that needs ALT_NAME. Of several pieces in braces the first
    // that remains is used, so "{%H} {:%M}" gives 16. An unknown specifier gives empty text.
    const struct {
        const char16_t* format;
        const char* text;
    } cases[] = {{u"{%H:%M}", "16:30"},
                 {u"{%I %p}", "04 PM"},
                 {u"{%H} {:%M}", "16"},
                 {u"@Hour", "16h"},
                 {u"(({%M}))", "30"},
                 {u"", "4:31 PM"},
                 {u"{%H%q}", ""},
                 {u"#Select(ALT_NAME, {%H:%M})", "16:30"},
                 {u"#IsEmpty(NAME, {%M}, ({%H} {:%M}))", "16"},
                 {u"@Clock((NAME))", "16.30"},
                 {u"@Clock({%Hh})", "16h"},
                 {u"({%H} ALT_NAME) {%M}", "30"},
                 {u"({%H} ALT_NAME)", "4:31 PM"}};
    bench_.language.strings[u"Hour"] = u"{%Hh}";
    bench_.language.lookupMappings[u"Clock"] = {{{u"west road", u"{%H.%M}"}}, std::nullopt};
    for (const auto& [format, text] : cases) {
        bench_.language.strings[format] = format;
        bench_.style.tokens[u"ArriveTime"].phrases[0] = format;
        // The format found first is kept for later times, so without this the next case would
        // still be written in the previous format.
        bench_.timeFormats.clear();
        // The time of day is about 0.688, and less the next whole day it is about -0.312. Both
        // have to give the same clock time.
        const double time = GetTime(16, 30, 45);
        // Who sets out at midnight, without a date, comes to another time zone on the day before the
        // calendar.
        for (const double day : {0.0, std::ceil(time)})
            EXPECT_EQ(Write(time - day, u"#ArriveTime"), text) << platform::ToUtf8(format);
    }
}

TEST_F(ClockTimes, LookAlikeAlongARoute) {
    // The first stop has no name and selects the format with a colon. The stop named Home would
    // select the one with a dot, but the kept format gives 17:00.
    bench_.language.strings[u"Format"] = u"#IsEmpty(#StopName, {%H:%M}, {%H.%M})";
    bench_.style.tokens[u"ArriveTime"].phrases[0] = u"Format";
    EXPECT_EQ(Write(GetTime(16, 30, 45), u"#ArriveTime"), "16:30");
    bench_.plan.hasStartTime = true;
    STextGenContext context = bench_.MakeContext(1);
    const CDirStopI stop{.name = u"Home"};
    context.stop = &stop;
    context.startTime = GetTime(17, 0, 0);
    EXPECT_EQ(bench_.Write(u"#ArriveTime", context), "17:00");
}

TEST_F(ClockTimes, TellOfTheTrip) {
    CPathI& path = bench_.town.GetPath();
    // The drive takes two minutes and the last stay 1800 seconds, so a start at 10:00 ends at
    // 10:32. These values must be set before PlanTrip reads the path.
    path.stops.front().fixedTime = GetTime(10, 0, 0);
    path.stops.back().staySeconds = 1800;
    bench_.plan = PlanTrip(path, bench_.town, {});
    // Set after planning, which replaces the whole plan. The break at item 1 makes it the first of
    // day 2.
    bench_.plan.dayBreaks = {{1, 0.0}};
    EXPECT_EQ(bench_.Write(u"#TotalETAStart { to } #TotalETAEnd"), "10:00 AM to 10:32 AM");
    EXPECT_EQ(bench_.Write(u"#TotalTimeStart { to } #TotalTimeEnd"),
              "3/5/2015 10:00 AM to 3/5/2015 10:32 AM");
    EXPECT_EQ(bench_.Write(u"#ArriveTime { to } #DepartTime", 2), "10:01 AM to 10:02 AM");
    EXPECT_EQ(bench_.Write(u"#DayNumber", 0), "1");
    EXPECT_EQ(bench_.Write(u"#DayNumber", 1), "2");
}

TEST_F(ClockTimes, AreLeftOutWhereThereAreNone) {
    bench_.plan.hasStartTime = true;
    for (const char16_t* word : {u"#ArriveTime", u"#DepartTime", u"#StopTimeWindowStart"}) {
        STextGenContext context = bench_.MakeContext(1);
        context.startTime = context.endTime = std::nullopt;
        // The group in parentheses vanishes along with its space when its word has no text, which
        // leaves "At" without a trailing blank.
        EXPECT_EQ(bench_.Write(std::u16string(u"{At} ({ } ") + word + u")", context), "At");
    }
}

}  // namespace
