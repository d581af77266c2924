/*
 * Lays a route of three streets in a line with a stop before the third, gives MakeTripItems a plan
 * of day and rest breaks, and checks which phrases come out. Cases can withhold a phrase, which
 * shows that its items are left out and that others may step in for them. The sorted items are
 * flattened into one string of word and element, so a single comparison covers choice, place and
 * order.
 */
#include "directions/items/trip_items.h"

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "platform/utf8.h"

namespace {

TEST(TripItems, TellWhatTheStyleHasPhrasesFor) {
    bench::PhraseBench bench({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}},
                             {{"AB"}, {"BC"}, {"CD"}}, "AB BC / CD");
    using enum ResourceKey;
    // The three arrays run in parallel: one index ties a resource key to its word and to the item
    // kind expected for it. A new key needs an entry at the same index in each.
    constexpr std::array kKeys{dayHeader, dayStart, dayEnd, restBreak, afterBreak};
    constexpr std::array kTexts{u"header", u"start", u"end", u"rest", u"after"};
    constexpr std::array kKinds{ItemKind::dayHeader, ItemKind::maneuver, ItemKind::dayEnd,
                                ItemKind::restBreak, ItemKind::maneuver};
    for (const char16_t* text : kTexts)
        bench.language.strings[text] = u"{" + std::u16string(text) + u"}";

    const struct {
        const char* name;
        std::vector<ResourceKey> missing;
        std::vector<SPathPosition> dayBreaks;
        std::vector<SPathPosition> restBreaks;
        const char* items;
        // When false, the night at element 1 brings no items, while the rest at 2 is still told.
        bool isToldInDays = true;
    } cases[] = {
        {"an ordinary day", {}, {}, {}, ""},
        {"a night on the way", {}, {{1, 0.0}}, {}, "header 0, end 1, header 1, start 1, "},
        {"a night at the stop", {}, {{2, 0.0}}, {}, "header 0, end 2, header 2, "},
        {"two nights at the stop", {}, {{2, 0.0}, {2, 0.0}}, {}, "header 0, end 2, header 2, "},
        {"a night at the first stop",
         {},
         {{0, 0.0}, {1, 0.0}},
         {},
         "end 0, header 0, end 1, header 1, start 1, "},
        {"a rest at the first stop", {}, {}, {{0, 0.0}}, "rest 0, "},
        {"a rest on the way", {}, {}, {{1, 0.0}}, "rest 1, after 1, "},
        {"a rest at the stop", {}, {}, {{2, 0.0}}, "rest 2, "},
        {"a rest while the day ends", {}, {{1, 0.0}}, {{1, 0.0}}, "header 0, rest 1, header 1, after 1, "},
        {"no word of rests", {restBreak}, {{1, 0.0}}, {{1, 0.0}}, "header 0, end 1, header 1, start 1, "},
        {"no headers", {dayHeader}, {{1, 0.0}}, {}, "end 1, start 1, "},
        {"a drive through the night", {}, {{1, 0.0}}, {{2, 0.0}}, "rest 2, ", false},
    };
    for (const auto& [name, missing, dayBreaks, restBreaks, expected, isToldInDays] : cases) {
        std::map<ResourceKey, std::u16string> phrases;
        // A missing key gets no entry at all, not an empty text. Without restBreak, the break at
        // element 1 falls back to "end 1, header 1, start 1".
        for (size_t i = 0; i < kKeys.size(); ++i)
            if (std::ranges::find(missing, kKeys[i]) == missing.end()) phrases[kKeys[i]] = kTexts[i];
        const CTripPlan plan{.dayBreaks = dayBreaks, .restBreaks = restBreaks, .isToldInDays = isToldInDays};
        std::vector<CRouteItemI> items =
            MakeTripItems(STripResources(phrases, bench.factory), bench.town.GetPath(), plan);
        SortItems(items);
        std::string told;
        for (const CRouteItemI& item : items) {
            const std::u16string text = GenerateString(*item.phrase, bench.MakeContext(0), bench.maneuver);
            told += platform::ToUtf8(text) + " " + std::to_string(item.position.element) + ", ";
            EXPECT_EQ(item.kind, kKinds[std::ranges::find(kTexts, text) - kTexts.begin()]);
        }
        EXPECT_EQ(told, expected) << name;
    }
}

}  // namespace
