/*
 * Checks the directions that CDirOutput makes from a path, its plan and its items: texts, lengths,
 * times, road names and shapes. The fixture owns a small town with a route and five finished
 * items. A test changes the stops, settings, formats or items in the bench, makes an output and
 * fills directions with it. Each text spells out the name of its format, so an expected string
 * shows which lines were written and in what order.
 */
#include "directions/generator/output.h"

#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "platform/utf8.h"
#include "support/print_point.h"

namespace {

// FillDirections wants something to ask whether it should stop; this lets it run to the end.
class NeverStop final : public CGenericBrkI {
    bool ShouldStop() override { return false; }
};

/// A mile to the shop, where the driver stays for five minutes, and a mile home around a corner. Every text
/// is the name of its format.
class DirOutput : public testing::Test {
protected:
    // The body runs after bench_ has been built, so the items and stops of the route are there to
    // be changed. What stands in braces is literal text, which makes a format write nothing but
    // its own name.
    DirOutput() {
        AddGroup(ItemGroup::maneuver, {{ResourceKey::drive, u"drive"},
                                       {ResourceKey::length, u"length"},
                                       {ResourceKey::time, u"time"},
                                       {ResourceKey::eta, u"eta"},
                                       {ResourceKey::cumulativeLength, u"sum"},
                                       {ResourceKey::street, u"street"}});
        AddGroup(ItemGroup::stop, {{ResourceKey::fullTime, u"full"},
                                   {ResourceKey::length, u"way"},
                                   {ResourceKey::general, u"go"},
                                   {ResourceKey::stayTime, u"stay"},
                                   {ResourceKey::waitTime, u"wait"}});
        AddGroup(ItemGroup::summary, {{ResourceKey::drive, u"route"}, {ResourceKey::general, u"trip"}});
        const CLngTokenPtr name = bench_.factory.CompileText(u"{item}");
        for (CRouteItemI& item : bench_.items)
            item.phrase = name;
        GetStops()[1].name = u"Shop";
        GetStops()[1].staySeconds = 300;
        GetStops()[2].name = u"Home";
        // Without breaks and windows the trip has no pauses, and the summary uses the format
        // "route" rather than "trip". Tests that want a planned trip set windows themselves.
        bench_.tripSettings.hasBreaks = false;
    }
    // Replaces the whole group, so formats from an earlier call for the same group are gone, while
    // their strings stay in the language.
    void AddGroup(ItemGroup group, const std::map<ResourceKey, std::u16string>& formats) {
        bench_.style.formatting.groups[group] = formats;
        for (const auto& [key, name] : formats)
            bench_.language.strings[name] = u"{" + name + u"}";
    }
    // Refers to the path in the bench itself: what a test changes here counts from the next Fill
    // on.
    std::vector<CDirStopI>& GetStops() { return bench_.town.GetPath().stops; }

    // Whether the trip is planned is settled here, so a test has to change the settings before it
    // makes the output.
    CDirOutput MakeOutput(DistanceUnit unit = DistanceUnit::mile) {
        return CDirOutput({.language = bench_.language,
                           .style = bench_.style,
                           .distanceUnit = unit,
                           .network = bench_.town,
                           .facts = bench_.facts,
                           .origins = bench_.origins,
                           .sources = bench_.sources,
                           .isTripPlanned = bench_.tripSettings.HavePauses()},
                          bench_.factory);
    }
    // Plans the trip anew at each call, so changes to stops, street times or settings since the
    // last call are taken in.
    CDirectionsI Fill(const CDirOutput& output, OutputMode mode = OutputMode::brief) {
        const CPathI& path = bench_.town.GetPath();
        SRouteContent route{.path = path,
                            .tripSettings = bench_.tripSettings,
                            .plan = PlanTrip(path, bench_.town, bench_.tripSettings),
                            .items = bench_.items};
        NeverStop breaker;
        return output.FillDirections(route, mode, breaker);
    }
    /// Hosts get what is in brackets apart from the rest: "[how to drive on]" as a text, "(lengths)" and
    /// times as numbers.
    static std::string Join(const CLngTextI& text) {
        std::string joined;
        for (const auto& [line, tag] : text.lines) {
            const std::string written = platform::ToUtf8(line);
            joined += joined.empty() ? "" : " ";
            // The brackets make a wrong tag show up in the comparison even where the words are
            // right.
            if (tag == TextTag::instruction)
                joined += "[" + written + "]";
            else if (tag == TextTag::length || tag == TextTag::time)
                joined += "(" + written + ")";
            else
                joined += written;
        }
        return joined;
    }

    bench::PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1.5, 0}}, {'D', {1.5, 0.5}}},
                              {{"AB", u"Main"}, {"BC"}, {"CD", u"Oak"}},
                              "AB / BC CD"};  // departure, arrival, departure, turn, arrival
};

TEST_F(DirOutput, WritesTheLinesThatAnItemHasReasonFor) {
    // The assertion on the count leaves only this lambda, but it keeps the loop from reading past
    // the end of the shorter list.
    const auto expect = [&](OutputMode mode, std::initializer_list<const char*> texts) {
        const CDirectionsI directions = Fill(MakeOutput(), mode);
        ASSERT_EQ(directions.items.size(), texts.size());
        for (size_t i = 0; i < texts.size(); ++i)
            EXPECT_EQ(Join(directions.items[i].text), texts.begin()[i]) << "item " << i;
    };
    // The arrival at the shop has no way of its own, hence no "way", but a stay, hence "full" and
    // "stay". The last arrival has neither stay nor way and nothing to drive on to, so only the
    // phrase, the sum and the time of arrival remain.
    expect(OutputMode::brief,
           {"item (full) (way) [go] sum eta", "item (full) [go] stay sum eta",
            "item (full) (way) [go] sum eta", "item sum eta [drive] (length) (time)", "item sum eta"});
    // A wait adds its line before that of the stay, and the bypass phrase takes the place of the
    // "drive" format as the instruction.
    GetStops()[1].waitSeconds = 60;
    bench_.items[3].bypassPhrase = bench_.factory.CompileText(u"{follow}");
    expect(OutputMode::ordinary, {"item (full) (way) [go] sum eta", "item (full) [go] wait stay sum eta",
                                  "item (full) (way) [go] sum eta",
                                  "item sum eta [follow] (length) (time) street", "item sum eta"});
}

TEST_F(DirOutput, CountsWhatStopsAdd) {
    GetStops()[0].staySeconds = 120;
    GetStops()[1].miles = 0.25;
    // A stream writes six significant digits, which hides the rounding of times that were computed
    // in days.
    const auto measure = [&] {
        std::ostringstream measured;
        for (const CDirItemI& item : Fill(MakeOutput()).items)
            measured << item.leg << " " << item.cumulativeLength << ": " << item.length << " miles, "
                     << item.fullMinutes << " min; ";
        return measured.str();
    };
    // Streets take a minute a mile here. The first item has 1 minute of driving and 2 of stay,
    // which makes 3. The quarter mile at the shop belongs to the arrival, so the next leg starts
    // at 1 + 0.25 = 1.25 miles.
    EXPECT_EQ(measure(),
              "0 0: 1 miles, 3 min; 0 1: 0.25 miles, 5 min; 1 1.25: 0.5 miles, 0.5 min; "
              "1 1.75: 0.5 miles, 0.5 min; 1 2.25: 0 miles, 0 min; ");
    // Styles need not tell of departures in the middle of a route.
    bench_.items.erase(bench_.items.begin() + 2);
    // The arrival now reaches up to the turn and takes over what the departure had: 0.25 + 0.5 =
    // 0.75 miles and 5 + 0.5 = 5.5 minutes. The sums of the items behind it stay as they were.
    EXPECT_EQ(measure(),
              "0 0: 1 miles, 3 min; 0 1: 0.75 miles, 5.5 min; 1 1.75: 0.5 miles, 0.5 min; "
              "1 2.25: 0 miles, 0 min; ");
}

TEST_F(DirOutput, CountsARestWithoutTheDriveBehindIt) {
    constexpr double kNoon = 45000.5;
    std::vector<CPathElementI>& elements = bench_.town.GetPath().elements;
    elements[0].time = kNoon;
    // One minute of driving to the shop and five minutes of stay there.
    elements[1].time = kNoon + 6 / kMinutesPerDay;
    elements[2].time = kNoon + 21.5 / kMinutesPerDay;  // half a minute of driving, then the rest
    // Replaces all settings, also the one for breaks from the fixture. Windows are fractions of a
    // day, here from 6 to 18 o'clock, so noon lies well inside.
    bench_.tripSettings = {.windows = {{0.25, 0.75}}};
    bench_.items[3].kind = ItemKind::restBreak;  // in place of the turn
    // From the shop to the third street 15.5 minutes pass, of which half a minute is driving. The
    // rest item must have the remaining 15 and not the half minute along the third street as well.
    EXPECT_NEAR(Fill(MakeOutput()).items[3].fullMinutes, 15, 1e-6);
}

TEST_F(DirOutput, MeasuresInTheUnitOfTheHost) {
    // The route is two miles long, and a mile counts as 1609.33 metres, not 1609.344; the
    // tolerance is tight enough to tell the two apart.
    const std::pair<DistanceUnit, double> cases[] = {
        {DistanceUnit::mile, 2},       {DistanceUnit::kilometer, 3.21866}, {DistanceUnit::meter, 3218.66},
        {DistanceUnit::foot, 10560.0}, {DistanceUnit::yard, 3520.0},
    };
    for (const auto& [unit, length] : cases)
        EXPECT_NEAR(Fill(MakeOutput(unit)).totalLength, length, 1e-9);
}

TEST_F(DirOutput, SumsUpTheRoute) {
    const CDirectionsI directions = Fill(MakeOutput(DistanceUnit::nauticalMile));
    EXPECT_NEAR(directions.totalLength, 2 * 1609.33 / 1853, 1e-12);
    // Travel is the driving alone, two miles at a minute each; the trip adds the five minutes at
    // the shop.
    EXPECT_NEAR(directions.travelMinutes, 2, 1e-12);
    EXPECT_NEAR(directions.tripMinutes, 7, 1e-6);
    EXPECT_EQ(Join(directions.text.value()), "[route]");
    bench_.tripSettings.windows = {{0.25, 0.75}};
    EXPECT_EQ(Join(Fill(MakeOutput()).text.value()), "[trip]");
    bench_.tripSettings.windows.clear();
    // The trip is unplanned again, but this group has no "drive" format, so the summary falls back
    // on the general one. The other lines come in a fixed order, not in that of the keys given
    // here.
    AddGroup(ItemGroup::summary, {{ResourceKey::general, u"trip"},
                                  {ResourceKey::length, u"length"},
                                  {ResourceKey::time, u"time"},
                                  {ResourceKey::eta, u"eta"},
                                  {ResourceKey::cumulativeLength, u"sum"}});
    EXPECT_EQ(Join(Fill(MakeOutput()).text.value()), "[trip] (length) (time) eta sum");
}

TEST_F(DirOutput, LetsPhrasesTellOfTheItemAndOfTheWholeRoute) {
    // Both tokens are worded by the same string, which writes plain seconds, so the times of items
    // can be compared with that of the route.
    for (const char16_t* word : {u"ItemTime", u"TotalTimeSpan"})
        bench_.style.tokens[word].phrases = {{static_cast<uint32_t>(TokenResourceKey::standard), u"seconds"}};
    bench_.language.strings[u"seconds"] = u"#TotalSeconds";
    bench_.language.strings[u"eta"] = u"#ItemNumber {: } #ItemTime { of } #TotalTimeSpan";
    bench_.language.strings[u"route"] = u"#ItemNumber { items, } #TotalTimeSpan { seconds}";
    const CDirectionsI directions = Fill(MakeOutput());
    std::string texts;
    for (const CDirItemI& item : directions.items)
        for (const CLngTextI::Line& line : item.text.lines)
            if (line.tag == TextTag::eta) texts += platform::ToUtf8(line.text) + "; ";
    // Only driving counts: 60 + 30 + 30 = 120, without the 300 seconds at the shop. An item
    // without driving leaves its time empty but keeps the words around it.
    EXPECT_EQ(texts, "1: 60 of 120; 2:  of 120; 3: 30 of 120; 4: 30 of 120; 5:  of 120; ");
    EXPECT_EQ(Join(directions.text.value()), "[5 items, 120 seconds]");
}

TEST_F(DirOutput, TellsLandmarksWithTheItemBeforeThem) {
    CRouteItemI church{.kind = ItemKind::attached, .position = {1, 0.5}, .leg = 1};
    church.phrase = bench_.factory.CompileText(u"{church}");
    // Goes between the departure from the shop and the turn, since a landmark joins the item that
    // stands before it in the list.
    bench_.items.insert(bench_.items.begin() + 3, church);
    CDirectionsI directions = Fill(MakeOutput());
    ASSERT_EQ(directions.items.size(), 5U);
    ASSERT_EQ(directions.items[2].subItems.size(), 1U);
    EXPECT_EQ(Join(directions.items[2].subItems[0].text), "church eta");
    // Halfway along BC, which runs from 1 to 1.5. The landmark does not split the departure, whose
    // length remains the whole half mile.
    EXPECT_EQ(directions.items[2].subItems[0].point, (SGeoPoint{1.25, 0}));
    EXPECT_EQ(directions.items[2].length, 0.5) << "up to the turn";
}

TEST_F(DirOutput, NamesTheRoadsOntoWhichItemsLead) {
    bench_.items[0].maneuverEndRoad = 2;  // as behind a roundabout
    std::u16string names;
    for (const CDirItemI& item : Fill(MakeOutput()).items)
        names += item.endRoadName + u"; ";
    // The first item names the road where its maneuver ends instead of the one it starts on. The
    // departure from the shop is on BC, which has no name, so the next named road stands in.
    EXPECT_EQ(names, u"Oak; Main; Oak; Oak; Oak; ") << "an unnamed lane leads to Oak";
}

TEST_F(DirOutput, HasShapesAndItemsAsTheHostWants) {
    const CDirOutput output = MakeOutput();
    // Changed after the output was made: the path is read when directions are filled.
    GetStops()[1].location = {1, -0.25};
    const CDirectionsI all = Fill(output);
    // Extents are written as left, top, right, bottom. The bottom comes from the moved stop, as no
    // street goes below 0.
    EXPECT_EQ(all.extent, (SGeoExtent{0, 0.5, 1.5, -0.25})) << "with the stops beside the road";
    EXPECT_EQ(all.items[3].shape, (CDirShapeI{{1.5, 0}, {1.5, 0.5}}));
    EXPECT_EQ(all.items[3].extent, (SGeoExtent{1.5, 0.5, 1.5, 0}));
    EXPECT_EQ(all.items[3].maneuver, ManeuverType::turnLeft);
    const CDirectionsI withoutShapes = Fill(output, OutputMode::withoutShapes);
    // The type of the maneuver is still found, though the shapes it is measured from are not
    // handed out.
    EXPECT_FALSE(withoutShapes.extent || withoutShapes.items[3].shape || withoutShapes.items[3].point);
    EXPECT_EQ(withoutShapes.items[3].maneuver, ManeuverType::turnLeft);
    const CDirectionsI summary = Fill(output, OutputMode::summary);
    EXPECT_TRUE(summary.items.empty() && !summary.extent && summary.text);
    EXPECT_EQ(summary.totalLength, 2);
}

}  // namespace
