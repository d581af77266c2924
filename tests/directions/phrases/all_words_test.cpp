#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

using bench::PhraseBench;

constexpr const char16_t* kMeasures[] = {u"TotalLength",       u"ItemLength",
                                         u"StopLength",        u"CumulativeDistance",
                                         u"TotalTimeSpan",     u"ItemTime",
                                         u"TravelTime",        u"StopStayTime",
                                         u"StopWaitTime",      u"StopViolationTime",
                                         u"StopFullTime",      u"TotalStopStayTime",
                                         u"TotalStopWaitTime", u"TotalStopViolationTime",
                                         u"TotalStopFullTime", u"RestDuration",
                                         u"TZChange"};
constexpr const char16_t* kOthers[] = {u"Select(NAME)",
                                       u"FirstUpper(NAME)",
                                       u"IsEmpty(NAME, {a}, {b})",
                                       u"StopName",
                                       u"Azimuth",
                                       u"Destination",
                                       u"Branch",
                                       u"SignpostExit",
                                       u"Connection",
                                       u"StopSide",
                                       u"CrossNames",
                                       u"ExitNumber",
                                       u"ForkAction",
                                       u"StreetSide",
                                       u"EnterPoint",
                                       u"ArriveTime",
                                       u"DepartTime",
                                       u"StopTimeWindowStart",
                                       u"StopTimeWindowEnd",
                                       u"StopArrival({early}, {late})",
                                       u"TotalETAStart",
                                       u"TotalETAEnd",
                                       u"TotalTimeStart",
                                       u"TotalTimeEnd",
                                       u"DayNumber",
                                       u"Sign",
                                       u"Intersection(NAME)",
                                       u"Door(NAME)",
                                       u"ItemNumber",
                                       u"LandmarkPreposition"};
// Only where a style has reason for them.
constexpr const char16_t* kParticular[] = {u"String(0)", u"Restriction", u"LandmarkName"};

bench::Street Draw(const char* ends) {
    bench::Street street{.ends = ends, .name = u"Main"};
    for (const char16_t* name : {u"LANDMARK_GUIDANCE_NAME", u"LANDMARK_GUIDANCE_PREPOSITION",
                                 u"LANDMARK_PASSAGE_NAME", u"LANDMARK_PASSAGE_PREPOSITION"})
        street.values[name] = std::u16string();
    street.values[u"SIGN_ID"] = -1;
    street.values[u"UTC_SHIFT"] = 0.0;
    return street;
}

/// A style that sets up all the words that need it.
class AllWords : public testing::Test {
protected:
    AllWords() {
        const auto set = [](CDirConfigTokenI& word, auto key, const char16_t* value) {
            (std::is_same_v<decltype(key), TokenParam> ? word.parameters
                                                       : word.phrases)[static_cast<uint32_t>(key)] = value;
        };
        bench_.language.strings[u"phrase"] = u"{x}";
        for (const char16_t* name : kMeasures)
            set(bench_.style.tokens[name], TokenResourceKey::standard, u"phrase");
        for (const char16_t* name : {u"Destination", u"Branch", u"SignpostExit", u"Connection", u"StopSide",
                                     u"CrossNames", u"EnterPoint"}) {
            CDirConfigTokenI& word = bench_.style.tokens[name];
            word.phrases[0] = u"phrase";
            set(word, TokenResourceKey::sideLeft, u"phrase");
            set(word, TokenResourceKey::sideRight, u"phrase");
            set(word, TokenParam::signIdAttribute, u"SIGN_ID");
            set(word, TokenParam::indirectAttributes, u"NAME");
        }
        bench_.style.tokens[u"Azimuth"] = {.type = TokenType::sector, .feed = TokenFeed::azimuth};
        bench_.style.tokens[u"ForkAction"] = {.type = TokenType::select, .feed = TokenFeed::forkSide};
        bench_.style.network.attributes = {{.name = u"NAME"}};
        auto& units = bench_.style.formatting.distanceUnits;
        units[DistanceUnit::kilometer].phrases = {
            {UnitForm::singular, u"phrase"}, {UnitForm::plural, u"phrase"}, {UnitForm::neutral, u"phrase"}};
        bench_.items.insert(
            bench_.items.begin() + 1,
            {.kind = ItemKind::restBreak, .position = {0, 0.5}, .maneuver = ManeuverCode::tripItem});
    }

    PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}}, {Draw("AB"), Draw("BC")}, "AB / BC"};
};

TEST_F(AllWords, MayStandInEveryPhrase) {
    std::vector<std::u16string> words(std::begin(kMeasures), std::end(kMeasures));
    words.insert(words.end(), std::begin(kOthers), std::end(kOthers));
    for (const bool hasTimes : {false, true}) {
        bench_.plan.hasStartTime = hasTimes;
        for (const std::u16string& word : words) {
            for (size_t item = 0; item < bench_.items.size(); ++item) {
                STextGenContext context = bench_.MakeContext(item);
                const std::string where = platform::ToUtf8(word) + " of item " + std::to_string(item);
                EXPECT_NO_THROW(bench_.Write(u"#" + word, context)) << where;
                context.startTime = context.endTime = context.milesBefore = context.miles = std::nullopt;
                context.stop = nullptr;
                EXPECT_NO_THROW(bench_.Write(u"#" + word, context)) << where << ", as in a summary";
            }
        }
    }
    for (const char16_t* word : kParticular) {
        const CLngTokenPtr phrase = bench_.factory.CompileText(std::u16string(u"#") + word);
        EXPECT_ANY_THROW(GenerateString(*phrase, bench_.MakeContext(0), bench_.maneuver))
            << platform::ToUtf8(word);
    }
}

TEST_F(AllWords, TellOfLandmarks) {
    bench_.landmarkNames = {u"the church", u"the mill"};
    const struct {
        ManeuverCode maneuver;
        const char* text;
    } cases[] = {{ManeuverCode::tableGuidanceLandmark, "NEAR the mill"},
                 {ManeuverCode::tablePassageLandmark, "BY the mill"},
                 {ManeuverCode::event, " the mill"},
                 {ManeuverCode::guidanceLandmark, "NEAR "}};
    CRouteItemI& item = bench_.items[1];
    item.data.emplace();
    item.data->Set(DataKey::landmarkName, 1.0);
    item.data->Set(DataKey::landmarkElement, 0.0);
    for (const auto& [maneuver, text] : cases) {
        item.maneuver = maneuver;
        EXPECT_EQ(bench_.Write(u"#LandmarkPreposition { } #LandmarkName"), text);
    }
}

}  // namespace
