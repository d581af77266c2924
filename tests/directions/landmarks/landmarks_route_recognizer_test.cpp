/*
 * Runs the landmark recognizer over small drawn routes and checks which landmarks it tells and
 * where. Landmarks reach it in two ways: as labelled point features, which FeatureTable serves
 * from memory, or as attributes that the network gives for its elements. FindLandmarks is the
 * common path: it prepares the bench's items, configures one recognizer for each requested type
 * and turns each item found into a short text. Tests add their landmark sources to the town first,
 * because the recognizer is built from the town inside that call.
 */
#include "directions/landmarks/landmarks_route_recognizer.h"

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "platform/utf8.h"
#include "tables/record_list.h"
#include "values/memory_table.h"
#include "values/shapes/stored_shape.h"

namespace {

struct Feature {
    const char16_t* name;
    SGeoPoint point;
};

/// Whatever a search asks for, it finds all features.
class FeatureTable : public MemoryTable {
public:
    using MemoryTable::MemoryTable;

    // The search is ignored, so it is up to the recognizer to drop what lies too far away.
    CMyUnkPtr<CCommonRecordIDBrowserI> QueryRecords(const SRecordSearch&) override {
        std::vector<SRecordPlace> places;
        for (uint32_t record = 0; record < GetRecordCount(); ++record)
            places.push_back(*CrackRecordID(record));
        return MakeCounted<CRecordList>(std::move(places));
    }
};

CMyUnkPtr<CCommonDatabaseI> MakeFeatures(const std::vector<Feature>& features) {
    MemoryTable::Rows rows;
    for (const auto& [name, point] : features) {
        const auto shape = MakeCounted<CStShpF64Im>();
        shape->SetKind(ShapeKind::point);
        shape->AddPart({&point, 1});
        // The order of the values has to match the columns declared below: Label is 0 and SHAPE is
        // 1.
        rows.push_back({CMyString(name), CMyUnkPtr<CShapeF64I>(shape)});
    }
    return MakeCounted<FeatureTable>(std::vector<CAttField>{{u"Label", 0, {}}, {u"SHAPE", 1, {}}},
                                     std::vector<MemoryTable::Rows>{rows});
}

/// An item begins with each street of a route. Answers the landmarks as "name position@element+fraction".
std::vector<std::string> FindLandmarks(bench::PhraseBench& bench,
                                       const std::vector<LandmarkRecognizerType>& types) {
    // The mark stays in the bench's items. Calling this again on the same bench just sets the same
    // value once more.
    for (CRouteItemI& item : bench.items)
        if (item.kind == ItemKind::maneuver) item.data.Set(DataKey::recognizerKind, RecognizerKind::simple);
    bench.language.strings[u"Landmark"] = u"{landmark}";
    std::vector<CDirConfigLandmarkRecognizerI> configured;
    for (const LandmarkRecognizerType type : types)
        configured.push_back({.type = type, .distanceThreshold = u"0.3", .phrase = u"Landmark"});
    const CLandmarksRouteRecognizerI recognizer(configured, bench.town, bench.factory);
    // Recognize fills this list, and an item's landmarkName is an index into it.
    std::vector<std::u16string> names;
    std::vector<std::string> found;
    for (const CRouteItemI& item : recognizer.Recognize(bench.town.GetPath(), bench.items, names)) {
        const auto get = [&item](DataKey key) { return item.data.GetUInt32(key); };
        std::ostringstream text;
        // Landmarks from features have a name index. Those of the network have the number of their
        // element instead and are written as "of 1".
        if (const auto name = get(DataKey::landmarkName))
            text << platform::ToUtf8(names[*name]) << " " << get(DataKey::landmarkPosition).value();
        else
            text << "of " << get(DataKey::landmarkElement).value();
        text << " at " << item.position.element << "+" << item.position.fraction;
        found.push_back(text.str());
    }
    return found;
}

using Texts = std::vector<std::string>;
using enum LandmarkRecognizerType;

// Features count up to 0.3 from the route, so Tower, 0.4 above Main, is out. Mill is sqrt(0.25² +
// 0.125²) = 0.28 from the corner, but Church is nearer at 0.09, and Mill lies beside neither
// street. Church is 0.0625 from both streets; with passage alone it is told for the first one
// only, at 0.9375.
TEST(Landmarks, AreToldOnceNearARoute) {
    bench::PhraseBench bench({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 0.2}}},
                             {{"AB", u"Main"}, {"BC", u"Oak"}}, "AB BC");
    const auto features =
        MakeFeatures({{u"School", {0.5, -0.125}},
                      {u"Tower", {0.5, 0.4}},
                      {u"Church", {0.9375, 0.0625}},  // at the corner and beside both streets
                      {u"Mill", {1.25, -0.125}}});
    for (const LandmarkRecognizerType type : {guidance, passage})
        bench.town.landmarkSources.push_back({.type = type, .features = features, .nameField = u"Label"});
    // Church is told at the corner and then not again as passed. It comes first although School
    // lies earlier on the route, so the result is not sorted by position.
    EXPECT_EQ(FindLandmarks(bench, {guidance, passage}), (Texts{"Church 5 at 1+0", "School 2 at 0+0.5"}));
    EXPECT_EQ(FindLandmarks(bench, {passage}), (Texts{"School 2 at 0+0.5", "Church 1 at 0+0.9375"}));
    EXPECT_EQ(FindLandmarks(bench, {}), Texts());
}

TEST(Landmarks, ArePassedWhereTheStreetIsNearestOnTheGround) {
    bench::PhraseBench bench({{'A', {0, 0}}, {'B', {0.8, 0.4}}}, {{"AB"}}, "AB");
    // The x axis counts half: B is measured at (0.4, 0.4) and School at (0.2, 0), which puts the
    // nearest point at 0.2 * 0.4 / (0.4² + 0.4²) = 0.25. Raw coordinates would give 0.32 / 0.8 =
    // 0.4.
    bench.town.distance = CPrjDistance::InPlane(0.5, 1);
    bench.town.landmarkSources.push_back(
        {.type = passage, .features = MakeFeatures({{u"School", {0.4, 0}}}), .nameField = u"Label"});
    EXPECT_EQ(FindLandmarks(bench, {passage}), (Texts{"School 2 at 0+0.25"}));
}

// With the index -1, a turn has to follow the landmark's element directly: 1 is told at 2, but 0
// and 4 are not told. An index further on lets the landmark reach the next turn, as from 0 to the
// turn at 2. An index behind the element, such as 0 for element 1, gives nothing.
TEST(Landmarks, OfTheNetworkBelongToTheManeuverBehindThem) {
    struct Case {
        uint32_t element;
        int preposition;  ///< the element where the landmark is
        Texts found;
    };
    // The route turns where its elements 2 and 4 begin.
    for (const auto& [element, preposition, found] : {Case{1, -1, {"of 1 at 2+0"}},
                                                      {0, -1, {}},
                                                      {1, 0, {}},
                                                      {1, 2, {"of 1 at 2+0"}},
                                                      {0, 5, {"of 0 at 2+0"}},
                                                      {3, 5, {"of 3 at 4+0"}},
                                                      {4, -1, {}}}) {
        std::map<char, SGeoPoint> junctions;
        std::vector<bench::Street> streets;
        for (char junction = 'A'; junction <= 'G'; ++junction)
            junctions[junction] = {static_cast<double>(junction - 'A'), 0};
        for (uint32_t number = 0; number < 6; ++number) {
            const char start = static_cast<char>('A' + number);
            streets.push_back({std::string{start, static_cast<char>(start + 1)}});
            // All streets have the preposition index, but only the chosen one has a name. The
            // empty names keep the others from being told.
            streets.back().values = {
                {u"LANDMARK_GUIDANCE_NAME", std::u16string(number == element ? u"Church" : u"")},
                {u"LANDMARK_GUIDANCE_PREPOSITION_INDEX", preposition}};
        }
        bench::PhraseBench bench(junctions, streets, "AB BC CD DE EF FG");
        std::erase_if(bench.items, [](const CRouteItemI& item) {
            return item.kind == ItemKind::maneuver && item.position.element % 2 != 0;
        });
        bench.town.landmarkSources.push_back({.type = guidance});
        EXPECT_EQ(FindLandmarks(bench, {guidance}), found) << element << " with " << preposition;
    }
}

/// The landmarks that streets pass: all have the same ones.
class Passed final : public CAttributeEvalI {
public:
    // The spans point into the members, so this object has to outlive their use. Names and
    // positions pair up by index.
    std::span<const std::u16string> GetStringArray(uint32_t) override { return names_; }
    std::span<const double> GetDoubleArray(uint32_t) override { return positions_; }

private:
    std::vector<std::u16string> names_{u"Church", u"School", u"Mill"};
    std::vector<double> positions_{0.0, 0.5, 1.0};
};

TEST(Landmarks, OfTheNetworkArePassedWhereTheyLie) {
    bench::PhraseBench bench({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}}, {{"AB"}, {"BC"}}, "AB BC");
    const auto passed = std::make_shared<Passed>();
    // One evaluator serves both attributes, since texts and numbers are read through different
    // methods.
    bench.town.GetAttributes().Add(u"LANDMARK_PASSAGE_NAME", AttributeType::text, passed);
    bench.town.GetAttributes().Add(u"LANDMARK_PASSAGE_POSITION", AttributeType::number, passed);
    bench.town.landmarkSources.push_back({.type = passage});
    // The second item moves into the middle of element 1 and the later ones go. Landmarks before
    // it, at 1+0, and behind it, at 1+0.5, are expected all the same.
    bench.items[1].position = {1, 0.25};
    bench.items.resize(2);
    EXPECT_EQ(FindLandmarks(bench, {passage}), (Texts{"of 0 at 0+0", "of 0 at 0+0.5", "of 0 at 0+1",
                                                      "of 1 at 1+0", "of 1 at 1+0.5", "of 1 at 1+1"}));
}

}  // namespace
