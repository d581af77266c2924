/*
 * Checks how distances, durations and time zone changes are written through the formats of a
 * style. A test stores a format under a word such as ItemLength with SetFormat, then writes a
 * phrase that uses this word, mostly through WriteDistance or WriteDuration. The word picks its
 * standard phrase or the one for values below the threshold, and the inner words (#Distance,
 * #TotalHours and their units) fill in the numbers. All of them share the bench of the fixture, so
 * a format stays until it is set again.
 */
#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"

namespace {

/// Writes distances in kilometers and durations, by formats that are given where they are used.
class Measures : public testing::Test {
protected:
    Measures() {
        // The two kinds of ratio run in opposite directions: for distances it is the number of
        // units in a mile (1609.33 for meters), for times the number of seconds in a unit (3600
        // for hours). The lambda is generic because the two maps have different keys.
        const auto addUnit = [&](auto& units, auto unit, double ratio, const std::u16string& name,
                                 const std::u16string& shortName) {
            units[unit] = {ratio,
                           {{UnitForm::singular, AddPhrase(u"{" + name + u"}")},
                            {UnitForm::plural, AddPhrase(u"{" + name + u"s}")},
                            {UnitForm::neutral, AddPhrase(u"{" + shortName + u"}")}}};
        };
        auto& formatting = bench_.style.formatting;
        addUnit(formatting.distanceUnits, DistanceUnit::kilometer, kKilometers, u"kilometer", u"km");
        addUnit(formatting.distanceUnits, DistanceUnit::meter, kKilometers * 1000, u"meter", u"m");
        addUnit(formatting.timeUnits, TimeUnit::second, 1, u"second", u"s");
        addUnit(formatting.timeUnits, TimeUnit::minute, 60, u"minute", u"min");
        addUnit(formatting.timeUnits, TimeUnit::hour, 3600, u"hour", u"h");
    }

    /// A phrase by its own text.
    std::u16string AddPhrase(const std::u16string& phrase) {
        // The text serves as its own key, so the style can refer to a phrase by what it says.
        bench_.language.strings[phrase] = phrase;
        return phrase;
    }
    void SetFormat(const char16_t* word, const char16_t* standard, const char16_t* below = nullptr,
                   const char16_t* threshold = u"0") {
        const auto key = [](auto name) { return static_cast<uint32_t>(name); };
        // An existing entry is changed, not replaced: a call without a phrase for below the
        // threshold leaves an earlier one in place, while the threshold goes back to "0" unless it
        // is given.
        CDirConfigTokenI& configured = bench_.style.tokens[word];
        configured.phrases[key(TokenResourceKey::standard)] = AddPhrase(standard);
        configured.parameters[key(TokenParam::threshold)] = threshold;
        if (below) configured.phrases[key(TokenResourceKey::belowThreshold)] = AddPhrase(below);
    }
    void SetRanges(std::vector<CDirConfigRangeI> ranges) {
        bench_.style.formatting.unitSwitches[DistanceUnit::kilometer] = std::move(ranges);
    }

    std::string WriteDistance(double kilometers, const char16_t* phrase = u"#ItemLength") {
        STextGenContext context = bench_.MakeContext(1);
        // The context holds miles, so the unit's ratio turns them back: 5 km become about 3.107
        // miles and are written as 5 again.
        context.miles = kilometers / kKilometers;
        context.milesBefore = 0.0;
        return bench_.Write(phrase, context);
    }
    std::string WriteDuration(double seconds) {
        STextGenContext context = bench_.MakeContext(1);
        context.seconds = seconds;
        return bench_.Write(u"#ItemTime", context);
    }

    static constexpr double kKilometers = 1.60933;  // in a mile
    // Time shifts and break lengths are given in days, so an hour is a 24th.
    static constexpr double kHour = 1.0 / 24;
    // The streets of the route lie 1, -0.5 and 3.75 hours from UTC, so the shift changes by -1.5
    // hours at B and by +4.25 hours at C.
    bench::PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}, {'D', {2, 1}}},
                              {{"AB", u"West", {{u"UTC_SHIFT", kHour}}},
                               {"BC", u"Middle", {{u"UTC_SHIFT", -0.5 * kHour}}},
                               {"CD", u"East", {{u"UTC_SHIFT", 3.75 * kHour}}}},
                              "AB BC CD"};
};

TEST_F(Measures, ChangeTheirUnitByRanges) {
    SetFormat(u"ItemLength", u"#Distance(2) { } #DistanceUnits", u"{under } #MinDistance { } #DistanceUnits");
    SetFormat(u"CumulativeDistance", u"#Distance(2) { } #DistanceUnits");
    // Distances from 1 up to 50 km fall in neither range and keep the format's two decimal places.
    // The names of units are matched without regard to case.
    SetRanges({{.to = 1,
                .parameters = {{RangeParam::displayUnit, u"METER"},
                               {RangeParam::decimalPlaces, u"0"},
                               {RangeParam::threshold, u"10"}}},
               {.from = 50, .parameters = {{RangeParam::displayUnit, u"Kilometer"}}}});
    EXPECT_EQ(WriteDistance(0.87), "870 m");
    EXPECT_EQ(WriteDistance(5), "5.00 km");
    // 4 m lie below the threshold of 10, which is counted in the unit of the range, not in
    // kilometers.
    EXPECT_EQ(WriteDistance(0.004), "under 10 m");
    // The upper end of a range does not belong to it, or this would be "1000 m".
    EXPECT_EQ(WriteDistance(1), "1.00 km");
    // CumulativeDistance has no phrase for values below the threshold and writes nothing here, but
    // the comma before it stays.
    EXPECT_EQ(WriteDistance(0.004, u"#ItemLength {, } #CumulativeDistance"), "under 10 m, ");
    // The range from 50 km names a unit, but neither decimal places nor a threshold.
    EXPECT_THROW(WriteDistance(100), CXJExceptionEx) << "the range does not say how";
}

TEST_F(Measures, HaveUnitsThatFitTheWrittenNumber) {
    SetFormat(u"ItemLength", u"#Distance { } #DistanceUnitsAuto");
    SetFormat(u"TotalLength", u"#Select(@Number(NAME), #Distance(2)) { } #DistanceUnitsAuto");
    // The road at item 1 is called Middle, so the lookup yields #Distance without decimals. For
    // 0.4 km this rounds to zero and counts as empty, so #Select goes on to #Distance(2) and
    // "0.40" is written.
    bench_.language.lookupMappings[u"Number"] = {{{u"Middle", u"#Distance"}}, u"#Distance(1)"};
    // The unit follows the number as written, not the distance: 1.3 is written as 1 and is
    // singular, 1.6 is written as 2 and is plural.
    for (const auto& [kilometers, text, ofAnother] : {std::tuple(0.4, "", "0.40 kilometer"),
                                                      {0.6, "1 kilometer", "1 kilometer"},
                                                      {1.3, "1 kilometer", "1 kilometer"},
                                                      {1.6, "2 kilometers", "2 kilometers"}}) {
        EXPECT_EQ(WriteDistance(kilometers), text);
        STextGenContext context = bench_.MakeContext(1);
        context.totalMiles = kilometers / kKilometers;
        EXPECT_EQ(bench_.Write(u"#TotalLength", context), ofAnother) << "where other words choose the number";
    }
}

TEST_F(Measures, NameTheirUnitAsTheStyleWishes) {
    SetFormat(u"ItemLength",
              u"#Distance { } #DistanceUnits {/} #DistanceUnitsSingle {/} #DistanceUnitsMultiple",
              u"{under } #MinDistance { } #DistanceUnitsAuto", u"2");
    EXPECT_EQ(WriteDistance(3), "3 km/kilometer/kilometers");
    // The automatic unit goes by the 2 that #MinDistance writes, not by the distance of 1, and is
    // therefore plural.
    EXPECT_EQ(WriteDistance(1), "under 2 kilometers");
}

TEST_F(Measures, CountHoursAndMinutes) {
    SetFormat(u"ItemTime",
              u"#TotalHours { } #TotalHoursUnits ({ } #RoundedMinutesOfHour { } #RoundedMinutesOfHourUnits)",
              u"#RoundedMinutesOfHour { } #RoundedMinutesOfHourUnits", u"3600");
    // 20 seconds round to no minutes and leave nothing to say. 3590 seconds are still below the
    // threshold of 3600, so they are 60 minutes and not an hour. 7198 seconds are 1 hour and 59.97
    // minutes, which round to 60 and are carried into the hours; the empty minutes then drop their
    // brackets.
    for (const auto& [seconds, text] : {std::pair(20, ""),
                                        {36, "1 minute"},
                                        {114, "2 minutes"},
                                        {780, "13 minutes"},
                                        {3590, "60 minutes"},
                                        {3600, "1 hour"},
                                        {5400, "1 hour 30 minutes"},
                                        {7198, "2 hours"}})
        EXPECT_EQ(WriteDuration(seconds), text) << seconds << " seconds";
}

TEST_F(Measures, CountWhatTheyAreAskedFor) {
    // Rounding is carried into a larger unit that the format also writes: 47.7 hours are "2d h" in
    // whole hours, but "1d 23.7h" with one decimal place. Without #Days there is nowhere to carry
    // to, so 23.7 hours become "24h". Words without "Rounded" cut off, as in 89:59 for 5399
    // seconds. Units stay singular for 1.5 and 1.7 and are plural for 2.5.
    const struct {
        const char16_t* format;
        double seconds;
        const char* text;
    } cases[] = {
        {u"#Days {d } #HoursOfDay {:} #Minutes {:} #Seconds", 93784.9996, "1d 2:3:5"},
        {u"#Days {d } #HoursOfDay {h}", 90000, "1d 1h"},
        {u"#RoundedTotalHours(1) { } #RoundedTotalHoursUnits", 5400, "1.5 hour"},
        {u"#RoundedTotalHours(1) { } #RoundedTotalHoursUnits", 9000, "2.5 hours"},
        {u"#RoundedHoursOfDay(2)", 86400 + 5436, "1.51"},
        {u"#Days {d } #RoundedHoursOfDay {h}", 47 * 3600 + 2520, "2d h"},
        {u"#Days {d } #RoundedHoursOfDay(1) {h}", 47 * 3600 + 2520, "1d 23.7h"},
        {u"#Days {d } #RoundedHoursOfDay(1) {h}", 47 * 3600 + 3480, "2d h"},
        {u"#Days {d } #HoursOfDay {h } #RoundedMinutesOfHour {min}", 2 * 86400 - 20, "2d h min"},
        {u"#RoundedHoursOfDay {h}", 23 * 3600 + 2520, "24h"},
        {u"#RoundedTotalMinutes { } #RoundedTotalMinutesUnits", 5370, "90 minutes"},
        {u"#TotalMinutes {:} #SecondsOfMinute", 5399, "89:59"},
        {u"#TotalSeconds(1) { } #TotalSecondsUnits", 61.25, "61.2 seconds"},
        {u"#Hours { } #RoundedMinutesOfHour(1)", 7199.9, "2 "},
        {u"#RoundedTotalMinutes #DaysUnits", 90000, "1500"},
        {u"#RoundedTotalMinutesUnits {: } #RoundedTotalMinutes(1)", 102, "minute: 1.7"},
        {u"#IsEmpty(#TotalMinutesUnits, {short}, (#RoundedTotalMinutes(1) { } #RoundedTotalMinutesUnits))",
         102, "1.7 minute"},
    };
    for (const auto& [format, seconds, text] : cases) {
        SetFormat(u"ItemTime", format);
        EXPECT_EQ(WriteDuration(seconds), text) << platform::ToUtf8(format);
    }
    SetFormat(u"ItemTime", u"#MinutesOfHour {/} #TotalMinutes");
    // Adding and subtracting 45000 days leaves the rounding error of a difference between two
    // dates, less than a microsecond here. A whole minute that comes out slightly short must not
    // be cut down to the one before.
    for (int minute = 61; minute < 1440; ++minute) {
        // Zero minutes of the hour are written as nothing: 120 minutes give "/120".
        const std::string ofHour = minute % 60 == 0 ? "" : std::to_string(minute % 60);
        ASSERT_EQ(WriteDuration((45000 + minute / 1440.0 - 45000) * 86400),
                  ofHour + "/" + std::to_string(minute));
    }
}

TEST_F(Measures, CarryOnlyTheMinutesThatTheyWrite) {
    SetFormat(u"ItemTime",
              u"#IsEmpty(NAME, (#TotalHours {:} #RoundedMinutesOfHour), (#TotalHours { hours}))");
    // NAME is not empty, so the last branch is written, which has no minutes. The 59.97 minutes of
    // the other branch must not raise the hours to 2.
    EXPECT_EQ(WriteDuration(7198), "1 hours");
}

TEST_F(Measures, HaveNoTravelTimeWithoutThatOfStreets) {
    SetFormat(u"TravelTime", u"#TotalMinutes { minutes}");
    bench_.town.GetPath().stops.front().staySeconds = 600;
    // The plan is made anew because the stay was changed after the bench had been built. The 13
    // minutes include the 10 of this stay.
    bench_.plan = PlanTrip(bench_.town.GetPath(), bench_.town, {});
    const STextGenContext context = bench_.MakeContext(1);
    EXPECT_EQ(bench_.Write(u"#TravelTime", context), "13 minutes");
    // Only the attributes are cleared; the plan and the context are still the ones that gave 13
    // minutes, so the word has to look for the streets' times itself.
    bench_.town.GetAttributes() = {};
    EXPECT_EQ(bench_.Write(u"{Go} ({ for } #TravelTime)", context), "Go") << "not the stay alone";
}

TEST_F(Measures, TellHowLongADriverStaysAndRests) {
    for (const char16_t* word :
         {u"StopStayTime", u"StopFullTime", u"TotalStopStayTime", u"TotalStopFullTime", u"RestDuration"})
        SetFormat(word, u"#TotalMinutes");
    CPathI& path = bench_.town.GetPath();
    path.stops.front().staySeconds = 600;
    path.stops.back().staySeconds = 1200;
    // The first stay is 600 seconds, both together are 1800.
    EXPECT_EQ(bench_.Write(u"#StopStayTime { of } #TotalStopStayTime", 0), "10 of 30");
    EXPECT_EQ(bench_.Write(u"#StopFullTime { of } #TotalStopFullTime", 0), "10 of 30");
    bench_.tripSettings.breakLength = kHour;
    EXPECT_EQ(bench_.Write(u"#RestDuration"), "60");
    // For an item that is itself a break, its own duration counts and no longer the hour from the
    // settings.
    bench_.items[1].kind = ItemKind::restBreak;
    EXPECT_EQ(bench_.Write(u"#RestDuration"), "1") << "as long as its line";
}

TEST_F(Measures, MayShowTheirSign) {
    SetFormat(u"TZChange", u"#Sign #TotalHours {:} #MinutesOfHour");
    EXPECT_EQ(bench_.Write(u"#TZChange"), "") << "the route has no times";
    bench_.plan.hasStartTime = true;
    // From UTC+1 to UTC-0:30 the clock goes back by an hour and a half. Item 0 has no street
    // before it and so no change.
    EXPECT_EQ(bench_.Write(u"#TZChange"), "-1:30");
    EXPECT_EQ(bench_.Write(u"#TZChange", 2), "+4:15");
    EXPECT_EQ(bench_.Write(u"#TZChange", 0), "");
    // Here #Sign is merely empty and drops its brackets, whereas #Distance throws outside a
    // format.
    EXPECT_EQ(bench_.Write(u"{Go} ({ } #Sign)"), "Go") << "outside a format";
}

TEST_F(Measures, NeedTheirFormats) {
    EXPECT_THROW(WriteDistance(1), CXJExceptionEx);
    // A word without any phrase is refused just like one that the style lacks.
    bench_.style.tokens[u"ItemLength"] = {};
    EXPECT_THROW(WriteDistance(1), CXJExceptionEx);
    // A word for times does not fit in a format that is used for a distance.
    SetFormat(u"ItemLength", u"#Distance { } #TotalHours");
    EXPECT_THROW(WriteDistance(1), CXJExceptionEx);
    EXPECT_THROW(bench_.Write(u"#Distance"), CXJExceptionEx) << "outside a format";

    DeveloperLines lines;
    // A threshold without its phrase is only reported: 1 lies below 2 and is still written by the
    // standard phrase.
    SetFormat(u"ItemLength", u"#Distance", nullptr, u"2");
    EXPECT_EQ(WriteDistance(1), "1");
    EXPECT_EQ(lines.TakeErrors(), "ItemLength: A \"Threshold\" needs the resource \"BelowThreshold\"\n");
}

}  // namespace
