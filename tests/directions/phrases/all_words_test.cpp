/*
 * Sets up a style with the words from GetWordLists and writes them for each item of a small route,
 * to show that a word without data does not stop the directions. The fixture provides phrases,
 * token parameters and attribute values, and adds a rest break to the route. A few words are
 * expected to throw instead. A second test checks how landmark names and their prepositions follow
 * the maneuver.
 */
#include <algorithm>
#include <map>

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

using bench::PhraseBench;

/// The parameters of words that need some.
const std::map<std::u16string_view, std::u16string_view> kParameters{
    {u"Select", u"(NAME)"},
    {u"FirstUpper", u"(NAME)"},
    {u"IsEmpty", u"(NAME, {a}, {b})"},
    {u"String", u"(0)"},
    {u"StopArrival", u"({early}, {late})"},
    {u"Intersection", u"(NAME)"},
    {u"Door", u"(NAME)"},
};
/// Only where a style has reason for them.
constexpr std::u16string_view kParticular[] = {u"String", u"Restriction", u"LandmarkName"};

// Gives a street the attributes that words may ask for, with empty texts and -1 for the sign, so
// that they exist without telling anything.
bench::Street Draw(const char* ends) {
    bench::Street street{.ends = ends, .name = u"Main"};
    for (const char16_t* name : {u"LANDMARK_GUIDANCE_NAME", u"LANDMARK_GUIDANCE_PREPOSITION",
                                 u"LANDMARK_PASSAGE_NAME", u"LANDMARK_PASSAGE_PREPOSITION"})
        street.values[name] = std::u16string();
    street.values[u"SIGN_ID"] = -1;
    street.values[u"UTC_SHIFT"] = 0.0;
    return street;
}

/// A style that sets up all words.
class AllWords : public testing::Test {
protected:
    // Runs after the bench has been built, and so extends the style and items that the bench
    // already made.
    AllWords() {
        using enum TokenResourceKey;
        bench_.language.strings[u"phrase"] = u"{x}";
        for (const TokenKeywords words : GetWordLists())
            for (const STokenKeyword& word : words) {
                CDirConfigTokenI& token = bench_.style.tokens[std::u16string(word.name)];
                // Each of these keys leads to the same phrase, so whichever form a word picks,
                // there is text for it.
                for (const TokenResourceKey key : {single, standard, sideLeft, sideRight})
                    token.phrases[static_cast<uint32_t>(key)] = u"phrase";
                token.parameters = {{static_cast<uint32_t>(TokenParam::signIdAttribute), u"SIGN_ID"},
                                    {static_cast<uint32_t>(TokenParam::indirectAttributes), u"NAME"}};
            }
        // Set after the loop, so that these two replace what it may have entered under the same
        // names.
        bench_.style.tokens[u"Azimuth"] = {.type = TokenType::sector, .feed = TokenFeed::azimuth};
        bench_.style.tokens[u"ForkAction"] = {.type = TokenType::select, .feed = TokenFeed::forkSide};
        auto& units = bench_.style.formatting.distanceUnits;
        units[DistanceUnit::kilometer].phrases = {
            {UnitForm::singular, u"phrase"}, {UnitForm::plural, u"phrase"}, {UnitForm::neutral, u"phrase"}};
        // Put in second place, which gives the loop over the items a stop in the middle that is no
        // ordinary street.
        bench_.items.insert(
            bench_.items.begin() + 1,
            {.kind = ItemKind::restBreak, .position = {0, 0.5}, .maneuver = ManeuverCode::tripItem});
    }

    PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}}, {Draw("AB"), Draw("BC")}, "AB / BC"};
};

TEST_F(AllWords, MayStandInEveryPhrase) {
    for (const auto& [name, configured] : bench_.style.tokens) {
        const auto parameters = kParameters.find(name);
        std::u16string word = u'#' + name;
        if (parameters != kParameters.end()) word += parameters->second;
        if (std::ranges::find(kParticular, name) != std::end(kParticular)) {
            // Compiling stands outside the expectation: these words must be accepted in a phrase
            // and fail only when text is made from them.
            const CLngTokenPtr phrase = bench_.factory.CompileText(word);
            EXPECT_ANY_THROW(GenerateString(*phrase, bench_.MakeContext(0), bench_.maneuver))
                << platform::ToUtf8(word);
            continue;
        }
        // With and without a start time, as words for clock times depend on the plan.
        for (const bool hasTimes : {false, true}) {
            bench_.plan.hasStartTime = hasTimes;
            for (size_t item = 0; item < bench_.items.size(); ++item) {
                STextGenContext context = bench_.MakeContext(item);
                const std::string where = platform::ToUtf8(word) + " of item " + std::to_string(item);
                EXPECT_NO_THROW(bench_.Write(word, context)) << where;
                // The context is stripped after the full one has been written, so one context
                // serves both checks. Words have to cope with absent times, distances and stop.
                context.startTime = context.endTime = context.milesBefore = context.miles = std::nullopt;
                context.stop = nullptr;
                EXPECT_NO_THROW(bench_.Write(word, context)) << where << ", as in a summary";
            }
        }
    }
}

TEST_F(AllWords, TellOfLandmarks) {
    bench_.landmarkNames = {u"the church", u"the mill"};
    // The braces keep their space even where a word is empty. An event has no preposition and so
    // begins with the space, while guidanceLandmark gives the preposition alone and ends with it.
    const struct {
        ManeuverCode maneuver;
        const char* text;
    } cases[] = {{ManeuverCode::tableGuidanceLandmark, "NEAR the mill"},
                 {ManeuverCode::tablePassageLandmark, "BY the mill"},
                 {ManeuverCode::event, " the mill"},
                 {ManeuverCode::guidanceLandmark, "NEAR "}};
    CRouteItemI& item = bench_.items[1];
    // The number is a position in landmarkNames counted from 0, so 1 means the mill.
    item.data.Set(DataKey::landmarkName, 1.0);
    item.data.Set(DataKey::landmarkElement, 0.0);
    for (const auto& [maneuver, text] : cases) {
        item.maneuver = maneuver;
        EXPECT_EQ(bench_.Write(u"#LandmarkPreposition { } #LandmarkName"), text);
    }
}

}  // namespace
