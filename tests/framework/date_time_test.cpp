/*
 * Checks dates kept as a number of days, from conversion to calendar fields through arithmetic to
 * parsing and formatting. The first tests fix the limits of the range, the rounding to seconds and
 * the way a status passes through a difference. Later ones parse typed text by the rules of a
 * given locale, then format it both in a fixed English form and in the form of the thread's
 * current locale.
 */
#include "framework/text/date_time.h"

#include <cmath>
#include <ctime>

#include <gtest/gtest.h>
#include <unicode/ucal.h>

#include "framework/text/text_context.h"
#include "framework/text/time_text.h"
#include "support/in_locale.h"

namespace {

constexpr uint32_t kEnglishUS = 0x409, kEnglishGB = 0x809, kGerman = 0x407, kSwedish = 0x41D,
                   kSpanish = 0xC0A, kJapanese = 0x411;

std::u16string IsoTime(const CMyDateTime& date) {
    return date.Format(u"%Y-%m-%d %H:%M:%S").c_str();
}

std::u16string Parsed(const char16_t* text, uint32_t locale) {
    CMyDateTime date;
    return date.ParseDateTime(text, locale) ? IsoTime(date) : u"none";
}

// The whole part counts days and the fraction is the time of day, which runs forward even before
// day zero. So -1.25 is 29 December 1899 at 6:00, while the days truly passed are -1 + 0.25 =
// -0.75.
TEST(DateTime, DaysCountFromTheEndOf1899) {
    struct Case {
        int32_t year, month, day, hour;
        double days;
        double daysPassed;
    };
    const Case cases[] = {{1899, 12, 30, 0, 0.0, 0.0},        {1900, 1, 1, 12, 2.5, 2.5},
                          {1899, 12, 29, 6, -1.25, -0.75},    {1899, 12, 28, 0, -2, -2},
                          {2000, 2, 29, 0, 36585.0, 36585.0}, {9999, 12, 31, 0, 2958465, 2958465},
                          {100, 1, 1, 0, -657434, -657434}};
    for (const Case& c : cases) {
        double days = 0;
        EXPECT_TRUE(CMyDateTime::SetDateTime(c.year, c.month, c.day, c.hour, 0, 0, days));
        EXPECT_EQ(days, c.days);
        EXPECT_EQ(CMyDateTime(days).GetDaysPassed(), c.daysPassed);
        EXPECT_EQ(CMyDateTime::FromDaysPassed(c.daysPassed).value, c.days);
        const auto fields = CMyDateTime::ToBrokenDown(days);
        // Stops the test here, since the lines below dereference the result.
        ASSERT_TRUE(fields);
        EXPECT_EQ(fields->year, c.year);
        EXPECT_EQ(fields->month, c.month);
        EXPECT_EQ(fields->day, c.day);
        EXPECT_EQ(fields->hour, c.hour);
    }
}

TEST(DateTime, RefusesWhatIsNoDate) {
    double days = 42;
    EXPECT_FALSE(CMyDateTime::SetDateTime(1900, 2, 29, 0, 0, 0, days));
    EXPECT_FALSE(CMyDateTime::SetDateTime(10000, 1, 1, 0, 0, 0, days));
    EXPECT_FALSE(CMyDateTime::SetDateTime(2000, 1, 0, 0, 0, 0, days));
    EXPECT_FALSE(CMyDateTime::SetDateTime(2000, 1, 1, 24, 0, 0, days));
    // The static form leaves its output alone when it fails.
    EXPECT_EQ(days, 42);

    CMyDateTime date;
    EXPECT_FALSE(date.SetDateTime(2000, 13, 1, 0, 0, 0));
    // The member form marks the date itself as invalid, and its getters then answer -1.
    EXPECT_EQ(date.status, DateStatus::invalid);
    EXPECT_EQ(date.GetYear(), -1);
    // One day past either end: the range runs from -657434, 1 January 100, to 2958465, 31 December
    // 9999.
    EXPECT_FALSE(CMyDateTime::ToBrokenDown(2958466));
    EXPECT_FALSE(CMyDateTime::ToBrokenDown(-657435));
}

TEST(DateTime, RoundsForwardToTheNextDay) {
    // 0.999999 of a day is 86399.9 seconds, which rounds to a full day, so the date has to move
    // along with the time.
    EXPECT_EQ(IsoTime(CMyDateTime(36585.999999)), u"2000-03-01 00:00:00");
    EXPECT_EQ(IsoTime(CMyDateTime(-1.999999)), u"1899-12-30 00:00:00");
    EXPECT_EQ(IsoTime(CMyDateTime(2958465.5)), u"9999-12-31 12:00:00");
    // In a double, -1e-17 less its floor of -1 is exactly 1.0, a whole day. Such noise around zero
    // must still give day zero.
    for (const double rounding : {-1e-17, 0.0, 1e-17})
        EXPECT_EQ(IsoTime(CMyDateTime::FromDaysPassed(rounding)), u"1899-12-30 00:00:00");
    const auto fields = CMyDateTime::ToBrokenDown(36585.999999);
    // The fields follow the rounded date, 1 March 2000: a Wednesday, counted from Sunday as 1, and
    // day 31 + 29 + 1 = 61 of the year.
    EXPECT_EQ(fields->dayOfWeek, 4);
    EXPECT_EQ(fields->dayOfYear, 61);
}

TEST(DateTime, FullMinutesAreWholeSeconds) {
    const std::chrono::local_days day(std::chrono::year(2024) / 7 / 1);
    // Most minutes are no exact binary fraction of a day, so cutting off instead of rounding would
    // land a second early.
    for (int minute = 0; minute < 1440; ++minute)
        ASSERT_EQ(CMyDateTime::ToSeconds(45474 + minute / 1440.0), day + std::chrono::minutes(minute));
    EXPECT_FALSE(CMyDateTime::ToSeconds(2958466));
    // NaN fails every comparison, so a check that only asks whether a value is below or above the
    // limits would let it through.
    EXPECT_FALSE(CMyDateTime::ToSeconds(std::nan("")));
}

TEST(DateTime, Spans) {
    const CMyDateTime null(0, DateStatus::null);
    const CMyDateTime invalid(7, DateStatus::invalid);
    CMyDateTime date(10.5);
    date.SubtractSpan(0.25);
    EXPECT_EQ(date.value, 10.25);
    EXPECT_EQ(date.Difference(CMyDateTime(4)).days, 6.25);
    // Null outranks invalid, whichever side it stands on.
    EXPECT_EQ(date.Difference(null).status, DateStatus::null);
    EXPECT_EQ(invalid.Difference(null).status, DateStatus::null);
    EXPECT_EQ(date.Difference(invalid).status, DateStatus::invalid);

    CMyDateTime far(0);
    // The range of dates spans 2958465 + 657434 = 3615899 days. A result below that is kept,
    // though marked invalid; one that reaches it becomes 0.
    far.AddSpan(3615898);
    EXPECT_EQ(far.value, 3615898);
    EXPECT_EQ(far.status, DateStatus::invalid);
    far.AddSpan(1);
    EXPECT_EQ(far.value, 0);
}

TEST(DateTime, TypedDates) {
    struct Case {
        const char16_t* text;
        uint32_t locale;
        const char16_t* expected;
    };
    // The locale sets the order of day, month and year, unless the numbers allow only another: 25
    // cannot be a month, and four digits in front are a year. Two digits up to 29 fall in the
    // 2000s, from 30 on in the 1900s. A time alone gets day zero, and a month with a year gets its
    // first day.
    const Case cases[] = {
        {u"3/5/2015", kEnglishUS, u"2015-03-05 00:00:00"},
        {u"3/5/2015", kEnglishGB, u"2015-05-03 00:00:00"},
        {u"25/3/2015", kEnglishUS, u"2015-03-25 00:00:00"},
        {u"2015-03-05", kEnglishUS, u"2015-03-05 00:00:00"},
        {u"5.3.29", kGerman, u"2029-03-05 00:00:00"},
        {u"5.3.30", kGerman, u"1930-03-05 00:00:00"},
        {u"Donnerstag, 5. März 2015", kGerman, u"2015-03-05 00:00:00"},
        {u"march 5, 2015 at 4:30:15 pm", kEnglishUS, u"none"},
        {u"march 5, 2015 4:30:15 pm", kEnglishUS, u"2015-03-05 16:30:15"},
        {u"12:05 AM 3/5/15", kEnglishUS, u"2015-03-05 00:05:00"},
        {u"5 PM", kEnglishUS, u"1899-12-30 17:00:00"},
        {u"23:59", kGerman, u"1899-12-30 23:59:00"},
        {u"5 de marzo de 2015", kSpanish, u"2015-03-05 00:00:00"},
        {u"15-03-05", kSwedish, u"2015-03-05 00:00:00"},
        {u"2015年12月5日", kJapanese, u"2015-12-05 00:00:00"},
        {u"Mar 2015", kEnglishUS, u"2015-03-01 00:00:00"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Parsed(c.text, c.locale), c.expected) << testing::PrintToString(c.text);
    // A lone number, an impossible day or hour, and leftover text each make the whole input fail;
    // nothing is taken from the part that could be read.
    for (const char16_t* text : {u"", u"5", u"street", u"2/30/2015", u"3/5/2015 x", u"25:00", u"13:00 PM",
                                 u":", u"PM", u"1:2:", u"1/2/3/4", u"99999999999999999999"})
        EXPECT_EQ(Parsed(text, kEnglishUS), u"none") << testing::PrintToString(text);

    CMyDateTime date;
    EXPECT_FALSE(date.ParseDateTime(u"1/1/10000", kEnglishUS));
    // The value tells the failures apart: -1 for a date beyond the range, 0 for text that is no
    // date.
    EXPECT_EQ(date.value, -1);
    EXPECT_FALSE(date.ParseDateTime(u"nonsense", kEnglishUS));
    EXPECT_EQ(date.value, 0);
}

TEST(DateTime, PlainFormat) {
    const CMyDateTime date(42068.6875);  // Thursday, 5 March 2015, 16:30
    // The # drops leading zeros. %j is 31 + 28 + 5 = 064, and %w counts from Sunday as 0.
    EXPECT_EQ(date.Format(u"%a %A %b %B %p %I %#d %j %y %#m %w"),
              u"Thu Thursday Mar March PM 04 5 064 15 3 4");
    EXPECT_EQ(date.Format(u"%c|%x|%X"), u"03/05/15 16:30:00|03/05/15|16:30:00");
    EXPECT_EQ(date.Format(u"%#c"), u"Thursday, March 05, 2015, 16:30:00");
    // Counted from 1900, as in std::tm, this year is -1, so a plain remainder by 100 would be
    // negative.
    EXPECT_EQ(CMyDateTime(0.5).Format(u"%y"), u"99");
    EXPECT_EQ(date.Format(std::u16string(127, u'x')).GetLength(), 127u);
    // 127 units is the longest format taken. An unknown letter or a % at the end empties the whole
    // result, not just its own place.
    for (const std::u16string& bad :
         {std::u16string(128, u'x'), std::u16string(u"%d %k"), std::u16string(u"%d %")})
        EXPECT_TRUE(date.Format(bad).IsEmpty());
    EXPECT_TRUE(CMyDateTime(1, DateStatus::null).Format(u"%d").IsEmpty());
}

TEST(DateTime, LocaleFormat) {
    // Months count from 0 and years from 1900, so this is 29 March 2015. The weekday stays 0,
    // which is right: it was a Sunday.
    std::tm time{};
    time.tm_year = 115;
    time.tm_mon = 2;
    time.tm_mday = 29;
    time.tm_hour = 2;
    time.tm_min = 30;
    time.tm_yday = 87;
    // Here an unknown %k just vanishes, unlike in CMyDateTime::Format. %U counts weeks from
    // Sunday, (87 + 7 - 0) / 7 = 13, and %W from Monday, (87 + 7 - 6) / 7 = 12.
    EXPECT_EQ(FormatTimeLocale(u"%Y-%m-%d|%#d|%j|%U|%W|%k%%", time), u"2015-03-29|29|088|13|12|%");
    EXPECT_EQ(FormatTimeLocale(u"%x %X", time), u"3/29/15 2:30:00\u202FAM");
    std::unique_ptr<SThreadTextContext> german;
    InLocale("de_DE", [&] {
        EXPECT_EQ(FormatTimeLocale(u"%a %A %b %B", time), u"So. Sonntag März März");
        EXPECT_EQ(FormatTimeLocale(u"%c|%#x", time), u"29.03.15, 02:30:00|Sonntag, 29. März 2015");
        german = CopyThreadContext();
    });
    {
        // Lends the copied German context to this thread for the length of the block; the line
        // after it finds English again.
        const CThreadContextSwap swap(german.get());
        EXPECT_EQ(FormatTimeLocale(u"%x %X", time), u"29.03.15 02:30:00") << "as that thread did";
    }
    EXPECT_EQ(FormatTimeLocale(u"%x %X", time), u"3/29/15 2:30:00\u202FAM");
    UErrorCode status = U_ZERO_ERROR;
    // Formatting must use the fields as given. Going through a point in time in this zone would
    // turn 2:30 into another hour.
    ucal_setDefaultTimeZone(u"Europe/Berlin", &status);  // where daylight saving skips this hour
    InLocale("fr_FR", [&] { EXPECT_EQ(FormatTimeLocale(u"%X", time), u"02:30:00"); });
    ucal_setDefaultTimeZone(u"GMT", &status);
    // Egyptian Arabic has digits of its own, but the numbers stay in Latin ones.
    InLocale("ar_EG", [&] { EXPECT_EQ(FormatTimeLocale(u"%d.%m.%Y", time), u"29.03.2015"); });
}

}  // namespace
