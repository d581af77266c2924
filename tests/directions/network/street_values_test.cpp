/*
 * Configures the attributes that a style asks for over a one-row street table, and checks the
 * values they give. The fixture holds the setup, the stored network attributes and the element
 * numbering, and Configure joins them into a new collection on each call. Tests therefore change
 * the setup or the stored attributes first and configure afterwards. Covered are direction texts,
 * numbers such as azimuths and turn angles, and the drawn part of a street.
 */
#include "directions/network/street_values.h"

#include <array>

#include <gtest/gtest.h>

#include "directions/network/computed_numbers.h"
#include "platform/utf8.h"
#include "support/failure.h"
#include "support/print_point.h"
#include "values/memory_table.h"
#include "values/shapes/stored_shape.h"

namespace {

/// A street of 4 miles with a gap behind the first one. Its record says "N" for who drives along it and "S"
/// for the others.
class Streets : public testing::Test {
protected:
    // The parts are 1 and 3 miles long and positions count driven miles without the gap. Position
    // 0.5 is thus 2 miles along, one mile into the second part, at latitude 6.
    Streets() {
        const auto shape = MakeCounted<CStShpF64Im>();
        shape->AddPart(std::array{SGeoPoint{0, 0}, SGeoPoint{0, 1}});
        shape->AddPart(std::array{SGeoPoint{0, 5}, SGeoPoint{0, 8}});
        const std::vector<CAttField> fields{
            {u"SHAPE", 0, {.type = CDFieldType::ShapeF64}}, {u"There", 1, {}}, {u"Back", 2, {}}};
        const MemoryTable::Rows rows{{CMyUnkPtr<CShapeF64I>(shape), CMyString(u"N"), CMyString(u"S")}};
        tables_.push_back(MakeCounted<MemoryTable>(fields, std::vector<MemoryTable::Rows>{rows}));
    }

    CNetworkAttributeColl Configure(std::vector<CDirConfigAttributeI> attributes) {
        // Assigned anew, so that a second call does not keep the attributes of the first.
        settings_.attributes = {{u"NAME"}, {u"ALT_NAME"}, {u"SHAPE"}};
        std::ranges::move(attributes, std::back_inserter(settings_.attributes));
        return CreateNetworkAttributes(settings_, {.setup = setup_,
                                                   .stored = stored_,
                                                   .streets = tables_,
                                                   .elements = elements_,
                                                   .distance = distance_,
                                                   .lineMeasure = distance_});
    }

    // The border attribute shares the field of the direction against the record, which is why it
    // reads "S" in the tests.
    CDirSetupI setup_{
        .lengthAttribute = u"Miles",
        .timeAttribute = u"Seconds",
        .streets = {.crossAdminBorder = u"Back", .directionAlong = u"There", .directionAgainst = u"Back"}};
    CNetworkAttributeColl stored_{};
    CNetworkIDConvertor elements_{};

private:
    CDirConfigNetworkI settings_{};
    std::vector<CMyUnkPtr<CCommonDatabaseI>> tables_{};
    CPrjDistance distance_{};
};

TEST_F(Streets, TellTheirDirectionWhereAStyleWantsIt) {
    // "N" is mapped to "north", while "S" has no mapping and stays as it is. The setup names no
    // field for lanes or toll: LANES falls back on its default, which is not mapped, and TOLL has
    // no default and is left out.
    const CNetworkAttributeColl attributes = Configure(
        {{.name = u"WAY", .source = u"direction", .values = {{{u"N", u"north"}}}},
         {.name = u"LANES", .defaultValue = u"N", .source = u"lanes", .values = {{{u"N", u"north"}}}},
         {.name = u"TOLL", .source = u"toll"},
         {.name = u"CROSSADMINBORDER"}});
    const uint32_t along = elements_.GetIndex({.isAlong = true});
    const uint32_t against = elements_.GetIndex({.isAlong = false});
    const std::shared_ptr<CAttributeEvalI> ways = attributes.FindValues(u"WAY");
    EXPECT_EQ(ways->GetString(along), u"north");
    EXPECT_EQ(ways->GetString(against), u"S");
    EXPECT_EQ(attributes.FindValues(u"LANES")->GetString(along), u"N") << "as the style writes it";
    EXPECT_FALSE(attributes.Find(u"TOLL"));
    EXPECT_EQ(attributes.FindValues(u"CROSSADMINBORDER")->GetString(along), u"S");

    // The sources differ in case only and still count as the same one. The failure names the
    // second attribute.
    const std::vector<CDirConfigAttributeI> twice{{.name = u"WAY", .source = u"direction"},
                                                  {.name = u"WAY2", .source = u"Direction"}};
    EXPECT_EQ(GetFailure([&] { Configure(twice); }).source, u"WAY2");
    // With the same doubled attributes, the missing field is what gets reported now.
    setup_.streets.directionAgainst = u"Bakc";
    EXPECT_EQ(GetFailure([&] { Configure(twice); }).message, u"The streets have no field Bakc");
}

/// A route that turns back at the end of the street.
TEST_F(Streets, HaveTheNumbersThatAStyleLists) {
    using Numbers = std::array<double, 2>;  // on the way there, and on the way back
    // Equals the default text "7" given to the attributes below, so a 7 in the results shows that
    // no number was found. The first element has no turn before it and gets this for TURNANGLE.
    constexpr double kDefault = 7;
    struct Case {
        const char16_t* name;
        Numbers withoutAzimuths;  ///< in a network that stores none
        Numbers withAzimuths;
    };
    // TOAZIMUTH looks back from the end of an element, so the heading there is 180 more. With
    // stored azimuths, 175 means a heading of 355. The turn is then 190 - 355 = -165, or 195, and
    // the curve on the way there is 355 - 0 = 355. On the way back the curve is 180 - 190 = -10,
    // or 350.
    const Case cases[] = {
        {u"LENGTH", {3, 3}, {3, 3}},
        {u"TIME", {90, 600}, {90, 600}},
        {u"ROADGROUP", {6, 6}, {6, 6}},
        {u"SOURCE_TYPE", {0, 0}, {0, 0}},
        {u"FROMAZIMUTH", {0, 180}, {0, 190}},
        {u"TOAZIMUTH", {180, 0}, {175, 0}},
        {u"TURNANGLE", {kDefault, 180}, {kDefault, 195}},
        {u"CURVE_ANGLE", {0, 0}, {355, 350}},
        {u"SIGN_ID", {kDefault, kDefault}, {kDefault, kDefault}},
        {u"LANDMARK_PASSAGE", {0, 0}, {0, 0}},
        {u"LANDMARK_GUIDANCE_PREPOSITION_INDEX", {-1, -1}, {-1, -1}},
    };
    std::vector<CDirConfigAttributeI> listed;
    for (const Case& each : cases)
        listed.push_back({.name = each.name, .defaultValue = u"7"});
    const CPathI path{.elements = {{.street = {.from = 0.5}}, {.street = {.isAlong = false, .to = 0.75}}}};
    elements_.Build(path);

    const auto store = [&](const char16_t* name, double value) {
        stored_.Add(name, AttributeType::number,
                    std::make_shared<CAttributeEvalFloat>([value](uint32_t) { return value; }));
    };
    // The member pointer picks the column of expected numbers. Attributes are configured again
    // here because more stored ones have been added between the two calls.
    const auto expect = [&](Numbers Case::*numbers) {
        const CNetworkAttributeColl attributes = Configure(listed);
        attributes.Bind(path);
        // Has to come after Bind. It replaces the time of the second element alone, so the first
        // still shows the stored 90.
        attributes.FindValues(u"TIME")->SetDouble(1, 600);  // as the search knew of the traffic
        for (const Case& each : cases)
            for (const uint32_t element : {0, 1})
                EXPECT_NEAR(attributes.FindValues(each.name)->GetDouble(element), (each.*numbers)[element],
                            1e-9)
                    << platform::ToUtf8(each.name) << " of " << element;
    };
    store(u"Miles", 3);
    store(u"Seconds", 90);
    store(u"RoadGroup", 6);
    expect(&Case::withoutAzimuths);
    // Those of the ends of the whole street do not count within it.
    store(u"FromAzimuth", 190);
    store(u"ToAzimuth", 175);
    expect(&Case::withAzimuths);
}

TEST_F(Streets, AreDrawnAsFarAsTheyAreDriven) {
    const std::shared_ptr<CAttributeEvalI> shapes = Configure({}).FindValues(u"SHAPE");
    const auto draw = [&](const SDirNetElement& street) {
        const CDirShapeI* line = shapes->GetShape(elements_.GetIndex(street));
        return line ? *line : CDirShapeI();
    };
    EXPECT_EQ(draw({.from = 0.5, .to = 0.75}), (CDirShapeI{{0, 6}, {0, 7}}));
    // Against the record, positions count from the far end: 0.75 is 3 miles back from latitude 8,
    // which uses up the second part and leaves the first one.
    EXPECT_EQ(draw({.isAlong = false, .from = 0.75, .to = 1.0}), (CDirShapeI{{0, 1}, {0, 0}}));
    // Positions 0 to 0.5 contain the gap at 1 mile, and a line across it would be invented, so
    // drawing fails.
    const CXJExceptionI overTheGap = GetFailure([&] { draw({.from = 0.0, .to = 0.5}); });
    EXPECT_EQ(overTheGap.code, kXJMissing);
    EXPECT_EQ(overTheGap.source, u"Street 0");
}

}  // namespace
