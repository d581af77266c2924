#include "directions/network/street_values.h"

#include <gtest/gtest.h>

#include "support/failure.h"
#include "support/print_point.h"
#include "values/memory_table.h"
#include "values/shapes/stored_shape.h"

namespace {

/// A street of 4 miles with a gap behind the first one. Its record says "N" for who drives along it and "S"
/// for the others.
class Streets : public testing::Test {
protected:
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
        settings_.attributes = {{u"NAME"}, {u"ALT_NAME"}, {u"SHAPE"}};
        std::ranges::move(attributes, std::back_inserter(settings_.attributes));
        return CreateNetworkAttributes(settings_, {.setup = setup_,
                                                   .stored = stored_,
                                                   .streets = tables_,
                                                   .elements = elements_,
                                                   .distance = distance_,
                                                   .lineMeasure = distance_});
    }

    CDirSetupI setup_{.streets = {.directionAlong = u"There", .directionAgainst = u"Back"}};
    CNetworkIDConvertor elements_{};

private:
    CDirConfigNetworkI settings_{};
    CNetworkAttributeColl stored_{};
    std::vector<CMyUnkPtr<CCommonDatabaseI>> tables_{};
    CPrjDistance distance_{};
};

TEST_F(Streets, TellTheirDirectionWhereAStyleWantsIt) {
    const CNetworkAttributeColl attributes =
        Configure({{.name = u"WAY", .values = {{{u"N", u"north"}}}, .origin = {{u"direction", true}}},
                   {.name = u"LANES",
                    .defaultValue = u"N",
                    .values = {{{u"N", u"north"}}},
                    .origin = {{u"lanes", true}}},
                   {.name = u"TOLL", .origin = {{u"toll", true}}}});
    const uint32_t along = elements_.GetIndex({.isAlong = true});
    const uint32_t against = elements_.GetIndex({.isAlong = false});
    const std::shared_ptr<CAttributeEvalI> ways = attributes.FindValues(u"WAY");
    EXPECT_EQ(ways->GetString(along), u"north");
    EXPECT_EQ(ways->GetString(against), u"S");
    EXPECT_EQ(attributes.FindValues(u"LANES")->GetString(along), u"N") << "as the style writes it";
    EXPECT_FALSE(attributes.Find(u"TOLL"));

    const std::vector<CDirConfigAttributeI> twice{{.name = u"WAY", .origin = {{u"direction", true}}},
                                                  {.name = u"WAY2", .origin = {{u"Direction", true}}}};
    EXPECT_EQ(GetFailure([&] { Configure(twice); }).source, u"WAY2");
    setup_.streets.directionAgainst = u"Bakc";
    EXPECT_EQ(GetFailure([&] { Configure(twice); }).message, u"The streets have no field Bakc");
}

TEST_F(Streets, AreDrawnAsFarAsTheyAreDriven) {
    const std::shared_ptr<CAttributeEvalI> shapes = Configure({}).FindValues(u"SHAPE");
    const auto draw = [&](const SDirNetElement& street) {
        const CDirShapeI* line = shapes->GetShape(elements_.GetIndex(street));
        return line ? *line : CDirShapeI();
    };
    EXPECT_EQ(draw({.from = 0.5, .to = 0.75}), (CDirShapeI{{0, 6}, {0, 7}}));
    EXPECT_EQ(draw({.isAlong = false, .from = 0.75, .to = 1.0}), (CDirShapeI{{0, 1}, {0, 0}}));
    const CXJExceptionI overTheGap = GetFailure([&] { draw({.from = 0.0, .to = 0.5}); });
    EXPECT_EQ(overTheGap.code, kXJMissing);
    EXPECT_EQ(overTheGap.source, u"Street 0");
}

}  // namespace
